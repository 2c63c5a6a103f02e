/*
 * Switches one reaction of mine on a message. The store is changed first, then the backend is
 * asked, and a refusal undoes only my part. Haptics and sound don't wait for the answer.
 */
import { changeMessage, changeReactions } from '@/components/chat/open/chatMessages';
import type { ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { medium, selection } from '@/lib/feedback/haptics';
import { playNotifySound } from '@/lib/feedback/playNotifySound';
import { getPrefs } from '@/lib/settings/prefs';
import { markAsRead } from '@/queries/chat/readMarks';
import { addReaction, removeReaction } from '@/queries/message/reactions';

/** Adds my reaction or takes it back; it shows at once and goes again when the backend refuses it. */
export async function toggleReaction(
  chat: ChatStore,
  messageId: string,
  emoji: string,
  mine: boolean,
  isSuper = false,
) {
  const { me, messages, conversationId } = chat.getState();
  if (!me) return;
  // Kept for the way back; it is undefined when the message isn't loaded or has no reactions.
  const before = messages.find(({ id }) => id === messageId)?.reactions;
  const row = { emoji, user_id: me, is_super: isSuper };
  const show = (reactions: typeof before) =>
    chat.setState((state) => ({
      messages: changeMessage(state.messages, messageId, (message) => ({ ...message, reactions })),
    }));

  if (isSuper) {
    medium();
    chat.setState({ burst: { emoji } });
  } else {
    selection();
    // The sound is for adding only, and only if the setting is on.
    if (!mine && getPrefs().reaction_sound_effects) playNotifySound();
  }
  show(changeReactions(before, mine ? 'DELETE' : 'INSERT', row));
  const { error } = await (mine
    ? removeReaction(messageId, me, emoji)
    : addReaction(messageId, me, emoji, isSuper));
  if (!error) {
    if (!mine && getPrefs().mark_read_on_react) markAsRead(conversationId);
    return;
  }
  // Others may have reacted meanwhile: only mine goes back to what it was.
  const now = chat.getState().messages.find(({ id }) => id === messageId)?.reactions;
  const old = before?.find((reaction) => reaction.emoji === emoji && reaction.user_id === me);
  const others = changeReactions(now, 'DELETE', row);
  // If a removal fails while someone else adds a heart, the heart stays and mine is put back at
  // the end.
  show(old ? [...others, old] : others);
  showAlert('Reaction failed', friendlyError(error.message));
}
