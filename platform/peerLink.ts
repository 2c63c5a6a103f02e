import { uuid } from '@/platform/random';
import { addressOf, forgetAddress, playSound } from '@/platform/rtc';

// One connection between two phones, for calls and rooms alike. It has a line for sound and one for picture from the
// start, so switching a camera on needs no new agreement. One side offers, and whenever something is lost or breaks
// it says its offer again or begins a new attempt; the other side only ever answers.

export type TrackKind = 'audio' | 'video';
export type Tracks = Record<TrackKind, MediaStreamTrack | null>;
export const TRACK_KINDS = ['audio', 'video'] as const;

type Signal =
  | { type: 'ready'; from: string }
  | { type: 'offer' | 'answer'; from: string; attempt: string; sdp: string }
  | { type: 'candidate'; attempt: string; candidate: RTCIceCandidateInit };

export interface PeerLinkOptions {
  iceServers: RTCIceServer[];
  /** Otherwise only through the relay, so that neither learns the other's address. */
  direct: boolean;
  offers: boolean;
  tracks: Tracks;
  /** Bits a second. */
  limits?: Record<TrackKind, number>;
  send(signal: object): void;
  onConnected(connected: boolean): void;
  /** The address of the other's picture, which is new with each attempt. */
  onPicture(address: string): void;
}

interface Attempt {
  id: string;
  connection: RTCPeerConnection;
  /** The other side's link, once it has answered. */
  answeredBy?: string;
  /** When to give it up, unless it is connected by then. */
  giveUpAt: number;
  release: (() => void)[];
}

const LOOK_EVERY_MS = 1500;
const TIME_TO_CONNECT_MS = 10_000;
/** A connection that has gone quiet often comes back by itself. */
const TIME_TO_RECOVER_MS = 3000;

export type PeerLink = ReturnType<typeof createPeerLink>;

export function createPeerLink(options: PeerLinkOptions) {
  const { offers, send, limits } = options;
  const me = uuid();
  const tracks = { ...options.tracks };
  let attempt: Attempt | undefined;
  let audible = true;
  let closed = false;
  let turn: Promise<unknown> = Promise.resolve();

  /** Descriptions and candidates only make sense in order. A step that fails leaves it to the next attempt. */
  function inTurn(step: () => unknown) {
    turn = turn
      .then(() => closed || step())
      .catch((error) => closed || console.warn('[link]', error?.message));
  }

  const linesOf = (kind: TrackKind) =>
    attempt?.connection.getTransceivers().filter(({ receiver }) => receiver.track?.kind === kind) ?? [];

  function applyAudible() {
    for (const { receiver } of linesOf('audio')) receiver.track.enabled = audible;
  }

  function drop() {
    for (const release of attempt?.release ?? []) release();
    attempt?.connection.close();
    attempt = undefined;
  }

  function open(id: string): RTCPeerConnection {
    if (attempt) options.onConnected(false);
    drop();
    const connection = new RTCPeerConnection({
      iceServers: options.iceServers,
      iceTransportPolicy: options.direct ? 'all' : 'relay',
      bundlePolicy: 'max-bundle',
    });
    const mine: Attempt = { id, connection, giveUpAt: Date.now() + TIME_TO_CONNECT_MS, release: [] };
    attempt = mine;
    connection.addEventListener('icecandidate', ({ candidate }) => {
      if (candidate) send({ type: 'candidate', attempt: id, candidate: candidate.toJSON() });
    });
    connection.addEventListener('track', ({ track }) => {
      if (track.kind === 'audio') {
        track.enabled = audible;
        return void mine.release.push(playSound(track));
      }
      const address = addressOf(track);
      mine.release.push(() => forgetAddress(address));
      options.onPicture(address);
    });
    connection.addEventListener('connectionstatechange', () => {
      if (attempt !== mine) return;
      const state = connection.connectionState;
      if (state === 'connected' && limits) inTurn(() => applyLimits(limits));
      if (state === 'disconnected') mine.giveUpAt = Date.now() + TIME_TO_RECOVER_MS;
      options.onConnected(state === 'connected');
    });
    return connection;
  }

  async function applyLimits(bits: Record<TrackKind, number>) {
    for (const kind of TRACK_KINDS) {
      for (const { sender } of linesOf(kind)) {
        const parameters = sender.getParameters();
        for (const encoding of parameters.encodings) encoding.maxBitrate = bits[kind];
        await sender.setParameters(parameters);
      }
    }
  }

  async function attachTracks() {
    for (const kind of TRACK_KINDS) {
      const [line] = linesOf(kind);
      if (!line) continue;
      line.direction = 'sendrecv';
      if (line.sender.track !== tracks[kind]) await line.sender.replaceTrack(tracks[kind]);
    }
  }

  /** With every candidate found so far, so saying it again makes up for all that was lost. */
  function sayDescription() {
    const description = attempt?.connection.localDescription;
    if (description) send({ type: description.type, sdp: description.sdp, attempt: attempt?.id, from: me });
  }

  async function offer() {
    const connection = open(uuid());
    for (const kind of TRACK_KINDS)
      connection.addTransceiver(tracks[kind] ?? kind, { direction: 'sendrecv' });
    await connection.setLocalDescription(await connection.createOffer());
    sayDescription();
  }

  async function answer(id: string, sdp: string) {
    if (id !== attempt?.id) {
      const connection = open(id);
      await connection.setRemoteDescription({ type: 'offer', sdp });
      await attachTracks();
      await connection.setLocalDescription(await connection.createAnswer());
    }
    sayDescription();
  }

  async function take(signal: Signal) {
    if (signal.type === 'offer') return offers || answer(signal.attempt, signal.sdp);
    if (!attempt) return;
    if (signal.type === 'ready') {
      if (!offers || attempt.answeredBy === signal.from) return;
      return attempt.answeredBy ? offer() : sayDescription();
    }
    if (signal.attempt !== attempt.id) return;
    const { connection } = attempt;
    if (signal.type === 'candidate')
      return connection.remoteDescription && connection.addIceCandidate(signal.candidate);
    if (!offers || attempt.answeredBy) return;
    attempt.answeredBy = signal.from;
    attempt.giveUpAt = Date.now() + TIME_TO_CONNECT_MS;
    await connection.setRemoteDescription({ type: 'answer', sdp: signal.sdp });
  }

  function look() {
    if (attempt?.connection.connectionState === 'connected') return;
    if (!offers) return send({ type: 'ready', from: me });
    if (!attempt || Date.now() > attempt.giveUpAt) return offer();
    if (!attempt.answeredBy) sayDescription();
  }
  inTurn(look);
  const looking = setInterval(() => inTurn(look), LOOK_EVERY_MS);

  return {
    /** What the other side has sent. */
    receive: (signal: unknown) => inTurn(() => take(signal as Signal)),
    /** The channel is joined: what was said before went nowhere. */
    wake: () => inTurn(look),
    setTracks(next: Tracks) {
      Object.assign(tracks, next);
      inTurn(attachTracks);
    },
    setAudible(on: boolean) {
      audible = on;
      applyAudible();
    },
    /** How much has come so far, and how loud each side is now, from 0 to 1. */
    async measure() {
      const figures = { bytes: 0, level: 0, ownLevel: 0 };
      // A connection that closes while it is asked has nothing to tell.
      const report = await attempt?.connection.getStats().catch(() => undefined);
      report?.forEach(({ type, bytesReceived = 0, audioLevel = 0 }) => {
        if (type === 'media-source') figures.ownLevel += audioLevel;
        if (type !== 'inbound-rtp') return;
        figures.bytes += bytesReceived;
        figures.level += audioLevel;
      });
      return figures;
    },
    close() {
      closed = true;
      clearInterval(looking);
      drop();
    },
  };
}
