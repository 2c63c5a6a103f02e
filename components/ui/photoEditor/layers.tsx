import { type ReactNode, useCallback, useEffect, useRef } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { theme } from '@/lib/look/theme';
import { boxOf, cornersOf, type Drag, frameOf } from './drags';
import type { CropRect, Point, TextLayer, ViewFit } from './edits';

// What lies over the photo. Drawn, not laid out: a photo isn't mirrored where people read from the right.

const MARK = 20;

/** Takes every touch, and gives it to no list or sheet around it. */
export function TouchLayer(props: { label: string; begin: (touch: Point) => Drag | null }) {
  const held = useRef<{ drag: Drag | null; pageX: number; pageY: number } | null>(null);
  const end = useCallback((lifted: boolean) => {
    held.current?.drag?.end?.(lifted);
    held.current = null;
  }, []);
  // Another finger may change the mode in the middle of a stroke.
  useEffect(() => () => end(false), [end]);

  return (
    <View
      accessible
      role="img"
      accessibilityLabel={props.label}
      style={[StyleSheet.absoluteFill, IN_BROWSERS]}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={({ nativeEvent: { locationX, locationY, pageX, pageY } }) => {
        held.current = { drag: props.begin({ x: locationX, y: locationY }), pageX, pageY };
        // Keeps Android's own scrolling views away.
        return true;
      }}
      onResponderMove={({ nativeEvent: { pageX, pageY } }) =>
        held.current?.drag?.move(pageX - held.current.pageX, pageY - held.current.pageY)
      }
      onResponderRelease={(event) => {
        // Else a browser lets a click follow, which would close the prompt that this very tap has opened.
        event.preventDefault();
        end(true);
      }}
      onResponderTerminate={() => end(false)}
    />
  );
}

const IN_BROWSERS = { touchAction: 'none', userSelect: 'none' } as ViewStyle;

const Overlay = ({ children }: { children: ReactNode }) => (
  <Svg width="100%" height="100%" style={StyleSheet.absoluteFill}>
    {children}
  </Svg>
);

const outline = ({ x, y, w, h }: CropRect) => `M${x} ${y}h${w}v${h}h${-w}z`;

export function CropFrame({ fit, crop }: { fit: ViewFit; crop: CropRect }) {
  const frame = frameOf(fit, crop);
  const { x, y, w, h } = frame;
  const thirds = [1, 2].map((n) => `M${x + (w * n) / 3} ${y}v${h}M${x} ${y + (h * n) / 3}h${w}`);
  const marks = cornersOf(frame).map(({ corner, x, y }) => {
    const across = corner.endsWith('l') ? MARK : -MARK;
    return `M${x + across} ${y}h${-across}v${corner.startsWith('t') ? MARK : -MARK}`;
  });
  const view = { x: 0, y: 0, w: fit.rect.w * fit.s + 2 * fit.ox, h: fit.rect.h * fit.s + 2 * fit.oy };
  return (
    <Overlay>
      <Path d={outline(view) + outline(frame)} fillRule="evenodd" fill="black" opacity={0.55} />
      <Path d={thirds.join('')} fill="none" stroke={theme.white} opacity={0.4} />
      <Path d={outline(frame)} fill="none" stroke={theme.white} opacity={0.85} />
      <Path d={marks.join('')} fill="none" stroke={theme.white} strokeWidth={4} />
    </Overlay>
  );
}

export function SelectedTextBox({ fit, layer }: { fit: ViewFit; layer: TextLayer }) {
  const { x, y, w, h } = frameOf(fit, boxOf(layer, 0.2));
  return (
    <Overlay>
      <Rect x={x} y={y} width={w} height={h} rx={6} fill="none" stroke={theme.white} strokeDasharray="5 4" />
    </Overlay>
  );
}
