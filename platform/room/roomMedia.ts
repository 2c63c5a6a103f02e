import type { TrackKind, Tracks } from '@/platform/peerLink';

/** Somebody else in the room, as the database lets them be. */
export interface Other {
  id: string;
  maySpeak: boolean;
  /** Only then are they heard: nobody sounds while shown as muted. */
  microphoneOn: boolean;
}

/** What arrives of the others. */
export interface Reception {
  /** The address of each person's picture. */
  pictures: Record<string, string>;
  speaking: string[];
  /** Those with whom a connection is wanted and doesn't stand. */
  unreached: string[];
}

export interface RoomMediaOptions {
  me: string;
  limits?: Record<TrackKind, number>;
  onReception(reception: Reception): void;
}

/** Sound and picture of a room, whoever carries them: a media server, or the phones among themselves. */
export interface RoomMedia {
  /** Who is there, and whether I may speak. */
  setPeople(others: Other[], iMaySpeak: boolean): void;
  /** What I send; none mutes. */
  publish(tracks: Tracks): void;
  leave(): void;
}
