/*
 * Keeps one note for each pair of owner and target in `contact_notes`, where saving again replaces
 * the earlier text.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

const LONGEST = 1000;

/** What I noted for myself about somebody. */
export async function getContactNote(me: string, userId: string): Promise<string | null> {
  const row = await unwrap(
    supabase.from('contact_notes').select('note').eq('owner_id', me).eq('target_id', userId).maybeSingle(),
  );
  return row?.note ?? null;
}

/** An empty text removes the note. */
export async function setContactNote(
  me: string,
  userId: string,
  text: string,
): Promise<{ error: { message: string } | null }> {
  // Trimming comes before the cut, so leading spaces use up none of the 1000 characters, and a
  // text of nothing but spaces removes the note.
  const note = text.trim().slice(0, LONGEST);
  const notes = supabase.from('contact_notes');
  if (!note) return notes.delete().eq('owner_id', me).eq('target_id', userId);
  return notes.upsert(
    { owner_id: me, target_id: userId, note, updated_at: new Date().toISOString() },
    { onConflict: 'owner_id,target_id' },
  );
}
