import { createStore } from 'zustand/vanilla';
import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import {
  type Captured,
  createCapture,
  defaultCamera,
  NOTHING_CAPTURED,
  type PictureSource,
  sendingLimits,
} from '@/lib/calls/capture';
import { beginCallAudio, keepRunning, stopRunning } from '@/platform/callService';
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

const STAY_EVERY_MS = 15_000;
/** The backend frees a seat that it hasn't heard of for this long. */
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

  const fail = (error: unknown) => finish('failed', friendlyError(messageOf(error)));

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

  function follow(room: Room) {
    const maySpeak = room.people.some((person) => person.id === me && person.maySpeak);
    if (!maySpeak) {
      capture.close('audio');
      capture.close('video');
    }
    setState({ room });
    media?.setPeople(
      room.people.filter((person) => person.id !== me),
      maySpeak,
    );
  }

  let reading: Promise<void> | undefined;
  let isStale = false;
  /** One read at a time: changes that come during it cost one more, however many they are. */
  function read(): Promise<void> {
    isStale = true;
    reading ??= (async () => {
      while (isStale && !isDone) {
        isStale = false;
        // The next beat reads again, and gives up in the end.
        const room = await getRoom(id, device).catch(() => null);
        if (!room || isDone) continue;
        heardAt = Date.now();
        if ('out' in room) finish(room.out);
        else follow(room);
      }
    })().finally(() => {
      reading = undefined;
    });
    return reading;
  }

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
    const staying = setInterval(() => {
      if (Date.now() - heardAt > PATIENCE_MS) finish('lost');
      else void stayInRoom(id).then(read);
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
  async function use(source: 'microphone' | PictureSource) {
    const [kind, name] =
      source === 'microphone' ? (['audio', 'microphone'] as const) : (['video', 'camera'] as const);
    await capture.open(source);
    try {
      if (getState().captured.tracks[kind]) await setMySeat(id, { [name]: true });
    } catch (error) {
      capture.close(kind);
      throw error;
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
    async setMicrophone(on: boolean) {
      if (on) return use('microphone');
      capture.close('audio');
      await setMySeat(id, { microphone: false });
    },
    async setCamera(on: boolean) {
      if (on) return use(defaultCamera());
      capture.close('video');
      await setMySeat(id, { camera: false });
    },
    flipCamera: () => use(getState().captured.picture?.source === 'front' ? 'back' : 'front'),
    setHand: (hand: boolean) => setMySeat(id, { hand }),
  };
}
