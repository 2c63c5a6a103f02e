import { forgetSeenMark } from '@/components/chat/list/seenMarks';
import type { ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { leave } from '@/lib/navigation/leave';
import { markAsUnread } from '@/queries/chat/conversations';
import { markUnreadFrom } from '@/queries/chat/readMarks';

/** Makes the chat unread, as a whole or from the message of that time on, and goes back. */
export async function leaveUnread(chat: ChatStore, from?: string) {
  const { me, conversationId, readTracking } = chat.getState();
  // What is on screen must not count as read again on the way out.
  chat.setState({ readTracking: 'pending' });
  const { error } = await (from
    ? markUnreadFrom(conversationId, new Date(Date.parse(from) - 1).toISOString())
    : markAsUnread(me, conversationId));
  if (error) {
    chat.setState({ readTracking });
    return showAlert('Could not mark as unread', friendlyError(error.message));
  }
  if (from) await forgetSeenMark(conversationId);
  leave('/');
}
