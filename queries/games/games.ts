/*
 * Reads and writes the game catalogue, one gaming profile per person and the games on a person's
 * list. The reads go through `unwrap`, so callers get plain rows or a thrown error, while the two
 * upserts return the query itself and leave its `error` to the caller. Adding a game is the one
 * write with a fallback, which turns a name clash into a lookup of the stored game.
 */
import { containsPattern } from '@/lib/backend/containsPattern';
import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export const GAME_PLATFORMS = ['Mobile', 'PC', 'PlayStation', 'Xbox', 'Switch'] as const;

export interface GameRow {
  id: string;
  name: string;
  publisher: string | null;
  cover_url: string | null;
  is_official: boolean;
}

export interface GameProfile {
  user_id: string;
  gamertag: string | null;
  bio: string | null;
}

export interface UserGame {
  game_id: string;
  handle: string | null;
  platform: string | null;
  added_at: string;
  game: GameRow;
}

const GAME = 'id, name, publisher, cover_url, is_official';

/** Whether a write was refused because its name or gamertag is somebody else's. */
export const isTaken = (error: unknown) => (error as { code?: string } | null)?.code === '23505';

/**
 * Descending order is needed because false sorts before true. The limit cuts after sorting, so in
 * a larger catalogue the unofficial games late in the alphabet drop out first.
 */
export const listGames = (): Promise<GameRow[]> =>
  unwrap(
    supabase.from('games').select(GAME).order('is_official', { ascending: false }).order('name').limit(500),
  );

export const getGame = (id: string): Promise<GameRow | null> =>
  unwrap(supabase.from('games').select(GAME).eq('id', id).maybeSingle());

/**
 * Case is kept: "  Chess \t Master " becomes "Chess Master".
 */
export const cleanGameName = (typed: string) => typed.trim().replace(/\s+/g, ' ');

/** Adds a game to the catalogue, or finds the one that has this name already. Throws when neither works. */
export async function addCustomGame(userId: string, typed: string): Promise<GameRow> {
  const name = cleanGameName(typed);
  try {
    return await unwrap(supabase.from('games').insert({ name, created_by: userId }).select(GAME).single());
  } catch (error) {
    if (!isTaken(error)) throw error;
    const alike = await unwrap(supabase.from('games').select(GAME).ilike('name', containsPattern(name)));
    // The pattern search only narrows the candidates. For a typed "chess" this takes "Chess" and
    // passes over "Chess Pro".
    const stored = alike.find((game) => game.name.toLowerCase() === name.toLowerCase());
    if (!stored) throw error;
    return stored;
  }
}

export const getGameProfile = (userId: string): Promise<GameProfile | null> =>
  unwrap(supabase.from('game_profiles').select('user_id, gamertag, bio').eq('user_id', userId).maybeSingle());

/**
 * The conflict target covers `user_id` alone, so a clash on another unique column still comes back
 * as an error that `isTaken` recognises.
 */
export const saveGameProfile = (userId: string, profile: Omit<GameProfile, 'user_id'>) =>
  supabase.from('game_profiles').upsert({ user_id: userId, ...profile }, { onConflict: 'user_id' });

export const listUserGames = (userId: string): Promise<UserGame[]> =>
  unwrap(
    supabase
      .from('user_games')
      .select(`game_id, handle, platform, added_at, game:games (${GAME})`)
      .eq('user_id', userId)
      .order('added_at', { ascending: false }),
  );

/**
 * Saving the same game again updates its one row. `added_at` isn't sent, so an edit doesn't set it
 * from here.
 */
export const saveUserGame = (userId: string, gameId: string, entry: Pick<UserGame, 'handle' | 'platform'>) =>
  supabase
    .from('user_games')
    .upsert({ user_id: userId, game_id: gameId, ...entry }, { onConflict: 'user_id,game_id' });

export const removeUserGame = (userId: string, gameId: string) =>
  changed(supabase.from('user_games').delete().eq('user_id', userId).eq('game_id', gameId).select('game_id'));
