import { containsPattern } from '@/lib/backend/containsPattern';
import { supabase } from '@/lib/backend/supabase';

const MOST = 50;

interface MentionRow {
  id: string;
  created_at: string;
  content?: string | null;
  /** An answer to a message of mine calls me as well. */
  answersMe: boolean;
}

/** Messages of others that may call me: by name, by "@all" where that counts, or by answering me. */
export async function findMentions(
  conversationId: string,
  me: string,
  username: string,
  since: string,
  everybody: boolean,
): Promise<MentionRow[]> {
  const messages = (columns: string) =>
    supabase
      .from('messages')
      .select(columns)
      .eq('conversation_id', conversationId)
      .neq('sender_id', me)
      .gt('created_at', since)
      .order('created_at')
      .limit(MOST);
  const calling = (name: string) =>
    messages('id, created_at, content')
      .or(`expires_at.is.null,expires_at.gt.${new Date().toISOString()}`)
      .ilike('content', containsPattern(`@${name}`));
  const answers = messages('id, created_at, reply_to:reply_to_id!inner(sender_id)').eq(
    'reply_to.sender_id',
    me,
  );
  const [byName, byAll, replies] = await Promise.all([
    calling(username),
    everybody ? calling('all') : { data: null },
    answers,
  ]);
  const rows = (data: unknown, answersMe: boolean) =>
    ((data ?? []) as Omit<MentionRow, 'answersMe'>[]).map((row) => ({ ...row, answersMe }));
  return [...rows(byName.data, false), ...rows(byAll.data, false), ...rows(replies.data, true)];
}
