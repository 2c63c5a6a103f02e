/*
 * Adds, removes and reads one person's starred messages; starring a message twice leaves the first
 * row as it is.
 */
import { supabase } from '@/lib/supabase';

const PAGE = 1000;
const MOST = 20_000;

export const starMessage = async (userId: string, messageId: string) =>
  supabase
    .from('starred_messages')
    .upsert(
      { user_id: userId, message_id: messageId },
      { onConflict: 'user_id,message_id', ignoreDuplicates: true },
    );

export const unstarMessage = async (userId: string, messageId: string) =>
  supabase.from('starred_messages').delete().eq('user_id', userId).eq('message_id', messageId);

/** What was read before a page failed. */
export async function getMyStarredIds(userId: string): Promise<Set<string>> {
  const ids = new Set<string>();
  for (let from = 0; from < MOST; from += PAGE) {
    const { data } = await supabase
      .from('starred_messages')
      .select('message_id')
      .eq('user_id', userId)
      .order('message_id')
      .range(from, from + PAGE - 1);
    for (const { message_id } of data ?? []) ids.add(message_id);
    // A short page is the last. With 2300 stars the pages bring 1000, 1000 and 300 rows, and the
    // third ends the loop.
    if ((data?.length ?? 0) < PAGE) break;
  }
  return ids;
}
