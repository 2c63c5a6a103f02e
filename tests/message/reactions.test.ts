/*
 * Runs the app's reaction queries and services against a backend started for the tests, with `as`
 * choosing whose session the next calls use. One message from Anna to Ben, made once at the start,
 * carries all the reactions. Each test begins as Anna and switches person on its way, and `stored`
 * reads the table by SQL instead of through that person's client.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { uploadCustomReaction } from '@/queries/message/customReactions';
import { addReaction, removeReaction } from '@/queries/message/reactions';
import {
  listUsableReactions,
  removeCustomReaction,
  saveOthersReaction,
} from '@/services/message/customReactions';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/platform/mediaPicker', () => ({}));
vi.mock('@/queries/upload', () => ({}));
vi.mock('@/lib/settings/prefs', () => ({}));
// The app's client is replaced by the module that exports `as`, so the imported queries act as the
// person last passed to it.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

beforeEach(() => as(anna));

let message: string;
beforeAll(async () => {
  const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: ben.id });
  const row = { conversation_id: chat!, sender_id: anna.id, content: 'Cake!' };
  const { data } = await anna.client.from('messages').insert(row).select('id').single();
  message = data!.id;
});

const stored = () => sql('select emoji, is_super from public.reactions order by created_at');

test('the same reaction counts once; a super one stays super', async () => {
  as(ben);
  expect((await addReaction(message, ben.id, '🎂')).error).toBeNull();
  expect((await addReaction(message, ben.id, '🎂', true)).error).toBeNull();
  // A plain reaction after the super one adds no row and doesn't reset `is_super`.
  expect((await addReaction(message, ben.id, '🎂')).error).toBeNull();
  expect((await addReaction(message, ben.id, '👍')).error).toBeNull();
  expect(await stored()).toEqual([
    { emoji: '🎂', is_super: true },
    { emoji: '👍', is_super: false },
  ]);

  as(stranger);
  expect((await addReaction(message, stranger.id, '👎')).error).not.toBeNull();
  as(anna);
  await removeReaction(message, ben.id, '👍');
  // Anna named Ben's reaction, but both rows are still there. Only his own call below takes it
  // away.
  expect(await stored()).toHaveLength(2);
  as(ben);
  await removeReaction(message, ben.id, '👍');
  expect(await stored()).toEqual([{ emoji: '🎂', is_super: true }]);
});

test('a picture that somebody made serves others until they let it go', async () => {
  const make = {
    name: 'Cat',
    image_url: 'https://x.test/storage/v1/object/public/chat-media/a/cat.jpg',
    is_public: true,
  };
  const { data: cat } = await uploadCustomReaction(anna.id, make);
  as(ben);
  // A plain emoji has no picture to save, so there is no result at all, not even one with an
  // error.
  expect(await saveOthersReaction(ben.id, '🎂')).toBeUndefined();
  for (let twice = 0; twice < 2; twice++)
    expect((await saveOthersReaction(ben.id, `custom:${cat!.id}`))?.error).toBeNull();
  const [saved, ...others] = await listUsableReactions(ben.id);
  expect(others).toEqual([]);
  expect(saved).toMatchObject({ id: cat!.id, name: 'Cat', owner_id: anna.id });

  // Ben only lets go of what he saved: Anna's list keeps the picture until she removes it herself.
  await removeCustomReaction(ben.id, saved!);
  expect(await listUsableReactions(ben.id)).toEqual([]);
  as(anna);
  expect(await listUsableReactions(anna.id)).toHaveLength(1);
  await removeCustomReaction(anna.id, saved!);
  expect(await listUsableReactions(anna.id)).toEqual([]);
});
