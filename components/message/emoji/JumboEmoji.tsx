/*
 * Shows the emoji of a short message in large type. With the system style the trimmed text stays
 * one `Text` and the phone draws it. With any other style the text is split, its emoji segments
 * become glyphs in a row, and each glyph sways in turn if motion is allowed and `isSeen` is set.
 * Screen readers get the whole trimmed text as one label either way.
 */
import { useMemo } from 'react';
import { Platform, StyleSheet, Text, View } from 'react-native';
import Animated, { type CSSAnimationProperties, useReducedMotion } from 'react-native-reanimated';
import { useIsOnScreen } from '@/lib/look/onScreen';
import { useTheme } from '@/lib/look/theme';
import { useEmojiStyle } from '@/lib/settings/emojiStyle';
import { splitEmoji } from '@/lib/text/emoji';
import { EmojiGlyph } from './EmojiGlyph';

/**
 * Picked by count: 48 for one emoji, 40 for two, 34 for three.
 */
const SIZES = [48, 40, 34];

interface JumboEmojiProps {
  text: string;
  /** How many emoji the text is made of. */
  count: number;
  messageId?: string;
}

/** A message of nothing but up to three emoji. */
export function JumboEmoji({ text, count, messageId }: JumboEmojiProps) {
  const style = useEmojiStyle();
  const { reduceMotion } = useTheme();
  const systemReduces = useReducedMotion();
  const canMove = style === 'animated' && Platform.OS === 'web' && !reduceMotion && !systemReduces;
  // Hooks must run on every render, so a message that can't move passes null instead of skipping
  // the call.
  const isSeen = useIsOnScreen(canMove ? messageId : null);
  const trimmed = text.trim();
  const emoji = useMemo(() => splitEmoji(trimmed).filter((segment) => segment.emoji), [trimmed]);
  // A count of 2 reads index 1, so 40. A count of 5 is held to 3 and gives 34. A count of 0 reads
  // index -1, finds nothing and falls back to 48.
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
        <Animated.View key={i} style={isSeen && { ...DANCE, animationDelay: `${i * 150}ms` }}>
          <EmojiGlyph emoji={value} size={size} />
        </Animated.View>
      ))}
    </View>
  );
}

/**
 * The swaying fills the first 45% of a round, 1080 of 2400 ms, and the rest is a pause. The delay
 * added per glyph shifts whole rounds, so the third stays 300 ms behind the first.
 */
const DANCE: CSSAnimationProperties = {
  animationName: {
    '0%': { transform: [{ scale: 1 }, { rotate: '0deg' }] },
    '15%': { transform: [{ scale: 1.12 }, { rotate: '-9deg' }] },
    '30%': { transform: [{ scale: 1.12 }, { rotate: '9deg' }] },
    '45%': { transform: [{ scale: 1 }, { rotate: '0deg' }] },
    '100%': { transform: [{ scale: 1 }, { rotate: '0deg' }] },
  },
  animationDuration: '2400ms',
  animationTimingFunction: 'ease-in-out',
  animationIterationCount: 'infinite',
};

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 4 } });
