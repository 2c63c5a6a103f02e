import { supabase } from '@/lib/backend/supabase';

/** A draft as the backend keeps it for my other phones. `at` is the writing phone's time in milliseconds. */
export interface StoredDraft {
  conversationId: string;
  text: string;
  at: number;
}

/** The most drafts that one read brings, the newest first. */
export const MOST_DRAFTS = 500;

/** My draft of a chat: `null` when there is none, `undefined` when nobody could tell. */
export async function readStoredDraft(
  me: string,
  conversationId: string,
): Promise<StoredDraft | null | undefined> {
  const { data, error } = await supabase
    .from('message_drafts_cross_device')
    .select('conversation_id, body, updated_at')
    .eq('user_id', me)
    .eq('conversation_id', conversationId)
    .maybeSingle();
  return error ? undefined : data && toDraft(data);
}

export async function readStoredDrafts(me: string): Promise<StoredDraft[] | undefined> {
  const { data } = await supabase
    .from('message_drafts_cross_device')
    .select('conversation_id, body, updated_at')
    .eq('user_id', me)
    .order('updated_at', { ascending: false })
    .limit(MOST_DRAFTS);
  return data?.map(toDraft);
}

const toDraft = (row: { conversation_id: string; body: string | null; updated_at: string | null }) => ({
  conversationId: row.conversation_id,
  text: row.body ?? '',
  at: Date.parse(row.updated_at ?? '') || 0,
});

/** Whether the backend took it. */
export async function storeDraft(me: string, { conversationId, text, at }: StoredDraft): Promise<boolean> {
  const { error } = await supabase.from('message_drafts_cross_device').upsert(
    {
      user_id: me,
      conversation_id: conversationId,
      body: text,
      updated_at: new Date(at).toISOString(),
    },
    { onConflict: 'user_id,conversation_id' },
  );
  return !error;
}

/** Removes a draft unless another phone has written it anew since `at`. Answers whether the backend did. */
export async function deleteStoredDraft(me: string, conversationId: string, at: number): Promise<boolean> {
  const { error } = await supabase
    .from('message_drafts_cross_device')
    .delete()
    .eq('user_id', me)
    .eq('conversation_id', conversationId)
    .lte('updated_at', new Date(at).toISOString());
  return !error;
}
