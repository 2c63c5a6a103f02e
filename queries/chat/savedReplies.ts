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
  return replies.filter(({ shortcut }) => shortcut.toLowerCase().startsWith(beginning)).slice(0, most);
}

export function noteSnippetUsed(id: string): void {
  supabase.rpc('use_saved_reply', { p_id: id }).then(
    () => {},
    () => {},
  );
}

// ---------------------------------------------------------------------------------------------- keeping them

export const listSavedReplies = async (me: string) =>
  supabase.from('saved_replies').select('*').eq('user_id', me).order('shortcut');

export const createSavedReply = async (me: string, shortcut: string, content: string) =>
  supabase
    .from('saved_replies')
    .insert({ user_id: me, shortcut: normalised(shortcut), content: content.trim() });

export const updateSavedReply = async (id: string, shortcut: string, content: string) =>
  supabase
    .from('saved_replies')
    .update({
      shortcut: normalised(shortcut),
      content: content.trim(),
      updated_at: new Date().toISOString(),
    })
    .eq('id', id);

export const deleteSavedReply = async (id: string) => supabase.from('saved_replies').delete().eq('id', id);
