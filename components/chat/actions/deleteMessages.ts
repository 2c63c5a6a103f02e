/*
 * Carries out a choice made about deleting messages: an optional report, then one of three ways to
 * delete, then optionally the removal of the sender. Each step waits for the one before, and a
 * failed report or deletion ends the run with an alert and false. The chat store is changed only
 * after the backend has answered, and a selection is cleared at the end.
 */
import { removeMessages } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { deleteAllMessagesFrom, deleteMessagesForEveryone, hideMessagesForMe } from '@/queries/chat/messages';
import { removeMember } from '@/queries/groups/members';
import { clip, submitReport } from '@/queries/settings/safety';
import { moderationOf } from './messageRights';
import { clearSelection } from './selection';

export interface DeleteChoice {
  /**
   * With "me" the messages are only hidden, and deleteAllFromSender is not looked at.
   */
  scope: 'everyone' | 'me';
  reportSpam: boolean;
  deleteAllFromSender: boolean;
  removeSender: boolean;
}

/**
 * Blank text counts as none: a photo without words gives "(image)", and a message with neither
 * text nor media an empty string.
 */
export const excerptOf = ({ content, media_type: type }: ChatMessage) =>
  content?.trim() || (type ? `(${type})` : '');

/** Does what was chosen in the sheet. False when it failed: the sheet then stays for another try. */
export async function deleteChosen(
  chat: ChatStore,
  messages: ChatMessage[],
  choice: DeleteChoice,
): Promise<boolean> {
  const state = chat.getState();
  const { me, conversationId } = state;
  // Without a moderation result the report, the deletion of everything by the sender and the
  // removal are skipped, even if they were chosen.
  const moderation = moderationOf(state, messages);
  const ids = messages.map(({ id }) => id);
  const remove = (gone: string[]) =>
    chat.setState((now) => ({ messages: removeMessages(now.messages, gone) }));

  if (choice.reportSpam && moderation) {
    // "Hi" and a wordless photo become "Hi / (image)". Empty excerpts are dropped first, so no
    // bare separators are left, and the report itself names only the first message.
    const excerpt = clip(messages.map(excerptOf).filter(Boolean).join(' / '), 1000);
    const target = { userId: moderation.senderId, messageId: ids[0], conversationId };
    const { error } = await submitReport(me, 'spam', target, null, excerpt || null);
    // Once they are deleted there is nothing left to report.
    if (error) {
      showAlert('Could not send the report', friendlyError(messageOf(error)));
      return false;
    }
  }

  const failed = (reason: string) => {
    showAlert('Could not delete', friendlyError(reason));
    return false;
  };
  if (choice.scope === 'me') {
    const { error } = await hideMessagesForMe(me, conversationId, ids);
    if (error) return failed(error.message);
    // The messages stay in the store; hiding just adds their ids to a new set.
    chat.setState(({ hiddenIds }) => ({ hiddenIds: new Set([...hiddenIds, ...ids]) }));
    // The next visit paints the newest pin before it asks.
    if (state.pins.some(({ id }) => ids.includes(id))) reloadPins(chat);
  } else if (choice.deleteAllFromSender && moderation) {
    // Reaches beyond the chosen ids to everything this sender wrote in the conversation, so the
    // store is filtered by sender as well.
    const { error } = await deleteAllMessagesFrom(conversationId, moderation.senderId);
    if (error) return failed(error.message);
    chat.setState((now) => ({
      messages: now.messages.filter(({ sender_id }) => sender_id !== moderation.senderId),
    }));
  } else {
    const { data: gone, count, error } = await deleteMessagesForEveryone(ids);
    // Runs before the error check, because a part may be gone even when the call failed.
    remove(gone);
    if (error) return failed(error.message);
    // Three of five deleted brings up the alert but still counts as done, so the function goes on
    // and returns true.
    if (count < ids.length)
      showAlert(
        'Some messages are still there',
        `${count} of ${ids.length} were deleted. You can only delete other people's messages while you're an admin.`,
      );
  }

  // By now the messages are gone, so a failure here only alerts and doesn't ask for another try.
  if (choice.removeSender && moderation) {
    const { error } = await removeMember(conversationId, moderation.senderId, me);
    if (error) showAlert('Could not remove them', friendlyError(error.message));
    else
      chat.setState(({ members }) => ({ members: members.filter(({ id }) => id !== moderation.senderId) }));
  }
  success();
  if (chat.getState().selecting) clearSelection(chat);
  return true;
}
