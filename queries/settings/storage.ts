/*
 * Counts a person's chats, messages and messages with media in three parallel queries, and throws
 * if one of them fails.
 */
import { BackendError } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

const count = { count: 'exact', head: true } as const;

/** What the backend keeps of a person. */
export async function countMyThings(me: string) {
  // A function, because filters change the query they are called on: a shared one would carry the
  // media filter into the plain count.
  const mine = () => supabase.from('messages').select('id', count).eq('sender_id', me);
  const [chats, messages, media] = await Promise.all([
    supabase.from('conv_members').select('conversation_id', count).eq('user_id', me),
    mine(),
    mine().not('media_url', 'is', null),
  ]);
  const error = chats.error ?? messages.error ?? media.error;
  if (error) throw new BackendError(error);
  return { chats: chats.count ?? 0, messages: messages.count ?? 0, media: media.count ?? 0 };
}
