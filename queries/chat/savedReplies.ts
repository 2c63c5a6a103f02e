/*
 * Stores a user's saved replies and finds the ones that fit what is being typed. Shortcuts go
 * through the same normalising when they are saved and when they are looked up, so typing "/Hi"
 * finds a reply stored as "hi". The composer's list is sorted by use and the matching keeps that
 * order, while the other list goes by shortcut.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** A text that somebody sends often, called up by "/" and its shortcut. */
export interface SavedReply {
  id: string;
  user_id: string;
  /** Without the slash, in lower case. */
  shortcut: string;
  content: string;
  use_count: number;
  updated_at: string;
}

/**
 * Trims first, so that slashes behind leading spaces go too: "  //Hi " becomes "hi". A slash
 * further in stays.
 */
const normalised = (shortcut: string) => shortcut.trim().replace(/^\/+/, '').toLowerCase();

// ---------------------------------------------------------------------------------------------- in the composer

/** The most used first. Throws when they can't be read. */
export async function listSnippets(me: string): Promise<SavedReply[]> {
  const { data, error } = await supabase
    .from('saved_replies')
    .select('*')
    .eq('user_id', me)
    .order('use_count', { ascending: false })
    .order('shortcut');
  if (error) throw error;
  return data;
}

export function matchSnippets(replies: SavedReply[], typed: string, most = 8): SavedReply[] {
  const beginning = normalised(typed);
  // A lone "/" leaves an empty beginning, which fits every shortcut, so the first `most` replies
  // come back.
  return replies.filter(({ shortcut }) => shortcut.toLowerCase().startsWith(beginning)).slice(0, most);
}

/** Nobody waits for it: a use that is not counted only changes the order. */
export function noteSnippetUsed(id: string): void {
  // The query is sent only once `then` is called; the empty second handler swallows a rejection.
  supabase.rpc('use_saved_reply', { p_id: id }).then(undefined, () => {});
}

// ---------------------------------------------------------------------------------------------- keeping them

export const listSavedReplies = (me: string): Promise<SavedReply[]> =>
  unwrap(supabase.from('saved_replies').select('*').eq('user_id', me).order('shortcut'));

/**
 * 23505 is the Postgres code for a broken unique constraint. Other errors, and `null` for success,
 * pass through unchanged.
 */
const worded = (error: { message: string; code?: string } | null, shortcut: string) => ({
  error:
    error?.code === '23505' ? { message: `You already have a reply under /${normalised(shortcut)}.` } : error,
});

export async function createSavedReply(me: string, shortcut: string, content: string, id?: string) {
  const { error } = await made(
    supabase
      .from('saved_replies')
      .insert({ id, user_id: me, shortcut: normalised(shortcut), content: content.trim() }),
  );
  return worded(error, shortcut);
}

export async function updateSavedReply(id: string, shortcut: string, content: string) {
  const values = {
    shortcut: normalised(shortcut),
    content: content.trim(),
    updated_at: new Date().toISOString(),
  };
  // Selecting `id` returns the rows really updated; without it, an `id` that matches nothing would
  // look like success.
  const { error } = await changed(supabase.from('saved_replies').update(values).eq('id', id).select('id'));
  return worded(error, shortcut);
}

export const deleteSavedReply = (id: string) =>
  changed(supabase.from('saved_replies').delete().eq('id', id).select('id'));
