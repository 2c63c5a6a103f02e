/*
 * Wraps a list in a frame and gives it pull to refresh by touch. Listeners put on the list's own
 * element after mounting turn the finger's way down into a number, which is kept as state and sets
 * the place and opacity of a spinner. Letting go far enough calls the owner's `onRefresh`; after
 * that the spinner stays only while the owner passes `refreshing`.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ActivityIndicator, type RefreshControlProps, StyleSheet, View } from 'react-native';

/** How far the finger goes down before letting go refreshes. */
const PULL = 110;
const SIZE = 40;

/** Browsers have no such control of their own. The list hands itself over as the only child. */
export function RefreshControl(props: RefreshControlProps) {
  const { refreshing, onRefresh, tintColor, progressBackgroundColor, progressViewOffset = 0 } = props;
  const frame = useRef<HTMLDivElement>(null);
  const [pulled, setPulled] = useState(0);
  // The listeners are added once, yet through this they meet the newest props. A pull during a
  // refresh does nothing.
  const refresh = useEffectEvent(() => refreshing || onRefresh?.());

  useEffect(() => followPull(frame.current!.firstElementChild as HTMLElement, setPulled, refresh), []);

  const share = refreshing ? 1 : Math.min(pulled / PULL, 1);
  // With an offset of 0, a pull of 55 gives a share of 0.5 and a top of 0; from 110 on the top
  // stays at 20.
  const top = progressViewOffset - SIZE / 2 + share * SIZE;
  return (
    <div ref={frame} style={FRAME}>
      {props.children}
      {share > 0 && (
        <View style={[styles.disc, { top, opacity: share, backgroundColor: progressBackgroundColor }]}>
          <ActivityIndicator aria-label="Refreshing" color={tintColor} />
        </View>
      )}
    </div>
  );
}

function followPull(list: HTMLElement, onMove: (pulled: number) => void, onPulled: () => unknown) {
  let start: Touch | undefined;
  // Held beside the state because `touchend` needs the latest value at once, without waiting for a
  // render.
  let pulled = 0;
  const stop = new AbortController();
  const options = { passive: true, signal: stop.signal };
  const move = (to: number) => {
    pulled = to;
    onMove(to);
  };
  // Else the browser's own pull reloads the whole page.
  list.style.overscrollBehaviorY = 'contain';
  list.addEventListener(
    'touchstart',
    ({ touches }) => (start = list.scrollTop > 0 ? undefined : touches[0]),
    options,
  );
  list.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (!start || !touches[0]) return;
      const down = touches[0].clientY - start.clientY;
      // A move that is more sideways than down counts as none: 60 down and 80 across gives 0,
      // which also takes back an earlier pull.
      move(list.scrollTop <= 0 && down > Math.abs(touches[0].clientX - start.clientX) ? down : 0);
    },
    options,
  );
  list.addEventListener('touchcancel', () => move(0), options);
  list.addEventListener(
    'touchend',
    () => {
      if (pulled >= PULL) onPulled();
      move(0);
    },
    options,
  );
  return () => stop.abort();
}

const FRAME = {
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 auto',
  minHeight: 0,
  position: 'relative',
} as const;

const styles = StyleSheet.create({
  disc: {
    position: 'absolute',
    alignSelf: 'center',
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.3)',
    pointerEvents: 'none',
  },
});
