import { createStore } from 'zustand/vanilla';
import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import { setCallActive } from '@/lib/calls/callState';
import {
  type Captured,
  createCapture,
  defaultCamera,
  type PictureSource,
  sendingLimits,
} from '@/lib/calls/capture';
import { startRingback } from '@/lib/calls/ringtones';
import { getPrefs } from '@/lib/settings/prefs';
import { beginCallAudio, keepRunning, setSpeaker, stopRunning } from '@/platform/callService';
import { createPeerLink, type PeerLink, type Tracks } from '@/platform/peerLink';
import { uuid } from '@/platform/random';
import { loadRtc } from '@/platform/rtc';
import { answerCall, type CallRow, endCall, getCall, keepCall } from '@/queries/calls/calls';
import { takeLine } from '@/services/calls/callLine';
import { type ConnectionPlan, planConnection } from '@/services/calls/connectionPlan';

interface CallSetup {
  id: string;
  isCaller: boolean;
  isVideo: boolean;
  otherId: string;
  otherName: string;
}

export interface CallState {
  phase: 'ringing' | 'connecting' | 'active' | 'reconnecting' | 'over';
  /** Why it is over; `detail` is something that the person should read. */
  ending: { title: string; detail?: string } | null;
  connectedAt: number | null;
  muted: boolean;
  speaker: boolean;
  own: Captured['picture'];
  /** What the other says of their side, and where their picture arrives. */
  theirs: { muted: boolean; shows: 'camera' | 'screen' | null };
  picture: string | null;
  /** Received, where the person wants to see that. */
  kbps: number | null;
}

const RING_MS = 45_000;
/** Long enough for a tunnel, or a change from Wi-Fi to mobile data. */
const PATIENCE_MS = 30_000;
const CATCH_UP_MS = 1000;
const KEEP_EVERY_MS = 15_000;

function endingOf({ status, busy }: CallRow, name: string): string {
  if (status === 'declined') return busy ? `${name} is on another call` : 'Call declined';
  return status === 'missed' ? 'No answer' : 'Call ended';
}

export type RunningCall = ReturnType<typeof runCall>;

/** One call, from its first ring to its end. Its row says what state it is in; the two phones only connect. */
export function runCall({ id, isCaller, isVideo, otherId, otherName }: CallSetup) {
  const store = createStore<CallState>(() => ({
    phase: isCaller ? 'ringing' : 'connecting',
    ending: null,
    connectedAt: null,
    muted: false,
    speaker: isVideo || getPrefs().call_speaker_default,
    own: null,
    theirs: { muted: false, shows: null },
    picture: null,
    kbps: null,
  }));
  const { getState, setState } = store;
  const isOver = () => getState().phase === 'over';
  let tracks: Tracks = { audio: null, video: null };
  let link: PeerLink | undefined;
  let isAnswered = false;
  /** Until this phone has it, another of the callee's may: then it is not ours to end. */
  let isMine = isCaller;
  let giveUpAt = Date.now() + (isCaller ? RING_MS : PATIENCE_MS);
  let stopRingback = () => {};

  function finish(title: string, detail?: string) {
    if (isOver()) return;
    setState({ phase: 'over', ending: { title, detail } });
    for (const timer of timers) clearInterval(timer);
    stopRingback();
    capture.stop();
    link?.close();
    channel.close();
    stopRunning();
    setCallActive(false);
    // Without a line this is lost, and the other phone or the backend ends the call.
    if (isMine) void endCall(id);
  }

  const fail = (error: unknown) => finish('Can’t call', friendlyError(messageOf(error)));

  function tellMySide() {
    const { muted, own } = getState();
    channel.send('side', { muted, shows: own && (own.source === 'screen' ? 'screen' : 'camera') });
  }

  const capture = createCapture('call', (captured) => {
    tracks = captured.tracks;
    if (tracks.audio) tracks.audio.enabled = !getState().muted;
    if (isOver()) return;
    link?.setTracks(tracks);
    setState({ own: captured.picture });
    keepRunning({
      title: `Call with ${otherName}`,
      microphone: !!tracks.audio,
      camera: isVideo && !!tracks.video,
    });
    tellMySide();
  });

  function onConnected(connected: boolean) {
    const { phase, connectedAt } = getState();
    if (connected) {
      setState({ phase: 'active', connectedAt: connectedAt ?? Date.now() });
      tellMySide();
      // For the callee only now: it sets off requests that the first sound must not wait behind.
      setCallActive(true);
    } else if (phase === 'active') {
      setState({ phase: 'reconnecting' });
      giveUpAt = Date.now() + PATIENCE_MS;
    }
  }

  /** The link gets ready while it rings, but says and hears nothing until the backend calls the call answered. */
  function prepareLink(plan: ConnectionPlan) {
    if (isOver()) return;
    link = createPeerLink({
      ...plan,
      tracks,
      offers: isCaller,
      limits: sendingLimits(),
      send: (signal) => isAnswered && channel.send('signal', signal),
      onConnected,
      onPicture: (picture) => setState({ picture }),
    });
  }

  function onRow(row: CallRow | null) {
    if (!row) return finish('Call ended');
    if (row.ended_at) return finish(isCaller ? endingOf(row, otherName) : 'Call ended');
    if (row.status !== 'active' || getState().phase !== 'ringing') return;
    isAnswered = true;
    stopRingback();
    giveUpAt = Date.now() + PATIENCE_MS;
    setState({ phase: 'connecting' });
    link?.wake();
  }

  // Without a line the timers below end the call.
  const readRow = () => getCall(id).then(onRow, () => {});

  const channel = takeLine(id, {
    onRow,
    onMessage(event, payload) {
      if (event === 'signal') return isAnswered && link?.receive(payload);
      const { muted, shows } = (payload ?? {}) as Partial<CallState['theirs']>;
      setState({ theirs: { muted: muted === true, shows: shows ?? null } });
    },
    onJoined() {
      link?.wake();
      tellMySide();
      // In case it changed while nobody listened. Connecting comes first.
      timers.push(setTimeout(readRow, CATCH_UP_MS));
    },
  });

  let received = 0;
  async function everySecond() {
    const { phase, connectedAt } = getState();
    const { call_max_duration_minutes: limit, call_show_quality_stats: showsRate } = getPrefs();
    if (phase !== 'active' && Date.now() > giveUpAt) {
      return finish(
        phase === 'ringing' ? 'No answer' : connectedAt ? 'Connection lost' : 'Could not connect',
      );
    }
    if (limit > 0 && connectedAt && Date.now() - connectedAt >= limit * 60_000)
      return finish('Time limit reached');
    if (!showsRate || !link) return;
    const { bytes } = await link.measure();
    setState({ kbps: Math.max(0, Math.round(((bytes - received) * 8) / 1000)) });
    received = bytes;
  }

  const timers: ReturnType<typeof setInterval>[] = [
    setInterval(everySecond, 1000),
    setInterval(() => {
      tellMySide();
      void keepCall(id).then(readRow);
    }, KEEP_EVERY_MS),
  ];

  async function answer() {
    const outcome = await answerCall(id, uuid());
    if (outcome !== 'answered')
      return finish(outcome === 'over' ? 'Call ended' : 'Answered on another device');
    isMine = isAnswered = true;
    if (isOver()) await endCall(id);
    else link?.wake();
  }

  async function openDevices() {
    await loadRtc();
    await capture.open('microphone');
    if (isOver()) return;
    beginCallAudio({ speaker: getState().speaker, picture: isVideo });
    if (getState().phase === 'ringing') stopRingback = startRingback();
    // Without a camera it is still a call; its button says why when it is pressed.
    if (isVideo) await capture.open(defaultCamera()).catch(() => {});
  }

  if (isCaller) setCallActive(true);
  else answer().catch(fail);
  openDevices().catch(fail);
  planConnection(id, otherId).then(prepareLink, fail);

  return {
    store,
    hangUp: () => finish('Call ended'),
    toggleMute() {
      const muted = !getState().muted;
      if (tracks.audio) tracks.audio.enabled = !muted;
      setState({ muted });
      tellMySide();
    },
    toggleSpeaker() {
      const speaker = !getState().speaker;
      setSpeaker(speaker);
      setState({ speaker });
    },
    /** What the other sees of me. Throws what to tell the person. */
    show: async (source: PictureSource | null) => (source ? capture.open(source) : capture.close('video')),
  };
}
