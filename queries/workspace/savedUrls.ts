/*
 * Lists, saves and deletes links in one table, where a new row brings its id along from the
 * caller.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface SavedUrlRow {
  id: string;
  url: string;
  title: string | null;
  tags: string[];
  notes: string | null;
}

/**
 * There is no further page: with 130 links saved, the oldest 30 are not listed.
 */
const MOST_LISTED = 100;

/** The newest first. */
export const listSavedUrls = (): Promise<SavedUrlRow[]> =>
  unwrap(
    supabase
      .from('saved_external_urls')
      .select('id, url, title, tags, notes')
      .order('created_at', { ascending: false })
      .limit(MOST_LISTED),
  );

export const saveExternalUrl = (link: SavedUrlRow) => made(supabase.from('saved_external_urls').insert(link));

export const deleteSavedUrl = (id: string) =>
  changed(supabase.from('saved_external_urls').delete().eq('id', id).select('id'));
