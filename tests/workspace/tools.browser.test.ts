/*
 * Drives the app in a browser and checks what its drive, form, project, workflow, chat and
 * saved-reply screens show and store. One journey gives the tests their browser, people and
 * database access. A test opens a page as one person, acts through names and placeholders, and
 * waits for visible results before its next step or SQL check. Several steps lose the answer to a
 * write and press again, so that a retry must not make a second row. The error list of a page
 * opened here joins the journey's lists, which the hook after each test requires to be empty.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { button, choose, shown, startChatJourney } from '../support/chatJourney.ts';
import { loseAnswer, loseNextAnswer } from '../support/requests.ts';

const journey = await startChatJourney();
afterAll(journey.stop);
const { anna, ben, sql } = journey;

// Pages are closed before the check, so a failed check leaves none open for the next test.
afterEach(async () => {
  for (const window of journey.browser.contexts()) for (const page of window.pages()) await page.close();
  expect(journey.errors.flat()).toEqual([]);
});

/**
 * Adds the list itself, not its present contents, so an error that is put into it later still
 * reaches the hook.
 */
async function open(path: string, as: Person = anna) {
  const { page, errors } = await journey.openApp(path, { as });
  journey.errors.push(errors);
  return page;
}

/**
 * Exact matters in these three: Playwright otherwise accepts any part of a name in either case, so
 * "Done" would also match "Mark done".
 */
const fill = (page: Page, placeholder: string, text: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).fill(text);
const pick = (page: Page, name: string) => page.getByRole('radio', { name, exact: true }).click();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

/** Presses a sheet's own button, and waits until the sheet has gone. */
async function submit(page: Page, name: string) {
  // The button that opened the sheet can bear the same name, as "Add question" does, so the last
  // match is taken.
  await button(page, name).last().click();
  await button(page, 'Close').waitFor({ state: 'detached' });
}

/** The same, by somebody whose first try got no answer: it makes one row. */
async function submitAgain(page: Page, name: string, table: string) {
  // The first press loses its answer while the sheet stays open; the second must then finish the
  // same piece of work.
  await loseAnswer(page, table, () => button(page, name).last().click());
  await submit(page, name);
  // A select without columns still gives one empty row per record. The count covers the whole
  // table, so it must hold no other rows beforehand.
  expect(await sql(`select from ${table}`)).toHaveLength(1);
}

async function pickBen(page: Page) {
  await page.getByPlaceholder(/Search/).fill('ben');
  await shown(page, '@ben').click();
}

test('a file goes into a folder of the drive, and opens for whom it is shared with', async () => {
  const page = await open('/drive');
  await button(page, 'Add files or a folder').click();
  await button(page, 'New folder').click();
  await fill(page, 'Folder name', 'Flat');
  await submitAgain(page, 'Create folder', 'user_folders');
  await button(page, 'Folder Flat').click();
  await button(page, 'Upload a file').click();
  // The file's row is written, and its answer lost: the content must stay.
  await loseNextAnswer(page, /\/user_files\?/);
  // Listening starts before the click, since a chooser that opened earlier would be missed. The
  // promise is awaited only after the click.
  const chooser = page.waitForEvent('filechooser');
  await shown(page, 'Any file up to 10 MB').click();
  await (await chooser).setFiles({
    name: 'lease.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('Two years'),
  });
  // Nothing is pressed again here: the file must turn up in the list although the answer about its
  // row was lost.
  await button(page, 'File lease.txt').click();
  await button(page, 'Share with a person').click();
  await pickBen(page);
  await shown(page, 'ben can now open "lease.txt" from Drive → Shared with me.').waitFor();

  const bens = await open('/drive', ben);
  // The number is part of the exact name, so this also checks that Ben sees one shared file.
  await tab(bens, 'Shared with me (1)');
  await button(bens, 'File lease.txt').click();
  // The file opens in a new page, so the wait for it begins before the press. Reading its text
  // shows that Ben gets the content and not just the row.
  const opened = bens.context().waitForEvent('page');
  await button(bens, 'Open').click();
  await (await opened).getByText('Two years').waitFor();
});

test('a form is written, sent to a chat, answered and summed up', async () => {
  const page = await open('/forms');
  await button(page, 'New form').first().click();
  await fill(page, 'Form title', 'Picnic');
  await submitAgain(page, 'Create and add questions', 'forms');
  await button(page, 'Add question').click();
  await fill(page, 'Question', 'Which day?');
  await pick(page, 'Multiple choice');
  await fill(page, 'Choice 1', 'Saturday');
  await fill(page, 'Choice 2', 'Sunday');
  await page.getByRole('switch', { name: 'Needs an answer' }).click();
  await submitAgain(page, 'Add question', 'form_questions');
  await page.getByRole('switch', { name: 'Allow more than one response each' }).click();
  await button(page, 'Share form').click();
  await button(page, 'Send to a chat').click();
  await button(page, 'Send to ben').click();
  await shown(page, 'The form link was sent to ben.').waitFor();

  const bens = await journey.open('ben');
  await bens
    .getByRole('link', { name: /\/forms\// })
    .first()
    .click();
  // Sent with nothing chosen, to see the required question hold the form back.
  await button(bens, 'Send answers').click();
  await shown(bens, '"Which day?" needs an answer.').waitFor();
  await button(bens, 'OK').click();
  await pick(bens, 'Sunday');
  // The first send loses its answer and the second gets through; together they must count as one
  // response.
  await loseAnswer(bens, 'submit_form_response', () => button(bens, 'Send answers').click());
  await button(bens, 'Send answers').click();
  await shown(bens, 'Thanks, your answers were sent').waitFor();

  // Anna's page was loaded before Ben answered. After the reload, one response out of one chose
  // Sunday, hence 1 and 100%; a doubled send would show 2.
  await page.reload();
  await tab(page, 'Responses (1)');
  await shown(page, '1 · 100%').waitFor();
});

test('a project gets a member and a task, which takes time and moves on', async () => {
  const page = await open('/projects');
  await button(page, 'New project').first().click();
  await fill(page, 'Project name', 'Kitchen');
  await submitAgain(page, 'Create project', 'projects');
  await button(page, 'Members').click();
  await button(page, 'Add a person').click();
  await pickBen(page);
  await button(page, 'ben, Member').waitFor();
  // The person picker must be gone first, or the last Close button could still be the picker's.
  await page.getByPlaceholder(/Search/).waitFor({ state: 'detached' });
  await submit(page, 'Close');
  await button(page, 'Add a task to To do').click();
  await fill(page, 'What needs doing?', 'Paint');
  await pick(page, 'ben');
  // Its column goes while the task is typed: the next try takes the first that is left.
  await sql(`delete from kanban_columns where name = 'To do'`);
  await sql(`insert into kanban_columns (project_id, name) select id, 'Ideas' from projects`);
  await button(page, 'Add task').last().click();
  await button(page, 'OK').click();
  // The failed try must have moved the choice to a column that exists before the task is sent
  // again. The row count that follows also shows that the failed try stored nothing.
  await page.getByRole('radio', { name: 'Ideas', checked: true }).waitFor();
  await submitAgain(page, 'Add task', 'project_tasks');
  await button(page, 'Task Paint').click();
  // Both presses stand for one entry: the total must read 30 minutes, not 60.
  await loseAnswer(page, 'task_time_entries', () => button(page, '+30 min').click());
  await button(page, '+30 min').click();
  await shown(page, 'You · 30 min').waitFor();
  expect(await sql('select from task_time_entries')).toHaveLength(1);
  // What another member changes while the sheet is open stays.
  await ben.client.from('project_tasks').update({ description: 'Two coats' }).eq('title', 'Paint');
  await fill(page, 'What needs doing?', 'Paint walls');
  await submit(page, 'Save task');
  // The title comes from this save and the description from Ben's. A save that wrote back every
  // field as first loaded would wipe out "Two coats".
  expect(await sql('select title, description from project_tasks')).toEqual([
    { title: 'Paint walls', description: 'Two coats' },
  ]);
  await button(page, 'Move to In progress').click();
  await page.getByRole('checkbox', { name: 'Mark done' }).click();
  // These two presses close no sheet that could be waited for, so the row is read again until both
  // changes are in. The assignee shows that the choice of Ben outlived the failed first try.
  await expect
    .poll(
      () =>
        sql(
          'select c.name, t.assignee_id, done_at is not null as done from project_tasks t join kanban_columns c on c.id = column_id',
        ),
      { timeout: 20_000 },
    )
    .toEqual([{ name: 'In progress', assignee_id: ben.id, done: true }]);
});

test('a workflow sets a reminder, which shows in the open app when it is due', async () => {
  const page = await open('/workflows');
  await button(page, 'New workflow').first().click();
  await fill(page, 'Name, e.g. Monday kick-off', 'Bread');
  await submit(page, 'Create and add steps');
  await button(page, 'Add a step').click();
  await pick(page, 'Add a reminder');
  await fill(page, 'e.g. Check the weekly report', 'Heat the oven');
  await submit(page, 'Add step');
  await button(page, 'Run now').click();
  await shown(page, 'Done. Every step worked.').waitFor();

  // Makes the reminder due at once instead of waiting for its time; this must come before the call
  // that fires what is due.
  await sql('update user_reminders set due_at = now()');
  await sql('select fire_reminders()');
  // Sends the event straight to the element, without Playwright's checks that it is still and
  // uncovered, so a moving notice can be pressed too.
  await shown(page, '⏰ Reminder').dispatchEvent('click');
  await tab(page, 'Past');
  await button(page, 'Delete Heat the oven').waitFor();

  await tab(page, 'Recurring');
  await fill(page, 'Reminder title (e.g. Stand-up)', 'Stand-up');
  await pick(page, 'Weekdays');
  await button(page, 'Add recurring reminder').click();
  await button(page, 'Pause Stand-up').click();
  await shown(page, 'Weekdays · paused').waitFor();
});

test('a message becomes a task and a bookmark', async () => {
  const say = (content: string) =>
    ben.client.from('messages').insert({ conversation_id: journey.chat, sender_id: ben.id, content });
  // The full stop belongs to the sentence: the last check expects the address to be saved without
  // it.
  await say('Read https://www.example.org/rye.');
  await say('Buy flour');
  const page = await journey.open('anna');
  // Presses near the left edge, on the word "Read", so that the message's menu is asked for and
  // not the link's.
  await page
    .getByText(/^Read /)
    .last()
    .click({ button: 'right', position: { x: 4, y: 8 } });
  await shown(page, 'Save link to bookmarks').click();
  await button(page, 'OK').click();
  await choose(page, 'Buy flour', 'Add to tasks');
  await button(page, 'Open tasks').click();
  await shown(page, 'ben: “Buy flour”').waitFor();
  await page.getByRole('checkbox', { name: 'Mark done' }).click();
  await shown(page, 'Nothing to do').waitFor();
  await tab(page, 'Done');
  await button(page, 'Clear').click();
  await shown(page, 'Clear finished tasks?').waitFor();
  // The question has its own Clear button, which comes after the one that opened it.
  await button(page, 'Clear').last().click();
  await shown(page, 'No finished tasks yet').waitFor();

  await page.goto('/saved-urls');
  await button(page, 'Add bookmark').first().click();
  await fill(page, 'https://…', 'bread.example.com');
  await submit(page, 'Save bookmark');
  // Ben's name is in neither address, so the search must also look at what was noted when the link
  // was saved from his message.
  await fill(page, 'Search bookmarks', 'shared by ben');
  await shown(page, 'bread.example.com').waitFor({ state: 'detached' });
  await shown(page, 'from-chat').waitFor();
  // Oldest first: the link from the chat, then the typed one, which was entered without a scheme
  // and is stored with https.
  expect(await sql('select url from saved_external_urls order by created_at')).toEqual([
    { url: 'https://www.example.org/rye' },
    { url: 'https://bread.example.com' },
  ]);
});

test('a saved reply is kept in lower case, once', async () => {
  const page = await open('/saved-replies');
  // The first round must turn "/BRB" into "brb"; the second then meets that same shortcut and is
  // refused.
  for (const shortcut of ['/BRB', 'brb']) {
    // Passes at once in the first round; in the second it waits for the sheet of the first to go.
    await button(page, 'Close').waitFor({ state: 'detached' });
    await button(page, 'New saved reply').click();
    await fill(page, 'brb', shortcut);
    await fill(page, 'Be right back!', 'One moment');
    await button(page, 'Save').click();
    await shown(page, '/brb').waitFor();
  }
  await shown(page, 'You already have a reply under /brb.').waitFor();
});
