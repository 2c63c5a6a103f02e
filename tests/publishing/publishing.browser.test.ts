/*
 * Drives the publishing screens in real browser pages, with two accounts working on the same
 * content, and checks the result on screen and in the database. One journey is started before the
 * tests and shared by them; nothing here clears its data in between, so a query without a filter
 * relies on what earlier tests left. `open` gives a page for one person, joined with the helpers
 * of `hands`. Many saves run through `pressUnheard` first and are then pressed again, which shows
 * that a repeat after a lost answer makes no second row. Every test ends by checking that its
 * pages collected no errors.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startJourney } from '../support/journey.ts';
import { loseNextAnswer } from '../support/requests.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
beforeAll(async () => {
  journey = await startJourney();
});
// If the start failed, `journey` is still unset, and the optional call keeps the teardown from
// adding a second error.
afterAll(() => journey?.stop());

/** What a person does on the screen in view. A dialog's button comes after that of the screen below it. */
function hands(page: Page) {
  // `exact` counts for string names only; a regular expression may still match part of a name, as
  // `/Knots/` does for a whole course card. The visibility filter must come before `last()`, or a
  // hidden match could be picked.
  const control = (role: 'button' | 'radio' | 'switch' | 'tab', name: string | RegExp) =>
    page.getByRole(role, { name, exact: true }).filter({ visible: true }).last();
  // There is no `first()` or `last()` here, so two visible fields with one label make the fill
  // fail instead of filling either of them.
  const field = (label: string) =>
    page.getByRole('textbox', { name: label, exact: true }).filter({ visible: true });
  // A string matches any part of the text, whatever its case, and `first()` allows the text to be
  // on screen more than once.
  const see = (text: string | RegExp) => page.getByText(text).filter({ visible: true }).first().waitFor();
  const press = (name: string | RegExp) => control('button', name).click();
  return {
    control,
    field,
    see,
    press,
    /** Presses, and the backend does it, but its answer is lost on the way. */
    async pressUnheard(name: string, address: RegExp, method?: string) {
      // The interception has to be in place before the press. The OK then closes the notice of
      // failure, and the caller presses the same button again to play the retry.
      await loseNextAnswer(page, address, method);
      await press(name);
      await press('OK');
      // Without this wait, a later press of an OK button could land on the dialog that is just
      // closing.
      await control('button', 'OK').waitFor({ state: 'hidden' });
    },
    async answer(question: string, button: string) {
      await see(question);
      await press(button);
      // This matches the whole text, and an element that is absent counts as hidden, so only a
      // question given in full is really waited out. That keeps the next press from meeting the
      // old dialog.
      await page.getByText(question, { exact: true }).waitFor({ state: 'hidden' });
    },
  };
}

async function open(path: string, as: typeof journey.anna) {
  const app = await journey.openApp(path, { as });
  return { ...app, ...hands(app.page) };
}

test('a teacher makes a course, and a learner goes through it to the certificate', async () => {
  const teacher = await open('/courses', journey.anna);
  await teacher.press('New course');
  await teacher.field('Course title').fill('Knots');
  // The course exists after this press although the screen was told of a failure. The second press
  // must find it again: at the end one deletion is enough to reach "No courses yet".
  await teacher.pressUnheard('Create and add lessons', /\/courses\?/);
  await teacher.press('Create and add lessons');
  // A course without lessons can't be published; the switch brings up a dialog instead.
  await teacher.control('switch', 'Published').click();
  await teacher.answer('Add a lesson first', 'OK');
  for (const title of ['Bowline', 'Reef knot']) {
    await teacher.press('Add a lesson');
    await teacher.field('Lesson title').fill(title);
    await teacher.field('Lesson text').fill(`# Tying the ${title}\n- Pull **tight**`);
    await teacher.pressUnheard('Save lesson', /course_lessons/);
    await teacher.press('Save lesson');
    await teacher.field('Lesson title').waitFor({ state: 'hidden' });
  }
  // The lessons were added as 1 Bowline, 2 Reef knot. The last visible "Move up" belongs to the
  // second, so the order becomes 1 Reef knot, 2 Bowline, which the learner's steps below count on.
  await teacher.press('Move up');
  await teacher.press('Add a quiz');
  await teacher.field('Question').fill('Which makes a loop?');
  await teacher.field('Answer 1').fill('The reef knot');
  await teacher.field('Answer 2').fill('The bowline');
  await teacher.control('radio', 'Answer 2 is correct').click();
  await teacher.press('Save question');
  await teacher.see('✓ The bowline');
  await teacher.control('switch', 'Published').click();
  // The click returns before the write has reached the database, so the value is polled. The
  // single row also shows that the repeated creation made one course.
  await expect
    .poll(() => journey.sql('select is_published from courses'), { timeout: 10_000 })
    .toEqual([{ is_published: true }]);

  const files = journey.anna.client.storage.from('chat-media');
  const film = `${journey.anna.id}/knot.webm`;
  await files.upload(film, readFileSync('tests/support/film.webm'), { contentType: 'video/webm' });
  // The update has no condition, so both lessons get the film, whichever of them the learner
  // opens.
  await journey.sql('update course_lessons set video_url = $1', [files.getPublicUrl(film).data.publicUrl]);

  const learner = await open('/courses', journey.ben);
  await learner.field('Search courses').fill('guitar');
  await learner.see('No courses match your search');
  await learner.press('Clear search');
  await learner.press(/Knots/);
  // The learner presses lesson 2, but joining leads to the first lesson, so the text seen next is
  // that of the Reef knot.
  await learner.press('Lesson 2: Bowline');
  await learner.answer('Join the course first', 'Join');
  await learner.see('Tying the Reef knot');
  // `videoWidth` stays 0 until the browser has read the film's metadata, so a value above 0 shows
  // that the file was fetched and understood, not merely that a player is there.
  await learner.page.waitForFunction(() => (document.querySelector('video')?.videoWidth ?? 0) > 0);
  // The button's name tells the position: it continues while a lesson follows, and on the last one
  // it only marks it as done.
  await learner.press('Mark done and continue');
  await learner.press('Mark as done');
  await learner.answer('All lessons done', 'Take the quiz');
  // The wrong answer goes first, to show that a score of 0 of 1 gives no certificate yet and that
  // the quiz can be taken again.
  await learner.control('radio', 'The reef knot').click();
  await learner.press('Check my answers');
  await learner.see('0 of 1 right.');
  await learner.press('Try again');
  await learner.control('radio', 'The bowline').click();
  await learner.press('Check my answers');
  await learner.press('See certificate');
  await learner.see('CERTIFICATE OF COMPLETION');
  await learner.press('Back to the course');
  await learner.see('You finished this course');

  await teacher.press('Delete course');
  await teacher.answer('Delete this course?', 'Delete');
  await teacher.see('No courses yet');
  expect([...teacher.errors, ...learner.errors]).toEqual([]);
}, 180_000);

test('an event is made and a friend invited; an answer that fails brings the invitation back', async () => {
  const { anna, ben, sql } = journey;
  // Sets up the direct chat of the two beforehand; the invitation goes out as a message from anna,
  // which is read from the table below.
  await anna.client.rpc('resolve_dm', { other_user: ben.id });
  const host = await open('/events', anna);
  await host.press('New event');
  await host.field('Event title').fill('Picnic');
  await host.field('Location (optional)').fill('By the pond');
  await host.pressUnheard('Create event', /\/events\?/);
  await host.press('Create event');
  // Making an event doesn't count its host as someone who is going.
  await host.see('No one yet — be the first!');
  await host.press('Invite people');
  await host.page.getByRole('checkbox', { name: /ben/ }).click();
  await host.pressUnheard('Invite 1', /invite_to_event/);
  await host.press('Invite 1');
  await host.answer('Invited 1 person.', 'OK');
  // The list must hold exactly one message although the invitation was sent twice. A dot doesn't
  // match a line break, so the pattern also fixes the three lines: title, time with place, and a
  // link that ends in a 36-character id.
  expect(await sql('select content from messages where sender_id = $1', [anna.id])).toEqual([
    {
      content: expect.stringMatching(
        /^📅 You're invited: Picnic\n.* · By the pond\nhttp.*\/app\/event\/[\w-]{36}$/,
      ),
    },
  ]);

  const guest = await open('/events', ben);
  // `times: 1` breaks only the first answer. The second press of "Going" passes through to the
  // backend, and it can only be made if the invitation has come back.
  await guest.page.route(
    '**/event_attendees?on_conflict*',
    (route) => route.fulfill({ status: 500, json: { message: 'Broken' } }),
    { times: 1 },
  );
  await guest.press('Going');
  await guest.answer('Could not save your answer', 'OK');
  await guest.press('Going');
  await guest.press(/Picnic.*By the pond/);
  await guest.see('Going · 1');
  await guest.control('radio', 'Maybe').click();
  // The count moves from "Going" to "Maybe": a new answer replaces the old one.
  await guest.see('Maybe · 1');

  await host.press('Delete event');
  await host.answer('This removes the event for everyone.', 'Delete');
  await host.see('No upcoming events');
  // The guest's page still shows the deleted event. Loading it anew must end in a notice, and then
  // leave the event's address.
  await guest.page.reload();
  await guest.answer('This event no longer exists.', 'OK');
  await guest.page.waitForURL((address) => !address.pathname.startsWith('/event/'));
  expect([...host.errors, ...guest.errors]).toEqual([]);
}, 180_000);

test('an issue for subscribers is drafted and published, then opened by subscribing, clapped and saved', async () => {
  const writer = await open('/newsletters', journey.anna);
  await writer.press('Start a newsletter');
  await writer.field('Name').fill('Weekend reads');
  await writer.press('Start newsletter');
  await writer.press('Write an issue');
  await writer.field('Headline').fill('First light');
  await writer.field('Story').fill('It was');
  // The first draft is stored unheard, then the story is changed and saved again. That save must
  // go to the same draft, hence the one row expected after publishing.
  await writer.pressUnheard('Save draft', /newsletter_issues/);
  await writer.field('Story').fill('It was **early**.');
  await writer.control('switch', 'Subscribers only').click();
  await writer.press('Save draft');
  await writer.answer('Draft saved', 'OK');
  await writer.press('Publish');
  await writer.answer('Publish this issue?', 'Publish');
  await writer.answer('Your subscribers will see it in their reading list.', 'OK');
  await writer.control('button', '0 claps').waitFor();
  expect(await journey.sql('select title from newsletter_issues')).toHaveLength(1);

  const reader = await open('/newsletters', journey.ben);
  await reader.press(/Weekend reads/);
  await reader.see('1 more issue is for subscribers only.');
  await reader.press('Subscribe — free');
  await reader.press('First light');
  await reader.see('It was early.');
  // Three quick clicks must add up to three claps, with none lost to a request still under way.
  await reader.control('button', /^Clap\./).click({ clickCount: 3 });
  await reader.press('Save for later');
  // The join gives a row only when the clap and the bookmark belong to the same issue and reader,
  // so one poll covers both writes. It comes before the page is left, since leaving could cut off
  // a request.
  const marks = () =>
    journey.sql('select count from post_claps join post_bookmarks using (issue_id, user_id)');
  await expect.poll(marks, { timeout: 10_000 }).toEqual([{ count: 3 }]);
  await reader.page.goto('/newsletters');
  await reader.control('tab', 'Saved').click();
  await reader.see('👏 3');
  expect([...writer.errors, ...reader.errors]).toEqual([]);
}, 180_000);

test('two people edit one wiki page and lose nothing, also when it is deleted meanwhile', async () => {
  const { anna, ben, sql } = journey;
  const { data: group } = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Hikers' })
    .select('id')
    .single();
  await anna.client.from('conv_members').insert(
    [anna, ben].map(({ id }) => ({
      conversation_id: group!.id,
      user_id: id,
      role: id === anna.id ? 'admin' : 'member',
    })),
  );
  const { page, errors, press, field, see, answer, control } = await open('/wiki', anna);
  // Writes past the browser, so that anna's open page doesn't know of it. The query is sent only
  // once it is awaited.
  const benSaves = (body_md: string) =>
    ben.client.from('wiki_pages').update({ body_md }).eq('conversation_id', group!.id);

  await press('New page');
  await field('Title').fill('Packing');
  await press('New…');
  await field('Category name').fill('Lists');
  await press('Add');
  await control('radio', 'Lists').waitFor();
  await field('Page').fill('- Water');
  await press('Create page');
  await press('Follow');
  await field('Add a comment').fill('Anything else?');
  await press('Post comment');
  await see('Comments (1)');

  await press('Edit page');
  await field('Page').fill('- Water\n- Map');
  // Ben's save falls between the opening of the editor and anna's save, so her text rests on an
  // outdated page and she is asked which one to keep.
  await benSaves('- Water\n- Chocolate');
  await press('Save changes');
  await answer('This page changed', 'Save mine');
  await press('History');
  await see('Created by you');
  await page.getByText('Edited by ben').click();
  await press('Restore this version');
  await answer('Restore this version?', 'Restore');
  await page.getByText('Earlier version').waitFor({ state: 'hidden' });
  await see('Chocolate');
  // Each save adds one entry: the creation, ben's edit, anna's "Save mine" and the restored
  // version make four. A select without columns still returns one empty object per row.
  expect(await sql('select from wiki_page_history')).toHaveLength(4);

  // The longest page there can be, made to be slow, still opens.
  await benSaves('a\n'.repeat(25_000));
  await page.goto('/wiki');
  await press('Packing, updated');
  await control('button', 'Read on').waitFor();

  // A locked group's wiki is locked with it, by whichever way one comes.
  await anna.client.rpc('set_chat_pin', { p_conversation: group!.id, p_pin: '1111' });
  await page.evaluate(() => localStorage.removeItem('tolvek:chatExtras'));
  // The id must be taken from the address before the next line leaves the page; the paths below
  // need it.
  const pageId = page.url().split('/').at(-1);
  await page.goto('/wiki');
  await see('Hikers');
  expect(await page.getByText('Packing').count()).toBe(0);
  for (const way of [`group/${group!.id}`, `edit?page=${pageId}`, `page/${pageId}`]) {
    await page.goto(`/wiki/${way}`);
    // Waiting for the lock comes first because `count()` doesn't wait: on a page still loading it
    // would be 0 whatever followed.
    await see('This chat is locked');
    expect(await page.getByText('Packing').count()).toBe(0);
  }
  // The last way in the loop was the page itself, so unlocking with the four digits set above
  // leaves "Edit page" within reach.
  for (let digit = 0; digit < 4; digit++) await press('1');
  await press('Unlock');

  await press('Edit page');
  await field('Page').fill('Still mine');
  // The page vanishes while its editor is open. An update that meets no row must be reported as a
  // failure, and the typed text must stay in the field.
  await sql('delete from wiki_pages');
  await press('Save changes');
  await answer('Could not save the page', 'OK');
  expect(await field('Page').inputValue()).toBe('Still mine');
  expect(errors).toEqual([]);
}, 180_000);
