/*
 * Keeps playlists with their tracks, and what each person is playing now. Opening a playlist by
 * its id goes through two database functions, playlist_by_link for the playlist and tracks_by_link
 * for its tracks, while edits go straight to the tables. The now_playing table has one row per
 * person, which recordPlay, setNowPlayingVisible and clearNowPlaying share: each writes only its
 * own columns, so a play doesn't touch the visibility and a change of visibility doesn't touch the
 * track.
 */
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type PlaylistRow = Tables<'playlists'>;
export type PlaylistTrackRow = Tables<'playlist_tracks'>;
export type NowPlayingRow = Tables<'now_playing'>;
export type PlaylistFields = Pick<PlaylistRow, 'name' | 'description' | 'is_public'>;
type Played = Pick<PlaylistTrackRow, 'track_url' | 'title' | 'artist'>;

const DAY_MS = 86_400_000;
const MOST_FRIENDS = 30;

export async function listMyPlaylists(me: string) {
  const rows = await unwrap(
    supabase
      .from('playlists')
      .select('*, playlist_tracks(count)')
      .eq('owner_id', me)
      .order('created_at', { ascending: false }),
  );
  // The embedded count arrives as a list with one object: [{ count: 12 }] becomes a track_count of
  // 12, and an empty list becomes 0.
  return rows.map(({ playlist_tracks, ...playlist }) => ({
    ...playlist,
    track_count: playlist_tracks[0]?.count ?? 0,
  }));
}

/** My own, or anybody's that is open to those who have its link. */
export async function getPlaylist(id: string) {
  // The function answers with a list, so no match leaves `playlist` undefined and the caller gets
  // null. The owner is read second because the id comes from the playlist; an owner who can't be
  // read comes back as null beside it.
  const [playlist] = await unwrap(supabase.rpc('playlist_by_link', { p_id: id }));
  if (!playlist) return null;
  const owner = await unwrap(
    supabase.from('users').select('username, display_name').eq('id', playlist.owner_id).maybeSingle(),
  );
  return { ...playlist, owner };
}

export const listPlaylistTracks = (playlistId: string): Promise<PlaylistTrackRow[]> =>
  unwrap(supabase.rpc('tracks_by_link', { p_id: playlistId }));

export const createPlaylist = (fields: PlaylistFields, id?: string) =>
  unwrap(
    madeRow(
      id,
      supabase
        .from('playlists')
        .insert({ ...fields, id, name: fields.name.trim() })
        .select('id')
        .single(),
    ),
  );

/**
 * An update that matches no row is no error to the backend. The select returns the ids it touched,
 * so an empty list tells that nothing was changed.
 */
export const updatePlaylist = (id: string, patch: Partial<PlaylistFields>) =>
  changed(supabase.from('playlists').update(patch).eq('id', id).select('id'));

export const deletePlaylist = (id: string) =>
  changed(supabase.from('playlists').delete().eq('id', id).select('id'));

export const addTrack = (
  playlistId: string,
  position: number,
  track: Played & { kind: 'link' | 'file' },
  id?: string,
) =>
  madeRow(
    id,
    supabase
      .from('playlist_tracks')
      .insert({ ...track, id, playlist_id: playlistId, position })
      .select('id')
      .single(),
  );

export const updateTrack = (id: string, patch: Pick<PlaylistTrackRow, 'title' | 'artist'>) =>
  changed(supabase.from('playlist_tracks').update(patch).eq('id', id).select('id'));

export const deleteTrack = (id: string) =>
  changed(supabase.from('playlist_tracks').delete().eq('id', id).select('id'));

export const reorderTracks = (ids: string[]) => supabase.rpc('reorder_tracks', { p_track_ids: ids });

/** Notes a play in the history and as what is playing now. Who may see that stays as it was. */
export async function recordPlay({ track_url, title, artist }: Played) {
  // Built from three named fields, since a caller may pass a whole track row, whose id and
  // position don't belong in these tables.
  const played = { track_url, title, artist };
  await supabase.from('listening_history').insert(played);
  return supabase
    .from('now_playing')
    .upsert({ ...played, updated_at: new Date().toISOString() }, { onConflict: 'user_id' });
}

/**
 * The upsert also works before the first play. The row then has no track, and the reads for others
 * leave it out by their filter on track_url.
 */
export const setNowPlayingVisible = (visible: boolean) =>
  supabase.from('now_playing').upsert({ visible }, { onConflict: 'user_id' });

/**
 * Empties the row instead of deleting it, so that the choice of visibility outlives the track.
 */
export const clearNowPlaying = (me: string) =>
  supabase
    .from('now_playing')
    .update({ track_url: null, title: null, artist: null, updated_at: new Date().toISOString() })
    .eq('user_id', me);

/**
 * Without the filters of getNowPlaying, so my own row comes back even when it is hidden or
 * emptied.
 */
export const getMyNowPlaying = (me: string) =>
  unwrap(supabase.from('now_playing').select().eq('user_id', me).maybeSingle());

/** What somebody played last and shows to me, however long ago. */
export const getNowPlaying = (userId: string) =>
  unwrap(
    supabase
      .from('now_playing')
      .select()
      .eq('user_id', userId)
      .eq('visible', true)
      .not('track_url', 'is', null)
      .maybeSingle(),
  );

/** What those who count me as a friend played in the last day, the latest first. */
export const listFriendsNowPlaying = (me: string) =>
  unwrap(
    supabase
      .from('now_playing')
      .select('*, user:users(username, display_name, avatar_url)')
      .neq('user_id', me)
      .eq('visible', true)
      .not('track_url', 'is', null)
      .gte('updated_at', new Date(Date.now() - DAY_MS).toISOString())
      .order('updated_at', { ascending: false })
      .limit(MOST_FRIENDS),
  );
