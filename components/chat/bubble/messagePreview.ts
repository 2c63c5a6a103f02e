/*
 * Turns a message into one line of text: the label of a listed media type first, then the photo
 * label if there is a URL, else the trimmed content.
 */
import { lookUp } from '@/lib/text/lookUp';
import type { MessageRow } from '@/queries/chat/messages';

const MEDIA: Record<string, string> = {
  audio: '🎤 Voice message',
  video: '📹 Video',
  file: '📎 File',
  contact: '👤 Contact',
  location: '📍 Location',
};

/** A message in one line, where it is quoted. */
export const messagePreview = ({
  content,
  media_type: type,
  media_url: url,
}: Pick<MessageRow, 'content' | 'media_type' | 'media_url'>): string =>
  lookUp(MEDIA, type) ?? (url ? '📷 Photo' : (content ?? '').trim());
