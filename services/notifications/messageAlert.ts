import { within } from '@/lib/async/within';
import { type Arrival, describeMessage, notifies } from '@/lib/chat/bannerRules';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import { summarizeUnread } from '@/queries/assistant/ai';
import { isMyMessage } from '@/queries/inbox/arrivals';
import { isChatClosed, knowChatLocks } from '@/services/chat/chatExtras';
import { chatFacts, forgetChatFacts, myFacts, personFacts } from '@/services/notifications/noticeFacts';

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
  locked: boolean;
};

type Situation = {
  me: string;
  prefs: UserPrefs;
  /** The chat that the person is reading right now. */
  openChat: string | null;
  inCall: boolean;
  /** Chats that have had their alert since they were last read; some people want one for each only. */
  alerted: Set<string>;
};

/** A notice doesn't wait longer for the model: the newest message is its body then. */
const SUMMARY_PATIENCE_MS = 5000;

/** A summary tells who wrote what, so it is for those who let both be shown. */
const wantsSummary = (prefs: UserPrefs) =>
  prefs.notify_smart_summary &&
  prefs.notify_show_sender_name &&
  prefs.notify_show_message_text &&
  !prefs.hide_notification_preview &&
  !prefs.notify_bundle_count_only;

/** What to tell about a new message; `null` when the rules say nothing. Throws when they could not be read. */
export async function messageAlert(message: Arrival, situation: Situation): Promise<MessageAlert | null> {
  const { me, prefs, openChat, inCall, alerted } = situation;
  const { conversation_id: conversationId, sender_id: senderId, reply_to_id: replyTo } = message;
  if (senderId === me) {
    // Who writes has read the chat, and the other person is a stranger no longer.
    alerted.delete(conversationId);
    if (prefs.silence_unknown_senders) forgetChatFacts(conversationId);
    return null;
  }
  if (!senderId || conversationId === openChat) return null;

  const [mine, chat] = await Promise.all([
    myFacts(),
    chatFacts(conversationId, prefs.silence_unknown_senders),
  ]);
  if (!chat) return null;
  const answersMe = prefs.notify_replies_only && !!replyTo && (await isMyMessage(me, replyTo));
  if (!notifies(message, { prefs, mine, chat, inCall, answersMe, now: new Date() })) return null;
  if (prefs.notify_first_message_only && alerted.has(conversationId)) return null;
  alerted.add(conversationId);

  // Without a name it is "Someone".
  const sender = await personFacts(senderId).catch(() => null);
  // What is held about the chat may be older than its PIN.
  await knowChatLocks();
  const locked = chat.locked || isChatClosed(conversationId);
  const wording = locked ? { ...prefs, hide_notification_preview: true } : prefs;
  const summary = wantsSummary(wording)
    ? await within(SUMMARY_PATIENCE_MS, summarizeUnread(message.id))
    : null;
  return {
    conversationId,
    messageId: message.id,
    ...describeMessage(message, sender, chat, wording),
    ...(summary && { preview: summary }),
    otherUserId: chat.type === 'dm' ? senderId : undefined,
    sentSilently: message.client_metadata?.silent === true,
    locked,
  };
}
