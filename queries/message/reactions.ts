/*
 * Writes reactions to the `reactions` table and reports live changes to them. Adding and removing
 * address a row by message, person and emoji together, so one person can leave several different
 * emojis on a message.
 */
import { freshChannel, supabase } from '@/lib/backend/supabase';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

/** One person's reaction to a message: an emoji, or "custom:" with the id of a picture. */
export interface ReactionRow {
  message_id: string;
  user_id: string;
  emoji: string;
  is_super?: boolean;
  created_at?: string;
}

const KEY = 'message_id,user_id,emoji';

/**
 * A plain reaction that exists already is left as it is, so it can't take `is_super` off a row. A
 * super one overwrites the row and turns it on.
 */
export const addReaction = async (messageId: string, userId: string, emoji: string, isSuper = false) =>
  supabase
    .from('reactions')
    .upsert(
      { message_id: messageId, user_id: userId, emoji, ...(isSuper && { is_super: true }) },
      { onConflict: KEY, ignoreDuplicates: !isSuper },
    );

export const removeReaction = async (messageId: string, userId: string, emoji: string) =>
  supabase.from('reactions').delete().eq('message_id', messageId).eq('user_id', userId).eq('emoji', emoji);

/** Follows the reactions to a chat's messages, those that `isListed` knows. The caller removes the channel. */
export function subscribeToReactions(
  conversationId: string,
  isListed: (messageId: string) => boolean,
  onChange: (event: 'INSERT' | 'UPDATE' | 'DELETE', row: ReactionRow) => void,
) {
  return freshChannel(`reactions:${conversationId}`)
    .on<ReactionRow>(
      'postgres_changes',
      { event: '*', schema: 'public', table: 'reactions', filter: `conversation_id=eq.${conversationId}` },
      (change) => {
        if (change.eventType !== 'DELETE' && isListed(change.new.message_id))
          onChange(change.eventType, change.new);
      },
    )
    .on<LiveEvent>('postgres_changes', eventsOf(conversationId), ({ new: { kind, detail } }) => {
      // Deletions come from here alone, since the handler above skips them; one event can carry
      // several rows, and each is checked against `isListed`.
      if (kind === 'reactions')
        for (const row of detail) if (isListed(row.message_id)) onChange('DELETE', row);
    })
    .subscribe();
}
