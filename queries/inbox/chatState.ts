import { friendlyError } from '@/lib/backend/friendlyError';
import { supabase } from '@/lib/backend/supabase';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { leaveConversation } from '@/queries/groups/members';
import { clearCache, writeChatCache } from '@/services/chat/cache';
import { clearDraft } from '@/services/chat/drafts';

/** What the backend counts for a chat in my list. */
export interface ChatListState {
  unread: number;
  /** New reactions to my messages, and an emoji to show with them. */
  reactions: number;
  reactionEmoji: string | null;
  /** The stored summary is of a message that I may not see; `preview` takes its place. */
  previewHidden: boolean;
  preview: string | null;
  /** Gone for me until somebody writes again. */
  removed: boolean;
  /** The newest message that was there when `unread` was counted. */
  countedTo: string | null;
}

const GENERAL_FAILURE = 'Something went wrong';

/** Chat → its state, or `null` when it could not be read. */
export async function getChatListState(): Promise<Map<string, ChatListState> | null> {
  const { data, error } = await supabase.rpc('chat_list_state');
  if (error || !data) return null;
  return new Map(
    data.map((row) => [
      row.conversation_id,
      {
        unread: row.unread_count ?? 0,
        reactions: row.reaction_count ?? 0,
        reactionEmoji: row.reaction_emoji ?? null,
        previewHidden: row.preview_hidden ?? false,
        preview: row.visible_preview ?? null,
        removed: row.removed ?? false,
        countedTo: row.counted_to ?? null,
      },
    ]),
  );
}

type Failure = { message?: string } | null;

const wordsFor = (error: NonNullable<Failure>) => friendlyError(error.message) || GENERAL_FAILURE;

/** After the backend has done its part, the phone forgets the chat's messages and draft. */
async function andForget(
  conversationId: string,
  done: PromiseLike<{ error: Failure }>,
): Promise<{ error: string | null }> {
  const { error } = await done;
  if (error) return { error: wordsFor(error) };
  writeChatCache(conversationId, []).catch(() => {});
  clearDraft(conversationId).catch(() => {});
  inboxChanged();
  return { error: null };
}

export const clearHistoryForMe = (conversationId: string) =>
  andForget(conversationId, supabase.rpc('clear_history_for_me', { conv: conversationId }));

export const clearHistoryForEveryone = (conversationId: string) =>
  andForget(conversationId, supabase.rpc('clear_history_for_everyone', { conv: conversationId }));

export const deleteChatForEveryone = (conversationId: string) =>
  andForget(conversationId, supabase.rpc('delete_chat_for_everyone', { conv: conversationId }));

/** Groups and channels are left; any other chat goes from my list until a new message comes. */
export const deleteChatForMe = ({ id, type }: { id: string; type: string }, me: string) =>
  andForget(
    id,
    type === 'group' || type === 'channel'
      ? leaveConversation(me, id)
      : supabase.rpc('delete_chat_for_me', { conv: id }),
  );

/** Clears every chat for me. Drafts stay. */
export async function clearAllChatsForMe(): Promise<{ error: string | null; chats: number }> {
  const { data, error } = await supabase.rpc('clear_all_chats_for_me');
  if (error) return { error: wordsFor(error), chats: 0 };
  await clearCache();
  inboxChanged();
  return { error: null, chats: data ?? 0 };
}

export function canDeleteChatForEveryone(
  { type, created_by }: { type: string; created_by?: string | null },
  me: string | null | undefined,
): boolean {
  if (!me) return false;
  return type === 'dm' || ((type === 'group' || type === 'channel') && created_by === me);
}
