/*
 * Stores the results people enter for a game and reads them back as a personal history or a
 * leaderboard. The history comes straight from the table, but the ranking is computed by a
 * database function, so its order and totals aren't decided here.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export type Outcome = 'win' | 'loss' | 'draw';

export interface MatchRow {
  id: string;
  game_id: string;
  user_id: string;
  /**
   * Plain text, wider than `Outcome`: reading a row doesn't check the value.
   */
  outcome: string;
  score: number | null;
  opponent: string | null;
  played_at: string;
}

export interface LeaderboardEntry {
  user_id: string;
  display_name: string | null;
  username: string | null;
  avatar_url: string | null;
  handle: string | null;
  wins: number;
  losses: number;
  draws: number;
  best_score: number | null;
}

/**
 * An opponent of only spaces is stored as null. Without an `id` the field drops out of the JSON
 * that is sent, so the database has to supply one.
 */
export const recordMatch = (
  userId: string,
  gameId: string,
  { outcome, score, opponent }: { outcome: Outcome; score: number | null; opponent: string },
  id?: string,
) =>
  made(
    supabase
      .from('match_history')
      .insert({ id, user_id: userId, game_id: gameId, outcome, score, opponent: opponent.trim() || null }),
  );

export const listMyMatches = (userId: string, gameId: string, limit = 30): Promise<MatchRow[]> =>
  unwrap(
    supabase
      .from('match_history')
      .select('id, game_id, user_id, outcome, score, opponent, played_at')
      .eq('user_id', userId)
      .eq('game_id', gameId)
      .order('played_at', { ascending: false })
      .limit(limit),
  );

/**
 * Selecting the id makes the delete return the rows it hit; a bare delete that matches nothing
 * reports no error.
 */
export const deleteMatch = (id: string) =>
  changed(supabase.from('match_history').delete().eq('id', id).select('id'));

/** Best first: by wins, then by best score. With a drel, its members only. */
export const getLeaderboard = (gameId: string, drelId?: string, limit = 50): Promise<LeaderboardEntry[]> =>
  unwrap(supabase.rpc('game_leaderboard', { p_game: gameId, p_drel: drelId, p_limit: limit }));
