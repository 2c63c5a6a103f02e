import { freshChannel, supabase } from '@/lib/backend/supabase';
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

async function getThreadByRoot(rootMessageId: string): Promise<MessageThread | null> {
  const { data } = await supabase
    .from('message_threads')
    .select(THREAD)
    .eq('root_message_id', rootMessageId)
    .maybeSingle();
  return data;
}

/** The thread of a message, made when there is none yet; somebody else may be making it at the same moment. */
export async function openThread(
  rootMessageId: string,
  conversationId: string,
): Promise<MessageThread | null> {
  const found = await getThreadByRoot(rootMessageId);
  if (found) return found;
  const { data } = await createThread(rootMessageId, conversationId, null);
  return data ?? getThreadByRoot(rootMessageId);
}

/** The oldest first. */
export const listThreadReplies = async (threadId: string, limit = 100) =>
  supabase
    .from('messages')
    .select(REPLY)
    .eq('parent_thread_id', threadId)
    .order('created_at')
    .limit(limit)
    .overrideTypes<ThreadReply[], { merge: false }>();

export const sendThreadReply = async (thread: MessageThread, me: string, content: string) =>
  supabase.from('messages').insert({
    conversation_id: thread.conversation_id,
    sender_id: me,
    content,
    thread_root_id: thread.root_message_id,
    parent_thread_id: thread.id,
  });

/** Hands over each new reply with its sender. `onJoined` runs when the line stands, also after a break. */
export function watchThread(threadId: string, onReply: (reply: ThreadReply) => void, onJoined: () => void) {
  return freshChannel(`thread:${threadId}`)
    .on<{ id: string }>(
      'postgres_changes',
      { event: 'INSERT', schema: 'public', table: 'messages', filter: `parent_thread_id=eq.${threadId}` },
      async ({ new: { id } }) => {
        const { data } = await supabase
          .from('messages')
          .select(REPLY)
          .eq('id', id)
          .maybeSingle()
          .overrideTypes<ThreadReply, { merge: false }>();
        if (data) onReply(data);
      },
    )
    .subscribe((status) => {
      if (status === 'SUBSCRIBED') onJoined();
    });
}
