import type { useRouter } from 'expo-router';
import { changeMessage } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { medium } from '@/lib/feedback/haptics';
import { markMessageViewed } from '@/queries/chat/messages';

/** Opens a view-once photo or video of somebody else, for the only time. */
export async function revealViewOnce(
  chat: ChatStore,
  router: ReturnType<typeof useRouter>,
  message: ChatMessage,
): Promise<void> {
  const { id, media_url, media_type, viewed_at, sender_id } = message;
  if (!media_url || viewed_at || sender_id === chat.getState().me) return;
  medium();
  // The message only says that there is something; where it lies is told this once.
  const { data: uri, error } = await markMessageViewed(id);
  const isOld = !!error && /already opened/i.test(error.message);
  if (error && !isOld) return showAlert('Could not open', friendlyError(error.message));
  chat.setState(({ messages }) => ({
    messages: changeMessage(messages, id, (held) => ({ ...held, viewed_at: new Date().toISOString() })),
  }));
  if (isOld) return showAlert('Already opened', 'You can only open a view-once photo or video one time.');
  router.push({
    pathname: '/(app)/media-viewer',
    params: { uri, type: media_type || 'image', protect: '1' },
  } as never);
}
