import type { MessageRow } from '@/queries/chat/messages';
import { uploadChatMedia } from '@/queries/upload';

/** What is to become of the attachment of a message that is being edited; nothing leaves it as it is. */
export type EditMediaChange =
  | { kind: 'remove' }
  | {
      kind: 'new';
      uri: string;
      mimeType: string;
      mediaType: 'image' | 'video' | 'file';
      name: string | null;
    };

type EditedMedia = { media_url: string; media_type: string; media_name: string | null };

type Attached = Pick<MessageRow, 'media_url' | 'media_type'>;

/** Voice messages, places and contacts can't be exchanged, so they count as none. */
export const hasAttachment = ({ media_url, media_type }: Attached): boolean =>
  !!media_url && ['image', 'video', 'file'].includes(media_type ?? '');

export const editWillHaveMedia = (message: Attached, change: EditMediaChange | null): boolean =>
  change ? change.kind === 'new' : hasAttachment(message);

/** Uploads a new attachment. `undefined` keeps the old one, `null` takes it away; a failed upload throws. */
export async function resolveEditedMedia(
  me: string,
  change: EditMediaChange | null,
): Promise<EditedMedia | null | undefined> {
  if (!change) return undefined;
  if (change.kind === 'remove') return null;
  const { uri, mimeType, mediaType, name } = change;
  const quality = mediaType === 'file' ? 'original' : 'standard';
  const { url, error } = await uploadChatMedia(me, uri, mimeType, quality);
  if (!url) throw error ?? new Error('Upload failed');
  return { media_url: url, media_type: mediaType, media_name: name };
}
