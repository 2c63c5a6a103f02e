import type { ImperativeRouter } from 'expo-router';
import { changeMessage } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { messageOf } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { medium } from '@/lib/feedback/haptics';
import { viewerRoute } from '@/lib/media/viewerRoute';
import { markMessageViewed, ownViewOnceAddress } from '@/queries/chat/viewOnce';

/** A second tap while the first is on its way would be refused, and say so over the photo. */
const opening = new Set<string>();

/** Opens a view-once photo or video: somebody else's for the only time, my own until somebody has seen it. */
export async function revealViewOnce(
  chat: ChatStore,
  router: ImperativeRouter,
  message: ChatMessage,
): Promise<void> {
  const { id, media_url, media_type, viewed_at, sender_id } = message;
  const { me, conversationId } = chat.getState();
  const isMine = sender_id === me;
  if (viewed_at || opening.has(id)) return;
  const markViewed = () =>
    chat.setState(({ messages }) => ({
      messages: changeMessage(messages, id, (held) => ({ ...held, viewed_at: new Date().toISOString() })),
    }));
  medium();
  opening.add(id);
  try {
    const uri = await (isMine ? ownViewOnceAddress(media_url ?? '') : markMessageViewed(id));
    if (!isMine) markViewed();
    router.push(viewerRoute({ chat: conversationId, uri, type: media_type || 'image' }, true));
  } catch (error) {
    if (!/already opened/i.test(messageOf(error)))
      return showAlert('Could not open', friendlyError(messageOf(error)));
    markViewed();
    showAlert('Already opened', 'You can only open a view-once photo or video one time.');
  } finally {
    opening.delete(id);
  }
}
