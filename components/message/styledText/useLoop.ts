import { useEffect, useMemo, useRef } from 'react';
import { Platform, type ViewStyle } from 'react-native';
import {
  cancelAnimation,
  Easing,
  ReduceMotion,
  type SharedValue,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';

export interface Loop {
  /** The place in the loop, from 0 to 1. */
  t: SharedValue<number>;
  /** How far the effect is switched on; at 0 the text rests. */
  on: SharedValue<number>;
  /** For whatever moves with the loop. */
  layer: ViewStyle | null;
}

/** Lets a browser draw each moving piece once and then only shift it. A phone does so by itself. */
const LAYER = Platform.OS === 'web' ? ({ willChange: 'transform, opacity' } as ViewStyle) : null;

const SHORTEST_MS = 200;
const START_MS = 300;
const REST_MS = 200;
// Whoever asked for less motion gets only the effects that change colours, and those do run.
const reduceMotion = ReduceMotion.Never;

/** The one clock of an effect. It runs on the display thread, and only while `active`. */
export function useLoop(cycle: number, active: boolean): Loop {
  const t = useSharedValue(0);
  const on = useSharedValue(0);
  const ran = useRef(false);
  const duration = Math.max(SHORTEST_MS, Math.round(cycle));

  useEffect(() => {
    if (active) {
      ran.current = true;
      t.value = 0;
      const turn = withTiming(1, { duration, easing: Easing.linear, reduceMotion });
      t.value = withRepeat(turn, -1, false, undefined, reduceMotion);
      on.value = withTiming(1, { duration: START_MS, reduceMotion });
    } else if (ran.current) {
      on.value = withTiming(0, { duration: REST_MS, reduceMotion });
    }
    return () => {
      cancelAnimation(t);
      cancelAnimation(on);
    };
  }, [active, duration, t, on]);

  return useMemo(() => ({ t, on, layer: active ? LAYER : null }), [t, on, active]);
}
