/*
 * Lets a row be dragged sideways to uncover what lies behind its ends. A press notes where it
 * began, moving turns it into a swipe that shifts the row, and letting go opens or closes it. The
 * press is a ref, as it draws nothing; the shift is state, as it moves the row.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { View } from 'react-native';
import type * as phone from './gestures';

// The library of gestures comes with the screens that use it. The frame and the inbox's rows do without.

export const GestureRoot: typeof phone.GestureRoot = View;

/** A press that has moved so far sideways is a swipe. */
const SWIPE_AFTER = 10;
const SETTLE_MS = 180;

export const SwipeRow: typeof phone.SwipeRow = (props) => {
  const { left, right, friction, threshold, onDrag, onOpen, onClosed, children } = props;
  const [shift, setShift] = useState(0);
  const [isDragged, setDragged] = useState(false);
  const press = useRef<{ x: number; y: number; shift: number; isSwipe: boolean }>(null);
  const leftEnd = useRef<HTMLDivElement>(null);
  const rightEnd = useRef<HTMLDivElement>(null);

  // An end with nothing in it has no width, so the row can't move that way. With 80 pixels on the
  // left only, 120 becomes 80 and -30 becomes 0.
  const reachable = (wanted: number) =>
    Math.max(-(rightEnd.current?.offsetWidth ?? 0), Math.min(leftEnd.current?.offsetWidth ?? 0, wanted));

  const close = () => {
    setShift(0);
    // Waits for the slide to end, and stays silent if another swipe has begun by then.
    setTimeout(() => press.current?.isSwipe || onClosed(), SETTLE_MS);
  };

  const follow = ({ clientX, clientY, buttons, currentTarget, pointerId }: PointerEvent) => {
    const from = press.current;
    if (!from || !buttons) return;
    const way = clientX - from.x;
    if (!from.isSwipe) {
      // The way across must also match the way down: 12 across and 15 down is still scrolling.
      if (Math.abs(way) < Math.max(SWIPE_AFTER, Math.abs(clientY - from.y))) return;
      from.isSwipe = true;
      currentTarget.setPointerCapture(pointerId);
      setDragged(true);
      onDrag();
    }
    setShift(reachable(from.shift + way / friction));
  };

  const release = () => {
    const from = press.current;
    press.current = null;
    setDragged(false);
    if (!from?.isSwipe && !shift) return;
    // A tap on an open row closes it.
    if (!from?.isSwipe || Math.abs(shift) < threshold) return close();
    // Infinity keeps only the sign, so a shift of 50 goes to the full width of the left end.
    setShift(reachable(shift * Number.POSITIVE_INFINITY));
    onOpen();
  };

  return (
    <div style={{ position: 'relative', overflow: 'hidden' }}>
      <div ref={leftEnd} style={{ position: 'absolute', top: 0, left: 0 }}>
        {left?.({ value: shift }, close)}
      </div>
      <div ref={rightEnd} style={{ position: 'absolute', top: 0, right: 0 }}>
        {right?.({ value: shift }, close)}
      </div>
      <div
        onPointerDown={({ clientX: x, clientY: y, button }) => {
          if (button === 0) press.current = { x, y, shift, isSwipe: false };
        }}
        onPointerMove={follow}
        onPointerUp={release}
        onPointerCancel={release}
        style={{
          transform: `translateX(${shift}px)`,
          transition: isDragged ? 'none' : `transform ${SETTLE_MS}ms ease-out`,
          touchAction: 'pan-y',
          userSelect: 'none',
        }}
      >
        {children}
      </div>
    </div>
  );
};
