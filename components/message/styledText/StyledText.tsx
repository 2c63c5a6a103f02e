/*
 * Gathers everything an effect needs to draw a text into one LookContext and hands it to the
 * component that `styleId` selects. Sizes and paddings are worked out first, then whether the text
 * may move at all (`still`) and whether it moves at this moment (`active`). The colour effects,
 * Glitch and Sparkle receive the context in either case, while the other styles fall back to a
 * plain Copy when still. Texts in right-to-left scripts go to Block as a whole instead of being
 * split up by MotionFlow or RevealFlow.
 */
import { memo, useMemo } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, type ViewStyle } from 'react-native';
import { useReducedMotion } from 'react-native-reanimated';
import { RIGHT_TO_LEFT } from '@/components/message/bubbles/bubbleLayout';
import { affordableStyle } from '@/components/message/emoji/emojiNodes';
import { useIsOnScreen } from '@/lib/look/onScreen';
import { useTheme } from '@/lib/look/theme';
import { useEmojiStyle } from '@/lib/settings/emojiStyle';
import {
  ANIMATED_STYLE_MAX,
  fontWeightFor,
  intensityParams,
  type TextIntensity,
  type TextWeight,
} from '@/lib/text/textStyles';
import { Block } from './Block';
import { Copy } from './Cell';
import { Fire, Rainbow, Shine } from './ColorLayers';
import { Glitch } from './Glitch';
import type { LookContext } from './look';
import { MotionFlow } from './MotionFlow';
import { Neon } from './Neon';
import { RevealFlow } from './RevealFlow';
import { Sparkle } from './Sparkle';

interface StyledTextProps {
  text: string;
  /** What is no known style is drawn plainly. */
  styleId: string;
  /** The text moves while this message can be seen. */
  messageId?: string;
  isMine: boolean;
  baseStyle?: StyleProp<TextStyle>;
  /** Moves all the time: for previews. */
  forceActive?: boolean;
  weight?: TextWeight;
  intensity?: TextIntensity;
}

/**
 * `size` and `line` multiply the font size and line height of the base style, and `more` is laid
 * over it.
 */
const FONTS: Record<string, { size: number; line: number; more: TextStyle }> = {
  big: { size: 1.6, line: 1.55, more: { letterSpacing: 0.2 } },
  handwritten: { size: 1.25, line: 1.25, more: { fontFamily: 'cursive' } },
  typewriter: { size: 1, line: 1, more: { fontFamily: 'monospace' } },
};
const PLAIN_FONT = { size: 1, line: 1, more: {} };

/** These change colours only, which nobody who asks for less motion minds. */
const CALM = new Set(['neon', 'rainbow', 'shine', 'fire']);

/** Room around the text, apart from how its letters look. */
function splitStyle(style: TextStyle) {
  const entries = Object.entries(style);
  // Goes by the start of the name, so `paddingHorizontal` and `marginTop` count as room, while
  // borders and backgrounds stay with the letters.
  const isRoom = ([name]: [string, unknown]) => /^(padding|margin)/.test(name);
  return {
    box: Object.fromEntries(entries.filter(isRoom)) as ViewStyle,
    letters: Object.fromEntries(entries.filter((entry) => !isRoom(entry))) as TextStyle,
  };
}

function fontsOf(styleId: string, weight: TextWeight, style: TextStyle) {
  const font = FONTS[styleId] ?? PLAIN_FONT;
  const size = style.fontSize ?? 15;
  const fontSize = Math.round(size * font.size);
  // Without a line height, 1.4 times the font size is rounded first: 15 gives 21, and `big` turns
  // that into 32.55, so 33.
  const lineHeight = Math.round((style.lineHeight ?? Math.round(size * 1.4)) * font.line);
  const change: TextStyle = { fontWeight: fontWeightFor(weight, styleId), ...font.more };
  // At factor 1 the style keeps its own size and line height, even if it sets none; the effects
  // still get both as numbers.
  if (font.size !== 1) Object.assign(change, { fontSize, lineHeight });
  const { box, letters } = splitStyle(style);
  // `change` comes last so that weight and font win over the base style. `base` keeps the
  // paddings, `textStyle` leaves them to `box`, or each piece would repeat them.
  return { fontSize, lineHeight, box, base: { ...style, ...change }, textStyle: { ...letters, ...change } };
}

/** A text in one of the styles that a sender can choose. */
export const StyledText = memo(function StyledText(props: StyledTextProps) {
  const { text, styleId, messageId, isMine, baseStyle, forceActive = false } = props;
  const { weight = 'regular', intensity = 'normal' } = props;
  const theme = useTheme();
  const systemReduces = useReducedMotion();
  const chosenEmoji = useEmojiStyle();
  const moves = styleId !== 'normal';
  // Visibility decides nothing for normal text or a forced preview, so neither passes its message
  // id.
  const isSeen = useIsOnScreen(moves && !forceActive ? messageId : null);
  const calm = (theme.reduceMotion || systemReduces) && !CALM.has(styleId);
  // Counts UTF-16 code units, and a text of exactly ANIMATED_STYLE_MAX still moves.
  const still = !moves || calm || text.length > ANIMATED_STYLE_MAX;

  // Bubbles make a new style each time they are drawn, and the letters should not notice.
  const flat = JSON.stringify(StyleSheet.flatten(baseStyle) ?? {});
  // The string compares by content, so a new but equal style object leaves `fonts` the same
  // object.
  const fonts = useMemo(() => fontsOf(styleId, weight, JSON.parse(flat)), [styleId, weight, flat]);
  const emojiStyle = useMemo(() => affordableStyle(text, chosenEmoji), [text, chosenEmoji]);
  const c: LookContext = {
    ...fonts,
    text,
    isMine,
    dark: theme.scheme === 'dark',
    emojiStyle,
    fx: intensityParams(intensity),
    still,
    active: !still && (forceActive || isSeen),
  };

  // These six are picked before `still` is looked at, so they have to heed it themselves.
  switch (styleId) {
    case 'neon':
      return <Neon c={c} />;
    case 'rainbow':
      return <Rainbow c={c} />;
    case 'shine':
      return <Shine c={c} />;
    case 'fire':
      return <Fire c={c} />;
    case 'glitch':
      return <Glitch c={c} />;
    case 'sparkle':
      return <Sparkle c={c} />;
  }
  // Normal text ends here at the latest, since `moves` is false for it.
  if (still) return <Copy c={c} />;
  // The letters of these scripts join, and run the other way: the text moves as a whole.
  const whole = RIGHT_TO_LEFT.test(text);
  switch (styleId) {
    case 'big':
      return <Block c={c} mode="pop" />;
    case 'heartbeat':
      return <Block c={c} mode="beat" />;
    case 'bounce':
      return whole ? <Block c={c} mode="bob" /> : <MotionFlow c={c} mode="bounce" />;
    case 'wave':
      return whole ? <Block c={c} mode="sway" /> : <MotionFlow c={c} mode="wave" />;
    case 'jelly':
      return whole ? <Block c={c} mode="wobble" /> : <MotionFlow c={c} mode="jelly" />;
    case 'typewriter':
      return whole ? <Block c={c} mode="fade" /> : <RevealFlow c={c} mode="type" />;
    case 'handwritten':
      return whole ? <Block c={c} mode="fade" /> : <RevealFlow c={c} mode="write" />;
    // An unknown id counts as moving above, so it can get this far.
    default:
      return <Copy c={c} />;
  }
});
