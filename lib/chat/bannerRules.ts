import type { UserPrefs } from '@/lib/settings/userPrefs';
import { lookUp } from '@/lib/text/lookUp';
import { personName } from '@/lib/user/personName';

// Which arrivals tell the person something, and in which words. Plain functions, so that each rule can be read
// and tried alone; the banner asks them in the order that needs the fewest questions to the backend.

/** A message as the live feed delivers it. */
export type Arrival = {
  id: string;
  conversation_id: string;
  sender_id: string;
  content: string | null;
  media_type: string | null;
  media_url: string | null;
  client_metadata: { silent?: boolean } | null;
};

export type Person = { display_name: string | null; username: string | null; avatar_url: string | null };
export type Chat = { type: string | null; name: string | null };

type DndWindow = Pick<UserPrefs, 'dnd_start_minute' | 'dnd_end_minute'>;

/** Whether the do-not-disturb window is open. One that starts later than it ends runs across midnight. */
export function withinDndWindow({ dnd_start_minute, dnd_end_minute }: DndWindow, now = new Date()): boolean {
  if (dnd_start_minute === null || dnd_end_minute === null) return false;
  const minute = now.getHours() * 60 + now.getMinutes();
  if (dnd_start_minute <= dnd_end_minute) return dnd_start_minute <= minute && minute < dnd_end_minute;
  return minute >= dnd_start_minute || minute < dnd_end_minute;
}

type QuietPrefs = DndWindow & Pick<UserPrefs, 'notify_silent_on_dnd' | 'notify_during_call'>;

/** Whether nothing at all may show now, whoever writes. */
export const isQuietTime = (prefs: QuietPrefs, inCall: boolean, now = new Date()): boolean =>
  (prefs.notify_silent_on_dnd && withinDndWindow(prefs, now)) || (!prefs.notify_during_call && inCall);

export const isMuted = (mutedUntil: string | null | undefined, now = new Date()): boolean =>
  Boolean(mutedUntil) && Date.parse(mutedUntil!) > now.getTime();

type WordPrefs = Pick<UserPrefs, 'muted_keywords' | 'notify_priority_keywords'>;

/** What the person's own words say about a text. A priority word wins over a muted one. */
export function judgeWords(text: string | null, prefs: WordPrefs): 'priority' | 'muted' | 'plain' {
  const content = (text ?? '').toLowerCase();
  const occurs = (word: string) => word.trim() !== '' && content.includes(word.trim().toLowerCase());
  if ((prefs.notify_priority_keywords ?? []).some(occurs)) return 'priority';
  return (prefs.muted_keywords ?? '').split(',').some(occurs) ? 'muted' : 'plain';
}

const MEDIA: Record<string, string> = {
  audio: '🎤 Voice message',
  video: '📹 Video',
  file: '📎 File',
  location: '📍 Location',
  contact: '👤 Contact',
};

type WordingPrefs = Pick<
  UserPrefs,
  'hide_notification_preview' | 'notify_show_sender_name' | 'notify_show_message_text' | 'notify_show_avatar'
>;

/** The words and the picture of a message's banner. A hidden preview gives away neither who nor what. */
export function describeMessage(message: Arrival, sender: Person, chat: Chat | null, prefs: WordingPrefs) {
  const open = !prefs.hide_notification_preview;
  const group = chat?.type === 'group' && chat.name ? chat.name : null;
  const name = personName(sender);
  const showText = open && prefs.notify_show_message_text;
  const media = lookUp(MEDIA, message.media_type) ?? (message.media_url ? '📷 Photo' : null);
  let title = 'New message';
  if (open && prefs.notify_show_sender_name) title = group ? `${name} in ${group}` : name;
  return {
    title,
    // Whole characters: a cut emoji would end in a question mark.
    preview: showText ? (media ?? [...(message.content ?? '')].slice(0, 80).join('')) : '',
    avatarUrl: open && prefs.notify_show_avatar ? sender.avatar_url : null,
    /** Heads a notification that stands for the whole chat. */
    chatTitle: group ?? name,
  };
}

export const describeStream = (host: Person | null, title: string | null) => ({
  title: `🔴 ${personName(host)} is live`,
  preview: title?.trim() || 'Tap to watch now',
});

export function describeVoiceChat(host: Person | null, group: string | null, title: string | null) {
  const what = title?.trim() ? `“${title.trim()}”` : 'a voice chat';
  return {
    title: `🎙️ Voice chat in ${group ?? 'your group'}`,
    preview: `${personName(host)} started ${what} — tap to join`,
  };
}
