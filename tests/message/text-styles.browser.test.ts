/*
 * Measures in a real browser which styled message texts animate, by comparing the inline styles of
 * elements half a second apart. Ben's messages, written once before the tests, fill one chat that
 * each test opens afresh as Anna. `changes` gives the counts, and the tests poll it because the
 * list needs time to settle.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';

const STYLES = ['bounce', 'wave', 'rainbow', 'glitch', 'typewriter'];
const COUNT = 50;

let journey: Awaited<ReturnType<typeof startJourney>>;
let chat: string;

beforeAll(async () => {
  journey = await startJourney();
  const { anna, ben } = journey;
  const { data } = await anna.client.rpc('resolve_dm', { other_user: ben.id });
  chat = data!;
  // The styles go round: message 7 gets 7 % 5 = 2, which is rainbow, so each style has ten
  // messages.
  const messages = Array.from({ length: COUNT }, (_, i) => ({
    conversation_id: chat,
    sender_id: ben.id,
    content: `Message ${i} moves`,
    client_metadata: { text_style: STYLES[i % STYLES.length]! },
  }));
  // Sent one by one, so that they are stored in the order of their numbers.
  for (const message of messages) await ben.client.from('messages').insert(message).throwOnError();
});
afterAll(() => journey?.stop());

async function openChat() {
  const path = `/chat/${chat}?otherUserId=${journey.ben.id}`;
  const app = await journey.openApp(path, { as: journey.anna });
  await app.page.getByRole('textbox', { name: 'Message' }).waitFor();
  return app;
}

/** How many elements change within a moment: in sight, out of sight, and not only in how strong they show. */
const changes = (page: Page) =>
  page.evaluate(async () => {
    // The list is taken once, so index `i` means the same element before and after. Elements that
    // appear in between aren't counted.
    const elements = [...document.querySelectorAll<HTMLElement>('[style]')];
    const styles = () => elements.map(({ style }) => [style.cssText, style.transform]);
    const before = styles();
    await new Promise((later) => setTimeout(later, 500));
    const found = { seen: 0, unseen: 0, moved: 0 };
    styles().forEach(([all, transform], i) => {
      if (all === before[i]![0]) return;
      const { top, bottom } = elements[i]!.getBoundingClientRect();
      // A margin of 100 pixels counts as in sight: an element that ends at -50 is seen, one that
      // ends at -150 is not.
      found[bottom > -100 && top < window.innerHeight + 100 ? 'seen' : 'unseen']++;
      if (transform !== before[i]![1]) found.moved++;
    });
    return found;
  });

const once = { timeout: 30_000 };

test('styled texts move while they are in sight, and only there', async () => {
  const { page, errors } = await openChat();
  await expect.poll(async () => (await changes(page)).moved, once).toBeGreaterThan(20);
  expect((await changes(page)).unseen).toBe(0);
  expect(errors).toEqual([]);
});

test('for those who ask for less motion they change their colours and stay in place', async () => {
  const { page } = await openChat();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.reload();
  // Something has to change first. Without this, a page where nothing runs yet would pass the
  // check for no movement.
  await expect.poll(async () => (await changes(page)).seen, once).toBeGreaterThan(0);
  // The list may still be finding its place.
  await expect.poll(() => changes(page), once).toMatchObject({ moved: 0, unseen: 0 });
});

test('in a mirrored layout letters that move one by one keep their order', async () => {
  // Stored before the chat opens, so the page loads with it. It stays set afterwards, which suits
  // the last test only.
  await journey.sql(`update public.users set prefer_rtl_layout = true where id = '${journey.anna.id}'`);
  const { page } = await openChat();
  await page.locator('html[dir=rtl]').waitFor();
  const text = page.getByLabel(/^Message \d+ moves$/).last();
  const left = async (letter: string) =>
    (await text.getByText(letter, { exact: true }).first().boundingBox())!.x;
  // In "Message" the g comes after the M, so it has to stand further right even when the page runs
  // from right to left.
  await expect.poll(async () => (await left('g')) - (await left('M')), once).toBeGreaterThan(0);
});
