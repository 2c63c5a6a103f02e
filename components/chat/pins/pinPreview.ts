import type { ChatPin } from '@/queries/chat/pins';

/** A pinned message in one line. */
export function pinPreview(
  pin: Pick<ChatPin, 'content' | 'media_type' | 'media_name' | 'media_url'>,
): string {
  const text = (pin.content ?? '').replace(/\s+/g, ' ').trim();
  switch (pin.media_type) {
    case 'audio':
      return '🎤 Voice message';
    case 'video':
      return '📹 Video';
    case 'file':
      return `📎 ${pin.media_name || 'File'}`;
    case 'location':
      return '📍 Location';
    case 'contact':
      return '👤 Contact';
    default:
      return pin.media_url ? `📷 ${text || 'Photo'}` : text;
  }
}

/** How many marks stand for so many pins, and which one is lit: the newest pin lights the lowest. */
export function pinMarks(count: number, position: number): { marks: number; lit: number } {
  const marks = Math.min(count, 4);
  const fromOldest = count - 1 - position;
  return { marks, lit: count <= 4 ? fromOldest : Math.round((fromOldest / (count - 1)) * 3) };
}
