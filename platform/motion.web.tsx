/*
 * Moves views in a browser with React and CSS alone. Writing a shared value calls the registered
 * listeners at once: reactions read their number again, and moving views work out their style
 * again and draw only if it differs. Keyframes, durations and delays become CSS that the browser
 * plays by itself.
 */
import { type Ref, useEffect, useEffectEvent, useReducer, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View, type ViewStyle } from 'react-native';
import type * as phone from './motion';

export type { MovingStyle, SharedNumber } from './motion';

/** Few things move at a time, so each of them hears of every change. */
const listeners = new Set<() => void>();

function useEveryChange(listener: () => void, listens = true) {
  // The effect event runs the latest render's listener, so a new closure needs no new
  // registration.
  const hear = useEffectEvent(listener);
  useEffect(() => {
    if (!listens) return;
    const tell = () => hear();
    listeners.add(tell);
    return () => void listeners.delete(tell);
  }, [listens]);
}

export const useSharedValue: typeof phone.useSharedValue = (first) =>
  useState(() => {
    let held = first;
    return {
      get value() {
        return held;
      },
      set value(next) {
        if (next === held) return;
        held = next;
        for (const tell of listeners) tell();
      },
    };
  })[0];

export const useAnimatedReaction: typeof phone.useAnimatedReaction = (read, react) => {
  const last = useRef<number | null>(null);
  const check = () => {
    const before = last.current;
    // Kept before `react` runs: a shared value written in there calls this check again at once,
    // and the same change must not count twice.
    last.current = read();
    if (last.current !== before) react(last.current, before);
  };
  useEveryChange(check);
  // With no dependency list this runs after each render; the first time, `before` is `null`.
  useEffect(check);
};

type Style = phone.MovingStyle & { follow?: () => ViewStyle };

export const useAnimatedStyle: typeof phone.useAnimatedStyle = (follow): Style => ({ follow });

/** In keyframes a transform has to be text already. */
const asFrame = ({ transform, ...frame }: { transform?: Record<string, number>[] }) => ({
  ...frame,
  transform: transform
    ?.flatMap((step) => Object.entries(step))
    .map(([name, by]) => `${name}(${by}${name.startsWith('translate') ? 'px' : ''})`)
    .join(' '),
});

const sheets = new WeakMap<object, ViewStyle>();

/** Keyframes count only in a style sheet. */
function keyframes(frames: object): ViewStyle | undefined {
  // Kept by the identity of the frames object, so equal frames built anew would get another sheet.
  if (!sheets.has(frames)) {
    // A transform of `[{ translateY: 8 }, { scale: 0.9 }]` becomes "translateY(8px) scale(0.9)".
    const steps = Object.fromEntries(Object.entries(frames).map(([at, frame]) => [at, asFrame(frame)]));
    sheets.set(frames, StyleSheet.create({ moving: { animationKeyframes: [steps] } as ViewStyle }).moving);
  }
  return sheets.get(frames);
}

/** Times get their unit, and lists become text. */
function asCss([name, value]: [string, unknown]) {
  // An `animationDuration` of 300 becomes "300ms".
  if (typeof value === 'number' && /(Duration|Delay)$/.test(name)) return [name, `${value}ms`];
  return [name, name === 'transitionProperty' ? String(value) : value];
}

export const MovingView: typeof phone.MovingView = ({ style, ...view }) => {
  const { follow, animationName, ...still } = (StyleSheet.flatten(style) ?? {}) as Style;
  const followed = follow?.();
  const [, draw] = useReducer((count: number) => count + 1, 0);
  // Compared as text, since `follow` may build a new object at each call.
  useEveryChange(() => JSON.stringify(follow?.()) !== JSON.stringify(followed) && draw(), !!follow);
  const moves = typeof animationName === 'object' && keyframes(animationName);
  return <View {...view} style={[moves, Object.fromEntries(Object.entries(still).map(asCss)), followed]} />;
};

export const FollowedScrollView: typeof phone.FollowedScrollView = ({ ref, offset, onScroll, ...props }) => (
  <ScrollView
    {...props}
    ref={ref as Ref<ScrollViewInstance>}
    onScroll={(event) => {
      offset.value = event.nativeEvent.contentOffset.y;
      onScroll?.(event);
    }}
  />
);
