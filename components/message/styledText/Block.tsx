/*
 * Moves a text as one box, by scale, shift or opacity depending on the mode. The loop supplies t,
 * the place in the cycle, and on, which multiplies the effect of each mode, so at 0 the text
 * stands plain. The measured width flows back into the style to limit the growth. Beat adds a
 * glowing copy on the same loop, which keeps glow and pulse in step.
 */
import { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { breathe, heartbeat, hop, wobble } from '@/components/message/styledText/textMotion';
import { Cell, Copy } from './Cell';
import { glow, type LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

type BlockMode = 'pop' | 'beat' | 'bob' | 'sway' | 'wobble' | 'fade';

const CYCLES: Record<BlockMode, number> = {
  pop: 1600,
  beat: 1400,
  bob: 1500,
  sway: 2400,
  wobble: 2600,
  fade: 4200,
};

/** A growing text gains at most this many points in width. */
const ROOM = 20;

/** A text that moves as a whole. */
export function Block({ c, mode }: { c: LookContext; mode: BlockMode }) {
  const loop = useLoop(CYCLES[mode] / c.fx.speed, c.active);
  const { t, on } = loop;
  const width = useSharedValue(200);
  const { amp } = c.fx;
  const style = useAnimatedStyle(() => {
    const p = t.value;
    // At width 400 this is 0.05, so with amp 1 pop uses 0.05 instead of 0.07, which is 20 points.
    // The floor of 60 keeps a tiny or zero width from giving a huge factor.
    const room = ROOM / Math.max(60, width.value);
    switch (mode) {
      case 'pop':
        return { transform: [{ scale: 1 + Math.min(0.07 * amp, room) * breathe(p) * on.value }] };
      case 'beat':
        return { transform: [{ scale: 1 + Math.min(0.08 * amp, room) * heartbeat(p) * on.value }] };
      case 'bob':
        return { transform: [{ translateY: -hop(p) * 4 * amp * on.value }] };
      case 'sway':
        return { transform: [{ translateY: Math.sin(2 * Math.PI * p) * 2.5 * amp * on.value }] };
      case 'wobble': {
        const v = wobble(p) * Math.min(0.08 * amp, room) * on.value;
        return { transform: [{ scaleX: 1 - 0.6 * v }, { scaleY: 1 + v }] };
      }
      case 'fade': {
        // Fades in over the first quarter and out over the last tenth: p = 0.95 gives 0.5.
        const shown = p < 0.25 ? p / 0.25 : p > 0.9 ? (1 - p) / 0.1 : 1;
        return { opacity: 1 - on.value * (1 - shown) };
      }
    }
  });
  return (
    <Cell loop={loop} style={style} onLayout={({ nativeEvent }) => (width.value = nativeEvent.layout.width)}>
      <Copy c={c} />
      {mode === 'beat' && <BeatGlow c={c} loop={loop} />}
    </Cell>
  );
}

function BeatGlow({ c, loop }: { c: LookContext; loop: Loop }) {
  const { t, on } = loop;
  const style = useAnimatedStyle(() => ({ opacity: on.value * heartbeat(t.value) }));
  return (
    <Cell overlay loop={loop} style={style}>
      <Copy c={c} copy style={glow('#FF4D8D', 12 * c.fx.glow)} />
    </Cell>
  );
}
