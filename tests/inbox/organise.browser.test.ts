/*
 * Follows Anna through sorting her chats into labels and folders, forwarding a photo, making a
 * group and a channel, and dropping a draft. One page is used throughout, and further windows
 * stand for Ben or for a second device of hers. Some tests break single requests on purpose and
 * then check in the database that a second try neither lost nor doubled anything. Chats, labels
 * and folders stay from test to test, so the order counts.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';

let journey: Awaited<ReturnType<typeof startJourney>>;
let page: Page;
/**
 * One list for each window opened. They are joined for a single check at the very end.
 */
const errors: string[][] = [];
/**
 * The ids of Anna's chats by the username of the other person.
 */
const chats: Record<string, string> = {};

beforeAll(async () => {
  journey = await startJourney();
  const { anna, ben, stranger } = journey;
  const clara = await journey.person('clara');
  // The chats are all opened from Anna's side, and the other person then writes the first message
  // in each.
  for (const person of [ben, stranger, clara]) {
    const { data: chat } = await anna.client.rpc('resolve_dm', { other_user: person.id });
    chats[person.username] = chat!;
    await send(person, chat!, { content: `Hello from ${person.username}` });
  }
  page = await openAs(anna);
  await row('ben').waitFor();
});
afterAll(() => journey?.stop());

/**
 * `media_type` is added when there is a picture. Without one the spread adds nothing and the
 * column is not sent.
 */
const send = (from: Person, conversation_id: string, message: { content: string; media_url?: string }) =>
  from.client
    .from('messages')
    .insert({
      conversation_id,
      sender_id: from.id,
      ...message,
      ...(message.media_url && { media_type: 'image' }),
    })
    .select('id')
    .single()
    .throwOnError();

/** Another window of this person: a device of its own. */
async function openAs(person: Person, path = '/'): Promise<Page> {
  const app = await journey.openApp(path, { as: person });
  errors.push(app.errors);
  return app.page;
}

const row = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}[,.]`) });
/**
 * A text has to match the whole name, so Forward does not also find a button such as Forward to 3
 * chats. For a pattern Playwright ignores `exact`. The default page is looked up at each call,
 * when it has long been set.
 */
const button = (name: string | RegExp, on = page) => on.getByRole('button', { name, exact: true });
const choose = (text: string) => page.getByText(text, { exact: true }).last().click();
/**
 * Cuts each label at the first comma or full stop, so that a label like "ben, 2 unread. Two" gives
 * ben. The names are sorted because these tests ask which chats are listed, not in what order.
 */
const listed = async () => {
  const names = await button(/^(ben|stranger|clara)[,.]/).evaluateAll((rows) =>
    rows.map((element) => element.getAttribute('aria-label')!.split(/[,.]/)[0]!),
  );
  return names.sort();
};

async function hold(name: string) {
  // The sheet of the last time still covers the list while it slides away.
  await page.getByText('Clear history').waitFor({ state: 'detached' });
  const box = (await row(name).boundingBox())!;
  await page.mouse.move(box.x + 200, box.y + 20);
  // Held until the sheet appears, since a short press would open the chat.
  await page.mouse.down();
  await page.getByText('Clear history').waitFor();
  await page.mouse.up();
}

test('labels and folders each bring a tab with their chats', async () => {
  await hold('ben');
  await choose('Add labels…');
  await page.getByPlaceholder('New label').fill('Work');
  await button('Add label').click();
  await page.getByRole('checkbox', { name: 'Work', checked: true }).waitFor();
  // Differs from the existing label in case alone, so it is refused, and the message quotes it as
  // it was typed.
  await page.getByPlaceholder('New label').fill('wORK');
  await button('Add label').click();
  await page.getByText('You already have a label called “wORK”.').waitFor();
  await button('OK').click();
  await button('Done').click();
  await page.getByRole('tab', { name: /^Work/ }).click();
  await expect.poll(listed).toEqual(['ben']);

  await button('Folders and labels').click();
  await choose('Labels');
  await button(/^Work, 1 chat/).click();
  await button('Add chats').click();
  // Clara comes in and Ben goes out, so the label has 1 chat before and after. The names in the
  // tab below are what proves the exchange.
  await page.getByRole('checkbox', { name: 'clara' }).click();
  await choose('Done');
  await button('Remove ben from Work').click();
  // Waits until Ben is gone from the label before leaving the screen.
  await button('Remove ben from Work').waitFor({ state: 'detached' });
  await page.goBack();
  await button(/^Work, 1 chat/).waitFor();
  await page.goBack();
  await expect.poll(listed).toEqual(['clara']);

  await button('Folders and labels').click();
  await choose('Folders');
  for (const name of ['Later', 'Fun', 'Family']) {
    await page.getByPlaceholder('New folder name…').fill(name);
    await button('Create folder').click();
    // Each folder has to be there before the next is typed, which also settles the order the moves
    // start from: Later, Fun, Family.
    await button(`Rename ${name}`).waitFor();
  }
  await button('Move Family up').click();
  await button('Move Family up').click();
  // Two moves take Family from third place to first, and at the top its button has nowhere left to
  // go.
  await expect.poll(() => button('Move Family up').isDisabled()).toBe(true);
  await page.goBack();
  const folders = page.getByRole('tab', { name: /^(Later|Fun|Family)/ });
  await expect.poll(() => folders.allTextContents()).toEqual(['Family', 'Later', 'Fun']);
  // The label's tab was still chosen and does not list the stranger, so the row could not be held
  // there.
  await page.getByRole('tab', { name: /^All/ }).click();
  await hold('stranger');
  await choose('Move to folder…');
  // A tab is called Family as well. Waiting for the sheet makes sure that the choice is made
  // there.
  await page.getByText('Manage folders…').waitFor();
  await choose('Family');
  await page.getByRole('tab', { name: /^Family/ }).click();
  await expect.poll(listed).toEqual(['stranger']);
  await page.getByRole('tab', { name: /^All/ }).click();
  // Putting a chat into a folder or under a label does not take it out of All.
  await expect.poll(listed).toEqual(['ben', 'clara', 'stranger']);
});

test('a photo goes to three chats, and once more only to the one that refused it', async () => {
  const { anna, ben, sql } = journey;
  const picture = {
    content: 'The lake',
    media_url: `${journey.url}/storage/v1/object/public/chat-media/a/lake.jpg`,
  };
  const { data: photo } = await send(ben, chats.ben!, picture);
  // Reading the messages fails at first, so the screen has to say so and offer another try, which
  // works once the route is lifted.
  await page.route('**/rest/v1/messages?*', (route) =>
    route.fulfill({ status: 500, json: { message: 'Down' } }),
  );
  await page.goto(`/forward?messageIds=${photo!.id}`);
  await page.getByText('Could not load the messages').waitFor();
  await page.unroute('**/rest/v1/messages?*');
  await button('Try again').click();
  for (const name of ['ben', 'clara', 'stranger']) await page.getByRole('checkbox', { name }).click();
  await page.getByLabel('Comment').fill('Look!');
  // The stranger blocks Anna after the three chats were ticked, so one of the three is refused
  // while sending.
  await journey.stranger.client
    .from('blocks')
    .insert({ blocker_id: journey.stranger.id, blocked_id: anna.id })
    .throwOnError();
  await button('Forward to 3 chats').click();
  await page.getByText('Some messages were not forwarded').waitFor();
  await button('OK').click();
  // The two that worked are unticked and the refused one stays, so pressing the button again sends
  // to that one alone.
  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(1);

  await sql('delete from public.blocks');
  await button('Forward').click();
  await row('ben').waitFor();
  // Takes what Anna sent, by chat and in order of time. The greetings and Ben's original have
  // other senders and stay out.
  const arrived = await sql<{ chat: string; texts: string[] }>(
    `select conversation_id as chat, array_agg(content order by created_at) as texts from public.messages
     where sender_id = '${anna.id}' group by conversation_id`,
  );
  // Exactly two texts in each chat, the comment before the photo: a second copy for Ben or Clara
  // would show here.
  expect(Object.fromEntries(arrived.map(({ chat, texts }) => [chat, texts]))).toEqual(
    Object.fromEntries(Object.values(chats).map((chat) => [chat, ['Look!', 'The lake']])),
  );
  // Three chats in two tries still raise the count of the original by one.
  expect(await sql(`select forward_count from public.messages where id = '${photo!.id}'`)).toEqual([
    { forward_count: 1 },
  ]);
});

test('a group and a channel open as soon as they are made', async () => {
  // Ben's window is open before the group exists, so its row has to reach him without a reload.
  const benPage = await openAs(journey.ben);
  await button('New chat, group or channel').click();
  await choose('New group');
  await page.getByPlaceholder('Group name').fill('Book club');
  // Anna is not offered herself as a member.
  await page.getByPlaceholder('Search people to add…').fill('anna');
  await page.getByText('No users found').waitFor();
  await page.getByPlaceholder('Search people to add…').fill('ben');
  await page.getByRole('checkbox', { name: /^ben/ }).click();
  // The second click comes while the first is still at work and must not make another group, which
  // the list of made chats shows below.
  await button('Create group · 1 member').dblclick();
  await page.getByRole('textbox', { name: 'Message' }).fill('Who has read it?');
  await button('Send message').click();
  await button(/^Book club.*Who has read it\?/, benPage).waitFor();
  await page.goBack();

  await button('New chat, group or channel').click();
  await choose('New channel');
  await page.getByLabel('Channel name').fill('City birds');
  await page.getByRole('switch').click();
  // The backend takes the members, but its answer gets lost: the second try must find that channel.
  await page.route('**/rest/v1/conv_members?columns=*', (route) => route.fetch().then(() => route.abort()), {
    times: 1,
  });
  // The first try ends in a message and the second goes through. Had it started afresh, the list
  // below would hold City birds twice.
  await button('Create channel').click();
  await button('OK').click();
  await button('Create channel').click();
  await page.getByRole('textbox', { name: 'Message' }).waitFor();
  const made = await journey.sql(
    `select name, type, is_public, description from public.conversations where type in ('group', 'channel')
     order by created_at`,
  );
  expect(made).toEqual([
    { name: 'Book club', type: 'group', is_public: false, description: null },
    { name: 'City birds', type: 'channel', is_public: false, description: null },
  ]);
  await page.goBack();
});

test('a draft follows its author to another device, and is gone from both once it is thrown away', async () => {
  await row('ben').click();
  const field = page.getByRole('textbox', { name: 'Message' });
  await field.fill('Half a thought');
  // Gives the app time to store the draft before the other window loads its list.
  await page.waitForTimeout(600);
  const tablet = await openAs(journey.anna, '/drafts');

  await button('Discard the draft in ben', tablet).click();
  await tablet.getByText('No drafts').waitFor();
  // The table has to be empty, so the draft is gone from the backend and not just from the
  // tablet's screen.
  await expect.poll(() => journey.sql('select body from public.message_drafts_cross_device')).toEqual([]);
  await page.goBack();
  // The first window learns of it without a reload.
  await expect.poll(() => row('ben').getAttribute('aria-label')).not.toContain('Draft');
  await row('ben').click();
  await field.waitFor();
  // Opening the chat again must not bring the text back from something this window had kept.
  expect(await field.inputValue()).toBe('');
  // Covers the windows of Ben and the tablet too, not just the shared page.
  expect(errors.flat()).toEqual([]);
});
