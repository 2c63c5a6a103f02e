/*
 * Draws a text that jumps sideways in bursts, with two coloured ghosts behind it on the same loop.
 * glitchOn gates the movement of all three and on scales it, so where either is 0 the text rests
 * and the ghosts are unseen. A still look returns one copy with a fixed shadow.
 */
import { useAnimatedStyle } from 'react-native-reanimated';
import { glitchOn, glitchShift } from '@/components/message/styledText/textMotion';
import { Cell, Copy } from './Cell';
import type { LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

const STILL_SHADOW = {
  textShadowColor: 'rgba(0,229,255,0.7)',
  textShadowOffset: { width: 1.5, height: 0 },
  textShadowRadius: 1,
};

/** A broken signal: bursts in which a red and a cyan copy jump out behind the text. */
export function Glitch({ c }: { c: LookContext }) {
  const loop = useLoop(1800 / c.fx.speed, c.active);
  const { t, on } = loop;
  const reach = 1.6 * c.fx.amp;
  const jitter = useAnimatedStyle(() => ({
    transform: [{ translateX: 0.5 * reach * glitchShift(t.value, 3) * glitchOn(t.value) * on.value }],
  }));
  // Comes after the hooks, so their order stays the same when still changes.
  if (c.still) return <Copy c={c} style={STILL_SHADOW} />;
  return (
    <Cell>
      <Ghost c={c} loop={loop} color="#FF2D55" reach={-reach} salt={1} />
      <Ghost c={c} loop={loop} color="#00E5FF" reach={reach} salt={4} />
      <Cell loop={loop} style={jitter}>
        <Copy c={c} />
      </Cell>
    </Cell>
  );
}

function Ghost(props: { c: LookContext; loop: Loop; color: string; reach: number; salt: number }) {
  const { c, loop, color, reach, salt } = props;
  const { t, on } = loop;
  const style = useAnimatedStyle(() => {
    // Opacity and shift share g, so a ghost fades as it returns to its place. With reach 1.6, a
    // glitchShift of 0.5 and g = 1 it stands 2 points off.
    const g = glitchOn(t.value) * on.value;
    return {
      opacity: 0.85 * g,
      transform: [
        { translateX: reach * (1 + 0.5 * glitchShift(t.value, salt)) * g },
        { translateY: 0.8 * glitchShift(t.value, salt + 1) * g },
      ],
    };
  });
  return (
    <Cell overlay loop={loop} style={style}>
      <Copy c={c} copy style={{ color }} />
    </Cell>
  );
}
