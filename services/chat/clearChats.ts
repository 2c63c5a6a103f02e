import { friendlyError } from '@/lib/backend/friendlyError';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { leaveConversation } from '@/queries/groups/members';
import { clearAllHistories, removeFromChat } from '@/queries/inbox/chatState';
import { clearCache, writeChatCache } from '@/services/chat/cache';
import { rememberChatLook } from '@/services/chat/chatLook';
import { clearDraft } from '@/services/chat/drafts';

type Failure = { message?: string } | null;

const wordsFor = (error: NonNullable<Failure>) => friendlyError(error.message) || 'Something went wrong';

/** After the backend has done its part, the phone forgets the chat's messages, pin and draft. */
async function andForget(
  conversationId: string,
  done: PromiseLike<{ error: Failure }>,
): Promise<{ error: string | null }> {
  const { error } = await done;
  if (error) return { error: wordsFor(error) };
  // The backend has done it, so a copy on the phone that stays does not make it a failure.
  writeChatCache(conversationId, []).catch(() => {});
  rememberChatLook(conversationId, { pinned: null });
  clearDraft(conversationId).catch(() => {});
  inboxChanged();
  return { error: null };
}

export const clearHistoryForMe = (conversationId: string) =>
  andForget(conversationId, removeFromChat('clear_history_for_me', conversationId));

export const clearHistoryForEveryone = (conversationId: string) =>
  andForget(conversationId, removeFromChat('clear_history_for_everyone', conversationId));

export const deleteChatForEveryone = (conversationId: string) =>
  andForget(conversationId, removeFromChat('delete_chat_for_everyone', conversationId));

/** Groups and channels are left; any other chat goes from my list until a new message comes. */
export const deleteChatForMe = ({ id, type }: { id: string; type: string }, me: string) =>
  andForget(
    id,
    type === 'group' || type === 'channel'
      ? leaveConversation(me, id)
      : removeFromChat('delete_chat_for_me', id),
  );

/** Clears every chat for me. Drafts stay. */
export async function clearAllChatsForMe(): Promise<{ error: string | null; chats: number }> {
  const { data, error } = await clearAllHistories();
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
