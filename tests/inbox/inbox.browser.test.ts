/*
 * Works Anna's inbox in a real browser while Ben and a stranger write to her from their own
 * clients. All tests share one page and each begins with the list the one before left, from the
 * first unread messages to the nickname, the pin and the archive, so they cannot be reordered.
 * Rows are found by their accessible names, which makes the checks cover what a screen reader is
 * told. Errors of the page are collected along the way and looked at in the end.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
let page: Page;
let errors: string[];
let withBen: string;

beforeAll(async () => {
  journey = await startJourney();
  const { anna, ben, stranger } = journey;
  await journey.sql(`update public.users set onboarded_at = now(), interests = '{music}'`);
  // Ben writes first and the stranger second, which gives the order the first test expects, newest
  // on top.
  withBen = await say(ben, anna, 'Hello from Ben');
  await say(stranger, anna, 'Hello from somebody');
  // Done before the app opens, so that the counts seen later come from new messages alone.
  await anna.client.rpc('mark_all_chats_read');
  ({ page, errors } = await journey.openApp('/', { as: anna }));
  await row('ben').waitFor();
});
// If the start itself failed there is no journey to stop, and the first error should stay the one
// reported.
afterAll(() => journey?.stop());

/**
 * Asking for the chat with the same person again gives the same chat, so several calls add to one
 * conversation. Returns its id.
 */
async function say(from: Person, to: Person, content: string): Promise<string> {
  const { data: chat } = await from.client.rpc('resolve_dm', { other_user: to.id });
  const message = { conversation_id: chat!, sender_id: from.id, content };
  await from.client.from('messages').insert(message).throwOnError();
  return chat!;
}

/** Whether a person's read mark has reached the newest message of the chat with Ben. */
async function hasRead({ id }: Person): Promise<boolean> {
  // Asks the database and not the page, because the row may look read before the mark is stored.
  const [mark] = await journey.sql<{ done: boolean }>(
    `select seen_at >= last_message_at as done from public.conv_members m
     join public.conversations c on c.id = m.conversation_id where c.id = '${withBen}' and user_id = '${id}'`,
  );
  return mark!.done;
}

/**
 * The name has to be followed by a comma, when a state such as unread comes next, or by a full
 * stop, so a longer name with the same beginning does not match.
 */
const row = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}[,.]`) });
const button = (name: string | RegExp) => page.getByRole('button', { name });
const tab = (name: string) => page.getByRole('tab', { name });
/**
 * The same word may stand elsewhere on the page. The last one in the document is taken, which is
 * where an opened sheet has its entries.
 */
const choose = (text: string) => page.getByText(text, { exact: true }).last().click();
/** Every chat as a screen reader hears it, from the top. */
const list = () =>
  page
    .getByRole('button', { name: /^(ben|stranger)[,.]/ })
    .evaluateAll((rows) =>
      rows
        .sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)
        .map((element) => element.getAttribute('aria-label')),
    );

async function hold(name: string) {
  // The sheet of the last time still covers the list while it slides away.
  await page.getByText('Clear history').waitFor({ state: 'detached' });
  const box = (await row(name).boundingBox())!;
  await page.mouse.move(box.x + 200, box.y + 20);
  // The button stays down until the sheet is there. Let go sooner, it would be a click and open
  // the chat.
  await page.mouse.down();
  await page.getByText('Clear history').waitFor();
  await page.mouse.up();
}

test('new messages move the chat up and are counted once; reading them clears the mark', async () => {
  expect(await list()).toEqual(['stranger. Hello from somebody', 'ben. Hello from Ben']);
  await say(journey.ben, journey.anna, 'One');
  await say(journey.ben, journey.anna, 'Two');
  await vi.waitFor(async () =>
    expect(await list()).toEqual(['ben, 2 unread. Two', 'stranger. Hello from somebody']),
  );
  // The tab counts chats, not messages: two new ones from Ben still make 1.
  await tab('All, 1 unread').waitFor();
  // The backend's own number takes the place of the one counted here.
  await page.reload();
  await row('ben').waitFor();
  await vi.waitFor(async () => expect((await list())[0]).toBe('ben, 2 unread. Two'));

  await row('ben').click();
  await page.getByRole('textbox', { name: 'Message' }).waitFor();
  // Going back waits until the mark is stored, so that the row is not judged on a half-finished
  // read.
  await vi.waitFor(async () => expect(await hasRead(journey.anna)).toBe(true));
  await page.goBack();
  await vi.waitFor(async () => expect((await list())[0]).toBe('ben. Two'));
});

test('a row shows that the mouse is over it, and the right button brings its menu', async () => {
  const ground = () => row('ben').evaluate((element) => getComputedStyle(element).backgroundColor);
  // Takes the mouse off the row first, or the colour at rest could not be told from the one under
  // the mouse.
  await page.mouse.move(0, 0);
  await expect.poll(ground).toBe('rgba(0, 0, 0, 0)');
  await row('ben').hover();
  await expect.poll(ground).not.toBe('rgba(0, 0, 0, 0)');
  await row('ben').click({ button: 'right' });
  await page.getByText('Clear history').waitFor();
  // Closes the menu, because the next test needs the list uncovered.
  await choose('Cancel');
});

test('a change that could not be stored is taken back, also when nothing can be read', async () => {
  // Stops writing and reading alike, so the app cannot fetch the true state and has to restore the
  // row from what it already holds.
  await page.route('**/rest/**', (route) => route.abort());
  await hold('stranger');
  await choose('Archive');
  await page
    .getByText(/No internet connection/)
    .first()
    .waitFor();
  await expect.poll(list).toEqual(['ben. Two', 'stranger. Hello from somebody']);
  // The page is shared, so the connection has to come back before the next test.
  await page.unroute('**/rest/**');
});

test('a long press pins, names and archives a chat, and a search finds it by its nickname', async () => {
  await hold('stranger');
  await choose('Pin to top');
  // The pinned chat stands on top although Ben's message is newer.
  await vi.waitFor(async () =>
    expect(await list()).toEqual(['stranger, pinned. Hello from somebody', 'ben. Two']),
  );

  await hold('ben');
  await choose('Give it a nickname…');
  // The menu, which is still fading, must leave the focus to the field.
  await page.getByText('Clear history').waitFor({ state: 'detached' });
  await page.locator('input:focus').waitFor();
  // Typed on the keyboard and not filled in, so the text arrives only if the field really has the
  // focus.
  await page.keyboard.type('The captain');
  await button('Save').click();
  await row('The captain').waitFor();
  await button('Search chats').click();
  // Part of the nickname in capitals is enough to find the chat, and the other row disappears.
  await page.getByRole('textbox', { name: 'Search chats' }).fill('CAPT');
  await row('stranger').waitFor({ state: 'detached' });
  await row('The captain').waitFor();
  await button('Close search').click();

  await hold('stranger');
  await choose('Archive');
  await button(/^Archived chats, 1/).click();
  await row('stranger').waitFor();
  await button('Back to chats').click();
  await row('The captain').waitFor();
  // `count` answers at once without waiting, so the line before first makes sure that the list is
  // back.
  expect(await row('stranger').count()).toBe(0);
});

test('a swipe archives the chat without opening it, and its next message leaves it there', async () => {
  const box = (await row('The captain').boundingBox())!;
  await page.mouse.move(box.x + 300, box.y + 30);
  await page.mouse.down();
  // Moves 240 pixels to the left in 12 steps, so that the page gets a run of movements as from a
  // finger and not one jump.
  await page.mouse.move(box.x + 60, box.y + 30, { steps: 12 });
  await page.mouse.up();
  await button(/^Archive$/).click();
  // The stranger's chat was archived by the test before, so this one makes two.
  await button(/^Archived chats, 2/).waitFor();
  // The address is still that of the list, so letting go after the swipe did not count as a click
  // on the row.
  expect(new URL(page.url()).pathname).toBe('/');
  await say(journey.ben, journey.anna, 'Three');
  await button('Archived chats, 2, 1 unread').waitFor();

  // On another device.
  await journey.anna.client
    .from('conv_members')
    .update({ archived_at: null })
    .match({ user_id: journey.anna.id, conversation_id: withBen })
    .throwOnError();
  await row('The captain').waitFor();
  // The end of the pattern matters: with Ben's chat out of the archive, no unread count may remain
  // on the button.
  await button(/^Archived chats, 1$/).waitFor();
  expect(errors).toEqual([]);
});
