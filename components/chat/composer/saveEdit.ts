import { changeMessage } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { editMessage } from '@/queries/chat/messages';
import { resolveEditedMedia } from './editMedia';

const SECOND_TAP_MS = 1000;

/** Stores the edit that stands in the field. `isOpen` tells whether the chat is still shown. */
export async function saveEdit(chat: ChatStore, isOpen: () => boolean) {
  const { text, editing, mediaChange, me } = chat.getState();
  const content = text.trim();
  if (!editing) return;
  chat.setState({ editing: null });
  if (content === (editing.content ?? '').trim() && !mediaChange) return;

  const show = (changed: Partial<ChatMessage>) =>
    chat.setState(({ messages }) => ({
      messages: changeMessage(messages, editing.id, (message) => ({ ...message, ...changed })),
    }));
  /** The edit goes on where it was, with all that was typed. */
  const failed = (title: string, reason: string) => {
    show({ content: editing.content, edited_at: editing.edited_at });
    showAlert(title, reason);
    if (!isOpen()) return;
    chat.setState({ editing });
    chat.setState({ text, mediaChange });
  };
  if (!mediaChange) show({ content, edited_at: new Date().toISOString() });
  chat.setState({ sending: true, uploading: mediaChange?.kind === 'new' });
  // A second tap must not send what waits beside the edit; a slow line must not hold up the next message.
  const release = setTimeout(() => chat.setState({ sending: false }), SECOND_TAP_MS);
  try {
    const media = await resolveEditedMedia(me, mediaChange);
    chat.setState({ uploading: false });
    const { error } = await editMessage(
      editing.id,
      content,
      media && { url: media.media_url, type: media.media_type, name: media.media_name },
    );
    if (error) return failed('Edit failed', friendlyError(error.message));
    if (media !== undefined)
      show({
        content,
        edited_at: new Date().toISOString(),
        ...(media ?? { media_url: null, media_type: null, media_name: null }),
        alt_text: null,
      });
  } catch (error) {
    failed(
      'Upload failed',
      friendlyError((error as Error).message) || 'Could not upload the new attachment.',
    );
  } finally {
    clearTimeout(release);
    chat.setState({ sending: false, uploading: false });
  }
}
