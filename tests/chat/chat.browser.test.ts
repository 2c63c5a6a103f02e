/*
 * Drives two browser pages, anna's and ben's, through one shared chat and checks what each of them
 * sees after the other has acted. The pages, the chat and its rows are shared by the tests, so
 * they run in the order written and leave both people in the chat for the next one. Waits on
 * visible text tell when something has arrived, while `stored` reads the rows behind it, oldest
 * first, so that its last entry is the message just sent. Errors gathered along the way are looked
 * at in the last test.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  button,
  chatCodeHasCome,
  choose,
  field,
  shown,
  startChatJourney,
  write,
} from '../support/chatJourney.ts';

const PHOTO = join(import.meta.dirname, '../../assets/icon.png');

let journey: Awaited<ReturnType<typeof startChatJourney>>;
/** The same chat in two windows. */
let anna: Page;
let ben: Page;

beforeAll(async () => {
  journey = await startChatJourney();
  [anna, ben] = await Promise.all([journey.open('anna'), journey.open('ben')]);
});
// If `startChatJourney` throws, `journey` is still undefined, and `?.` keeps the clean-up from
// adding an error of its own.
afterAll(() => journey?.stop());

/**
 * The answered message and the time of the edit are reduced to yes or no, so that whole rows can
 * be compared without knowing ids or times.
 */
const stored = () =>
  journey.sql<{ content: string; media_type: string | null; answers: boolean; edited: boolean }>(
    `select content, media_type, reply_to_id is not null as answers, edited_at is not null as edited
     from public.messages where conversation_id = '${journey.chat}' order by created_at`,
  );

test('a text arrives, is corrected and answered', async () => {
  await write(anna, 'Shall we meet at sven?');
  await shown(ben, 'Shall we meet at sven?').waitFor();

  // Unsent text is put in the field first, so that the edit has something to set aside: the field
  // must show the message's own text next.
  await field(anna).fill('And then');
  await choose(anna, 'Shall we meet at sven?', 'Edit message');
  expect(await field(anna).inputValue()).toBe('Shall we meet at sven?');
  await field(anna).fill('Shall we meet at seven?');
  await button(anna, 'Save changes').click();
  await shown(ben, 'Shall we meet at seven?').waitFor();
  // What was being written comes back after the edit.
  expect(await field(anna).inputValue()).toBe('And then');
  await field(anna).fill('');

  await choose(ben, 'Shall we meet at seven?', 'Reply');
  await ben.getByText('Replying to anna').waitFor();
  await write(ben, 'At seven, yes');
  await shown(anna, 'At seven, yes').waitFor();
  // The whole list is compared, so a correction stored as a new row would fail. It also means that
  // no earlier test may write in this chat.
  expect(await stored()).toEqual([
    { content: 'Shall we meet at seven?', media_type: null, answers: false, edited: true },
    { content: 'At seven, yes', media_type: null, answers: true, edited: false },
  ]);
});

test('a text written without a connection arrives once, and stays as a draft until it is sent', async () => {
  await field(anna).fill('Half a thought');
  // Gives the page time to keep the draft before the reload drops what is only in memory.
  await anna.waitForTimeout(600);
  await anna.reload();
  await field(anna).waitFor();
  await expect.poll(() => field(anna).inputValue()).toBe('Half a thought');

  await anna.context().setOffline(true);
  await write(anna, 'From the tunnel');
  await anna.getByText('Waiting for network…').waitFor();
  await anna.context().setOffline(false);
  await shown(ben, 'From the tunnel').waitFor();
  await anna.getByText('Waiting for network…').waitFor({ state: 'detached' });
  // Counted on the screen and in the table: the waiting copy must not stand beside the sent one,
  // and sending again must not store a second row.
  expect(await anna.getByText('From the tunnel').count()).toBe(1);
  expect((await stored()).filter(({ content }) => content === 'From the tunnel')).toHaveLength(1);
});

test('what came during a break or behind another window is read once it is seen', async () => {
  let isDown = false;
  const lines = new Set<{ close(): Promise<void> }>();
  await ben.routeWebSocket(/realtime/, (line) => {
    // During the break each new attempt to connect is closed at once. Otherwise the socket is
    // joined to the real server and remembered, so that it can be cut later. Ordinary requests
    // don't pass through here and go on working.
    if (isDown) return void line.close();
    line.connectToServer();
    lines.add(line);
  });
  // A socket route takes hold only of sockets opened after it was set, so the page has to load
  // again.
  await ben.reload();
  await ben.getByText('Online', { exact: true }).waitFor();
  // Counts what is newer than ben's read mark. The sender isn't looked at, so a message of his own
  // counts too.
  const unread = async () => {
    const [row] = await journey.sql<{ count: number }>(
      `select count(*)::int from public.messages m join public.conv_members c using (conversation_id)
       where conversation_id = '${journey.chat}' and c.user_id = '${journey.ben.id}' and m.created_at > c.seen_at`,
    );
    return row!.count;
  };

  // Set before the sockets are closed, or a quick reconnect could slip through and end the break
  // early.
  isDown = true;
  for (const line of lines) await line.close();
  await ben.getByText('Online', { exact: true }).waitFor({ state: 'detached' });
  // The backend writes a checklist's message: whoever sends one doesn't wait for news of it.
  await button(ben, 'Attach').click();
  await button(ben, 'Checklist').click();
  await ben.getByPlaceholder('e.g. Trip packing list').fill('Bring along');
  await ben.getByPlaceholder('Item 1').fill('Lamp');
  await button(ben, 'Send checklist').click();
  await shown(ben, 'Lamp').waitFor();
  await write(anna, 'Are you in the tunnel?');
  await shown(anna, 'Are you in the tunnel?').waitFor();
  // Nothing is reopened from here: the page has to connect again by itself and bring in what was
  // sent meanwhile.
  isDown = false;
  await shown(ben, 'Are you in the tunnel?').waitFor();
  await expect.poll(unread).toBe(0);

  const turn = (state: string) =>
    ben.evaluate((now) => {
      // An own property on `document` hides the browser's getter. It must be configurable, because
      // the second call defines it again and would otherwise throw.
      Object.defineProperty(document, 'visibilityState', { value: now, configurable: true });
      // Changing the value tells nobody, so the event that listeners wait for is sent by hand.
      document.dispatchEvent(new Event('visibilitychange'));
    }, state);
  await turn('hidden');
  await write(anna, 'Or at lunch?');
  await shown(ben, 'Or at lunch?').waitFor();
  // The message is already on ben's page, yet it stays unread as long as the page counts as
  // hidden.
  expect(await unread()).toBe(1);
  await turn('visible');
  await expect.poll(unread).toBe(0);
});

test('a chat opens on a broken line, and other screens once it is back', async () => {
  const { page, errors } = await journey.openApp('/', { as: journey.ben });
  await page.getByText('anna', { exact: true }).first().waitFor();
  // The connection is cut next, and code that hasn't been loaded by then could not be fetched when
  // the chat is tapped.
  await chatCodeHasCome(page);
  await page.context().setOffline(true);
  await page.getByText('anna', { exact: true }).first().click();
  await write(page, 'Opened in the tunnel');
  await page.getByText('Waiting for network…').waitFor();

  await page.getByRole('button', { name: 'More options' }).click();
  await shown(page, 'Shared media').click();
  await page.waitForURL(/shared-media/);
  // Leaves the screen waiting offline for a while. Once the connection is back it has to appear
  // without another tap.
  await page.waitForTimeout(1000);
  await page.context().setOffline(false);
  await page.getByText('Shared media', { exact: true }).filter({ visible: true }).waitFor();
  await shown(anna, 'Opened in the tunnel').waitFor();
  expect(errors).toEqual([]);
  await page.context().close();
});

test('a photo takes what was written along as its caption', async () => {
  await field(anna).fill('Our new logo');
  await button(anna, 'Attach').click();
  // Waiting for the chooser starts together with the click, since an event fired before anybody
  // listens would be missed.
  const [chooser] = await Promise.all([anna.waitForEvent('filechooser'), button(anna, 'Gallery').click()]);
  await chooser.setFiles(PHOTO);
  expect(await anna.getByRole('textbox', { name: 'Caption' }).inputValue()).toBe('Our new logo');
  await anna.getByRole('textbox', { name: 'Caption' }).press('Enter');
  await shown(ben, 'Our new logo').waitFor();
  expect(await field(anna).inputValue()).toBe('');
  expect((await stored()).at(-1)).toMatchObject({ content: 'Our new logo', media_type: 'image' });
});

test('a photo to be seen once is gone for both after one look', async () => {
  await button(anna, 'Attach').click();
  const [chooser] = await Promise.all([anna.waitForEvent('filechooser'), button(anna, 'View once').click()]);
  await chooser.setFiles(PHOTO);
  await button(anna, 'Send').click();
  const photoOf = (page: Page) => page.locator('img[src*="view-once"]');
  // An image element exists even when its file fails to load; a natural width above zero shows
  // that a picture really came.
  const hasPixels = (page: Page) =>
    photoOf(page).evaluate((photo: HTMLImageElement) => photo.naturalWidth > 0);
  await expect.poll(() => hasPixels(anna)).toBe(true);
  await button(ben, 'Tap to view once').click();
  await ben.waitForURL(/media-viewer/);
  await expect.poll(() => hasPixels(ben)).toBe(true);
  // The page's address stays in the browser's history, so it must not tell where the photo is
  // kept.
  expect(ben.url()).not.toMatch(/storage|protect/);
  await anna.getByText('Photo viewed').waitFor();
  await ben.goBack();
  await ben.getByText('Photo viewed').waitFor();
  // Going forward returns to the viewer's own entry in the history, which must not bring the photo
  // back.
  await ben.goForward();
  await ben.getByText('This is no longer available.').waitFor();
  expect(await photoOf(ben).count()).toBe(0);
  // Leaves ben in the chat again, where the poll test needs him.
  await ben.goBack();
});

test('a voice message is recorded and sent', async () => {
  await button(anna, 'Record a voice message').click();
  await anna.getByText('Recording…').waitFor();
  await anna.waitForTimeout(1200);
  await button(anna, 'Stop and listen back').click();
  await button(anna, 'Play your recording').waitFor();
  await button(anna, 'Send voice message').click();
  await expect.poll(async () => (await stored()).at(-1)?.media_type).toBe('audio');
  // The content of a voice message has to read as a number above zero; a missing row would give
  // NaN and fail.
  expect(Number((await stored()).at(-1)?.content)).toBeGreaterThan(0);
});

test('a poll shows each vote to both', async () => {
  await button(anna, 'Attach').click();
  await button(anna, 'Poll').click();
  await anna.getByPlaceholder('What do you want to ask?').fill('Where?');
  await anna.getByPlaceholder('Option 1').fill('Harbour');
  await anna.getByPlaceholder('Option 2').fill('Old town');
  await button(anna, 'Send poll').click();
  await ben.getByRole('radio', { name: 'Harbour, 0 votes' }).click();
  // Without `exact` a name matches as a part, so "1 vote" would also be found in "1 votes".
  await anna.getByRole('radio', { name: 'Harbour, 1 vote', exact: true }).waitFor();
  await anna.getByRole('radio', { name: 'Old town, 0 votes' }).click();
  await ben.getByRole('radio', { name: 'Old town, 1 vote', exact: true }).waitFor();
  await ben.getByText('2 votes').waitFor();
});

// Has to stay last, as it judges everything both pages reported until now, one list for each.
test('nothing broke on the way', () => expect(journey.errors).toEqual([[], []]));
