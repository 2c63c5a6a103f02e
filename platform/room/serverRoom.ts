/*
 * Joins a room on a LiveKit server and translates between its events and the shared room
 * interface. Arriving tracks are played or given an address, and the way to undo that is kept
 * until they go or the room is left. Sending works by comparison: `publish` and changed
 * permissions both start `publishWanted`, which brings what is published in line with what is
 * wanted.
 */
import { ConnectionState, Room, RoomEvent, Track } from 'livekit-client';
import { TRACK_KINDS, type Tracks } from '@/platform/peerLink';
import type { Other, RoomMedia, RoomMediaOptions } from '@/platform/room/roomMedia';
import { addressOf, forgetAddress, playSound } from '@/platform/rtc';

interface ServerRoomOptions extends RoomMediaOptions {
  url: string;
  token: string;
  /** The server has let go of us, and its client has given up. */
  onLost(): void;
}

const SOURCES = { audio: Track.Source.Microphone, video: Track.Source.Camera };

/** A room on the media server, which also enforces who may send. */
export async function joinServerRoom(options: ServerRoomOptions): Promise<RoomMedia> {
  const { url, token, limits, onReception, onLost } = options;
  const room = new Room({
    dynacast: true,
    // The tracks are ours: the server's client must not end them.
    stopLocalTrackOnUnpublish: false,
    publishDefaults: limits && {
      audioPreset: { maxBitrate: limits.audio },
      videoEncoding: { maxBitrate: limits.video },
    },
  });
  const pictures: Record<string, string> = {};
  const releases = new Map<Track, () => void>();
  const published: Tracks = { audio: null, video: null };
  let wanted: Tracks = { audio: null, video: null };
  let others: Other[] = [];
  // Publishing runs one after another, since two at once would compare against the same
  // `published` and could send a track twice. A failure is logged and doesn't block the next run.
  let turn: Promise<unknown> = Promise.resolve();

  // There is one connection for the whole room, so either nobody is unreached or all the others
  // are.
  const tell = () =>
    onReception({
      pictures: { ...pictures },
      speaking: room.activeSpeakers.map(({ identity }) => identity),
      unreached: room.state === ConnectionState.Connected ? [] : others.map(({ id }) => id),
    });

  function receive(track: Track, from: string) {
    if (track.kind === Track.Kind.Audio) return playSound(track.mediaStreamTrack);
    const address = addressOf(track.mediaStreamTrack);
    pictures[from] = address;
    return () => {
      forgetAddress(address);
      // A newer picture of the same person may have taken the place already, and it must stay.
      if (pictures[from] === address) delete pictures[from];
    };
  }

  async function publishWanted() {
    const { localParticipant: own } = room;
    for (const kind of TRACK_KINDS) {
      // Without permission the wanted track counts as none, so a published one is withdrawn;
      // `wanted` keeps it for when permission comes back.
      const [old, next] = [published[kind], own.permissions?.canPublish ? wanted[kind] : null];
      if (old === next) continue;
      if (old) await own.unpublishTrack(old);
      // Cleared before publishing, so that after a failure the next run tries again instead of
      // taking the track as sent.
      published[kind] = null;
      if (next) await own.publishTrack(next, { source: SOURCES[kind] });
      published[kind] = next;
    }
  }

  const publishInTurn = () => {
    turn = turn.then(publishWanted).catch((error) => console.warn('[room]', error?.message));
  };

  function leave() {
    // Comes first, so that leaving on purpose isn't reported as a loss. `false` below keeps our
    // own tracks running.
    room.removeAllListeners();
    for (const release of releases.values()) release();
    void room.disconnect(false);
  }

  room
    .on(RoomEvent.TrackSubscribed, (track, _, { identity }) => {
      releases.set(track, receive(track, identity));
      tell();
    })
    .on(RoomEvent.TrackUnsubscribed, (track) => {
      releases.get(track)?.();
      releases.delete(track);
      tell();
    })
    .on(RoomEvent.ActiveSpeakersChanged, tell)
    .on(RoomEvent.ConnectionStateChanged, tell)
    // The server may hear that I have the floor a moment after I do.
    .on(RoomEvent.ParticipantPermissionsChanged, publishInTurn);
  await room.connect(url, token);
  // Added only once connected: a join that fails rejects the promise and doesn't call `onLost` as
  // well.
  room.on(RoomEvent.Disconnected, onLost);

  return {
    setPeople(next) {
      others = next;
    },
    publish(next) {
      wanted = next;
      publishInTurn();
    },
    leave,
  };
}
