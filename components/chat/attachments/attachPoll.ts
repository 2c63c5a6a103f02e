import { changeMessage } from '@/components/chat/open/chatMessages';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { getPollForMessage, POLL_PREFIX } from '@/queries/interactive/polls';

const AGAIN_MS = 700;

/** A message that says it is a poll, but came without it, as live ones do. */
export const lacksPoll = ({ media_type, content, polls }: ChatMessage): boolean =>
  !polls && !media_type && !!content?.startsWith(POLL_PREFIX);

/** Brings a listed message its poll. A line that breaks gets some more chances. */
export async function attachPoll(chat: ChatStore, messageId: string, retries = 4): Promise<void> {
  const { data: poll, error } = await getPollForMessage(messageId);
  if (poll)
    return chat.setState(({ messages }) => ({
      messages: changeMessage(messages, messageId, (message) => ({ ...message, polls: poll })),
    }));
  // Without an error it is a text that only begins like a poll.
  if (error && retries > 0) setTimeout(() => attachPoll(chat, messageId, retries - 1), AGAIN_MS);
}
