import type { TextStyle, ViewStyle } from 'react-native';
import type { EmojiStyle } from '@/lib/settings/emojiStyle';
import type { IntensityParams } from '@/lib/text/textStyles';

/** All that an effect needs to draw a text. */
export interface LookContext {
  text: string;
  /** For the text as one block. */
  base: TextStyle;
  /** For a text in pieces: the paddings and margins of the whole, and the rest for each piece. */
  box: ViewStyle;
  textStyle: TextStyle;
  fontSize: number;
  lineHeight: number;
  isMine: boolean;
  dark: boolean;
  emojiStyle: EmojiStyle;
  fx: IntensityParams;
  /** Drawn without any animation. */
  still: boolean;
  /** The animation runs now. */
  active: boolean;
}

/** One choice for my own bubble, whose colour is strong, and one for others' in each scheme. */
export const bySide = <T>({ isMine, dark }: LookContext, mine: T, inDark: T, inLight: T): T =>
  isMine ? mine : dark ? inDark : inLight;

/** Android draws no wider shadow. */
const WIDEST_GLOW = 25;

export const glow = (color: string, radius: number): TextStyle => ({
  textShadowColor: color,
  textShadowOffset: { width: 0, height: 0 },
  textShadowRadius: Math.min(WIDEST_GLOW, radius),
});
