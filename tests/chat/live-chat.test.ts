/*
 * Runs the app's own chat subscriptions against a started backend while two people, anna and ben,
 * take turns at acting. Each test subscribes first, waits until the channels have joined, then
 * acts and waits for the callbacks. `as` switches who is acting, and that choice is shared state
 * like `chat`, so `beforeEach` goes back to anna and makes a new group.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createGroup, getOrCreateDM } from '@/queries/chat/conversations';
import { subscribeToMessageChanges, subscribeToMessages } from '@/queries/chat/liveMessages';
import * as messages from '@/queries/chat/messages';
import { pinMessage, subscribeToConversationUpdates, subscribeToPinChanges } from '@/queries/chat/pins';
import { markAsRead, subscribeToPartnerReads } from '@/queries/chat/readMarks';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// What an open chat hears while somebody else acts, through the app's own subscriptions.

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
const { anna, ben } = backend;
afterAll(async () => {
  await Promise.all([anna, ben].map(({ client }) => client.removeAllChannels()));
  await backend.stop();
});

let chat = '';
beforeEach(async () => {
  as(anna);
  chat = (await createGroup(anna.id, 'Live', [ben.id])).data!.id;
});

/**
 * A change made before the channel has joined would not be delivered to it, so tests await this
 * before they act.
 */
const joined = (channel: { state: string }) => vi.waitFor(() => expect(channel.state).toBe('joined'));

test('messages come, change and go', async () => {
  const heard: string[] = [];
  // This subscription tells of its joining through a callback, which the promise turns into
  // something to await.
  await new Promise<void>((onJoined) => {
    subscribeToMessages(chat, ({ new: row }) => heard.push(`new ${row.content}`), onJoined);
  });
  await joined(
    subscribeToMessageChanges(
      chat,
      (row) => heard.push(`now ${row.content}`),
      (id) => heard.push(`gone ${id}`),
    ),
  );
  as(ben);
  await messages.sendMessage(chat, ben.id, 'hello');
  const { id } = (await messages.getMessages(chat)).data![0]!;
  await messages.editMessage(id, 'hello all');
  await messages.deleteMessagesForEveryone([id]);
  // `toEqual` also checks the order, and that nothing was heard twice.
  await vi.waitFor(() => expect(heard).toEqual(['new hello', 'now hello all', `gone ${id}`]));
});

test('a partner reads, a pin appears, a setting changes', async () => {
  const direct = (await getOrCreateDM(ben.id)).id!;
  await messages.sendMessage(chat, anna.id, 'read me');
  const { id, created_at } = (await messages.getMessages(chat)).data![0]!;
  const read = vi.fn();
  const pinned = vi.fn();
  const updated = vi.fn();
  await joined(subscribeToPartnerReads(direct, ben.id, read));
  await joined(subscribeToPinChanges(chat, pinned));
  await joined(subscribeToConversationUpdates(chat, updated));

  as(ben);
  await markAsRead(direct);
  // Until the first call the value is undefined, the comparison gives false and the wait goes on.
  await vi.waitFor(() => expect(read.mock.calls[0]?.[0] > created_at).toBe(true));

  as(anna);
  await anna.client.from('conversations').update({ name: 'Renamed' }).eq('id', chat);
  await vi.waitFor(() => expect(updated).toHaveBeenCalledTimes(1));
  // The rename must not count as a pin change; the one call awaited below then belongs to the pin.
  expect(pinned).not.toHaveBeenCalled();
  await pinMessage(chat, id);
  await vi.waitFor(() => expect(pinned).toHaveBeenCalledTimes(1));
});
