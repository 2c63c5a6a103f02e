/*
 * Pulses the glow of a text by fading a copy with a strong glow over one with a weak glow or, when
 * still, draws a single copy with a glow between the two.
 */
import { useAnimatedStyle } from 'react-native-reanimated';
import { breathe } from '@/components/message/styledText/textMotion';
import { Cell, Copy } from './Cell';
import { bySide, glow, type LookContext } from './look';
import { useLoop } from './useLoop';

export function Neon({ c }: { c: LookContext }) {
  const loop = useLoop(2400 / c.fx.speed, c.active);
  const { t, on } = loop;
  const color = bySide(c, '#FFFFFF', '#A5F3FC', '#C026D3');
  const light = bySide(c, '#FF7AE6', '#22D3EE', '#F0ABFC');
  // Amp 1 gives 0.6, so with on at 1 the overlay goes from 0.4 where breathe is 0 to full where it
  // is 1.
  const depth = Math.min(0.9, 0.6 * c.fx.amp);
  const style = useAnimatedStyle(() => ({ opacity: on.value * (1 - depth + depth * breathe(t.value)) }));
  return (
    <Cell>
      <Copy c={c} style={[{ color }, glow(light, (c.still ? 10 : 5) * c.fx.glow)]} />
      {!c.still && (
        <Cell overlay loop={loop} style={style}>
          <Copy c={c} copy style={[{ color }, glow(light, 18 * c.fx.glow)]} />
        </Cell>
      )}
    </Cell>
  );
}
