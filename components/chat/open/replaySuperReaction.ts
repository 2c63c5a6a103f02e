import { getPrefs } from '@/lib/settings/prefs';
import { userNotes } from '@/lib/user/notes';
import type { ChatMessage, ChatStore } from './chatStore';

const LOOKS_BACK_MS = 259_200_000;
const PLAYS_AFTER_MS = 450;

/** The newest super reaction that others left on my messages since then. */
function newestSuperReaction(messages: ChatMessage[], me: string, since: string): string | null {
  let newest: { emoji: string; at: string } | null = null;
  for (const message of messages) {
    if (message.sender_id !== me) continue;
    for (const { emoji, user_id, is_super, created_at: at } of message.reactions ?? []) {
      if (is_super && user_id !== me && at && at > since && (!newest || at > newest.at))
        newest = { emoji, at };
    }
  }
  return newest?.emoji ?? null;
}

/** Plays once what somebody left here while I was away. */
export async function replaySuperReaction(chat: ChatStore) {
  if (getPrefs().super_reactions_enabled === false) return;
  const { conversationId, me, messages } = chat.getState();
  if (!messages.length) return;
  const key = `zelko:superSeen:${conversationId}`;
  const lastVisit = await userNotes.read(key);
  const since = lastVisit ?? new Date(Date.now() - LOOKS_BACK_MS).toISOString();
  userNotes.write(key, new Date().toISOString());
  const emoji = newestSuperReaction(messages, me, since);
  if (emoji) setTimeout(() => chat.setState({ burst: { emoji } }), PLAYS_AFTER_MS);
}
