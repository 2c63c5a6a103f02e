/*
 * Checks that the links of selected messages are built from their ids and copied in the order of
 * choosing.
 */
import { expect, test, vi } from 'vitest';
import { type ChatMessage, createChatStore } from '@/components/chat/open/chatStore';
import { copySelectedLinks, toggleSelected } from './selection';

/**
 * Vitest lifts vi.mock above the imports, so the mock must be hoisted to exist by then.
 */
const copyText = vi.hoisted(() => vi.fn(async (_text: string) => true));
vi.mock('@/platform/clipboard', () => ({ copyText }));
vi.mock('@/components/ui/Toast', () => ({ toast() {} }));
vi.mock('@/lib/navigation/links', () => ({ messageLink: (chat: string, id: string) => `${chat}/${id}` }));

test('the link button copies a link to each selected message, not those in its text', async () => {
  const messages = ['a', 'b'].map((id) => ({ id, content: 'See https://example.org' }) as ChatMessage);
  const chat = createChatStore({ id: 'c' }, messages);
  // Chosen against the list's order, to tell the two apart.
  for (const id of ['b', 'a']) toggleSelected(chat, id);
  await copySelectedLinks(chat);
  expect(copyText).toHaveBeenCalledWith('c/b\nc/a');
});
