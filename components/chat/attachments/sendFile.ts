import type { ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { uuid } from '@/platform/random';
import { uploadChatMedia } from '@/queries/upload';
import { type Attachment, sendToChat, takeReply } from './sendToChat';

/**
 * Uploads a file or a recording and sends it. After a failure it can be tried again: the line may be back, and a
 * recording exists nowhere else.
 */
export async function sendFile(
  chat: ChatStore,
  file: { uri: string; mimeType: string },
  attachment: Attachment,
  failure: string,
): Promise<void> {
  const replyTo = takeReply(chat);
  const id = uuid();
  let url: string | null = null;

  const askAgain = (title: string, reason: string) =>
    showAlert(
      title,
      reason,
      [
        { text: 'Discard', style: 'cancel' },
        { text: 'Try again', onPress: attempt },
      ],
      // A tap beside the dialog is not to throw a recording away.
      { cancelable: false },
    );

  async function attempt(): Promise<void> {
    if (!url) {
      chat.setState({ uploading: true });
      const result = await uploadChatMedia(chat.getState().me, file.uri, file.mimeType, 'original');
      chat.setState({ uploading: false });
      url = result.url;
      if (!url) {
        const reason = friendlyError(result.error?.message);
        return askAgain('Upload failed', /too large|empty/i.test(reason) ? reason : failure);
      }
    }
    const { error } = await sendToChat(chat, { ...attachment, media_url: url }, { id, replyTo });
    if (error) askAgain('Failed to send', friendlyError(error.message));
  }
  return attempt();
}
