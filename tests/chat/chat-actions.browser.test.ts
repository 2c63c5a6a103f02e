import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { button, choose, field, shown, startChatJourney, write } from '../support/chatJourney.ts';

let journey: Awaited<ReturnType<typeof startChatJourney>>;
let anna: Page;
let ben: Page;

beforeAll(async () => {
  journey = await startChatJourney();
  [anna, ben] = await Promise.all([journey.open('anna'), journey.open('ben')]);
});
afterAll(() => journey?.stop());

/** Not the preview in the list of chats behind. */
const visible = (page: Page, text: string) => page.getByText(text, { exact: true }).filter({ visible: true });
const gone = (page: Page, text: string) => expect.poll(() => visible(page, text).count()).toBe(0);

/** Writes many messages at once, a minute apart, the last one so many minutes ago. */
async function fill(chat: string, sender: string, count: number, word: string, minutesAgo: number) {
  await journey.sql(
    `insert into public.messages (conversation_id, sender_id, content)
     select '${chat}', '${sender}', '${word} ' || n from generate_series(1, ${count}) n`,
  );
  await journey.sql(
    `update public.messages set created_at = now() - make_interval(mins => ${minutesAgo} + ${count} - split_part(content, ' ', 2)::int)
     where conversation_id = '${chat}' and content ~ '^${word} [0-9]+$'`,
  );
}

/** Whether somebody can see a text right now: the list holds more than what fits the screen. */
const inSight = (page: Page, text: string) =>
  visible(page, text).evaluateAll((found) =>
    found.some((element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return top > 0 && bottom < window.innerHeight;
    }),
  );

test('a reaction shows to both and goes again', async () => {
  await write(anna, 'The boat leaves at nine');
  await shown(ben, 'The boat leaves at nine').waitFor();
  await shown(ben, 'The boat leaves at nine').click({ button: 'right' });
  await button(ben, 'React with 🔥').click();
  await button(anna, 'Reaction 🔥').waitFor();
  await shown(ben, 'The boat leaves at nine').click({ button: 'right' });
  await button(ben, 'React with 🔥').click();
  await expect.poll(() => button(anna, 'Reaction 🔥').count()).toBe(0);
});

test('a long menu ends in the middle of a row, and what is shared without a share sheet is copied', async () => {
  await ben.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await shown(ben, 'The boat leaves at nine').click({ button: 'right' });
  const rowsInSight = () =>
    button(ben, 'Reply').evaluate(
      (row) => row.parentElement!.parentElement!.clientHeight / row.getBoundingClientRect().height,
    );
  await expect.poll(async () => (await rowsInSight()) % 1).toBeCloseTo(0.5, 1);
  await shown(ben, 'Share to…').click();
  await shown(ben, 'Copied').waitFor();
  expect(await ben.evaluate(() => navigator.clipboard.readText())).toBe('The boat leaves at nine');
});

test('a line of the app’s own takes reactions too', async () => {
  const notes = ben.getByText(/content protection/i).filter({ visible: true });
  await button(anna, 'More options').click();
  await shown(anna, 'Protect content').click();
  await button(anna, 'Turn on').click();
  await notes.waitFor();
  await button(ben, 'More options').click();
  await shown(ben, 'Turn off content protection').click();
  await button(ben, 'Cancel').waitFor({ state: 'detached' });
  await notes.nth(1).click({ button: 'right' });
  await button(ben, 'More reactions').waitFor();
  await button(ben, 'React with 🙏').click();
  await button(anna, 'Reaction 🙏').waitFor();
});

test('a pin shows to both, and one for me stays with me', async () => {
  await choose(anna, 'The boat leaves at nine', 'Pin');
  await anna.getByText(/^Pin for me and/).click();
  await button(ben, 'Pinned message: The boat leaves at nine').waitFor();
  await write(ben, 'Bring the blue bag');
  await shown(anna, 'Bring the blue bag').waitFor();
  await choose(anna, 'Bring the blue bag', 'Pin');
  await shown(anna, 'Pin for me only').click();
  await button(anna, 'Pinned message 2 of 2: Bring the blue bag').waitFor();
  expect(await button(ben, 'Pinned message: The boat leaves at nine').count()).toBe(1);
});

test('messages go for everyone or for me', async () => {
  await write(anna, 'Wrong chat, sorry');
  await shown(ben, 'Wrong chat, sorry').waitFor();
  await choose(ben, 'Wrong chat, sorry', 'Reply');
  await write(ben, 'Never mind');
  await shown(anna, 'Never mind').waitFor();
  // The message itself, not the answer that quotes it: there its words go too.
  await visible(anna, 'Wrong chat, sorry').first().click({ button: 'right' });
  await shown(anna, 'Delete').click();
  await button(anna, 'Delete for everyone').click();
  await gone(anna, 'Wrong chat, sorry');
  await gone(ben, 'Wrong chat, sorry');

  await choose(ben, 'The boat leaves at nine', 'Delete');
  // Somebody else's words are not mine to take from them.
  expect(await button(ben, 'Delete for everyone').count()).toBe(0);
  await button(ben, 'Delete for me').click();
  await gone(ben, 'The boat leaves at nine');
  expect(await visible(anna, 'The boat leaves at nine').count()).toBeGreaterThan(0);
});

test('several messages are chosen and deleted together', async () => {
  for (const text of ['One', 'Two', 'Three']) await write(anna, text);
  await shown(ben, 'Three').waitFor();
  await choose(anna, 'One', 'Select');
  await anna.getByRole('checkbox', { name: 'Three' }).click();
  await anna.getByText('2 selected').waitFor();
  // The sheet of the first message has gone by then.
  await button(anna, 'Reply').waitFor({ state: 'detached' });
  await button(anna, 'Delete').click();
  await button(anna, 'Delete for everyone').click();
  await gone(ben, 'One');
  await gone(ben, 'Three');
  expect(await visible(ben, 'Two').count()).toBe(1);
  expect(await anna.getByText('2 selected').count()).toBe(0);
});

test('a long chat opens where the unread messages begin, and keeps its place when older ones come', async () => {
  const { anna: owner, ben: friend, sql } = journey;
  const { data: group } = await owner.client
    .from('conversations')
    .insert({ type: 'group', name: 'Rowing' })
    .select('id')
    .single();
  const id = group!.id;
  await owner.client.from('conv_members').insert([
    { conversation_id: id, user_id: owner.id, role: 'admin' },
    { conversation_id: id, user_id: friend.id, role: 'member' },
  ]);
  await fill(id, owner.id, 400, 'old', 100);
  await fill(id, owner.id, 40, 'new', 1);
  await sql(
    `update public.conv_members set seen_at = now() - interval '60 minutes', last_read_at = now() - interval '60 minutes'
     where conversation_id = '${id}' and user_id = '${friend.id}'`,
  );

  const page = await journey.open('ben', id);
  await expect.poll(() => inSight(page, 'new 1'), { timeout: 10_000 }).toBe(true);
  expect(await inSight(page, 'Unread messages')).toBe(true);
  expect(await inSight(page, 'new 40')).toBe(false);

  // Up, until older pages come in: what is in sight stays in sight.
  await page.mouse.move(200, 400);
  for (const _ of Array(12)) {
    await page.mouse.wheel(0, -400);
    await page.waitForTimeout(150);
  }
  const numbers = () =>
    page.getByText(/^old \d+/).evaluateAll((found) =>
      found
        .filter((element) => element.getBoundingClientRect().top > 100)
        .filter((element) => element.getBoundingClientRect().bottom < window.innerHeight - 100)
        .map((element) => Number.parseInt(element.textContent!.slice(4), 10))
        .sort((a, b) => a - b),
    );
  const before = await numbers();
  expect(before.length).toBeGreaterThan(5);
  // One after the other: nothing is missing and nothing jumped.
  expect(before).toEqual(before.map((_, place) => before[0]! + place));
  await page.waitForTimeout(1000);
  expect(await numbers()).toEqual(before);

  // The day that floats above the moving list leads to the others.
  // It stays for a moment only, which a slow browser can miss.
  const day = page.getByRole('button', { name: /^(Today|Yesterday)$/ }).last();
  await vi.waitFor(async () => {
    if (await page.getByText('Jump to date').isVisible()) return;
    // Downwards: the list may stand at its very top by now.
    await page.mouse.wheel(0, 20);
    await day.click({ timeout: 1500 });
    await page.getByText('Jump to date').waitFor({ timeout: 5000 });
  }, 30_000);
  await button(page, 'Close').click();

  await page.getByText(/\d+ new messages/).click();
  await expect.poll(() => inSight(page, 'new 40'), { timeout: 10_000 }).toBe(true);
  await expect
    .poll(async () => {
      const [row] = await sql<{ read: boolean }>(
        `select seen_at >= (select max(created_at) from public.messages where conversation_id = '${id}') as read
         from public.conv_members where conversation_id = '${id}' and user_id = '${friend.id}'`,
      );
      return row?.read;
    })
    .toBe(true);
  await page.close();
});

test('a link to an old message scrolls back to it', async () => {
  const [row] = await journey.sql<{ id: string; chat: string }>(
    `select id, conversation_id as chat from public.messages where content = 'old 20'`,
  );
  const page = await journey.open('ben', row!.chat, `&msg=${row!.id}`);
  await expect.poll(() => inSight(page, 'old 20'), { timeout: 15_000 }).toBe(true);
  await button(page, 'Search this chat').click();
  await page.getByRole('textbox', { name: 'Search in chat' }).fill('OLD 39');
  await page.getByText('1 / 11').waitFor();
  await button(page, 'Older match').click();
  await page.getByText('11 / 11').waitFor();
  await expect.poll(() => inSight(page, 'old 399')).toBe(true);
  await page.close();
});

test('a chat behind a PIN shows nothing before it', async () => {
  const press = async (pin: string) => {
    for (const digit of pin) await button(anna, digit).click();
  };
  await button(anna, 'More options').click();
  await anna.getByText('Lock this chat with a PIN').click();
  await press('2580');
  await button(anna, 'Next').click();
  await press('2580');
  await button(anna, 'Save PIN').click();
  await button(anna, 'OK').click();

  await anna.reload();
  await anna.getByText('This chat is locked').waitFor();
  expect(await button(anna, 'More options').count()).toBe(0);
  await press('1111');
  await button(anna, 'Unlock').click();
  await anna.getByText(/^Wrong PIN/).waitFor();
  await press('2580');
  await button(anna, 'Unlock').click();
  await button(anna, 'More options').waitFor();
  await field(anna).click();
  await write(anna, 'I am in');
  await shown(ben, 'I am in').waitFor();
});

test('nothing broke on the way', () => expect(journey.errors.flat()).toEqual([]));
