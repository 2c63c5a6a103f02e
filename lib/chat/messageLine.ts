import { lookUp } from '@/lib/text/lookUp';

/** What it takes to put a message into words. */
export interface Worded {
  content: string | null;
  media_type: string | null;
  media_url: string | null;
  media_name?: string | null;
}

const KINDS: Record<string, [sign: string, word: string]> = {
  audio: ['🎤', 'Voice message'],
  video: ['📹', 'Video'],
  file: ['📎', 'File'],
  contact: ['👤', 'Contact'],
  location: ['📍', 'Location'],
};

/** Voice messages keep their length in `content`, places and contacts their record: that is never shown as text. */
export const holdsWords = (mediaType: string | null | undefined): boolean =>
  !['audio', 'contact', 'location'].includes(mediaType ?? '');

/** What somebody wrote in a message, to be copied, searched or translated. */
export const wordsOf = ({ content, media_type }: Pick<Worded, 'content' | 'media_type'>): string =>
  (holdsWords(media_type) && content?.trim()) || '';

/**
 * A message in one line, wherever it is quoted, listed or announced. With `detail`, a file gives its name and a photo
 * its caption.
 */
export function messageLine(message: Worded, { detail = false } = {}): string {
  const text = (message.content ?? '').replace(/\s+/g, ' ').trim();
  const kind = lookUp(KINDS, message.media_type);
  if (!kind) return message.media_url ? `📷 ${(detail && text) || 'Photo'}` : text;
  const name = detail && message.media_type === 'file' && message.media_name;
  return `${kind[0]} ${name || kind[1]}`;
}

/** The beginning of a line, in whole characters: a cut emoji would end in a question mark. */
export const lineStart = (line: string, most: number): string =>
  line.slice(0, most).replace(/[\uD800-\uDBFF]$/, '');
