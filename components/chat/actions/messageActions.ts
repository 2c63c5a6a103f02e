/*
 * Works out which actions the sheet of one message offers, and returns them as rows with key,
 * label and icon. One table fixes wording, icon and order; a second, built anew on each call,
 * holds a yes or no per key, drawn from the chat's state, the message, the settings and the rights
 * in messageRights. Labels and icons that depend on the message are laid over the table at the
 * end. Nothing is carried out here: runMessageAction takes the chosen key and relies on the
 * conditions checked here.
 */
import {
  type ChatMessage,
  type ChatState,
  isGroupLike,
  kindOf,
  mayWrite,
} from '@/components/chat/open/chatStore';
import { wordsOf } from '@/lib/chat/messageLine';
import type { IconName } from '@/lib/look/icons';
import { linksIn } from '@/lib/navigation/webLinks';
import { getPrefs } from '@/lib/settings/prefs';
import { aiEnabled } from '@/queries/assistant/ai';
import { isChecklistContent } from '@/queries/interactive/checklists';
import { looksLikePaidPost } from '@/queries/interactive/paidPosts';
import { POLL_PREFIX } from '@/queries/interactive/polls';
import { mayPin, staysHere } from './messageRights';

/** Everything that can be done with one message, in the order in which it is offered. */
const LOOKS = {
  reply: ['Reply', 'arrow-undo-outline'],
  select: ['Select', 'checkmark-circle-outline'],
  thread: ['Reply in thread', 'chatbubbles-outline'],
  history: ['View edit history', 'time-outline'],
  translate: ['Translate', 'language-outline'],
  summarize: ['Summarize', 'sparkles-outline'],
  savevoice: ['Save to Files', 'download-outline'],
  forward: ['Forward', 'arrow-redo-outline'],
  unreadFrom: ['Mark unread from here', 'mail-unread-outline'],
  star: ['Star', 'star-outline'],
  tip: ['Send tip', 'cash-outline'],
  gift: ['Send gift', 'gift-outline'],
  'add-to-shopping': ['Add to shopping list', 'basket-outline'],
  'save-to-journal': ['Save to journal', 'book-outline'],
  'bookmark-url': ['Save link to bookmarks', 'link-outline'],
  remind: ['Remind me about this', 'alarm-outline'],
  'add-task': ['Add to tasks', 'checkbox-outline'],
  save: ['Save to Saved Messages', 'bookmark-outline'],
  share: ['Share to…', 'share-outline'],
  copy: ['Copy text', 'copy-outline'],
  'select-text': ['Select text', 'text-outline'],
  'copy-link': ['Copy message link', 'link-outline'],
  'copy-url': ['Copy media link', 'link-outline'],
  'alt-text': ['Read alt text', 'text-outline'],
  'seen-by': ['Seen by…', 'checkmark-done'],
  info: ['Message info', 'information-circle-outline'],
  pin: ['Pin', 'pin-outline'],
  edit: ['Edit message', 'create-outline'],
  report: ['Report', 'flag-outline'],
  delete: ['Delete', 'trash-outline'],
} satisfies Record<string, [label: string, icon: IconName]>;

/**
 * Derived from the table, so a new entry there fails to compile until `offered` below has a rule
 * for it.
 */
export type MessageActionKey = keyof typeof LOOKS;

interface MessageAction {
  key: MessageActionKey;
  label: string;
  icon: IconName;
  destructive?: boolean;
}

/**
 * Counted in string length and compared with `>`: a text of 600 offers no summary, one of 601
 * does.
 */
const LONG_TEXT = 600;

/**
 * With media the type alone decides: an image without a caption can be edited, an audio message
 * can't. Without media there must be some words that aren't the content of a card.
 */
function isEditable(message: ChatMessage): boolean {
  // `polls` may come as a list or as a single value. An empty list is truthy in JavaScript, so its
  // length has to be looked at.
  const { media_type: media, content, polls } = message;
  if (media) return ['image', 'video', 'file'].includes(media);
  const hasPoll = Array.isArray(polls) ? polls.length > 0 : !!polls;
  const isCard =
    hasPoll ||
    !!content?.startsWith(POLL_PREFIX) ||
    isChecklistContent(content) ||
    looksLikePaidPost(message);
  // Content made of blanks only counts as empty here.
  return !!content?.trim() && !isCard;
}

/** What a message offers in this chat, to me. */
export function messageActions(chat: ChatState, message: ChatMessage): MessageAction[] {
  // `media` is empty for a plain text message, and 'call' marks the entry of a call.
  const { media_type: media } = message;
  // What is to be seen once has no address to pass on.
  const url = message.view_once ? null : message.media_url;
  // My own messages are free even in a protected chat, because staysHere holds back only what
  // others sent.
  const isMine = message.sender_id === chat.me;
  const isFree = !staysHere(chat, message);
  const text = wordsOf(message);
  // Without a field these would do nothing.
  const hasField = !chat.composerKnown || mayWrite(chat);
  // System lines and calls are cut down to copy and delete in the filter below, whatever the other
  // rules say.
  const isNote = !!message.is_system || media === 'call';
  // A pin marked `local` can be taken away without the right to pin for others, which is why the
  // rule for `pin` asks for it first.
  const pin = chat.pins.find(({ id }) => id === message.id);
  const isStarred = chat.starredIds.has(message.id);

  // Each key is judged by itself. My own view-once photo with a caption shows how they combine: it
  // is free, so its text may be copied, but `url` is null, so there is no media link, and forward,
  // save and edit rule out view-once themselves.
  const offered: Record<MessageActionKey, boolean> = {
    reply: hasField,
    select: true,
    thread: true,
    history: !!message.edited_at,
    translate: aiEnabled() && !!text,
    summarize: aiEnabled() && text.length > LONG_TEXT,
    savevoice: media === 'audio' && !!url && !!getPrefs().save_voice_notes_to_files && isFree,
    forward: isFree && !message.view_once,
    unreadFrom: true,
    star: true,
    'add-to-shopping': isFree && !!text,
    'save-to-journal': isFree && !!text,
    'bookmark-url': isFree && linksIn(text).length > 0,
    remind: true,
    'add-task': true,
    save: isFree && !message.view_once,
    share: isFree && (!!text || !!url),
    copy: isFree && !!text,
    'select-text': isFree && !!text,
    'copy-link': !chat.otherUserId && kindOf(chat) !== 'saved',
    'copy-url': isFree && !!url && (media === 'image' || media === 'video'),
    'alt-text': media === 'image' && !!message.alt_text,
    'seen-by': isMine && isGroupLike(chat) && kindOf(chat) !== 'saved',
    info: isMine && !!chat.otherUserId,
    pin: !!pin?.local || mayPin(chat),
    edit: hasField && isMine && !message.view_once && isEditable(message),
    tip: !isMine && (!chat.otherUserId || chat.partnerAllows.tips),
    gift: !isMine && (!chat.otherUserId || chat.partnerAllows.gifts),
    report: !isMine,
    delete: true,
  };
  // Spreading 0, null or false adds no key, so a message without replies keeps the label from the
  // table.
  const labels: Partial<Record<MessageActionKey, string>> = {
    ...(message.thread_count && { thread: 'View thread' }),
    ...(isStarred && { star: 'Unstar' }),
    ...(pin && { pin: 'Unpin' }),
  };
  const icons: Partial<Record<MessageActionKey, IconName>> = isStarred ? { star: 'star' } : {};

  // Object.keys gives string keys like these in the order they were written, so the table sets the
  // order of the sheet. A note's copy entry must still pass its own rule: a call without words
  // offers delete alone.
  return (Object.keys(LOOKS) as MessageActionKey[])
    .filter((key) => offered[key] && (!isNote || key === 'copy' || key === 'delete'))
    .map((key) => ({
      key,
      label: labels[key] ?? LOOKS[key][0],
      icon: icons[key] ?? LOOKS[key][1],
      destructive: key === 'delete',
    }));
}
