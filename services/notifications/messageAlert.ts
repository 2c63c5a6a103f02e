import { type Arrival, describeMessage, isMuted, isQuietTime, judgeWords } from '@/lib/chat/bannerRules';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import {
  getChat,
  getMutedUntil,
  getPerson,
  haveIWritten,
  isPrioritySender,
  isSnoozed,
} from '@/queries/inbox/arrivals';

type MessageAlert = {
  conversationId: string;
  messageId: string;
  title: string;
  preview: string;
  avatarUrl: string | null;
  chatTitle: string;
  /** The other person of a direct chat. */
  otherUserId?: string;
  sentSilently: boolean;
};

type Situation = {
  me: string;
  prefs: UserPrefs;
  /** The chat that the person is reading right now. */
  openChat: string | null;
  inCall: boolean;
  /** Chats that have had their alert; some people want one for each only. */
  alerted: Set<string>;
};

/** What to tell about a new message; `null` when the person's settings, or a failed read, say nothing. */
export async function messageAlert(message: Arrival, situation: Situation): Promise<MessageAlert | null> {
  const { me, prefs, openChat, inCall, alerted } = situation;
  const { conversation_id: conversationId, sender_id: senderId } = message;
  const isRepeated = () => prefs.notify_first_message_only && alerted.has(conversationId);

  // What the phone knows by itself comes first: most messages end here without a question to the backend.
  if (senderId === me || conversationId === openChat) return null;
  if (isQuietTime(prefs, inCall) || isRepeated()) return null;
  const words = judgeWords(message.content, prefs);
  if (words === 'muted') return null;

  const [mutedUntil, chatSnoozed, allSnoozed, sender, chat] = await Promise.all([
    getMutedUntil(me, conversationId),
    isSnoozed(me, 'conversation', conversationId).catch(() => false),
    isSnoozed(me, 'all').catch(() => false),
    getPerson(senderId),
    getChat(conversationId).catch(() => null),
  ]);
  if (mutedUntil === undefined || isMuted(mutedUntil) || chatSnoozed || allSnoozed || !sender) return null;

  const isDirect = chat?.type === 'dm';
  if (words !== 'priority') {
    if (prefs.silence_unknown_senders && isDirect && !(await haveIWritten(me, conversationId))) return null;
    if (prefs.notify_only_priority_senders && !(await isPrioritySender(me, senderId))) return null;
  }
  if (isRepeated()) return null; // another message was quicker
  alerted.add(conversationId);
  return {
    conversationId,
    messageId: message.id,
    ...describeMessage(message, sender, chat, prefs),
    otherUserId: isDirect ? senderId : undefined,
    sentSilently: message.client_metadata?.silent === true,
  };
}
