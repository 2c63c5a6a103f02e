/*
 * Moves the units of a text, letters or words, through one shared loop with a growing delay. Flow
 * lays out the pieces and gives each unit its running index; index times step becomes the lag that
 * the unit subtracts from t. Each unit then computes its own transform from the same two shared
 * values, so one loop serves the whole text.
 */
import { memo } from 'react';
import type { TextStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { emojiNodes } from '@/components/message/emoji/emojiNodes';
import { hop, wobble } from '@/components/message/styledText/textMotion';
import type { EmojiStyle } from '@/lib/settings/emojiStyle';
import { Flow, usePieces } from './Flow';
import type { LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

type MotionMode = 'bounce' | 'wave' | 'jelly';

const CYCLES: Record<MotionMode, number> = { bounce: 1500, wave: 1900, jelly: 2600 };

/** How much of the loop each unit lags behind the one before. */
function stepOf(mode: MotionMode, perLetter: boolean, count: number): number {
  if (mode === 'bounce') return perLetter ? 0.055 : 0.12;
  if (mode === 'wave') return perLetter ? 0.07 : 0.14;
  // Caps the lag of the whole text at 0.45 of a loop: 20 letters get 0.0225 instead of 0.035.
  return Math.min(perLetter ? 0.035 : 0.08, 0.45 / Math.max(1, count));
}

/** Letters, or words, that move one after the other. */
export function MotionFlow({ c, mode }: { c: LookContext; mode: MotionMode }) {
  const { pieces, perLetter, count } = usePieces(c);
  const loop = useLoop(CYCLES[mode] / c.fx.speed, c.active);
  const step = stepOf(mode, perLetter, count);
  // Points for bounce and wave, but a stretch factor for jelly: at font size 16 and amp 1, bounce
  // reaches 6.08 points and jelly 0.18.
  const reach = { bounce: c.fontSize * 0.38, wave: c.fontSize * 0.2, jelly: 0.18 }[mode] * c.fx.amp;
  return (
    <Flow
      c={c}
      pieces={pieces}
      unit={(text, index) => (
        <MotionUnit
          text={text}
          mode={mode}
          lag={index * step}
          reach={reach}
          loop={loop}
          lineHeight={c.lineHeight}
          textStyle={c.textStyle}
          emojiStyle={c.emojiStyle}
          fontSize={c.fontSize}
        />
      )}
    />
  );
}

interface MotionUnitProps {
  loop: Loop;
  text: string;
  mode: MotionMode;
  lag: number;
  reach: number;
  lineHeight: number;
  textStyle: TextStyle;
  emojiStyle: EmojiStyle;
  fontSize: number;
}

/**
 * memo compares the props one by one, so the values come singly instead of inside a whole c.
 */
const MotionUnit = memo(function MotionUnit(props: MotionUnitProps) {
  const { text, mode, lag, reach, loop, lineHeight, textStyle, emojiStyle, fontSize } = props;
  const { t, on } = loop;
  const moving = useAnimatedStyle(() => {
    const behind = t.value - lag;
    // Wraps negative values into the loop too: t = 0.1 with lag 0.25 is -0.15, which becomes 0.85.
    const q = behind - Math.floor(behind);
    if (mode === 'jelly') {
      const v = wobble(q) * reach * on.value;
      // It stretches from the line that it stands on.
      return {
        transform: [{ translateY: (-v * lineHeight) / 2 }, { scaleX: 1 - 0.6 * v }, { scaleY: 1 + v }],
      };
    }
    const height = mode === 'wave' ? Math.sin(2 * Math.PI * q) : hop(q);
    return { transform: [{ translateY: -height * reach * on.value }] };
  });
  return (
    <Animated.Text style={[textStyle, loop.layer, moving]}>
      {emojiNodes(text, { style: emojiStyle, fontSize })}
    </Animated.Text>
  );
});
