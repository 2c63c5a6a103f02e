/*
 * Draws a message of emoji in large type, smaller as their number grows to three. In the 'system'
 * style the trimmed text goes into one `Text`; otherwise it is split and each emoji becomes an
 * `EmojiGlyph`, with the whole text as the label of the row.
 */
import { useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { splitEmoji } from '@/lib/emoji';
import { useEmojiStyle } from '@/lib/emojiStyle';
import { EmojiGlyph } from './EmojiGlyph';

const SIZES = [48, 40, 34];

export interface JumboEmojiProps {
  text: string;
  /** How many emoji the text is made of. */
  count: number;
}

/** A message of nothing but up to three emoji. */
export function JumboEmoji({ text, count }: JumboEmojiProps) {
  const style = useEmojiStyle();
  const trimmed = text.trim();
  const emoji = useMemo(() => splitEmoji(trimmed).filter((segment) => segment.emoji), [trimmed]);
  // One emoji gives 48, two give 40, three or more 34. A count of 0 would look up index -1, and
  // the fallback makes that 48.
  const size = SIZES[Math.min(count, SIZES.length) - 1] ?? SIZES[0]!;
  if (style === 'system') {
    return (
      <Text accessibilityLabel={trimmed} style={{ fontSize: size, lineHeight: Math.round(size * 1.25) }}>
        {trimmed}
      </Text>
    );
  }
  return (
    <View accessible accessibilityLabel={trimmed} style={styles.row}>
      {emoji.map(({ value }, i) => (
        <EmojiGlyph key={i} emoji={value} size={size} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 4 } });
