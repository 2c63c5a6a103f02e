import type { Tone } from '@/components/ui/display/tones';
import { daysBetween, shiftDays } from '@/lib/time/days';
import { formatCalendarDate } from '@/lib/time/time';
import type { TaskSource } from '@/queries/workspace/tasks';

const DAY_MS = 86_400_000;

/** The last minute of the day so many days from now. */
export function endOfDay(days: number): string {
  const day = shiftDays(new Date(), days);
  day.setHours(23, 59, 0, 0);
  return day.toISOString();
}

/** When an open task is due, and how pressing that is. */
export function dueWords(dueAt: string, now = new Date()): { text: string; tone: Tone } {
  const due = new Date(dueAt);
  const days = daysBetween(now, due);
  if (days < 0) return { text: `Overdue · ${formatCalendarDate(due, false)}`, tone: 'danger' };
  if (days <= 1) return { text: days ? 'Due tomorrow' : 'Due today', tone: 'warning' };
  const isThisWeek = days < 7 && Math.round((due.getTime() - now.getTime()) / DAY_MS) < 7;
  const day = isThisWeek
    ? due.toLocaleDateString(undefined, { weekday: 'long' })
    : formatCalendarDate(due, due.getFullYear() !== now.getFullYear());
  return { text: `Due ${day}`, tone: 'muted' };
}

const isOfGroup = ({ conversation_type: type }: TaskSource) => type === 'group' || type === 'channel';

/** Where a task came from, in one line. */
export function sourceLine(source: TaskSource): string {
  const { sender_name: sender, conversation_name: chat, snippet } = source;
  const who = isOfGroup(source)
    ? [sender, chat || 'a group'].filter(Boolean).join(' in ')
    : sender || 'a chat';
  return snippet ? `${who}: “${snippet}”` : `From ${who}`;
}

/** The sender may be me, and is then no title for a direct chat: without one, the chat finds its own. */
export const chatOf = (source: TaskSource) => ({
  pathname: '/chat/[id]' as const,
  params: { id: source.conversation_id, title: (isOfGroup(source) && source.conversation_name) || 'Chat' },
});

export interface TaskMessage {
  content: string | null;
  media_type?: string | null;
  media_url?: string | null;
  media_name?: string | null;
}

/** What there is to do about a message. */
export function taskTitleOf({ content, media_type: media, media_url, media_name }: TaskMessage): string {
  // The content of these is the app's own record, not words.
  if (media === 'location') return 'Check a shared location';
  if (media === 'contact') return 'Follow up on a shared contact';
  if (media === 'audio') return 'Listen to a voice message';
  const words = content?.replace(/\s+/g, ' ').trim();
  // Half an emoji at the end would be no text that the backend takes.
  if (words) return words.slice(0, 300).replace(/[\uD800-\uDBFF]$/, '');
  if (media === 'video') return 'Watch a video';
  if (media === 'file') return `Look at ${media_name || 'a file'}`;
  return media_url ? 'Look at a photo' : 'Follow up on a message';
}
