import type { UserPrefs } from '@/lib/settings/userPrefs';
import { personName } from '@/lib/user/personName';
import { messageLine } from './messageLine';

// Which arrivals tell the person something, and in which words: for the banner and the app's own notifications.
// Pushes are decided by the same rules in the database (`message_notes`), and one test holds the two together.

/** A message as the live feed delivers it. */
export type Arrival = {
  id: string;
  conversation_id: string;
  sender_id: string | null;
  content: string | null;
  media_type: string | null;
  media_url: string | null;
  client_metadata?: { silent?: boolean } | null;
  reply_to_id?: string | null;
  is_system?: boolean;
};

export type Person = { display_name: string | null; username: string | null; avatar_url: string | null };
export type Chat = { type: string | null; name: string | null };

/** What holds for the person in every chat, beside their settings. */
export type MyFacts = {
  username: string | null;
  snoozedUntil: string | null;
  /** Their priority people. */
  favoured: string[];
  blocked: string[];
  /** Chat → until when it is muted or snoozed. */
  mutedChats: Record<string, string>;
  lockedChats: string[];
  wantsLive: boolean;
};

export type ChatFacts = Chat & {
  /** Muted or snoozed. */
  mutedUntil: string | null;
  /** Behind a PIN. */
  locked: boolean;
  /** A direct chat with somebody who is no contact. */
  withStranger: boolean;
};

type DndWindow = Pick<UserPrefs, 'dnd_start_minute' | 'dnd_end_minute'>;

/** Whether the do-not-disturb window is open. One that starts later than it ends runs across midnight. */
export function withinDndWindow({ dnd_start_minute, dnd_end_minute }: DndWindow, now = new Date()): boolean {
  if (dnd_start_minute === null || dnd_end_minute === null) return false;
  const minute = now.getHours() * 60 + now.getMinutes();
  if (dnd_start_minute <= dnd_end_minute) return dnd_start_minute <= minute && minute < dnd_end_minute;
  return minute >= dnd_start_minute || minute < dnd_end_minute;
}

type QuietPrefs = DndWindow & Pick<UserPrefs, 'notify_silent_on_dnd' | 'notify_during_call'>;

/** Quiet hours, or a call that isn't to be disturbed. */
export const isQuietTime = (prefs: QuietPrefs, inCall: boolean, now = new Date()): boolean =>
  (prefs.notify_silent_on_dnd && withinDndWindow(prefs, now)) || (!prefs.notify_during_call && inCall);

export const isMuted = (mutedUntil: string | null | undefined, now = new Date()): boolean =>
  Boolean(mutedUntil) && Date.parse(mutedUntil!) > now.getTime();

type WordPrefs = Pick<UserPrefs, 'muted_keywords' | 'notify_priority_keywords'>;

/** What the person's own words say about a text. A priority word wins over a muted one. */
export function judgeWords(text: string | null, prefs: WordPrefs): 'priority' | 'muted' | 'plain' {
  if (holdsWord(text, prefs.notify_priority_keywords)) return 'priority';
  return holdsWord(text, prefs.muted_keywords.split(',')) ? 'muted' : 'plain';
}

function holdsWord(text: string | null, words: string[]): boolean {
  const content = (text ?? '').toLowerCase();
  return words.some((word) => word.trim() !== '' && content.includes(word.trim().toLowerCase()));
}

const isCrowded = (chat: Chat) => chat.type === 'group' || chat.type === 'channel';

function callsMe({ content, media_type }: Arrival, username: string | null, chat: Chat): boolean {
  if (media_type) return false;
  // A name may hold dots and hyphens, and a sentence may end right after it.
  const names = [...(content ?? '').toLowerCase().matchAll(/(?:^|\s)@([a-z0-9_.-]{2,30})/g)].flatMap(
    ([, name = '']) => [name, name.replace(/[.-]+$/, '')],
  );
  return names.some((name) => name === username || (name === 'all' && isCrowded(chat)));
}

export interface Circumstances {
  prefs: UserPrefs;
  mine: MyFacts;
  chat: ChatFacts;
  inCall: boolean;
  /** The message is a reply to one of mine. */
  answersMe: boolean;
  now: Date;
}

/** Whether somebody else's message notifies. */
export function notifies(message: Arrival, at: Circumstances): boolean {
  const { prefs, mine, chat, now } = at;
  if (message.is_system || !message.sender_id || mine.blocked.includes(message.sender_id)) return false;
  // Of calls, only a missed one is news.
  if (message.media_type === 'call' && !message.content?.startsWith('Missed')) return false;
  if (at.inCall && !prefs.notify_during_call) return false;
  if (mine.favoured.includes(message.sender_id)) return true;
  if (isMuted(chat.mutedUntil, now) || isMuted(mine.snoozedUntil, now)) return false;
  if (isQuietTime(prefs, false, now)) return false;
  const words = judgeWords(message.content, prefs);
  if (words !== 'plain') return words === 'priority';
  if (prefs.notify_only_priority_senders || (prefs.silence_unknown_senders && chat.withStranger))
    return false;
  return isWorthTelling(message, at);
}

/** What is left to decide when neither the sender nor a word did: mentions, replies and the kind of chat. */
function isWorthTelling(message: Arrival, { prefs, mine, chat, answersMe, now }: Circumstances): boolean {
  const usual = chat.type === 'group' ? prefs.group_default_notify : prefs.channel_default_notify;
  const level = isCrowded(chat) ? usual : 'all';
  if (level === 'muted') return false;
  if (callsMe(message, mine.username, chat) || holdsWord(message.content, prefs.notify_mention_keywords))
    return true;
  if (prefs.notify_weekdays_only && [6, 0].includes(now.getDay())) return false;
  if (!isCrowded(chat)) return true;
  return level === 'all' && !prefs.notify_mentions_only && (answersMe || !prefs.notify_replies_only);
}

type WordingPrefs = Pick<
  UserPrefs,
  'hide_notification_preview' | 'notify_show_sender_name' | 'notify_show_message_text' | 'notify_show_avatar'
>;

/** The words and the picture of a message's banner. A hidden preview gives away neither who nor what. */
export function describeMessage(
  message: Arrival,
  sender: Person | null,
  chat: Chat | null,
  prefs: WordingPrefs,
) {
  const open = !prefs.hide_notification_preview;
  const group = chat?.type === 'group' && chat.name ? chat.name : null;
  const name = personName(sender);
  const showText = open && prefs.notify_show_message_text;
  let title = 'New message';
  if (open && prefs.notify_show_sender_name) title = group ? `${name} in ${group}` : name;
  return {
    title,
    preview: showText ? [...messageLine(message).slice(0, 160)].slice(0, 80).join('') : '',
    avatarUrl: open && prefs.notify_show_avatar ? (sender?.avatar_url ?? null) : null,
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
