import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { EmojiStyle } from '@/lib/settings/emojiStyle';
import { splitEmoji } from '@/lib/text/emoji';
import { EmojiImage, inlineBox } from './EmojiImage';

/** A text of a thousand emoji would be a thousand pictures in one bubble. */
const MOST_PICTURES = 200;

/** The style, or the phone's own emoji for a text that holds too many. */
export const affordableStyle = (text: string, style: EmojiStyle): EmojiStyle =>
  style === 'system' || splitEmoji(text).filter(({ emoji }) => emoji).length > MOST_PICTURES
    ? 'system'
    : style;

interface EmojiNodesOptions {
  style: EmojiStyle;
  /** Of the text around the emoji. */
  fontSize: number;
  keyPrefix?: string;
  /** Leaves empty room of the same size, for copies of a text that lie over the one with the emoji. */
  hidden?: boolean;
}

/** What to put into a `Text` so that its emoji show in a style. */
export function emojiNodes(text: string, options: EmojiNodesOptions): ReactNode[] {
  const { style, fontSize, keyPrefix = 'e', hidden } = options;
  const segments = style === 'system' ? [] : splitEmoji(text);
  const count = segments.filter(({ emoji }) => emoji).length;
  if (!count || count > MOST_PICTURES) return [text];
  const size = Math.round(fontSize * 1.2);
  return segments.map(({ emoji, value }, i) => {
    if (!emoji) return value;
    const key = `${keyPrefix}${i}`;
    return hidden ? (
      <View key={key} style={inlineBox(size)} />
    ) : (
      <EmojiImage key={key} emoji={value} style={style} size={size} inline />
    );
  });
}
