import Ionicons from '@expo/vector-icons/Ionicons';
import { createContext, type ReactNode, useContext } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useCardColors } from '@/lib/look/cardColors';
import type { IconName } from '@/lib/look/icons';
import { useSurfaceColors, useTheme } from '@/lib/look/theme';
import { mediaWidth } from '@/lib/media/mediaWidth';

/**
 * What a long press on the message does. A card takes the presses on it, so that it has to pass this one on by
 * itself.
 */
export const HoldContext = createContext<{ onLongPress?: () => void; delayLongPress?: number }>({});

/** A contact, a place or a file inside a bubble: picture, two lines, and an icon for what a tap does. */
export function CardRow(props: {
  picture: ReactNode;
  title: string;
  titleLines?: number;
  subtitle?: string;
  subtitleLines?: number;
  icon: IconName;
  isMine: boolean;
  label?: string;
  onPress?: () => void;
  children?: ReactNode;
}) {
  const {
    picture,
    title,
    titleLines = 1,
    subtitle,
    subtitleLines = 1,
    icon,
    isMine,
    label,
    onPress,
    children,
  } = props;
  const hold = useContext(HoldContext);
  const dark = useTheme().scheme === 'dark';
  const { text, muted } = useCardColors(isMine);
  const background = isMine ? 'rgba(255,255,255,0.15)' : dark ? 'rgba(255,255,255,0.08)' : '#F3F4F6';
  return (
    <View style={[styles.card, { backgroundColor: background }]}>
      <Pressable
        style={({ pressed }) => [styles.row, pressed && { opacity: 0.7 }]}
        {...hold}
        disabled={!onPress}
        onPress={onPress}
        accessibilityRole={onPress ? 'button' : undefined}
        accessibilityLabel={label}
      >
        {picture}
        <View style={styles.texts}>
          <Text style={[styles.title, { color: text }]} numberOfLines={titleLines}>
            {title}
          </Text>
          {!!subtitle && (
            <Text style={[styles.subtitle, { color: muted }]} numberOfLines={subtitleLines}>
              {subtitle}
            </Text>
          )}
        </View>
        <Ionicons name={icon} size={18} color={muted} />
      </Pressable>
      {children}
    </View>
  );
}

/** In place of a picture. */
export function BadgeIcon({ icon, isMine, dot }: { icon: IconName; isMine: boolean; dot?: string }) {
  const { tint, accent } = useSurfaceColors();
  return (
    <View style={[styles.badge, { backgroundColor: isMine ? 'rgba(255,255,255,0.2)' : tint }]}>
      <Ionicons name={icon} size={22} color={isMine ? '#FFFFFF' : accent} />
      {dot && <View style={[styles.dot, { backgroundColor: dot }]} />}
    </View>
  );
}

const styles = StyleSheet.create({
  // In a narrow window a bubble has less room than that.
  card: { minWidth: Math.min(220, mediaWidth() - 12), maxWidth: 300, borderRadius: 12, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 10 },
  texts: { flex: 1 },
  title: { fontSize: 15, fontWeight: '700' },
  subtitle: { fontSize: 13, marginTop: 1 },
  badge: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  dot: { position: 'absolute', right: 4, top: 4, width: 10, height: 10, borderRadius: 5 },
});
