import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { textOn, theme } from '@/lib/look/theme';
import { initialOf } from '@/lib/text/initialOf';

interface AvatarProps {
  url?: string | null;
  name?: string | null;
  size?: number;
  /** The circle behind the initial when there is no picture. */
  color?: string;
}

/** The round picture of a person or chat, or the first letter of the name. */
export function Avatar({ url, name, size = 52, color = theme.purple }: AvatarProps) {
  const circle = { width: size, height: size, borderRadius: size / 2 };
  const initial = (
    <View aria-hidden style={[styles.initial, circle, { backgroundColor: color }]}>
      <Text
        allowFontScaling={false}
        style={{ color: textOn(color), fontWeight: '700', fontSize: Math.round(size * 0.38) }}
      >
        {initialOf(name)}
      </Text>
    </View>
  );
  return <Picture url={url} alt="" fallback={initial} style={circle} />;
}

const SIGNS = {
  group: { icon: 'people', color: '#10B981' },
  channel: { icon: 'megaphone', color: theme.purple },
  saved: { icon: 'bookmark', color: theme.teal },
} as const;

/** The picture of a chat. Without one, each kind of chat has its one colour and sign; a direct chat is its person. */
export function ChatAvatar({
  type,
  url,
  name,
  size = 52,
}: Omit<AvatarProps, 'color'> & { type?: string | null }) {
  if (type !== 'group' && type !== 'channel' && type !== 'saved')
    return <Avatar url={url} name={name} size={size} />;
  const { icon, color } = SIGNS[type];
  const circle = { width: size, height: size, borderRadius: size / 2 };
  const sign = (
    <View aria-hidden style={[styles.initial, circle, { backgroundColor: color }]}>
      <Ionicons name={icon} size={Math.round(size * 0.44)} color={theme.white} />
    </View>
  );
  return <Picture url={url} alt="" fallback={sign} style={circle} />;
}

const styles = StyleSheet.create({
  initial: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
