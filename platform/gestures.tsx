import type { ComponentType, ReactNode } from 'react';
import type { ViewProps } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import Swipeable, { type SwipeableMethods } from 'react-native-gesture-handler/ReanimatedSwipeable';
import type { SharedNumber } from './motion';

/** Stands around the whole app, so that gestures are heard in it. */
export const GestureRoot: ComponentType<ViewProps> = GestureHandlerRootView;

/** What lies behind one end of a row, from how far the row has moved. */
type Behind = (translation: SharedNumber, close: () => void) => ReactNode;

interface SwipeRowProps {
  left?: Behind;
  right?: Behind;
  /** The row follows by this part of the finger's way. */
  friction: number;
  /** Let go beyond this, it stays open. */
  threshold: number;
  onDrag: () => void;
  onOpen: () => void;
  onClosed: () => void;
  children: ReactNode;
}

const side = (behind?: Behind) =>
  behind &&
  ((_progress: SharedNumber, translation: SharedNumber, row: SwipeableMethods) =>
    behind(translation, row.close));

/** A row that slides aside for what lies behind its ends. */
export const SwipeRow = (props: SwipeRowProps): ReactNode => (
  <Swipeable
    friction={props.friction}
    leftThreshold={props.threshold}
    rightThreshold={props.threshold}
    overshootLeft={false}
    overshootRight={false}
    onSwipeableOpenStartDrag={props.onDrag}
    onSwipeableCloseStartDrag={props.onDrag}
    onSwipeableWillOpen={props.onOpen}
    onSwipeableClose={props.onClosed}
    renderLeftActions={side(props.left)}
    renderRightActions={side(props.right)}
  >
    {props.children}
  </Swipeable>
);
