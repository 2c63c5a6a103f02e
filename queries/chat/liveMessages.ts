/*
 * Passes live changes of one chat's messages to callbacks. Inserts and edits arrive as rows of the
 * messages table, filtered by chat, while removals arrive as events that carry ids. Each function
 * returns its subscribed channel, and closing it is left to the caller.
 */
import { freshChannel } from '@/lib/backend/supabase';
import type { MessageRow } from '@/queries/chat/messages';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

type StoredMessage = MessageRow & { conversation_id: string };

/** New messages of a chat, without embedded records. `onJoined` runs again after every reconnection. */
export function subscribeToMessages(
  conversationId: string,
  onInsert: (change: { new: StoredMessage }) => void,
  onJoined?: () => void,
) {
  return freshChannel(`messages:${conversationId}`)
    .on<StoredMessage>(
      'postgres_changes',
      {
        event: 'INSERT',
        schema: 'public',
        table: 'messages',
        filter: `conversation_id=eq.${conversationId}`,
      },
      onInsert,
    )
    .subscribe((status) => {
      // Inserts made while the connection was down are not replayed, so this is the moment to read
      // what was missed.
      if (status === 'SUBSCRIBED') onJoined?.();
    });
}

/** Edits of a chat's messages, and the ids of removed ones. */
export function subscribeToMessageChanges(
  conversationId: string,
  onUpdate: (message: StoredMessage) => void,
  onDelete: (messageId: string) => void,
) {
  return freshChannel(`messages-update:${conversationId}`)
    .on<StoredMessage>(
      'postgres_changes',
      {
        event: 'UPDATE',
        schema: 'public',
        table: 'messages',
        filter: `conversation_id=eq.${conversationId}`,
      },
      ({ new: message }) => onUpdate(message),
    )
    .on<LiveEvent>('postgres_changes', eventsOf(conversationId), ({ new: { kind, detail } }) => {
      // One event may name several messages, and `onDelete` runs once for each. Other kinds are
      // ignored.
      if (kind === 'messages') for (const { id } of detail) onDelete(id);
    })
    .subscribe();
}
