/*
 * Draws one picture and moves it through three shared values: a scale and two offsets measured
 * from the middle of the box. Pinch and pan copy the current values into `start` when they
 * activate, work out each new value from that snapshot while the fingers move, and settle with a
 * glide when they end. The sizes of the box and of the fitted picture, known after layout and
 * load, limit how far an enlarged picture can go. One animated style turns the three values into
 * transform and opacity.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  GestureDetector,
  useCompetingGestures,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { Picture } from '@/components/ui/pictures/Picture';
import {
  boundScale,
  closes,
  DOUBLE_TAP_SCALE,
  fade,
  fitted,
  held,
  isZoomed,
  type Size,
  underFingers,
} from './zoom';

/**
 * With both sides 0, `held` leaves no room for an offset, so nothing is shifted before the layout
 * is known.
 */
const NOWHERE = { width: 0, height: 0 };
const GLIDE = { duration: 220 };

/** A photo that two fingers enlarge, one moves, two taps bring close, and a swipe down closes. */
export function ZoomableImage(props: { uri: string; label?: string; onDismiss?: () => void }) {
  const { uri, label, onDismiss } = props;
  const canDismiss = !!onDismiss;
  const scale = useSharedValue(1);
  const tx = useSharedValue(0);
  const ty = useSharedValue(0);
  /** As the gesture found it. */
  const start = useSharedValue({ scale: 1, tx: 0, ty: 0, fx: 0, fy: 0 });
  const box = useSharedValue<Size>(NOWHERE);
  const image = useSharedValue<Size>(NOWHERE);
  const natural = useRef<Size | null>(null);

  // Another uri in the same mounted component begins unscaled. The box is kept, as its layout may
  // not change, and the picture counts as large as the box until its own size has come.
  useEffect(() => {
    natural.current = null;
    image.value = box.value;
    scale.value = 1;
    tx.value = 0;
    ty.value = 0;
  }, [uri]);

  // Layout and load can come in either order, so both call this. While `natural` is null the box
  // itself is taken.
  const measure = () => {
    image.value = fitted(natural.current, box.value);
  };

  // The limits are worked out with the scale at the end of the glide, not the present one, so the
  // picture comes to rest within its edges.
  const moveTo = (toScale: number, x: number, y: number) => {
    'worklet';
    scale.value = withTiming(toScale, GLIDE);
    tx.value = withTiming(held(x, image.value.width, box.value.width, toScale), GLIDE);
    ty.value = withTiming(held(y, image.value.height, box.value.height, toScale), GLIDE);
  };

  const pinch = usePinchGesture({
    onActivate: ({ focalX, focalY }) => {
      // The focal point becomes a distance from the middle, as the offsets are: in a box 400 wide,
      // a `focalX` of 250 gives an `fx` of 50.
      start.value = {
        scale: scale.value,
        tx: tx.value,
        ty: ty.value,
        fx: focalX - box.value.width / 2,
        fy: focalY - box.value.height / 2,
      };
    },
    onUpdate: (fingers) => {
      const from = start.value;
      const next = boundScale(from.scale * fingers.scale);
      scale.value = next;
      // No limit is applied here, so a pinch can carry the picture past its edges; `onDeactivate`
      // brings it back through `held`.
      tx.value = underFingers(
        { focus: from.fx, offset: from.tx, scale: from.scale },
        fingers.focalX - box.value.width / 2,
        next,
      );
      ty.value = underFingers(
        { focus: from.fy, offset: from.ty, scale: from.scale },
        fingers.focalY - box.value.height / 2,
        next,
      );
    },
    onDeactivate: () => {
      if (scale.value <= 1) moveTo(1, 0, 0);
      else moveTo(scale.value, tx.value, ty.value);
    },
  });

  const pan = usePanGesture({
    maxPointers: 1,
    onActivate: () => {
      // Pinch and pan run together and share `start`. The spread keeps the scale and focal point
      // that a pinch noted there.
      start.value = { ...start.value, tx: tx.value, ty: ty.value };
    },
    onUpdate: ({ translationX, translationY }) => {
      // An enlarged picture follows the finger up to its edges. Otherwise only a way down counts,
      // and only with `onDismiss`: a `translationY` of -40 gives 0.
      if (isZoomed(scale.value)) {
        tx.value = held(start.value.tx + translationX, image.value.width, box.value.width, scale.value);
        ty.value = held(start.value.ty + translationY, image.value.height, box.value.height, scale.value);
      } else if (canDismiss) ty.value = Math.max(0, translationY);
    },
    onDeactivate: ({ velocityY, canceled }) => {
      if (isZoomed(scale.value)) return;
      // The callback runs on the UI thread, so the React function has to be scheduled. `ty` stays
      // where it is then, else the picture would jump back while it is being closed.
      if (onDismiss && !canceled && closes(ty.value, velocityY)) scheduleOnRN(onDismiss);
      else ty.value = withTiming(0, GLIDE);
    },
  });

  const doubleTap = useTapGesture({
    numberOfTaps: 2,
    maxDelay: 300,
    maxDistance: 24,
    onActivate: ({ x, y }) => {
      if (isZoomed(scale.value)) return moveTo(1, 0, 0);
      // What was tapped stays where it is.
      const away = 1 - DOUBLE_TAP_SCALE;
      // A point 100 right of the middle would land at 250 when enlarged 2.5 times; the offset 100
      // * -1.5 = -150 puts it back at 100. Near an edge `held` may shorten this.
      moveTo(DOUBLE_TAP_SCALE, (x - box.value.width / 2) * away, (y - box.value.height / 2) * away);
    },
  });

  const place = useAnimatedStyle(() => ({
    opacity: fade(ty.value, scale.value),
    transform: [{ translateX: tx.value }, { translateY: ty.value }, { scale: scale.value }],
  }));

  return (
    <GestureDetector gesture={useCompetingGestures(doubleTap, useSimultaneousGestures(pinch, pan))}>
      <View
        style={styles.box}
        onLayout={({ nativeEvent: { layout } }) => {
          box.value = { width: layout.width, height: layout.height };
          measure();
        }}
      >
        <Animated.View style={[styles.fill, place]}>
          <Picture
            url={uri}
            contentFit="contain"
            alt={label ?? 'Photo'}
            style={styles.fill}
            onLoad={({ source }) => {
              natural.current = source;
              measure();
            }}
          />
        </Animated.View>
        {/* The gestures are meant for the viewer: a browser would drag the picture away or offer to save it. */}
        <View style={StyleSheet.absoluteFill} />
      </View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({
  box: { flex: 1, overflow: 'hidden' },
  fill: { flex: 1 },
});
