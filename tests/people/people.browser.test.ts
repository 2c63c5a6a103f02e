/*
 * Follows Anna, Ben and the stranger through profiles, chats and a group in the browser, and
 * checks the database where the screen alone proves too little. Anna's page is opened once and
 * goes from test to test, so each test starts where the one before left it, even with a sheet
 * still open. Ben's page is opened in the second test and used again near the end. The group
 * changes its name, members and roles along the way, so the order of the tests matters.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';

const PHOTO = join(import.meta.dirname, '../../assets/icon.png');

let journey: Awaited<ReturnType<typeof startJourney>>;
let anna: Page;
let ben: Page;
/**
 * One list for each opened page. The lists themselves are kept, so errors that come after opening
 * are in here too.
 */
const errors: string[][] = [];
let group: string;
let withBen: string;

/**
 * A string has to be the whole name. Otherwise "Block" would also find "Unblock", as Playwright
 * looks for parts of names and ignores case.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', typeof name === 'string' ? { name, exact: true } : { name });
/** On the page, not in the bar above it. */
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true }).last();
/**
 * The same words can stand on the button that opened a menu and in the menu itself. The last one
 * on the page is taken.
 */
const choose = (page: Page, text: string) => page.getByText(text, { exact: true }).last().click();
const path = (page: Page) => new URL(page.url()).pathname;

async function open(person: Person, at: string): Promise<Page> {
  const app = await journey.openApp(at, { as: person });
  errors.push(app.errors);
  return app.page;
}

/**
 * Read from the database as a map from username to role. Whoever has left is missing from it, so
 * comparing the whole map also proves who is gone.
 */
const roles = async () =>
  Object.fromEntries(
    (
      await journey.sql<{ username: string; role: string }>(
        'select username, role from conv_members join users on id = user_id where conversation_id = $1',
        [group],
      )
    ).map(({ username, role }) => [username, role]),
  );

beforeAll(async () => {
  journey = await startJourney();
  const { anna: a, ben: b } = journey;
  await b.client
    .from('users')
    .update({ bio: 'Runs to eat', pronouns: 'he/him' })
    .eq('id', b.id)
    .throwOnError();
  const { data: dm } = await b.client.rpc('resolve_dm', { other_user: a.id }).throwOnError();
  withBen = dm!;
  const made = await a.client
    .from('conversations')
    .insert({ type: 'group', name: 'Choir' })
    .select('id')
    .single()
    .throwOnError();
  group = made.data.id;
  const people = [a, b].map(({ id }) => ({ conversation_id: group, user_id: id }));
  await a.client.from('conv_members').insert(people).throwOnError();
  // Opened last, when Ben's profile, the chat and the group are all stored.
  anna = await open(a, `/chat/${withBen}?otherUserId=${b.id}&title=ben`);
});
afterAll(() => journey?.stop());

test('from a chat to the person and back, with a star, a follow and a note on the way', async () => {
  await button(anna, /^ben/).click();
  await anna.getByText('Runs to eat').waitFor();
  await anna.getByText('he/him').waitFor();
  await button(anna, 'Add favourite').click();
  await button(anna, 'Remove favourite').waitFor();
  await button(anna, 'Follow').click();
  // The count in the name proves that the follow arrived. The list behind it then has to show
  // Anna.
  await button(anna, '1 Followers').click();
  await button(anna, /^anna/).waitFor();
  await anna.goBack();
  await button(anna, 'Add a note').click();
  await anna.getByRole('textbox', { name: 'Add a note' }).fill('Met at the lake');
  await button(anna, 'Save').click();
  // The editor has to be closed, so that the note found next is the one on the profile.
  await anna.getByRole('textbox', { name: /note/ }).waitFor({ state: 'hidden' });
  await anna.getByText('Met at the lake').waitFor();

  // The chat is right below: nothing piles up.
  await button(anna, 'Message').click();
  await anna.getByRole('textbox', { name: 'Message' }).waitFor();
  expect(path(anna)).toBe(`/chat/${withBen}`);
  // Each inner select may give one row at most, or Postgres reports an error. So this also proves
  // that there is only one note.
  const stored = await journey.sql(
    `select (select count(*)::int from favourite_contacts) as stars, (select note from contact_notes) as note`,
  );
  expect(stored).toEqual([{ stars: 1, note: 'Met at the lake' }]);
});

test('a blocked person can no longer write, until they are let back in', async () => {
  await button(anna, /^ben/).click();
  await button(anna, 'Block').click();
  // The first "Block" only asks. This one, in the question, does it.
  await choose(anna, 'Block');
  await button(anna, 'Unblock').waitFor();
  // A real insert as Ben, past his screen, so it is the server that has to refuse. Each try that
  // succeeds leaves a message in the chat.
  const write = () =>
    journey.ben.client
      .from('messages')
      .insert({ conversation_id: withBen, sender_id: journey.ben.id, content: 'Hello?' });
  // Polled, because the button on Anna's page can change before the block is stored.
  await expect.poll(async () => !!(await write()).error).toBe(true);

  // This page stays open: the tests about the profile and the gift go on with it.
  ben = await open(journey.ben, `/user/${journey.anna.id}`);
  await heading(ben, 'anna').waitFor();
  // Who is blocked hears nothing of it here, and has nothing to undo.
  await button(ben, 'Block').waitFor();

  await button(anna, 'Unblock').click();
  await button(anna, 'Block').waitFor();
  await expect.poll(async () => (await write()).error).toBeNull();
});

test('a search in the information of a group leads to the message in its chat', async () => {
  const { id: sender_id, client } = journey.anna;
  // The message to find is the oldest, with 40 songs after it, so it is far from the end where the
  // chat opens.
  const texts = ['Who has the old score?', ...Array.from({ length: 40 }, (_, i) => `Song ${i}`)];
  // One at a time, so that the order in the chat is the order of the list.
  for (const content of texts)
    await client.from('messages').insert({ conversation_id: group, sender_id, content }).throwOnError();
  await anna.goto(`/chat/${group}?title=Choir&convType=group`);
  await anna.getByText('Song 39').last().waitFor();
  await button(anna, /^Choir/).click();
  await button(anna, 'Search this group').click();
  // Written in other letters than the message, since case must not matter.
  await anna.getByPlaceholder('Search messages').fill('OLD score');
  await button(anna, /Who has the old score/).click();
  const place = () => anna.getByText('Who has the old score?').last().boundingBox();
  // A message that isn't drawn has no box, and one above the window has a negative y. Either keeps
  // the poll going until the chat has scrolled to it.
  await expect.poll(async () => (await place())?.y, { timeout: 10_000 }).toBeGreaterThan(60);
  expect(path(anna)).toBe(`/chat/${group}`);
});

test('a group gets a new name, people and an admin, and hides who is in it', async () => {
  await button(anna, /^Choir/).click();
  await button(anna, 'Rename group').click();
  await anna.getByRole('textbox', { name: 'Rename group' }).fill('Night choir');
  await button(anna, 'Save').click();
  await heading(anna, 'Night choir').waitFor();

  await button(anna, 'Add members').click();
  await anna.getByPlaceholder('Search people…').fill('stranger');
  await anna.getByRole('checkbox', { name: /^stranger/ }).click();
  // The button counts who is chosen, so its name shows that the tick was taken.
  await button(anna, 'Add 1').click();
  await anna.getByText('3 members').waitFor();

  await button(anna, /^Members, 3/).click();
  await button(anna, 'Actions for ben').click();
  await choose(anna, 'Make admin');
  // The name of the row changes with the role, so waiting for it makes sure the change is through
  // before the next menu opens.
  await button(anna, 'ben, admin').waitFor();
  await button(anna, 'Actions for stranger').click();
  await choose(anna, 'Give a tag');
  await anna.getByRole('textbox', { name: 'Tag for stranger' }).fill('Soprano');
  await button(anna, 'Save').click();
  await anna.getByLabel('Tag from admins: Soprano').waitFor();
  await button(anna, /^Member list/).click();
  await choose(anna, 'Hide the member list');

  // What the sheet opens covers it; on the way back it is still there.
  await button(anna, 'ben, admin').click();
  await anna.getByText('Runs to eat').waitFor();
  await anna.goBack();
  await button(anna, 'ben, admin').waitFor();
  // Anna was never made an admin here: she is one because she made the group.
  expect(await roles()).toEqual({ anna: 'admin', ben: 'admin', stranger: 'member' });
  expect(
    await journey.sql('select name, member_list_visibility as list from conversations where id = $1', [
      group,
    ]),
  ).toEqual([{ name: 'Night choir', list: 'hidden' }]);
});

test('a plain member sees no settings and no hidden list, and can leave', async () => {
  const page = await open(journey.stranger, `/group-info/${group}`);
  await page.getByText('For privacy, the admins have hidden the member list').waitFor();
  // The number of members stays visible even though the list is hidden.
  await page.getByText('3 members').waitFor();
  // `count` doesn't wait, so it would be 0 on a page that is still loading. The two waits above
  // make sure that it isn't.
  expect(await button(page, /^Permissions/).count()).toBe(0);
  await button(page, /^Members, 3/).click();
  await button(page, /^stranger, you/).waitFor();
  // The stranger's own row has appeared, so the list is drawn, and the rows of the others are
  // missing from it on purpose.
  expect(await button(page, /^(anna|ben)/).count()).toBe(0);
  await button(page, 'Close').click();
  await button(page, 'Leave group').click();
  await choose(page, 'Leave');
  // Leaving leads back to the start page, and only then are the roles read.
  await expect.poll(() => path(page)).toBe('/');
  expect(await roles()).toEqual({ anna: 'admin', ben: 'admin' });
  await page.goto(`/group-info/${group}`);
  await page.getByText("You aren't in this group").waitFor();
});

test('an invite link lets somebody ask, and an admin lets them in', async () => {
  // The sheet with the members is still open on Anna's page from the test before last.
  await button(anna, 'Close').click();
  await button(anna, 'Invite link and QR code').click();
  await choose(anna, 'Generate invite link');
  await button(anna, /^Invites, Link on/).click();
  await anna.getByRole('switch', { name: 'Require approval to join' }).click();
  // Reads the token from the database, as the link itself isn't read from the screen.
  const token = async () =>
    (
      await journey.sql<{ token: string }>('select invite_token as token from conversations where id = $1', [
        group,
      ])
    )[0]!.token;
  // Until the link is made there is no token to match, so the poll goes on. It has to be 24
  // letters, digits or underscores.
  await expect.poll(token).toMatch(/^\w{24}$/);

  // The stranger left the group in the test before, which is why the link has something to offer.
  const page = await open(journey.stranger, `/join/${await token()}`);
  await heading(page, 'Night choir').waitFor();
  await button(page, 'Request to join').click();
  await choose(page, 'OK');
  await page.getByText('Request sent. An admin will review it.').waitFor();

  await button(anna, 'Pending join requests').click();
  await button(anna, 'Approve stranger').click();
  await anna.getByText('No pending requests').waitFor();
  // Only Anna's approval brings the stranger back, and as a plain member.
  expect(await roles()).toMatchObject({ stranger: 'member' });
});

async function choosePicture(page: Page, control: string) {
  // Waiting for the file dialog starts together with the click. If it started afterwards, the
  // event could already be over.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, control).click()]);
  await chooser.setFiles(PHOTO);
}

test('a group and I get a picture', async () => {
  await anna.goto(`/group-info/${group}`);
  await choosePicture(anna, 'Change photo');
  // Without a picture the comparison gives null and not false, so the checks below wait for true.
  // `more` counts the photos of all users.
  const pictures = async () =>
    (
      await journey.sql<{ of_group: boolean; mine: boolean; more: number }>(
        `select (select avatar_url like '%/chat-media/%' from conversations where id = $1) as of_group,
           (select avatar_url like '%/chat-media/%' from users where id = $2) as mine,
           (select count(*)::int from user_photos) as more`,
        [group, journey.anna.id],
      )
    )[0];
  await expect.poll(pictures).toMatchObject({ of_group: true });

  await anna.goto('/profile');
  await choosePicture(anna, 'Add a profile photo');
  await button(anna, 'Main profile photo').click();
  await choose(anna, 'Set as profile picture');
  // Choosing the added photo as the profile picture must not store it a second time, so the count
  // stays at one.
  await expect.poll(pictures).toEqual({ of_group: true, mine: true, more: 1 });
});

test('my own profile keeps what I write, and tells when a name is taken', async () => {
  await anna.goto('/profile');
  const name = anna.getByRole('textbox', { name: 'Username' });
  // Ben has this name, so the form has to warn while it is typed and again when it is saved.
  await name.fill('ben');
  // Set elsewhere while the form is open: saving must not take it back.
  await journey.anna.client.from('users').update({ availability_emoji: '🎧' }).eq('id', journey.anna.id);
  await anna.getByText('That username is already taken').waitFor();
  await button(anna, 'Save profile').click();
  // The warning at the field is still there, and the refused save adds a second one with the same
  // words.
  await expect.poll(() => anna.getByText('That username is already taken').count()).toBe(2);
  await name.fill('Anna.L');
  await anna.getByText('Available', { exact: true }).waitFor();
  await anna.getByRole('textbox', { name: 'Bio' }).fill('Sings at night');
  // Split at the commas and trimmed: Ben sees "Choirs" and "maps" as two separate interests.
  await anna.getByRole('textbox', { name: 'Interests' }).fill('Choirs, maps,');
  await anna.getByRole('radio', { name: '🍔 Lunch' }).click();
  await button(anna, 'Save profile').click();
  await anna.getByText('Profile updated').waitFor();
  // The form was loaded before the emoji was set, so this shows that saving doesn't write back old
  // values of fields it didn't change.
  expect((await journey.anna.client.from('my_user').select('availability_emoji')).data).toEqual([
    { availability_emoji: '🎧' },
  ]);

  await ben.goto(`/user/${journey.anna.id}`);
  // Looked at on Ben's page, so it is what was stored and not what Anna's form still holds.
  for (const text of ['@anna.l', 'Sings at night', 'Choirs', 'maps', '🍔 Lunch'])
    await ben.getByText(text, { exact: true }).waitFor();
});

test('a gift shows on the profile, where its owner pins it', async () => {
  const { id, client } = journey.ben;
  // Ben gets his coins first, through the admin client and not his own, so that he has something
  // to pay with.
  await journey.admin.rpc('grant_coins', { p_user: id, p_coins: 500 }).throwOnError();
  // Sent by a direct call as Ben, with an id made here. Both he and Anna are in the group it
  // names.
  const gift = {
    p_id: crypto.randomUUID(),
    p_recipient: journey.anna.id,
    p_gift: 'rose',
    p_conversation: group,
  };
  await client.rpc('send_gift', gift).throwOnError();
  await anna.goto(`/user/${journey.anna.id}`);
  await button(anna, 'Rose').click();
  await button(anna, 'Pin to profile').click();
  await button(anna, 'Rose, pinned').waitFor();
  // Ben's page is still on Anna's profile from the test before, so loading it again is enough.
  await ben.reload();
  // For Ben the rose is a picture and not a button, as only its owner can pin it.
  await ben.getByRole('img', { name: 'Rose, pinned' }).waitFor();
});

// Stays last, so that it covers every page that was opened with `open`.
test('nothing broke on the way', () => expect(errors.flat()).toEqual([]));
