import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

const MOST = 50;

/** The oldest messages of others that call me, but for those `seen`. `isWhole` is false when there may be more. */
export async function findMentions(
  conversationId: string,
  { since, seen }: { since: string; seen: string[] },
) {
  const found = await unwrap(supabase.rpc('chat_mentions', { conv: conversationId, since, seen }));
  return { found, isWhole: found.length < MOST };
}
