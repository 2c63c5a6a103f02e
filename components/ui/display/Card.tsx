import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';

interface CardProps {
  children: ReactNode;
  onPress?: () => unknown;
  onLongPress?: () => unknown;
  /** What a screen reader says in place of all its texts. */
  label?: string;
  /** Above the content, from edge to edge: a picture. */
  cover?: ReactNode;
  /** The content side by side. */
  row?: boolean;
  /** Leave the margins out around rows, which have their own. */
  padded?: boolean;
  /** Buttons at the right. Like those of the footer they are beside what is pressed, not inside it. */
  actions?: ReactNode;
  footer?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** One thing in a frame. */
export function Card(props: CardProps) {
  const { children, onPress, onLongPress, label, cover, row, padded = true, actions, footer, style } = props;
  const colors = useSurfaceColors();
  const content = (
    <>
      {cover}
      <View style={[padded && styles.padded, row && styles.row]}>{children}</View>
    </>
  );
  return (
    <View style={[styles.card, { backgroundColor: colors.card, borderColor: colors.border }, style]}>
      <View style={styles.main}>
        {onPress || onLongPress ? (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={label}
            onPress={() => onPress?.()}
            onLongPress={onLongPress && (() => onLongPress())}
            style={({ pressed }) => [styles.content, pressed && styles.pressed]}
          >
            {content}
          </Pressable>
        ) : (
          <View style={styles.content}>{content}</View>
        )}
        {!!actions && <View style={styles.actions}>{actions}</View>}
      </View>
      {!!footer && <View style={styles.footer}>{footer}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: radius.m, borderWidth: 1, overflow: 'hidden' },
  main: { flexDirection: 'row', flexGrow: 1 },
  content: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
  pressed: { opacity: 0.8 },
  padded: { padding: 14, gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  actions: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingRight: 14 },
  footer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.s,
    padding: 14,
    paddingTop: 0,
  },
});
