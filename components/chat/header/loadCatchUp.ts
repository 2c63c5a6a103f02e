import type { ChatStore } from '@/components/chat/open/chatStore';
import { personName } from '@/lib/user/personName';
import { summarizeThread } from '@/queries/assistant/ai';
import { getMissedTexts } from '@/queries/chat/messages';

const LEAST = 20;
const LONGEST = 500;

/** Sums up what was said since I was last here, when that is a lot. */
export async function loadCatchUp(chat: ChatStore, since: string) {
  const { conversationId, me } = chat.getState();
  const { rows, count } = await getMissedTexts(conversationId, me, since);
  if (count < LEAST || !rows.length) return;
  chat.setState({ catchUp: { count, summary: null } });
  const lines = rows.reverse().map(({ content, users }) => ({
    role: 'assistant' as const,
    text: `${personName(users)}: ${(content ?? '').slice(0, LONGEST)}`,
  }));
  const summary = await summarizeThread(lines).catch(() => null);
  // It may have been closed meanwhile.
  if (chat.getState().catchUp) chat.setState({ catchUp: summary ? { count, summary } : null });
}
