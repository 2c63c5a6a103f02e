/*
 * Drives the web app in a browser for three benchmarks: the requests of a start and of opening a
 * chat, the frames drawn by a busy list, and the wait for the first sound of a call. Each starts a
 * journey of its own, reports against its limit and stops the journey. In `requests` the order of
 * steps matters, since what was asked is taken at the end of each stage and so counts for that
 * stage alone.
 */
import type { Page } from 'playwright-core';
import { startJourney } from '../../tests/support/journey.ts';
import { watchRequests } from '../../tests/support/requests.ts';
import { firstSound } from './firstSound.ts';
import { addChat, addChats } from './fixtures.ts';
import { flood } from './flood.ts';
import { counted, report } from './measure.ts';

// The web app itself, in a browser.

/** When a text shows, by the page's own clock: what is asked for in the same moment doesn't hold it up. */
const shownAt = (page: Page, text: string) =>
  page.evaluate((wanted) => {
    // Leaves only requests from here on for askedBefore, and makes room in the browser's list,
    // which by default stops at 250 entries.
    performance.clearResourceTimings();
    return new Promise<number>((shown) => {
      // Looks only when something changes, so a text that already stands on the page isn't noticed
      // until the next change.
      new MutationObserver((_changes, observer) => {
        if (!document.body.textContent?.includes(wanted)) return;
        observer.disconnect();
        shown(performance.now());
      }).observe(document.body, { childList: true, subtree: true, characterData: true });
    });
  }, text);

/**
 * Names the backend requests begun before `time`, which must come from the same page's clock, as
 * shownAt gives it. The name is the path after the version, without the query:
 * /rest/v1/messages?limit=50 becomes "messages".
 */
const askedBefore = (page: Page, time: number) =>
  page.evaluate(
    (end) =>
      performance
        .getEntriesByType('resource')
        .filter(({ name, startTime }) => startTime < end && /\/(rest|auth|functions)\/v1\//.test(name))
        .map(({ name }) => new URL(name).pathname.replace(/.*\/v1\//, '')),
    time,
  );

/** What a start and a tap on a chat ask the backend. */
export async function requests() {
  const journey = await startJourney();
  const { anna, ben } = journey;
  const chat = await addChat(journey, [anna, ben]);
  const say = (content: string) =>
    anna.client
      .from('messages')
      .insert({ conversation_id: chat, sender_id: anna.id, content })
      .throwOnError();
  await say('Only inside');
  const { page } = await journey.openApp('/', { as: ben });
  const asked = watchRequests(page);
  // The first start on a phone makes the saved chat and introduces the device.
  await page.getByText('Only inside').waitFor();
  await asked.take();
  // Leaves the app, so that the next message is written while it is closed and the next visit is a
  // full start.
  await page.goto('about:blank');
  await say('Good night');

  await page.goto('/');
  const row = page.getByText('Good night').first();
  await row.waitFor();
  report('requests at the start of the app', counted(await asked.take()), 25);

  // Begins to watch before the tap and is awaited after it. The list shows the newer "Good night",
  // so this older text appears only with the opened chat.
  const shown = shownAt(page, 'Only inside');
  await row.click();
  const time = await shown;
  report('requests for opening a chat, all told', counted(await asked.take()), 15);
  report('requests before its messages show', counted(await askedBefore(page, time)), 6);
  await journey.stop();
}

export async function busyList() {
  const journey = await startJourney();
  const { anna, stranger, browser, url } = journey;
  const [busy] = await addChats(journey, anna, 200, 3);
  // Marks the chats as seen, because flood waits for a count of exactly 600 unread, its own
  // messages.
  await journey.sql('update conv_members set seen_at = now() where user_id = $1', [anna.id]);
  const figure = await flood(browser, url, anna, stranger, busy!);
  report('frames of a quiet list of 200 chats against one with ten messages a second', figure, 1.5);
  await journey.stop();
}

export async function answering() {
  const journey = await startJourney();
  report(
    'from "Answer" to the first sound against a bare connection',
    await firstSound(journey.browser, journey),
    2,
  );
  await journey.stop();
}
