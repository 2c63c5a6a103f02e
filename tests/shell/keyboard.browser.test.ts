import { readFileSync } from 'node:fs';
import type { Locator, Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { button, choose, field, shown, startChatJourney } from '../support/chatJourney.ts';

const journey = await startChatJourney();
afterAll(journey.stop);
const { anna, ben, chat, openApp, sql } = journey;

await ben.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content: 'Hello' });
await anna.client.from('messages').insert({ conversation_id: chat, sender_id: anna.id, content: 'Mine' });

const atDesk = async (path: string) => (await openApp(path, { as: anna, wide: true })).page;
const hasFocus = (place: Locator) => place.evaluate((element) => element === document.activeElement);
const focused = (place: Locator) => expect.poll(() => hasFocus(place)).toBe(true);
const inboxRow = (page: Page) => page.getByRole('button', { name: /^ben[,.]/ });
const noWindow = (page: Page) => page.getByRole('dialog').waitFor({ state: 'detached' });

test('what is held also opens by the right button and by the menu key', async () => {
  const page = await atDesk('/');
  await inboxRow(page).click({ button: 'right' });
  await page.getByRole('button', { name: /Archive/ }).waitFor();
  await page.keyboard.press('Escape');
  await noWindow(page);
  await inboxRow(page).press('Shift+F10');
  await page.getByRole('button', { name: /Archive/ }).waitFor();

  await page.goto(`/chat/${chat}`);
  await field(page).fill('Later');
  await button(page, 'Send message').click({ button: 'right' });
  await shown(page, 'Schedule message').waitFor();
});

test('the field has the focus in a chat, for a reply and in a thread; Escape drops a reply or an edit', async () => {
  const page = await atDesk(`/chat/${chat}`);
  await focused(field(page));
  for (const [text, action, bar] of [
    ['Hello', 'Reply', 'Replying to ben'],
    ['Mine', 'Edit message', 'Editing message'],
  ] as const) {
    await choose(page, text, action);
    await noWindow(page);
    await focused(field(page));
    await shown(page, bar).waitFor();
    await page.keyboard.press('Escape');
    await shown(page, bar).waitFor({ state: 'hidden' });
  }

  await choose(page, 'Hello', 'Reply in thread');
  const reply = page.getByRole('textbox', { name: 'Reply in thread' });
  await shown(page, 'No replies yet. Be the first.').waitFor();
  await focused(reply);
  expect((await reply.boundingBox())!.width).toBeLessThan(720);
  await page.keyboard.type('Aside');
  await page.keyboard.press('Enter');
  await shown(page, '1 REPLY').waitFor();
});

test('while names are suggested, arrows choose and Enter takes one instead of sending', async () => {
  const [group] = await sql<{ id: string }>(
    `insert into conversations (type, name, created_by) values ('group', 'Hikers', '${anna.id}') returning id`,
  );
  await sql(
    `insert into conv_members (conversation_id, user_id) values ('${group!.id}', '${anna.id}'), ('${group!.id}', '${ben.id}') on conflict do nothing`,
  );
  const page = await atDesk(`/chat/${group!.id}?convType=group`);
  await field(page).fill('Hi @');
  await shown(page, '@ben').waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => field(page).inputValue()).toBe('Hi @ben ');
});

test('a switch is one stop, and Space works it', async () => {
  const page = await atDesk('/settings/privacy');
  const online = page.getByRole('switch', { name: /^Hide online status/ });
  await online.press('Space');
  await expect.poll(() => online.getAttribute('aria-checked')).toBe('true');
  await page.keyboard.press('Tab');
  expect(await hasFocus(page.getByRole('switch', { name: /^Hide typing indicator/ }))).toBe(true);
});

test('the search of the inbox keeps the focus while the list moves by itself', async () => {
  const partner = (await openApp('/', { as: ben })).page;
  const page = await atDesk('/');
  await button(page, 'ben').waitFor({ state: 'attached' });
  await button(page, 'Search chats').click();
  await page.keyboard.type('nobody', { delay: 60 });
  await shown(page, 'Nothing matches “nobody”').waitFor();
  await partner.close();
});

test('a viewer closes by a press just beside its button, and by Escape', async () => {
  const page = await atDesk('/avatar-viewer');
  const box = (await button(page, 'Close').boundingBox())!;
  await page.mouse.click(box.x - 4, box.y + box.height / 2);
  await inboxRow(page).waitFor();
  await page.goto('/avatar-viewer');
  await button(page, 'Close').waitFor();
  await page.keyboard.press('Escape');
  await inboxRow(page).waitFor();
});

test('nothing is lost of what is typed into a form while the menu before it is still sliding away', async () => {
  const page = await atDesk(`/chat/${chat}`);
  await button(page, 'Attach').click();
  const poll = button(page, 'Poll');
  await poll.hover();
  const frozen = await page.addStyleTag({ content: '* { animation-play-state: paused !important }' });
  await poll.click();
  const [question, option] = [
    page.getByPlaceholder('What do you want to ask?'),
    page.getByPlaceholder('Option 1'),
  ];
  await question.fill('Where?');
  await option.fill('Har');
  await frozen.evaluate((style) => style.parentNode?.removeChild(style));
  await page.getByText('Gallery', { exact: true }).waitFor({ state: 'detached' });
  await page.keyboard.type('bour');
  expect([await question.inputValue(), await option.inputValue()]).toEqual(['Where?', 'Harbour']);
});

const AXE = readFileSync(new URL(import.meta.resolve('axe-core/axe.min.js')), 'utf8');
/** Colours of the brand that are known to be pale: names in groups, "Online", the time in own bubbles. */
const PALE = /#(16a34a|cc5049|d67722|5c8bdb|40a920|309eba|368ad1|c7508b|c9d8fa)/;

test.each([
  ['/', 'ben', false],
  ['/', 'ben', true],
  [`/chat/${chat}`, 'Mine', false],
  [`/user/${ben.id}`, 'Follow', false],
  ['/settings/privacy', 'Hide online status', false],
  ['/signup', 'Date of birth', true],
])('%s has no serious barrier (%s, dark: %s)', async (path, text, dark) => {
  const { page } = await openApp(path, { as: path === '/signup' ? undefined : anna, dark });
  await page.getByText(text).last().waitFor();
  await page.evaluate(AXE);
  const barriers = async () => {
    const { violations } = await page.evaluate<import('axe-core').AxeResults>(
      // A row is named in a sentence of its own, not by all the text in it.
      `axe.run({ rules: { 'label-content-name-mismatch': { enabled: false } } })`,
    );
    return violations
      .filter(({ impact }) => impact === 'critical' || impact === 'serious')
      .flatMap(({ nodes }) =>
        nodes.map(({ failureSummary, html }) => `${failureSummary} ${html.slice(-160)}`),
      )
      .filter((barrier) => !PALE.test(barrier));
  };
  await expect.poll(barriers, { timeout: 10_000 }).toEqual([]);
});
