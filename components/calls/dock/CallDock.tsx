/*
 * Draws the one session that the dock holds: over the whole screen, in a slot that a screen
 * offers, or hidden while it is minimized. The state lives in `callDock`; the hooks read it here,
 * and the session's view changes it through `callDock.minimize` and `close`, which leads to a new
 * drawing. A boundary around the view closes the session if drawing it throws.
 */
import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  callDock,
  type DockSession,
  useDockedHeight,
  useDockInfo,
  useDockSession,
  useDockSlot,
} from '@/lib/calls/callDock';
import { showAlert } from '@/lib/feedback/alerts';
import { DarkTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { Minimised } from './Minimised';
import { useSessionView } from './sessionViews';

/** The one call, room or stream that goes on above every screen. */
export function CallDock() {
  const { session, minimized } = useDockSession();
  if (!session) return null;
  return (
    <DarkTheme>
      <SessionBoundary key={session.key} sessionKey={session.key}>
        <Session session={session} minimized={minimized} />
      </SessionBoundary>
    </DarkTheme>
  );
}

/** A view that throws costs its session, not the whole app. */
class SessionBoundary extends Component<{ sessionKey: string; children: ReactNode }> {
  /**
   * The boundary is keyed by session, so the next session starts with a fresh `false` here.
   */
  state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  componentDidCatch() {
    callDock.close(this.props.sessionKey);
    showAlert('Something went wrong', 'The call could not go on.');
  }

  render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}

function Session({
  session: { kind, key, params },
  minimized,
}: {
  session: DockSession;
  minimized: boolean;
}) {
  const close = () => callDock.close(key);
  const SessionView = useSessionView(kind, close);
  const info = useDockInfo();
  const slot = useDockSlot();
  const height = useDockedHeight();
  // Going back minimizes a session only while it fills the screen and its code has arrived. This
  // hook has to stay above the early return, since React needs the same hooks in each render.
  useBackLayer(!minimized && !!SessionView, callDock.minimize);
  if (!SessionView) return null;

  // A live chat docks only in the slot of its own conversation. With `params.id` 'a' and a slot
  // keyed 'b' it is parked, and the small window shows instead, provided there is `info`.
  const docked = minimized && kind === 'live-chat' && !!slot && slot.key === params.id;
  const place = docked
    ? { left: slot.x, top: slot.y, width: slot.w, height }
    : minimized
      ? styles.parked
      : styles.whole;
  // The view keeps its place in the tree wherever it is shown: it is what keeps the session running.
  return (
    <>
      <View style={[styles.layer, place]} accessibilityViewIsModal={!minimized}>
        <SessionView
          kind={kind}
          params={params}
          minimized={minimized}
          docked={docked}
          onMinimize={callDock.minimize}
          onClose={close}
        />
      </View>
      {minimized && !docked && info && <Minimised info={info} />}
    </>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute' },
  whole: { left: 0, top: 0, right: 0, bottom: 0 },
  parked: { display: 'none' },
});
