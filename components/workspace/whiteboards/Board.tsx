import { memo, type ReactNode, useMemo, useRef, useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { radius, theme, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { BOARD_SIZE, type WhiteboardStrokeRow } from '@/queries/workspace/whiteboards';
import { extended, outlineOf, runsOf, toBoard } from './lines';

export interface Pen {
  color: string;
  width: number;
}

interface BoardProps {
  side: number;
  strokes: readonly WhiteboardStrokeRow[];
  /** Absent for who may only watch. */
  pen?: Pen;
  onLine: (path: number[]) => void;
}

/** The paper, which is white in every scheme so that all see the same. */
export function Board({ side, strokes, pen, onLine }: BoardProps) {
  const colors = useSurfaceColors();
  const runs = useMemo(() => runsOf(strokes), [strokes]);
  return (
    <View
      accessibilityRole="image"
      accessibilityLabel={`Whiteboard with ${countOf(strokes.length, 'line')}`}
      style={[styles.paper, { borderColor: colors.border }]}
    >
      <Drawing side={side}>
        {runs.map(({ key, outline, color, width }) => (
          <Ink key={key} outline={outline} color={color} width={width} />
        ))}
      </Drawing>
      {pen && <Sketch side={side} pen={pen} onLine={onLine} />}
    </View>
  );
}

/** The line under the finger, on a layer of its own: its moves redraw nothing else. */
function Sketch({ side, pen, onLine }: Pick<BoardProps, 'side' | 'onLine'> & { pen: Pen }) {
  const [preview, setPreview] = useState<number[] | null>(null);
  const line = useRef({ left: 0, top: 0, path: [] as number[] });

  function start({ nativeEvent: { pageX, pageY, locationX, locationY } }: GestureResponderEvent) {
    const path = [toBoard(locationX, side), toBoard(locationY, side)];
    // Later places are taken from the page: beyond the board's edge a phone tells them of whatever lies there.
    line.current = { left: pageX - locationX, top: pageY - locationY, path };
    setPreview(path);
    // Keeps the system's own gestures from taking the touch.
    return true;
  }
  function move({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
    const { left, top, path } = line.current;
    line.current.path = extended(path, toBoard(pageX - left, side), toBoard(pageY - top, side));
    setPreview(line.current.path);
  }
  function end() {
    setPreview(null);
    onLine(line.current.path);
  }

  return (
    <View
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={start}
      onResponderMove={move}
      onResponderRelease={end}
      onResponderTerminate={end}
      style={[StyleSheet.absoluteFill, NO_BROWSER_GESTURES]}
    >
      <Drawing side={side}>{preview && <Ink outline={outlineOf(preview)} {...pen} />}</Drawing>
    </View>
  );
}

function Drawing({ side, children }: { side: number; children: ReactNode }) {
  return (
    <View style={styles.drawing}>
      <Svg width={side} height={side} viewBox={`0 0 ${BOARD_SIZE} ${BOARD_SIZE}`}>
        {children}
      </Svg>
    </View>
  );
}

const Ink = memo(({ outline, color, width }: Pen & { outline: string }) => (
  <Path
    d={outline}
    stroke={color}
    strokeWidth={width}
    strokeLinecap="round"
    strokeLinejoin="round"
    fill="none"
  />
));

/** A browser would scroll under a finger and select under a mouse; its own layer spares it painting the rest again. */
const NO_BROWSER_GESTURES = {
  touchAction: 'none',
  userSelect: 'none',
  cursor: 'crosshair',
  willChange: 'transform',
} as object;

const styles = StyleSheet.create({
  paper: { backgroundColor: theme.white, borderWidth: 1, borderRadius: radius.m, overflow: 'hidden' },
  drawing: { pointerEvents: 'none' },
});
