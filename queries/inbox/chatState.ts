import { supabase } from '@/lib/backend/supabase';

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
  /** What runs in it now. */
  live?: 'voice' | 'stream';
  /** The newest message that was there when `unread` was counted. */
  countedTo: string | null;
}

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
        ...(row.live && { live: row.live === 'stream' ? 'stream' : 'voice' }),
        countedTo: row.counted_to ?? null,
      },
    ]),
  );
}

/** Clears a chat's history or deletes it, for me or for everyone. */
export const removeFromChat = (
  how:
    | 'clear_history_for_me'
    | 'clear_history_for_everyone'
    | 'delete_chat_for_me'
    | 'delete_chat_for_everyone',
  conversationId: string,
) => supabase.rpc(how, { conv: conversationId });

/** Answers with the number of chats that were cleared. */
export const clearAllHistories = () => supabase.rpc('clear_all_chats_for_me');
