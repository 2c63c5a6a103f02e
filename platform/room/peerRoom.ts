/*
 * Carries a room without a media server, by one link and one signalling channel for each person
 * who is worth connecting to. `setPeople` decides which links exist and who is audible, and
 * `publish` hands the same tracks to each of them. Links report connections and pictures into
 * their entry in `peers`, a timer measures loudness, and both lead to `tell`, which sends out the
 * whole state afresh.
 */
import { createPeerLink, type PeerLink, type Tracks } from '@/platform/peerLink';
import type { RoomMedia, RoomMediaOptions } from '@/platform/room/roomMedia';

interface PeerRoomOptions extends RoomMediaOptions {
  iceServers: RTCIceServer[];
  /** A channel that only I and this person are in. */
  openChannel(
    otherId: string,
    onSignal: (signal: unknown) => void,
    onJoined: () => void,
  ): { send(signal: object): void; close(): void };
}

interface Peer {
  link: PeerLink;
  close(): void;
  connected: boolean;
  picture?: string;
}

const LISTEN_EVERY_MS = 400;
/** Louder than a quiet room. */
const SPEAKING_LEVEL = 0.02;

/** A connection to everybody with whom there is something to hear, always by the relay: they may be strangers. */
export function joinPeerRoom({
  me,
  iceServers,
  limits,
  openChannel,
  onReception,
}: PeerRoomOptions): RoomMedia {
  const peers = new Map<string, Peer>();
  // Kept for links that are made later; those that exist get new tracks through `setTracks`.
  let tracks: Tracks = { audio: null, video: null };
  let speaking: string[] = [];

  function tell() {
    const all = [...peers];
    onReception({
      pictures: Object.fromEntries(all.flatMap(([id, { picture }]) => (picture ? [[id, picture]] : []))),
      speaking,
      unreached: all.filter(([, peer]) => !peer.connected).map(([id]) => id),
    });
  }

  function connect(id: string): Peer {
    // The callbacks use `link`, which is set only further down, so `openChannel` must not call
    // them before it returns.
    const channel = openChannel(
      id,
      (signal) => link.receive(signal),
      () => link.wake(),
    );
    const change = (next: Partial<Peer>) => {
      Object.assign(peer, next);
      tell();
    };
    // Both sides compare the same two ids, so just one of them offers: between "a" and "b" it is
    // "a".
    const link = createPeerLink({
      iceServers,
      limits,
      tracks,
      direct: false,
      offers: me < id,
      send: channel.send,
      onConnected: (connected) => change({ connected }),
      onPicture: (picture) => change({ picture }),
    });
    const close = () => {
      link.close();
      channel.close();
      peers.delete(id);
    };
    const peer: Peer = { link, close, connected: false };
    peers.set(id, peer);
    return peer;
  }

  const listening = setInterval(async () => {
    const levels = await Promise.all(
      [...peers].map(async ([id, { link }]) => ({ id, ...(await link.measure()) })),
    );
    const now = levels.filter(({ level }) => level > SPEAKING_LEVEL).map(({ id }) => id);
    if (tracks.audio && levels.some(({ ownLevel }) => ownLevel > SPEAKING_LEVEL)) now.push(me);
    if (now.join() === speaking.join()) return;
    speaking = now;
    tell();
  }, LISTEN_EVERY_MS);

  return {
    setPeople(others, iMaySpeak) {
      // Two people who may only listen have nothing to send each other, so they get no link.
      const wanted = others.filter(({ maySpeak }) => maySpeak || iMaySpeak);
      // `close` deletes the entry from the map during this loop, which a Map allows.
      for (const [id, peer] of peers) if (!wanted.some((other) => other.id === id)) peer.close();
      for (const { id, maySpeak, microphoneOn } of wanted) {
        (peers.get(id) ?? connect(id)).link.setAudible(maySpeak && microphoneOn);
      }
      tell();
    },
    publish(next) {
      tracks = next;
      for (const { link } of peers.values()) link.setTracks(next);
    },
    leave() {
      clearInterval(listening);
      for (const peer of peers.values()) peer.close();
    },
  };
}
