/*
 * Scatters flashing stars over a text, in an overlay whose size follows the copy that carries the
 * layout. The spots are derived from the text and kept until it changes; one loop drives all the
 * stars, each with the phase of its spot. When still, the stars keep a fixed opacity and skip the
 * animated style.
 */
import { useMemo } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { type SparkleSpot, sparkleSpots, twinkle } from '@/components/message/styledText/textMotion';
import { Cell, Copy } from './Cell';
import { bySide, glow, type LookContext } from './look';
import { type Loop, useLoop } from './useLoop';

/**
 * The opacity of a star on the loop while on is 0.
 */
const REST = 0.35;

/** Stars that flash around the text. */
export function Sparkle({ c }: { c: LookContext }) {
  const loop = useLoop(2200 / c.fx.speed, c.active);
  // One more star for each 25 characters, from 4 up to 8: 60 characters give 6.
  const spots = useMemo(
    () => sparkleSpots(c.text, Math.min(8, 4 + Math.floor(c.text.length / 25))),
    [c.text],
  );
  const color = bySide(c, '#FDE68A', '#FCD34D', '#F59E0B');
  return (
    <Cell>
      <Copy c={c} />
      <Cell overlay>
        {spots.map((spot, i) => {
          const fontSize = Math.max(7, Math.round(c.fontSize * spot.size * (0.8 + 0.2 * c.fx.amp)));
          const look = { color, fontSize, lineHeight: Math.round(fontSize * 1.15) };
          const shine = c.still ? { opacity: 0.7 } : glow(color, 4 * c.fx.glow);
          return <Star key={i} spot={spot} loop={loop} still={c.still} look={[look, shine]} />;
        })}
      </Cell>
    </Cell>
  );
}

function Star(props: { spot: SparkleSpot; loop: Loop; still: boolean; look: TextStyle[] }) {
  const { spot, loop, still, look } = props;
  const { t, on } = loop;
  const { phase } = spot;
  const flashing = useAnimatedStyle(() => {
    // Blends from REST to the twinkle as on goes from 0 to 1. The scale follows: 0.7125 at opacity
    // 0.35, 1.2 at 1.
    const opacity = REST + (twinkle(t.value, phase) - REST) * on.value;
    return {
      opacity,
      transform: [{ scale: 0.45 + 0.75 * opacity }, { rotate: `${opacity * 90 * on.value}deg` }],
    };
  });
  const place = { left: `${spot.x}%`, top: `${spot.y}%` } as const;
  return (
    <Animated.Text style={[styles.star, place, ...look, !still && [loop.layer, flashing]]}>✦</Animated.Text>
  );
}

const styles = StyleSheet.create({ star: { position: 'absolute' } });
