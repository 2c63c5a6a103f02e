/*
 * Counts the requests of a repeated app start, with one new message waiting, and fails above 25.
 */
import { afterAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';
import { watchRequests } from '../support/requests.ts';

const { openApp, anna, ben, stop } = await startJourney();
afterAll(stop);

test('a start asks the backend at most 25 times', async () => {
  const { data: chat } = await ben.client.rpc('resolve_dm', { other_user: anna.id }).throwOnError();
  const say = (content: string) =>
    ben.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content }).throwOnError();
  await say('Good night');
  const { page } = await openApp('/', { as: anna });
  const requests = watchRequests(page);
  // The first start on a phone makes the saved chat and introduces the device.
  await page.getByText('Good night').waitFor();
  await requests.take();

  // Leaving the page unloads the app, so coming back is a full start. The message sent meanwhile
  // cannot come from the saved chat, so its appearance shows that the start has fetched news.
  await page.goto('about:blank');
  await say('Good morning');
  await page.goto('/');
  await page.getByText('Good morning').waitFor();
  const asked = await requests.take();
  expect(asked.length, asked.join('\n')).toBeLessThanOrEqual(25);
});
