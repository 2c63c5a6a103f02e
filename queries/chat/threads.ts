import { BackendError, made, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

/** A side conversation that hangs off one message, its root. */
export interface MessageThread {
  id: string;
  root_message_id: string;
  conversation_id: string;
  title: string | null;
  /** Empty while it is open. */
  resolved_at: string | null;
  pinned: boolean;
  created_at: string;
}

export interface ThreadReply {
  id: string;
  content: string | null;
  created_at: string;
  sender_id: string | null;
  users: Omit<MemberUser, 'id'> | null;
}

const THREAD = 'id, root_message_id, conversation_id, title, resolved_at, pinned, created_at';
const REPLY =
  'id, content, created_at, sender_id, users!messages_sender_id_fkey(display_name, username, avatar_url)';

const createThread = async (rootMessageId: string, conversationId: string, title: string | null) =>
  supabase
    .from('message_threads')
    .insert({ root_message_id: rootMessageId, conversation_id: conversationId, title })
    .select(THREAD)
    .single();

const getThreadByRoot = (rootMessageId: string): Promise<MessageThread | null> =>
  unwrap(supabase.from('message_threads').select(THREAD).eq('root_message_id', rootMessageId).maybeSingle());

/** The thread of a message, made when there is none yet; somebody else may be making it at the same moment. */
export async function openThread(rootMessageId: string, conversationId: string): Promise<MessageThread> {
  const found = await getThreadByRoot(rootMessageId);
  if (found) return found;
  const { data, error } = await createThread(rootMessageId, conversationId, null);
  const thread = data ?? (await getThreadByRoot(rootMessageId));
  if (!thread) throw new BackendError(error!);
  return thread;
}

/** The newest so many, the oldest of them first. */
export async function listThreadReplies(threadId: string, limit: number): Promise<ThreadReply[]> {
  const newest = await unwrap(
    supabase
      .from('messages')
      .select(REPLY)
      .eq('parent_thread_id', threadId)
      .order('created_at', { ascending: false })
      .limit(limit)
      .overrideTypes<ThreadReply[], { merge: false }>(),
  );
  return newest.reverse();
}

/** A second try under the same `id` makes no second reply. */
export const sendThreadReply = (thread: MessageThread, me: string, content: string, id: string) =>
  made(
    supabase.from('messages').insert({
      id,
      conversation_id: thread.conversation_id,
      sender_id: me,
      content,
      thread_root_id: thread.root_message_id,
      parent_thread_id: thread.id,
    }),
  );

/** Runs at each new reply, and when the line stands, also after a break. Answers with the way to stop. */
export function watchThread(threadId: string, onNews: () => void): () => void {
  const channel = freshChannel(`thread:${threadId}`)
    .on(
      'postgres_changes',
      { event: 'INSERT', schema: 'public', table: 'messages', filter: `parent_thread_id=eq.${threadId}` },
      onNews,
    )
    .subscribe((status) => status === 'SUBSCRIBED' && onNews());
  return () => closeChannel(channel);
}
