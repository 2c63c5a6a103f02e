/*
 * Pure rules for playlist tracks, shared by the forms, the rows and the player. They sort
 * addresses by service, complete typed links, decide which tracks may play in the app and in what
 * order, and write the text for sharing. Nothing here changes the lists it is given.
 */
import { appLink } from '@/lib/navigation/links';
import { countOf } from '@/lib/text/amounts';
import { dotted } from '@/lib/text/words';
import type { PlaylistRow, PlaylistTrackRow } from '@/queries/everyday/music';
import { isOurMedia } from '@/queries/upload';

export type TrackSource = 'youtube' | 'spotify' | 'soundcloud' | 'web';

/**
 * A domain counts only at the start or after '//' or a dot, and only with a slash behind it. That
 * admits 'open.spotify.com/' but not 'notspotify.com/'.
 */
const SERVICES: [TrackSource, RegExp][] = [
  ['youtube', /(^|\/\/|\.)(youtube\.com|youtu\.be)\//i],
  ['spotify', /(^|\/\/|\.)spotify\.com\//i],
  ['soundcloud', /(^|\/\/|\.)(soundcloud\.com|snd\.sc)\//i],
];

/**
 * The patterns carry no `g` flag, so `test` remembers no position between calls.
 */
export const trackSource = (address: string): TrackSource =>
  SERVICES.find(([, domains]) => domains.test(address))?.[0] ?? 'web';

/** A typed link as it is stored; `null` when it is none. */
export function completeLink(typed: string): string | null {
  const text = typed.trim();
  const link = /^https?:\/\//i.test(text) ? text : `https://${text.replace(/^\/+/, '')}`;
  // The host needs a dot with something after it. Spaces inside are encoded rather than refused.
  return /^https?:\/\/[^\s/]+\.\S/i.test(link) ? link.replace(/\s/g, encodeURIComponent) : null;
}

/**
 * Only the last ending goes: 'a.b.mp3' becomes 'a.b'.
 */
export const titleOfFile = (name: string) => name.replace(/\.[a-z0-9]+$/i, '').replace(/_+/g, ' ');

type Source = Pick<PlaylistTrackRow, 'id' | 'kind' | 'track_url'>;

/** Only our own files: a playlist must not make somebody's phone fetch an outside address. */
export const playsHere = (track: Source) => track.kind === 'file' && isOurMedia(track.track_url);

export function trackAfter<Track extends Source>(tracks: Track[], id: string): Track | undefined {
  const index = tracks.findIndex((track) => track.id === id);
  // Without the check, an unknown id (-1) would slice from 0 and start the list over.
  return index < 0 ? undefined : tracks.slice(index + 1).find(playsHere);
}

/**
 * The -1 makes the first position 0 in an empty list. Gaps are not filled: 0 and 4 give 5.
 */
export const nextPosition = (tracks: Pick<PlaylistTrackRow, 'position'>[]) =>
  Math.max(-1, ...tracks.map(({ position }) => position)) + 1;

/** The list with a track one step up or down, numbered anew. */
export function moved(tracks: PlaylistTrackRow[], id: string, step: -1 | 1): PlaylistTrackRow[] {
  const index = tracks.findIndex((track) => track.id === id);
  const [track, other] = [tracks[index], tracks[index + step]];
  // At either end, or for an unknown id, the same array comes back.
  if (!track || !other) return tracks;
  // Moving C up in A, B, C gives A 0, C 1, B 2; old gaps close as well.
  return tracks.map((each, position) => ({
    ...(each === track ? other : each === other ? track : each),
    position,
  }));
}

export const trackCount = (count: number) => countOf(count, 'track');

export const audienceOf = ({ is_public }: PlaylistRow) => (is_public ? 'Anyone with the link' : 'Only you');

const SHARED_TRACKS = 5;

export function playlistShareText(
  playlist: Pick<PlaylistRow, 'id' | 'name'>,
  tracks: Pick<PlaylistTrackRow, 'title' | 'artist'>[],
): string {
  const more = tracks.length - SHARED_TRACKS;
  return [
    `🎵 ${dotted(playlist.name, trackCount(tracks.length))}`,
    ...tracks
      .slice(0, SHARED_TRACKS)
      .map(({ title, artist }, index) => `${index + 1}. ${title}${artist ? ` – ${artist}` : ''}`),
    ...(more > 0 ? [`…and ${more} more`] : []),
    appLink(`/music/${playlist.id}`),
  ].join('\n');
}
