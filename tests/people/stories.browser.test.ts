/*
 * Follows stories through browser pages, from posting, voting and replying to deletion and
 * unattended playback, and compares what the pages show with rows read by SQL. The tests share two
 * long-lived pages, one of Anna and one of Ben, and build on the rows that earlier tests left, so
 * they must run in the order written and cannot be run singly. Small helpers find controls, choose
 * files and make a request lose its answer. The errors of each page opened here are gathered along
 * the way and checked at the very end.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { PHONE } from '../support/browser.ts';
import { startJourney } from '../support/journey.ts';
import { loseNextAnswer } from '../support/requests.ts';

const PHOTO = join(import.meta.dirname, '../../assets/icon.png');
const FILM = join(import.meta.dirname, '../support/film.webm');

let journey: Awaited<ReturnType<typeof startJourney>>;
let anna: Page;
let ben: Page;
/**
 * Holds the pages' own error arrays, not copies, so an error noted long after a page was opened
 * still counts in the last test.
 */
const errors: string[][] = [];

/**
 * Takes the last match, because Playwright refuses to click when a locator fits several elements.
 * The exact option matters for strings only; a regular expression is matched as written.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const text = (page: Page, words: string | RegExp) => page.getByText(words, { exact: true }).last();
const path = (page: Page) => new URL(page.url()).pathname;

async function open(person: Person, at: string): Promise<Page> {
  const app = await journey.openApp(at, { as: person });
  errors.push(app.errors);
  return app.page;
}

async function pick(page: Page, control: string | RegExp, file: string) {
  // The wait starts before the click. Clicking first and waiting afterwards could miss the chooser
  // event and hang until the timeout.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, control).click()]);
  await chooser.setFiles(file);
}

/** Presses once with the answer getting lost, and waits until the person has read of the failure. */
async function pressInVain(page: Page, control: string, table: string) {
  // The pattern ends at a question mark or the end of the address, so "stories" does not also
  // catch a table whose name merely begins that way. It must be in place before the press.
  await loseNextAnswer(page, new RegExp(`/rest/v1/${table}(\\?|$)`));
  await button(page, control).click();
  await button(page, 'OK').click();
}

/** A photo moves on after five seconds, which a busy machine may need for one step: the page's time stands still. */
const stopTime = (page: Page) => page.clock.setFixedTime(new Date());

beforeAll(async () => {
  journey = await startJourney();
  // Without throwOnError the client would return a failure as a value, and the journey would go on
  // without the chat.
  await journey.ben.client.rpc('resolve_dm', { other_user: journey.anna.id }).throwOnError();
});
// If starting the journey failed, the variable is still undefined; the optional call keeps a
// second error from hiding the first.
afterAll(() => journey?.stop());

test('Anna makes Ben a close friend, and posts a story with a poll and a question for him', async () => {
  anna = await open(journey.anna, '/close-friends');
  await button(anna, 'Add people').click();
  await anna.getByRole('textbox').fill('ben');
  await anna.getByRole('checkbox', { name: /^ben/ }).click();
  // Needs a 1 somewhere after "Add", so it cannot hit "Add people" and shows that one person is
  // ticked.
  await button(anna, /^Add.*1/).click();
  await text(anna, '1 close friend').waitFor();

  await anna.goto('/');
  await pick(anna, /Your story/i, PHOTO);
  await button(anna, 'Poll').click();
  await anna.getByPlaceholder('Ask a question').fill('Tea?');
  await anna.getByPlaceholder('e.g. Yes').fill('Yes');
  await anna.getByPlaceholder('e.g. No').fill('Coffee');
  await button(anna, 'Add poll').click();
  await button(anna, 'Question').click();
  await button(anna, 'Add question').click();
  await anna.getByPlaceholder('Add a caption…').fill('Good morning');
  // It arrives for everyone and without its stickers, which the next try must undo.
  await pressInVain(anna, 'Post to story', 'stories');
  await button(anna, /^Audience: everyone/).click();
  await text(anna, 'Only your 1 close friend will see this story.').waitFor();
  await button(anna, 'Share with close friends').click();
  await expect.poll(() => path(anna), { timeout: 15_000 }).toBe('/');
  // Exactly one row, and for close friends: the second try has replaced what the lost first one
  // saved, not added a second story.
  expect(await journey.sql('select caption, audience from stories')).toEqual([
    { caption: 'Good morning', audience: 'close_friends' },
  ]);
});

test('Ben votes, answers and replies, each once though the line loses answers', async () => {
  ben = await open(journey.ben, '/');
  // Done before the story opens. Only the date stands still; timers go on running, so the page
  // still reacts to presses.
  await stopTime(ben);
  await ben.goto(`/stories/${journey.anna.id}`);
  await text(ben, 'Good morning').waitFor();
  await ben.getByLabel('Shared with close friends').waitFor();
  await button(ben, 'Vote Coffee').click();
  // Ben's vote is the only one, so one of one gives 100%.
  await ben.getByLabel('Coffee, 100%, your vote').waitFor();
  await ben.getByPlaceholder('Type something…').fill('Why tea?');
  // As much room as a keyboard leaves.
  await ben.setViewportSize({ width: 360, height: 380 });
  await pressInVain(ben, 'Send answer', 'story_question_answers');
  await button(ben, 'Send answer').click();
  await text(ben, 'Answer sent').waitFor();
  // The answer was sent twice, the first time with its reply lost, yet a single row may exist.
  expect(await journey.sql('select answer from story_question_answers')).toEqual([{ answer: 'Why tea?' }]);
  await ben.setViewportSize(PHONE);
  await ben.getByPlaceholder('Reply to anna…').fill('Lovely');
  await pressInVain(ben, 'Send reply', 'messages');
  await button(ben, 'Send reply').click();
  await button(ben, 'OK').click();
  // Compares the whole address, so a leftover query or hash would fail as well as a wrong path.
  await expect.poll(() => ben.url()).toBe(`${journey.url}/`);
  expect(await journey.sql('select content from messages')).toEqual([
    { content: "↪ Replying to anna's story\n\nLovely" },
  ]);
});

test('for a stranger there is nothing to play', async () => {
  const page = await open(journey.stranger, `/stories/${journey.anna.id}`);
  await expect.poll(() => path(page), { timeout: 15_000 }).toBe('/');
  // Being sent home is not enough: the visit must not have left a view behind either.
  expect(await journey.sql('select 1 from story_views where user_id = $1', [journey.stranger.id])).toEqual(
    [],
  );
});

test('the rail has Anna’s new story without a reload, and she sees who saw it and what he said', async () => {
  await stopTime(anna);
  // Anna's page has stood at the start page since she posted and is not reloaded here, so the rail
  // must have caught up by itself.
  await button(anna, /Your story/i).click();
  await text(anna, '1 vote · tap to see who voted').waitFor();
  await button(anna, '2 views').click();
  await button(anna, 'ben voted Coffee').waitFor();
  await text(anna, 'Why tea?').waitFor();
});

test('she hides it from her gallery, which Ben then finds empty, and pins a highlight', async () => {
  await ben.goto(`/user/${journey.anna.id}`);
  // Seeing the photo first gives its absence after the reload a meaning.
  await button(ben, /^Photo story/).waitFor();

  await anna.goto('/profile');
  // Holds the press for 900 ms, as the menu opens on a long press and not on a tap.
  await button(anna, /^Photo story/).click({ delay: 900 });
  await text(anna, 'Remove from gallery').click();
  await button(anna, 'Hide').click();
  await button(anna, /hidden from your profile, close friends$/).waitFor();
  await pick(anna, 'Add a highlight', PHOTO);
  await anna.getByPlaceholder('Title (optional)…').fill('Mornings');
  await button(anna, 'Pin').click();
  await button(anna, 'Remove highlight Mornings').waitFor();

  await ben.reload();
  await button(ben, 'Highlight: Mornings').waitFor();
  // A trial click waits until the button could be pressed but does not press it. The count below
  // does not wait, so on a page still loading it would be 0 for the wrong reason.
  await button(ben, 'Add a note').click({ trial: true });
  expect(await button(ben, /^Photo story/).count()).toBe(0);
});

test('a story that could not be deleted stays; the last one that is deleted closes the player', async () => {
  await anna.goto(`/stories/${journey.anna.id}`);
  // Answers one matching request with a 500 and lets later ones through. The pattern ignores the
  // method, so it is set only after the page was opened, lest a read use it up.
  await anna.route(
    '**/rest/v1/stories?id=eq*',
    (route) => route.fulfill({ status: 500, json: { message: 'Not now.' } }),
    { times: 1 },
  );
  // The first round is refused, and its message is read and dismissed; the second one succeeds and
  // leaves the loop before waiting for a message that won't come.
  for (const refused of [true, false]) {
    await button(anna, 'Delete story').click();
    await button(anna, 'Delete').click();
    if (!refused) break;
    await text(anna, 'Not now.').waitFor();
    await button(anna, 'OK').click();
  }
  await expect.poll(() => path(anna), { timeout: 15_000 }).toBe('/');
  expect(await journey.sql('select id from stories')).toEqual([]);
});

test('a video and a photo play by themselves, one after the other, and the player closes', async () => {
  const page = await open(journey.ben, '/');
  await pick(page, /Your story/i, FILM);
  await pick(page, 'Add more', PHOTO);
  await page.getByPlaceholder('Add a caption to this one…').fill('The end');
  await button(page, 'Post 2 stories').click();
  await expect.poll(() => path(page), { timeout: 15_000 }).toBe('/');

  // Time is not stopped for this page, since the player has to get through both stories without a
  // press.
  const watcher = await open(journey.anna, '/');
  await button(watcher, 'ben').click();
  await text(watcher, 'The end').waitFor();
  await expect.poll(() => path(watcher), { timeout: 20_000 }).toBe('/');
  // One view for each of the two stories.
  expect(await journey.sql('select 1 from story_views where user_id = $1', [journey.anna.id])).toHaveLength(
    2,
  );
});

test('a stretch of a video plays from its start to its end, and a broken video is passed over', async () => {
  // Has to run before the next update, which turns the photo into a second "video" that would
  // otherwise get the same stretch.
  await journey.sql(`update stories set clip_start_ms = 1000, clip_end_ms = 1600 where media_type = 'video'`);
  // The row still points to the picture file, so the player meets a video it cannot play.
  await journey.sql(`update stories set media_type = 'video' where caption = 'The end'`);
  const page = await open(journey.anna, '/');
  // Runs in each new document before the page's own scripts, so the listener is there before a
  // video can start.
  await page.addInitScript(() => {
    const note = ({ target }: Event) => {
      // Keeps the position of the first start only. Session storage outlasts a change of document
      // within the tab, so the value can still be read after the player has closed.
      sessionStorage.began ??= (target as HTMLVideoElement).currentTime;
    };
    // Listens in the capture phase, because media events such as "playing" do not bubble up to the
    // document.
    document.addEventListener('playing', note, true);
  });
  await page.goto(`/stories/${journey.ben.id}`);
  await text(page, 'The end').waitFor();
  await expect.poll(() => path(page), { timeout: 20_000 }).toBe('/');
  // The stretch begins at 1000 ms, which is 1 second of playing time. Had no video started, the
  // value would become NaN and fail the comparison.
  expect(Number(await page.evaluate(() => sessionStorage.began))).toBeGreaterThanOrEqual(1);
});

// Stays last, as it judges the errors gathered by the tests before it.
test('nothing broke on the way', () => expect(errors.flat()).toEqual([]));
