/*
 * Walks through groups, channels, communities and organisations in a real browser, checking the
 * visible screens and, where the screen cannot prove it, the database. One started backend serves
 * the whole file, so rows made by one test are still there for the next, and the tests keep apart
 * by using their own names. Chats are mostly set up through anna's client or plain SQL, then a
 * page is opened as some person and driven by button names and texts. Several flows break a write
 * on purpose, to see that a retry neither loses nor doubles it. Most tests end by expecting no
 * collected page errors.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';

// Running a group, a community and an organisation, through the screens.

const { openApp, anna, ben, stranger, sql, stop } = await startJourney();
afterAll(stop);

/**
 * A string must match the whole name, so 'Vote' does not hit 'Vote Yes'. Where several buttons
 * share a name the last in the document wins, which is how a confirming button is reached while
 * the one that opened the question is still on the page.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
/**
 * Unlike press this matches part of a name, ignoring case, and takes no last: it fails if two
 * buttons fit.
 */
const choose = (page: Page, name: string) => page.getByRole('button', { name }).click();
/**
 * Hidden copies of a text are dropped before the first match is taken, so a text that is in the
 * document but not shown does not count. It throws when the text never appears.
 */
const see = (page: Page, text: string | RegExp) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor();

/** Presses a button whose write arrives but is never answered, and then once more. */
async function pressTwice(page: Page, name: string, table: string) {
  // The server already holds the first write when the second press comes, so callers go on to
  // check that there is one row, one invitation or one comment, not two.
  await pressUnanswered(page, name, table);
  await press(page, name);
}

async function pressUnanswered(page: Page, name: string | RegExp, table: string) {
  // The trailing star also covers the query string, which updates and filtered reads carry.
  await page.route(`**/rest/v1/${table}*`, async (route) => {
    // Reads pass untouched, so the screen can still load its data while writes to this table seem
    // to fail.
    if (route.request().method() === 'GET') return route.fallback();
    // The request is really carried out here, so the database changes. Only then is the page's own
    // request cut off, which looks to it like a lost connection.
    await route.fetch();
    await route.abort();
  });
  await press(page, name);
  // Waiting for the message proves that the write has been through the route. Removing the route
  // earlier could let the answer reach the page.
  await see(page, 'No internet connection');
  await press(page, 'OK');
  await page.unroute(`**/rest/v1/${table}*`);
}

async function chat(type: 'group' | 'channel', name: string, people: Person[]) {
  const { data } = await anna.client
    .from('conversations')
    .insert({ type, name, is_public: type === 'channel' })
    .select('id')
    .single()
    .throwOnError();
  // Nobody is given a role here, yet the tests rely on anna being able to run the chat. The
  // conversation has to exist first, since its id goes into each member row.
  const rows = [anna, ...people].map(({ id }) => ({ conversation_id: data.id, user_id: id }));
  await anna.client.from('conv_members').insert(rows).throwOnError();
  return data.id;
}

test('an invitation from the link to the log and the statistics', async () => {
  const id = await chat('group', 'Walks', [ben]);
  // The percent sign is a wildcard in SQL patterns, so the later search for '50%' has to cope with
  // it. This is also the one message the statistics count.
  await ben.client.from('messages').insert({ conversation_id: id, sender_id: ben.id, content: '50% uphill' });
  const { page, errors } = await openApp(`/group-info/${id}`, { as: anna });
  await press(page, /^Invites/);
  await press(page, 'More invite links');
  await press(page, 'Create a new link');
  await page.getByPlaceholder('e.g. Instagram bio').fill('Flyer');
  await page.getByRole('switch', { name: /^Request admin approval/ }).click();
  await press(page, 'Create link');
  await see(page, '0 approved · Needs approval');

  // There is no filter, so this relies on no earlier test having made a row in this table.
  const [link] = await sql<{ token: string }>('select token from conv_invite_links');
  const guest = await openApp(`/join/${link!.token}`, { as: stranger });
  await press(guest.page, 'Request to join');
  await see(guest.page, 'Request sent. An admin will review it.');

  await page.goto(`/join-requests/${id}`);
  await press(page, 'Approve stranger');
  await see(page, 'No pending requests');

  await page.goto(`/group-info/${id}`);
  // Three are anna, ben and the stranger just approved, so the approval must already have made a
  // member row.
  await press(page, 'Members, 3');
  await press(page, 'Actions for ben');
  await choose(page, 'Make admin');
  await page.getByRole('button', { name: 'ben, admin' }).waitFor();
  await press(page, 'Close');
  await press(page, 'Search this group');
  await page.getByPlaceholder('Search messages').fill('50%');
  await see(page, '50% uphill');
  await press(page, 'Close');

  await press(page, 'Recent actions');
  await see(page, 'anna approved stranger’s request to join (link “Flyer”)');
  await press(page, 'Filter by person');
  await press(page, 'stranger, 1 action');
  // Both filters now apply together: stranger's one action is no admin change, so nothing is left.
  // Clearing the person alone brings back the line about ben's promotion.
  await page.getByRole('radio', { name: 'Show admin changes' }).click();
  await see(page, 'Nothing matches these filters.');
  await page.getByLabel('Showing stranger. Clear').click();
  await see(page, 'anna made ben an admin');

  await page.goto(`/group-stats/${id}`);
  await see(page, '1 message in 30 days from 1 person');
  // The press finds a button by its accessible name, and the next line wants the same words as
  // visible text.
  await press(page, /: 2 joined, 0 left$/);
  await see(page, /: 2 joined, 0 left$/);
  // The stranger is a plain member by now, and goes to the admin pages by address, past any menu
  // that might not offer them.
  await guest.page.goto(`/audit-log/${id}`);
  await see(guest.page, 'Only admins see recent actions.');
  await guest.page.goto(`/join-requests/${id}`);
  await see(guest.page, 'Only admins see join requests.');
  expect([...errors, ...guest.errors]).toEqual([]);
});

test('a link that could not be revoked is still shown', async () => {
  const id = await chat('group', 'Choir', []);
  const { page } = await openApp(`/group-info/${id}`, { as: anna });
  await press(page, 'Invite link and QR code');
  await choose(page, 'Generate invite link');
  await see(page, 'Link on');
  // The member rows vanish behind the open page's back, anna's included, so the revoke that
  // follows is bound to fail while the page still believes she may do it.
  await sql('delete from conv_members where conversation_id = $1', [id]);
  await press(page, 'Invite link and QR code');
  await choose(page, 'Revoke link');
  await press(page, 'Revoke');
  await see(page, 'Error');
  await press(page, 'OK');
  // After a failed revoke the screen must not claim that the link is off.
  await see(page, 'Link on');
});

test('people are added to a group, and its name and rules change', async () => {
  const id = await chat('group', 'Chess', []);
  const { page, errors } = await openApp(`/group-info/${id}`, { as: anna });
  await press(page, 'Add members');
  await page.getByPlaceholder('Search people…').fill('ben');
  await page.getByRole('checkbox', { name: /ben/ }).click();
  await press(page, 'Add 1');
  await see(page, '2 members');
  await press(page, 'Rename group');
  await page.getByRole('textbox').fill('Chess club');
  await pressTwice(page, 'Save', 'conversations');
  await press(page, 'Permissions');
  // The change to Admins is stored although the page hears of a failure. The button must then come
  // to show Admins without another press, which would be a further change.
  await pressUnanswered(page, 'Who can add members, All', 'conversations');
  await page.getByRole('button', { name: 'Who can add members, Admins' }).waitFor();
  // Asks the database repeatedly for up to 15 seconds, so both writes may land late. The rename
  // was pressed twice and the permission once, and both must have stuck.
  await expect
    .poll(() => sql('select name, can_add_members from conversations where id = $1', [id]), {
      timeout: 15_000,
    })
    .toEqual([{ name: 'Chess club', can_add_members: 'admins' }]);
  expect(errors).toEqual([]);
});

test('the directory subscribes with one tap, or asks where an admin has to agree', async () => {
  const guarded = await chat('channel', 'Inner circle', []);
  await anna.client.from('conversations').update({ join_requires_approval: true }).eq('id', guarded);
  const open = await chat('channel', 'Birds', []);
  const { page, errors } = await openApp('/channels', { as: stranger });
  await press(page, 'Inner circle, 1 subscriber');
  await see(page, 'Request sent');
  await press(page, 'OK');
  // No approval is set on this one, so the same tap that only asked above leads straight into the
  // chat.
  await press(page, 'Birds, 1 subscriber');
  await page.waitForURL(new RegExp(`/chat/${open}`));
  await page.goBack();
  await see(page, 'Joined');
  expect(errors).toEqual([]);
});

test('a community is founded, joined, and decides something', async () => {
  await chat('channel', 'Town news', []);
  const { page, errors } = await openApp('/communities', { as: anna });
  await press(page, 'New community');
  await page.getByPlaceholder('Community name').fill('Lakeside');
  await pressTwice(page, 'Create', 'communities');
  await see(page, 'You run this community');
  // Selecting no columns still gives one empty row per match, which is enough to count. A second
  // founding by the repeated press would make it two.
  expect(await sql(`select from communities where name = 'Lakeside'`)).toHaveLength(1);
  await press(page, 'Link a group or channel');
  await press(page, 'Link Town news');
  await see(page, 'Channel · 1 member');
  // Waits until this text has left the document, so that the next step does not start while it is
  // still up.
  await page.getByText(/^Only chats/).waitFor({ state: 'detached' });
  await press(page, 'New announcement');
  await page.getByPlaceholder('Title').fill('Welcome');
  await press(page, 'Post');
  await see(page, 'Welcome');
  await page.getByPlaceholder('Title').waitFor({ state: 'detached' });
  await press(page, 'New proposal');
  await page.getByPlaceholder('What should we decide?').fill('A bench?');
  await page.getByPlaceholder('e.g. Yes').fill('Yes');
  await page.getByPlaceholder('e.g. No').fill('No');
  await press(page, 'Create proposal');
  // Choosing an option and casting the vote are two presses.
  await press(page, 'Vote Yes');
  await press(page, 'Vote');
  await see(page, '100% · 1');

  const other = await openApp('/communities', { as: ben });
  await press(other.page, 'Join');
  await see(other.page, 'Welcome');
  await press(other.page, 'A bench?, Voting open · 1 vote · Not voted yet');
  await other.page.getByPlaceholder('Add a comment…').fill('Too windy there');
  // The retry after the lost answer must not post twice, hence one comment below, although the
  // same words sent afresh do count again.
  await pressTwice(other.page, 'Post comment', 'governance_proposal_comments');
  await see(other.page, 'Comments (1)');
  // The same words once more, on purpose, are a second comment.
  await other.page.getByPlaceholder('Add a comment…').fill('Too windy there');
  await press(other.page, 'Post comment');
  await see(other.page, 'Comments (2)');
  await press(other.page, 'Vote No');
  await press(other.page, 'Vote');
  await see(other.page, '2 of 2 members voted');

  await press(page, 'Close voting');
  await see(page, 'Close voting?');
  // The question is on screen by now, so the same name reaches its confirming button. With one Yes
  // from anna and one No from ben the result is a tie.
  await press(page, 'Close voting');
  await see(page, 'It’s a tie.');
  await press(page, 'Delete proposal');
  await press(page, 'Delete');
  await see(page, 'No proposals yet. Ask the community to decide something together.');
  expect([...errors, ...other.errors]).toEqual([]);
});

test('an organisation invites somebody, who accepts and leaves again', async () => {
  const { page, errors } = await openApp('/orgs', { as: anna });
  await press(page, 'Create an organisation');
  await page.getByPlaceholder(/^Name, e\.g\./).fill('Rowing Club');
  await press(page, 'Create');
  await press(page, 'Invite people');
  await page.getByPlaceholder('Search people', { exact: true }).fill('ben');
  await page.getByRole('checkbox', { name: /ben/ }).click();
  await pressTwice(page, 'Invite (1)', 'org_members');
  await see(page, '1 member · 1 invited');
  await expect
    .poll(
      () => sql(`select from messages where content like 'I''ve invited you to join Rowing Club%/orgs'`),
      {
        timeout: 15_000,
      },
    )
    .toHaveLength(1);

  const other = await openApp('/orgs', { as: ben });
  await see(other.page, 'anna invited you to join as a member');
  await press(other.page, 'Accept');
  await press(other.page, 'Leave organisation');
  await press(other.page, 'Leave');
  await see(other.page, 'No organisations yet');

  // Anna's page was loaded before ben left, so it is read anew.
  await page.reload();
  await see(page, 'ben left');
  expect([...errors, ...other.errors]).toEqual([]);
});

test('an organisation is edited on a line that breaks, and deleted', async () => {
  await sql(`insert into organizations (owner_id, name) values ($1, 'Band')`, [stranger.id]);
  const { page, errors } = await openApp('/orgs', { as: stranger });
  await press(page, /^Band/);
  await press(page, 'Edit organisation');
  await page.getByPlaceholder('Name', { exact: true }).fill('Brass band');
  // Here the request never reaches the server, and reads of this table fail as well, unlike in
  // pressUnanswered.
  await page.route('**/rest/v1/organizations*', (route) => route.abort());
  await press(page, 'Save');
  await see(page, 'No internet connection');
  await press(page, 'OK');
  await page.unroute('**/rest/v1/organizations*');
  // The name is not typed again: the form has to keep 'Brass band' through the failure, and the
  // question before deleting shows that it was saved.
  await press(page, 'Save');
  await page.getByPlaceholder('Name', { exact: true }).waitFor({ state: 'detached' });
  await press(page, 'Delete organisation');
  await see(page, 'Delete Brass band?');
  await press(page, 'Delete');
  await see(page, 'No organisations yet');
  expect(errors).toEqual([]);
});

test('who leaves a private community comes back to the list', async () => {
  const [club] = await sql<{ id: string }>(
    `insert into communities (owner_id, name, is_public) values ($1, 'Backstage', false) returning id`,
    [anna.id],
  );
  await sql('insert into community_members (community_id, user_id) values ($1, $2)', [club!.id, stranger.id]);
  const { page, errors } = await openApp('/communities', { as: stranger });
  await press(page, 'Backstage');
  await press(page, 'Leave community');
  // The whole path is compared, so an address below /communities does not pass for the list.
  await page.waitForURL((url) => url.pathname === '/communities');
  await page.getByText('Backstage').first().waitFor({ state: 'detached' });
  expect(errors).toEqual([]);
});
