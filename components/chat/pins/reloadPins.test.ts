import { expect, test, vi } from 'vitest';
import { createChatStore } from '@/components/chat/open/chatStore';
import { reloadPins } from './reloadPins';

const answers = vi.hoisted(() => [] as ((pins: object[]) => void)[]);
vi.mock('@/queries/chat/pins', () => ({ loadChatPins: () => new Promise((answer) => answers.push(answer)) }));

test('a slow answer does not bring back a pin that a later one has taken away', async () => {
  const chat = createChatStore({ id: 'c' });
  const [pinned, unpinned] = [reloadPins(chat), reloadPins(chat)];
  answers[1]!([]);
  await unpinned;
  answers[0]!([{ id: 'm' }]);
  await pinned;
  expect(chat.getState().pins).toEqual([]);
});
