/*
 * Draws the poll and question cards that lie on a story, and the pills inside them. Both cards
 * share one frame, which is either a plain view or a single button, and leave their content to the
 * caller. That content is made of pills for options not yet counted, or of result rows whose bar
 * and percentage come from a share worked out beforehand.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { radius, space, theme, type } from '@/lib/look/theme';

// Stickers lie on a picture, so they look the same in both schemes.

interface StickerProps {
  title: string;
  children: ReactNode;
  /** Makes all of it one button. */
  onPress?: () => unknown;
  /**
   * What a screen reader says for the whole card. It has no effect without `onPress`.
   */
  label?: string;
}

function Frame({ onPress, label, children }: Omit<StickerProps, 'title'>) {
  // Without `onPress` the card must not be a button itself, so that controls among its children
  // can be pressed and read out one by one.
  if (!onPress) return <View style={styles.card}>{children}</View>;
  // The handler is wrapped so that the caller's function doesn't receive the press event as an
  // argument.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => onPress()}
      style={styles.card}
    >
      {children}
    </Pressable>
  );
}

export const PollSticker = ({ title, children, ...frame }: StickerProps) => (
  <Frame {...frame}>
    <Text style={[styles.title, { color: theme.text }]}>{title}</Text>
    {children}
  </Frame>
);

/**
 * The gradient comes first and fills the card absolutely, so the title and the children are
 * painted over it and it takes no room in the layout.
 */
export const QuestionSticker = ({ title, children, ...frame }: StickerProps) => (
  <Frame {...frame}>
    <LinearGradient
      colors={theme.gradientColors}
      start={theme.gradientStart}
      end={theme.gradientEnd}
      style={StyleSheet.absoluteFill}
    />
    <Text style={[styles.title, { color: theme.white }]}>{title}</Text>
    {children}
  </Frame>
);

/** An option of a poll, or what stands for the field of a question. */
export const StickerPill = ({ text, done }: { text: string; done?: boolean }) => (
  <View style={[styles.pill, styles.centred]}>
    {done && <Ionicons name="checkmark-circle" size={18} color={theme.purple} />}
    <Text style={styles.option}>{text}</Text>
  </View>
);

/**
 * Gives 0 while there are no votes, where the division would yield NaN. Each share is rounded by
 * itself, so three options with one vote each show 33% and add up to 99.
 */
export const shareOf = (count: number, total: number) => (total ? Math.round((count / total) * 100) : 0);

/** An option with its share of the votes, in percent. */
/** Without a `share` while the votes aren't known. */
export function StickerResult({ text, share, chosen }: { text: string; share?: number; chosen: boolean }) {
  // A share of 0 still reads "0%"; a missing one leaves the text empty, and the filter below then
  // drops it from the spoken label. A chosen option with 40 is read as "Tea, 40%, your vote".
  const percent = share === undefined ? '' : `${share}%`;
  return (
    <View
      accessible
      accessibilityLabel={[text, percent, chosen && 'your vote'].filter(Boolean).join(', ')}
      style={styles.pill}
    >
      <View style={[styles.fill, { width: `${share ?? 0}%`, opacity: chosen ? 0.4 : 0.18 }]} />
      <Text numberOfLines={1} style={[styles.option, styles.grow]}>
        {text}
      </Text>
      {chosen && <Ionicons name="checkmark-circle" size={16} color={theme.text} />}
      <Text style={[styles.option, styles.share]}>{percent}</Text>
    </View>
  );
}

export const StickerNote = ({ text }: { text: string }) => <Text style={styles.note}>{text}</Text>;

/**
 * `overflow: 'hidden'` on the card and the pill cuts the gradient and the bar to the rounded
 * corners. In a result row the text gives way and is shortened, while `share` never shrinks, so
 * the percentage stays whole.
 */
const styles = StyleSheet.create({
  card: {
    width: 270,
    padding: 14,
    gap: space.s,
    borderRadius: radius.l,
    overflow: 'hidden',
    backgroundColor: theme.white,
  },
  title: { ...type.row, fontWeight: '700', textAlign: 'center', paddingHorizontal: space.m },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 42,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: theme.border,
    overflow: 'hidden',
    backgroundColor: theme.light,
  },
  centred: { justifyContent: 'center' },
  fill: { position: 'absolute', left: 0, top: 0, bottom: 0, backgroundColor: theme.purple },
  option: { ...type.body, fontWeight: '600', color: theme.text, flexShrink: 1, textAlign: 'center' },
  grow: { flex: 1, textAlign: 'left' },
  share: { flexShrink: 0 },
  note: { ...type.caption, textAlign: 'center', color: theme.textMuted },
});
