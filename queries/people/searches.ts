/*
 * Keeps two lists per person in Supabase: searches saved under a name, and a history of searches
 * made. The two reads go through `unwrap` and give plain rows. The writes hand back Supabase's own
 * answer, so a refusal reaches the caller in its `error` field and has to be looked at there.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface SavedSearchRow {
  id: string;
  name: string;
  query: string;
}

export interface SearchHistoryRow {
  id: string;
  query: string;
  result_count: number | null;
}

const NEWEST = { ascending: false };

/**
 * `pinned` decides first, and the time of creation only orders rows that are equal in it.
 */
export const listSavedSearches = (me: string): Promise<SavedSearchRow[]> =>
  unwrap(
    supabase
      .from('saved_searches')
      .select('id, name, query')
      .eq('user_id', me)
      .order('pinned', NEWEST)
      .order('created_at', NEWEST),
  );

/** Under a name that is taken, it replaces the other. */
export const saveSearch = async (me: string, { name, query }: { name: string; query: string }) =>
  supabase
    .from('saved_searches')
    .upsert({ user_id: me, name: name.trim(), query }, { onConflict: 'user_id,name' });

export const deleteSavedSearch = async (id: string) => supabase.from('saved_searches').delete().eq('id', id);

/**
 * An insert, not an upsert: searching for the same words again is sent as a row of its own, with
 * its own count.
 */
export const recordSearch = async (me: string, query: string, resultCount: number) =>
  supabase.from('search_history').insert({ user_id: me, query, result_count: resultCount });

export const listSearchHistory = (me: string, limit: number): Promise<SearchHistoryRow[]> =>
  unwrap(
    supabase
      .from('search_history')
      .select('id, query, result_count')
      .eq('user_id', me)
      .order('created_at', NEWEST)
      .limit(limit),
  );

export const clearSearchHistory = async (me: string) =>
  supabase.from('search_history').delete().eq('user_id', me);
