import { createStore } from 'zustand/vanilla';
import { oneAtATime } from '@/lib/async/oneAtATime';
import { friendlyError } from '@/lib/backend/friendlyError';
import { isMalformedId, messageOf } from '@/lib/backend/result';
import {
  type Captured,
  createCapture,
  defaultCamera,
  NOTHING_CAPTURED,
  type PictureSource,
  sendingLimits,
} from '@/lib/calls/capture';
import { beginCallAudio, keepRunning, stopRunning } from '@/platform/callService';
import { TRACK_KINDS, type TrackKind } from '@/platform/peerLink';
import { uuid } from '@/platform/random';
import { joinPeerRoom } from '@/platform/room/peerRoom';
import type { Reception, RoomMedia } from '@/platform/room/roomMedia';
import { loadRtc } from '@/platform/rtc';
import { getIceServers } from '@/queries/calls/calls';
import {
  getMediaServer,
  getRoom,
  type JoinAnswer,
  joinRoom,
  leaveRoom,
  openPairChannel,
  type Room,
  setMySeat,
  stayInRoom,
  watchRoom,
} from '@/queries/rooms/rooms';
import { unlockStream } from '@/queries/rooms/streams';

export type Outside = Exclude<JoinAnswer, 'joined'> | 'elsewhere' | 'lost' | 'failed' | 'left';

export interface RoomState {
  /** `null` on the way in. */
  room: Room | null;
  /** Why I am not, or no longer, inside. */
  outside: Outside | null;
  /** With "failed": what went wrong. */
  failure: string | null;
  captured: Captured;
  reception: Reception;
}

interface RoomSetup {
  id: string;
  me: string;
  invite?: string;
  /** The name of the live channel: "vr", "vcr" or "livechat". */
  channel: string;
}

const DEVICES = { audio: 'microphone', video: 'camera' } as const;

const STAY_EVERY_MS = 15_000;
/** For how long the line may be down. */
const PATIENCE_MS = 60_000;

export type RunningRoom = ReturnType<typeof runRoom>;

/** My stay in a room. The database says who is there and who may speak; sound and picture follow it. */
export function runRoom({ id, me, invite, channel }: RoomSetup) {
  const device = uuid();
  const store = createStore<RoomState>(() => ({
    room: null,
    outside: null,
    failure: null,
    captured: NOTHING_CAPTURED,
    reception: { pictures: {}, speaking: [], unreached: [] },
  }));
  const { getState, setState } = store;
  let media: RoomMedia | undefined;
  let isDone = false;
  let heardAt = Date.now();
  const switching = { begun: 0, ended: 0 };
  const stops: (() => void)[] = [];

  function finish(outside: Outside, failure: string | null = null) {
    if (isDone) return;
    isDone = true;
    for (const stop of stops) stop();
    capture.stop();
    media?.leave();
    stopRunning();
    setState({ outside, failure });
    // Without a line this is lost, and the backend frees the seat.
    void leaveRoom(id, device);
  }

  const fail = (error: unknown) =>
    isMalformedId(error) ? finish('over') : finish('failed', friendlyError(messageOf(error)));

  function keepAlive() {
    const { room, captured } = getState();
    const { audio, video } = captured.tracks;
    keepRunning({ title: room?.title ?? 'Live now', microphone: !!audio, camera: !!video });
  }

  const capture = createCapture('room', (captured) => {
    setState({ captured });
    if (isDone) return;
    media?.publish(captured.tracks);
    keepAlive();
  });

  /** `isSettled`: I switched nothing while the room was read, so it and this phone should agree. */
  function follow(room: Room, isSettled: boolean) {
    const seat = room.people.find((person) => person.id === me);
    const maySpeak = !!seat?.maySpeak;
    for (const kind of TRACK_KINDS) {
      const isShown = !!seat?.[`${DEVICES[kind]}On`];
      const runs = !!getState().captured.tracks[kind];
      // Where they don't, off wins: a host has muted me, or the camera was unplugged.
      if (!maySpeak || (isSettled && isShown !== runs)) capture.close(kind);
      if (isSettled && isShown && !runs) void use(kind, null);
    }
    setState({ room });
    media?.setPeople(
      room.people.filter((person) => person.id !== me),
      maySpeak,
    );
  }

  const read = oneAtATime(async () => {
    if (isDone) return;
    const ended = switching.ended;
    // The next beat reads again, and gives up in the end.
    const room = await getRoom(id, device).catch(() => null);
    if (!room || isDone) return;
    heardAt = Date.now();
    if ('out' in room) finish(room.out);
    else follow(room, switching.begun === ended);
  });

  async function joinMedia(): Promise<RoomMedia> {
    const options = {
      me,
      limits: sendingLimits(),
      onReception: (reception: Reception) => setState({ reception }),
    };
    const server = await getMediaServer(id);
    if (server) {
      const { joinServerRoom } = await import('@/platform/room/serverRoom');
      // The database may know better why.
      return joinServerRoom({ ...options, ...server, onLost: () => void read().then(() => finish('lost')) });
    }
    return joinPeerRoom({
      ...options,
      iceServers: await getIceServers(),
      openChannel: (other, onSignal, onJoined) => openPairChannel(id, [me, other], onSignal, onJoined),
    });
  }

  async function enter(answer: JoinAnswer) {
    if (isDone) return void leaveRoom(id, device);
    // A stream that is locked may still be paid for.
    if (answer === 'locked') return setState({ outside: answer });
    if (answer !== 'joined') return finish(answer);
    setState({ outside: null });
    heardAt = Date.now();
    const staying = setInterval(async () => {
      await stayInRoom(id);
      await read();
      if (Date.now() - heardAt > PATIENCE_MS) finish('lost');
    }, STAY_EVERY_MS);
    stops.push(() => clearInterval(staying), watchRoom(channel, id, read));
    const [joined] = await Promise.all([joinMedia(), read()]);
    if (isDone) return joined.leave();
    media = joined;
    media.publish(getState().captured.tracks);
    beginCallAudio({ speaker: true, picture: getState().room?.kind !== 'voice' });
    keepAlive();
    await read();
  }

  /** The others hear of a device after it runs, and it is off again if the room refuses. */
  async function use(kind: TrackKind, source: 'microphone' | PictureSource | null) {
    switching.begun++;
    try {
      if (source) await capture.open(source);
      else capture.close(kind);
      if (isDone) return;
      await setMySeat(id, { [DEVICES[kind]]: !!getState().captured.tracks[kind] });
    } catch (error) {
      capture.close(kind);
      // Off is off, also before the room has heard of it.
      if (source) throw error;
    } finally {
      switching.ended++;
    }
  }

  const entered = loadRtc()
    .then(() => (isDone ? 'over' : joinRoom(id, device, invite)))
    .then(enter)
    .catch(fail);

  // All of these throw what to tell the person.
  return {
    store,
    /** Settles once I am inside, or know why not. */
    entered,
    leave: () => finish('left'),
    unlock: async () => enter(await unlockStream(id, device)).catch(fail),
    setMicrophone: (on: boolean) => use('audio', on ? 'microphone' : null),
    setCamera: (on: boolean) => use('video', on ? defaultCamera() : null),
    flipCamera: () => use('video', getState().captured.picture?.source === 'front' ? 'back' : 'front'),
    setHand: (hand: boolean) => setMySeat(id, { hand }),
  };
}
