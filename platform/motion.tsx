import { type ComponentType, type Ref, useCallback } from 'react';
import type { ScrollViewProps, StyleProp, ViewProps, ViewStyle } from 'react-native';
import Animated, {
  type CSSAnimationProperties,
  type CSSTransitionProperties,
  type SharedValue,
  useAnimatedRef,
  useAnimatedReaction as useReaction,
  useScrollOffset,
  useAnimatedStyle as useStyle,
  useSharedValue as useValue,
} from 'react-native-reanimated';

// The little of Reanimated that the frame, the kit and the inbox need. A browser does that much by itself, and so
// starts without the library. The hooks keep their names: by those the compiler finds what runs on the display thread.

export interface SharedNumber {
  value: number;
}

export type MovingStyle = ViewStyle & Partial<CSSAnimationProperties> & CSSTransitionProperties;

/** A view that takes keyframes, transitions and the styles of `useAnimatedStyle`. */
export const MovingView = Animated.View as ComponentType<
  Omit<ViewProps, 'style'> & { style?: StyleProp<MovingStyle> }
>;

export const useSharedValue: (first: number) => SharedNumber = useValue;

export const useAnimatedStyle = useStyle as (style: () => ViewStyle) => MovingStyle;

export const useAnimatedReaction: (
  read: () => number,
  react: (now: number, before: number | null) => void,
) => void = useReaction;

/** A scroll view that keeps `offset` at its position. */
export function FollowedScrollView({
  ref,
  offset,
  ...props
}: ScrollViewProps & { ref?: Ref<unknown>; offset: SharedNumber }) {
  const animated = useAnimatedRef<Animated.ScrollView>();
  useScrollOffset(animated, offset as SharedValue<number>);
  const attach = useCallback(
    (view: Animated.ScrollView | null) => {
      if (view) animated(view);
      if (typeof ref === 'function') ref(view);
      else if (ref) ref.current = view;
    },
    [animated, ref],
  );
  return <Animated.ScrollView {...props} ref={attach} />;
}
