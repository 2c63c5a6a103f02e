/*
 * Runs one call and shows it, as a whole window or only through the dock. `CallView` starts the
 * call from the route's params, and `Call` subscribes to its store and derives status, picture and
 * notes from it. The same status and picture are published to the dock, so they stay current while
 * the window is minimized. When the store reports an ending, the view closes itself through
 * `onClose`.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { AboveSheets } from '@/components/calls/AboveSheets';
import { Portrait } from '@/components/calls/Portrait';
import { SessionFrame, usePictureFit } from '@/components/calls/SessionFrame';
import { useRunning } from '@/components/calls/useRunning';
import { Pill } from '@/components/ui/display/Pill';
import type { SessionViewProps } from '@/lib/calls/callDock';
import { usePublishDockInfo } from '@/lib/calls/callDock';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, theme } from '@/lib/look/theme';
import { videoClock } from '@/lib/time/mediaClock';
import { StreamView } from '@/platform/rtc';
import { clip } from '@/queries/settings/safety';
import { type CallState, type RunningCall, runCall } from '@/services/calls/runCall';
import { CallControls } from './CallControls';

/** Long enough to read why the call is over. */
const LINGER_MS = 2000;

/** In a note of one line, whose end says what matters. */
const LONGEST_NAME = 24;

/**
 * "active" and "over" are left out because `useStatus` deals with them before it looks here; a new
 * phase needs an entry or a case there.
 */
const PHASES = { ringing: 'Calling…', connecting: 'Connecting…', reconnecting: 'Reconnecting…' };

export function CallView(props: SessionViewProps) {
  const { id = '', role, type, otherUserId = '', otherName } = props.params;
  const name = otherName || 'Caller';
  // The second function is the counterpart of the first: it hangs up the call that was started.
  const call = useRunning(
    () =>
      runCall({
        id,
        isCaller: role === 'caller',
        isVideo: type === 'video',
        otherId: otherUserId,
        otherName: name,
      }),
    (running) => running.hangUp(),
  );
  // Nothing is drawn until there is a call, so `Call` can use its store without checking for null.
  return call && <Call {...props} call={call} name={name} />;
}

/** How things stand, or for how long the two have talked. */
function useStatus({ phase, ending, connectedAt }: CallState): string {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // The clock ticks only while the two are talking, since no other phase shows a time. The
    // cleanup stops it as soon as the phase changes or the view goes.
    if (phase !== 'active') return;
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, [phase]);
  if (phase === 'over') return ending?.title ?? '';
  // With `connectedAt` at 10000 and `now` at 75000 the clock gets 65 seconds. Without a
  // `connectedAt` the difference is `now` minus itself, so it shows zero.
  return phase === 'active' ? videoClock((now - (connectedAt ?? now)) / 1000) : PHASES[phase];
}

function Call({
  call,
  name,
  params,
  minimized,
  onMinimize,
  onClose,
}: SessionViewProps & { call: RunningCall; name: string }) {
  const state = useStore(call.store);
  const { phase, ending, own, theirs, muted, kbps } = state;
  const status = useStatus(state);
  const cameraFit = usePictureFit();
  // Null in every phase but "active", so while reconnecting the portrait comes back and tells the
  // status. The header, the portrait and the dock all follow this one value.
  const picture = phase === 'active' && theirs.shows ? state.picture : null;

  useEffect(() => {
    // An ending with a detail is told in an alert, so the view closes without delay. One without
    // is read from the status line, which stays for `LINGER_MS`. The cleanup drops the timer if
    // the view goes first.
    if (!ending) return;
    if (ending.detail) showAlert(ending.title, ending.detail);
    const closing = setTimeout(onClose, ending.detail ? 0 : LINGER_MS);
    return () => clearTimeout(closing);
  }, [ending]);

  // This has to stand above the return for `minimized`: hooks must run on every render, and the
  // dock needs the values just when the window is hidden.
  usePublishDockInfo({
    title: name,
    subtitle: status,
    avatarUrl: params.otherAvatar,
    videoStreamURL: picture,
    muted,
    onToggleMute: call.toggleMute,
    onEnd: onClose,
  });
  // Only the drawing stops; the component stays mounted, so its clock and the closing after an
  // ending go on.
  if (minimized) return null;

  // A name of 24 characters is shown whole, and one of 25 is clipped and gets an ellipsis, so that
  // "is muted" stays in sight. `kbps` is compared with null because a rate of 0 should be shown
  // too.
  const notes = phase === 'active' && (
    <>
      {theirs.muted && (
        <Pill
          icon="mic-off"
          tone="muted"
          label={`${name.length > LONGEST_NAME ? `${clip(name, LONGEST_NAME)}…` : name} is muted`}
        />
      )}
      {own?.source === 'screen' && <Pill icon="phone-portrait-outline" label="You are sharing your screen" />}
      {kbps !== null && <Pill tone="muted" label={`${kbps} kbps`} />}
    </>
  );
  // A shared screen is always shown whole, since "cover" could cut off text at its edges.
  const fit = theirs.shows === 'screen' ? 'contain' : cameraFit;
  return (
    <AboveSheets onBack={onMinimize}>
      <SessionFrame
        title={picture ? name : undefined}
        subtitle={picture ? status : undefined}
        onMinimize={onMinimize}
        picture={picture && <StreamView address={picture} fit={fit} style={StyleSheet.absoluteFill} />}
        controls={<CallControls call={call} isVideo={params.type === 'video'} onEnd={onClose} />}
      >
        {!picture && <Portrait name={name} avatarUrl={params.otherAvatar} status={status} />}
        <View style={styles.notes}>{notes}</View>
        {own && own.source !== 'screen' && !ending && (
          <View style={styles.own}>
            <StreamView
              address={own.address}
              mirror={own.source === 'front'}
              onTop
              style={StyleSheet.absoluteFill}
            />
          </View>
        )}
      </SessionFrame>
    </AboveSheets>
  );
}

/**
 * Both are placed within the area that `SessionFrame` gives its children, so `top: 0` lies below
 * the header and `bottom` above the controls. `overflow: 'hidden'` clips the preview to the
 * rounded corners.
 */
const styles = StyleSheet.create({
  notes: {
    position: 'absolute',
    left: space.l,
    right: space.l,
    bottom: space.s,
    alignItems: 'center',
    gap: space.xs,
  },
  own: {
    position: 'absolute',
    top: 0,
    right: space.l,
    width: 96,
    height: 136,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: theme.darkBorder,
    overflow: 'hidden',
    backgroundColor: theme.darkCard,
  },
});
