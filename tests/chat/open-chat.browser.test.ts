/*
 * Drives the app in browser pages, mostly as Ben, while Anna's client and plain SQL change the
 * backend around him. A test usually prepares a chat, calls `open`, and then waits for what
 * becomes visible, with requests, sockets, local storage or the offline switch used to make loads
 * fail or come late. `journey` is shared by all tests, and so is its direct chat, where messages
 * from earlier tests may still stand; `group` gives a test a chat of its own. Each page goes into
 * `windows`, from which `afterEach` closes it and checks that it met no errors.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { button, chatCodeHasCome, choose, field, shown, startChatJourney } from '../support/chatJourney.ts';
import { refuseRequests } from '../support/requests.ts';

// Opening a chat, leaving it and coming back: on a good line, on none, and behind a PIN.

let journey: Awaited<ReturnType<typeof startChatJourney>>;
beforeAll(async () => {
  journey = await startChatJourney();
});
// `?.` covers a start that failed before `journey` was set.
afterAll(() => journey?.stop());

const windows: { page: Page; errors: string[] }[] = [];
afterEach(async () => {
  // `splice(0)` takes the pages and empties the list in one step, so a failure below can't carry
  // them into the next test.
  const closing = windows.splice(0);
  await Promise.all(closing.map(({ page }) => page.context().close()));
  // Checked after the closing, so that a failed expectation leaves no context open.
  expect(closing.flatMap(({ errors }) => errors)).toEqual([]);
});

/** Ben's window. */
async function open(path: string) {
  const app = await journey.openApp(path, { as: journey.ben });
  // Noted before the test gets the page, so it is closed and checked even if the test fails at its
  // next step.
  windows.push(app);
  return app.page;
}

/**
 * Inserts through Anna's own client and gives the id of the new message. A refused insert leaves
 * `data` null, so reading the id throws here and not later in the test.
 */
async function annaSays(chat: string, content: string) {
  const row = { conversation_id: chat, sender_id: journey.anna.id, content };
  return (await journey.anna.client.from('messages').insert(row).select('id').single()).data!.id;
}

/** Anna's group with Ben, who has read its `count` numbered messages. */
async function group(name: string, count = 0) {
  const { anna, ben, sql } = journey;
  const { id } = (
    await anna.client.from('conversations').insert({ type: 'group', name }).select('id').single()
  ).data!;
  await anna.client.from('conv_members').insert([
    { conversation_id: id, user_id: anna.id, role: 'admin' },
    { conversation_id: id, user_id: ben.id, role: 'member' },
  ]);
  // One statement writes all rows, which keeps thousands of messages quick. With `count` 0 the
  // series from 1 to 0 is empty and the chat starts without messages.
  await sql(`insert into messages (conversation_id, sender_id, content)
    select '${id}', '${anna.id}', 'Number ' || n from generate_series(1, ${count}) n`);
  // The call names no user, so it has to come from Ben's client, and after the insert, or the
  // numbered messages would still be unread.
  await ben.client.rpc('mark_chat_read', { conv: id });
  return id;
}

/**
 * Asks the backend and not the page. A chat that has no row in the answer counts as 0.
 */
const unreadIn = async (chat: string) =>
  (await journey.ben.client.rpc('chat_list_state')).data?.find((row) => row.conversation_id === chat)
    ?.unread_count ?? 0;

/** Waits until nothing has been asked for a while, and gives what was asked since the last call. */
function requestsOf(page: Page) {
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // Keeps the last part of the path: `/rest/v1/rpc/mark_chat_read` is noted as `mark_chat_read`,
    // and a read of `/rest/v1/messages` as `messages`, without its query. Requests for the app's
    // own files don't match.
    if (/^\/(rest|auth|functions)\//.test(pathname)) asked.push(pathname.split('/').at(-1)!);
  });
  return async () => {
    // Starting at -1 forces at least one pause, even when nothing was asked. With 3 requests noted
    // at first and 5 after the pause, a second pause follows; if it is still 5 then, the loop
    // ends.
    for (let count = -1; count !== asked.length; ) {
      count = asked.length;
      await page.waitForTimeout(2500);
    }
    return asked.splice(0);
  };
}

/**
 * Plays the app going to the background and coming back. The own property hides the browser's
 * read-only `visibilityState`, and `configurable` lets a second call replace it. Setting the value
 * fires nothing, so the event is sent by hand.
 */
const turn = (page: Page, state: string) =>
  page.evaluate((now) => {
    Object.defineProperty(document, 'visibilityState', { value: now, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, state);

const row = (page: Page, name: string) => page.getByText(name, { exact: true }).first();
/**
 * `hasText` looks for a part of the text, so "Number 1" also finds "Number 10". `:visible` leaves
 * out rows of a chat that is still in the page but hidden.
 */
const bubble = (page: Page, text: string) => page.locator('[data-place]:visible').filter({ hasText: text });

test.each(['Counted', 'anna'])(
  'opening “%s” takes at most 15 requests, and a message that comes one',
  async (name) => {
    const chat = name === 'anna' ? journey.chat : await group(name, 60);
    // Sent before the page opens, so the chat has something unread and opening it has a reason to
    // call `mark_chat_read`.
    await annaSays(chat, 'The latest');
    const page = await open('/');
    const requests = requestsOf(page);
    await row(page, name).waitFor();
    // Takes away what the start of the app asked, so that the count below begins with the tap.
    await requests();

    // Nothing is answered but the page of messages: they wait for no other request.
    let release = () => {};
    const released = new Promise<void>((resolve) => (release = resolve));
    // The lookahead lets `/rest/v1/messages?…` through and holds every other REST request until
    // `release` is called. If the app waited for one of those before drawing, the bubble below
    // would never show.
    await page.route(/\/rest\/v1\/(?!messages\?)/, (route) => released.then(() => route.continue()));
    await row(page, name).click();
    await bubble(page, 'The latest').waitFor();
    release();
    // The read mark was among the held requests; the count is taken once it has had its effect.
    await expect.poll(() => unreadIn(chat)).toBe(0);
    const opening = await requests();
    expect(opening.length, opening.join()).toBeLessThanOrEqual(15);
    expect(opening.filter((asked) => asked === 'mark_chat_read')).toHaveLength(1);

    await annaSays(chat, 'One more');
    await bubble(page, 'One more').waitFor();
    // The message itself has to arrive without a request. The one allowed is the mark that it was
    // read.
    expect(await requests()).toEqual(['mark_chat_read']);
  },
);

test('typing shows to the partner without a change of presence', async () => {
  const path = `/chat/${journey.chat}`;
  const anna = await journey.openApp(path, { as: journey.anna });
  windows.push(anna);
  // Ben begins on the list so that the socket listener is in place before the `goto` below loads
  // the chat and its connection.
  const ben = await open('/');
  const tracks: string[] = [];
  ben.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => {
      // Counts frames that name this chat's presence topic and carry a track event. Entering the
      // chat sends one; typing and clearing the field must add none, hence the length of 1 at the
      // end.
      if (payload.includes(`presence:${journey.chat}`) && payload.includes('"track"')) tracks.push('track');
    }),
  );
  await ben.goto(new URL(path, ben.url()).href);
  await anna.page.getByText('Online', { exact: true }).waitFor();
  await ben.getByText('Online', { exact: true }).waitFor();
  await field(ben).pressSequentially('Let me think');
  await anna.page.getByLabel('typing').first().waitFor();
  await field(ben).fill('');
  // Once "Online" is back on Anna's side, the end of the typing has reached her too, and the count
  // can be judged.
  await anna.page.getByText('Online', { exact: true }).waitFor();
  expect(tracks).toHaveLength(1);
});

test('a chat stays live after it was opened a second time', async () => {
  const page = await open(`/chat/${journey.chat}?otherUserId=${journey.anna.id}`);
  await page.getByRole('heading', { name: 'anna' }).click();
  await page.waitForURL(/user/);
  await annaSays(journey.chat, 'Look here');
  // Opens the same chat a second time, on top of the profile, while the first is still further
  // down in the history.
  await page.getByRole('button', { name: /Look here/ }).click();
  await bubble(page, 'Look here').waitFor();
  await page.goBack();
  await page.waitForURL(/user/);
  await page.goBack();
  await bubble(page, 'Look here').waitFor();
  // The second visit has been left by now. If leaving it had also ended the subscription of the
  // first, this message would not appear.
  await annaSays(journey.chat, 'Still there?');
  await bubble(page, 'Still there?').waitFor();
});

test('what happened during a break shows once the line is back', async () => {
  const chat = await group('Tunnel', 3);
  await journey.sql(`update conv_members set wallpaper = 'mint' where conversation_id = '${chat}'`);
  const page = await open('/');
  const requests = requestsOf(page);
  await row(page, 'Tunnel').waitFor();
  // Everything the chat needs to open must be here before the line is cut, since nothing can be
  // fetched afterwards.
  await chatCodeHasCome(page);
  await requests();
  await page.context().setOffline(true);
  // Listened for before the tap, because the request may fail while the test is still waiting for
  // the bubble.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('chat_facts'));
  await row(page, 'Tunnel').click();
  await bubble(page, 'Number 3').waitFor();
  await failed;
  // The wallpaper outlasts the read that failed, and another that can't be saved.
  const mint = page.locator('[style*="rgb(209, 250, 229)"]');
  await button(page, 'More options').click();
  await shown(page, 'Wallpaper').click();
  await shown(page, 'Sand').click();
  await page.getByText('Could not save the wallpaper').waitFor();
  await button(page, 'OK').click();
  await page.getByText('Only visible to you').waitFor({ state: 'detached' });
  expect(await mint.count()).toBe(1);
  // Anna's pin, message and settings all change while Ben is offline. What shows after the line
  // returns must therefore come from catching up, not from live events heard in time.
  const { client } = journey.anna;
  await client.rpc('pin_message', {
    p_conversation_id: chat,
    p_message_id: await annaSays(chat, 'Keep this'),
  });
  await client
    .from('conversations')
    .update({ restrict_saving: true, disappearing_after_seconds: 86_400 })
    .eq('id', chat);
  await page.context().setOffline(false);
  await button(page, 'Pinned message: Keep this').waitFor();
  await page.getByLabel('Disappearing messages').waitFor();
  await bubble(page, 'Number 3').getByText('Number 3').click({ button: 'right' });
  await shown(page, 'Reply').waitFor();
  // `count` doesn't wait, so it means something only because "Reply" has already shown that the
  // menu is open.
  expect(await page.getByText('Forward', { exact: true }).count()).toBe(0);
});

test('a pin leads to its message however old, and rows are read in the order of time', async () => {
  const chat = await group('Long', 3500);
  const [first] = await journey.sql<{ id: string }>(
    `select id from messages where conversation_id = '${chat}' and content = 'Number 1'`,
  );
  await journey.anna.client.rpc('pin_message', { p_conversation_id: chat, p_message_id: first!.id });
  const page = await open(`/chat/${chat}`);
  // As on a busy phone, frames are rare: what the list had put off until the next one comes after the jump.
  await button(page, 'Pinned message: Number 1').waitFor();
  await page.evaluate(() => {
    const request = window.requestAnimationFrame.bind(window);
    window.requestAnimationFrame = (draw) => window.setTimeout(() => request(draw), 100);
  });
  await button(page, 'Pinned message: Number 1').click();
  await page
    .locator('[data-place]')
    .getByText(/^Number 1(?!\d)/)
    .first()
    .waitFor();
  // Compares the upper edges of the rows in the order of the document: none may lie above the one
  // before it. More than 8 rows are required, so a nearly empty list doesn't pass, and the first
  // row, having none before it, is compared with itself.
  const isInOrder = () =>
    bubble(page, 'Number').evaluateAll((rows) => {
      const tops = rows.map((one) => one.getBoundingClientRect().top);
      return tops.length > 8 && tops.every((top, at) => top >= (tops[at - 1] ?? top));
    });
  await expect.poll(isInOrder).toBe(true);
  // The button shows that the list stayed up at the old message and did not fall back to its end.
  await button(page, 'Scroll to the newest message').waitFor();
});

test('a link leads to its message also when the last word in the chat is mine', async () => {
  const chat = await group('Mine last', 1);
  const target = await annaSays(chat, 'This one');
  // 45 later messages from Ben himself put the target well above the end, where a chat would
  // otherwise open.
  await journey.sql(`insert into messages (conversation_id, sender_id, content)
    select '${chat}', '${journey.ben.id}', 'Later ' || n from generate_series(1, 45) n`);
  const page = await open(`/chat/${chat}?msg=${target}`);
  // A row that is not drawn has no box, and one scrolled out above the window has a negative `y`;
  // in both cases the poll goes on.
  await expect.poll(async () => (await bubble(page, 'This one').boundingBox())?.y).toBeGreaterThan(0);
});

test('a chat whose messages can’t be read says so, and shows them once they can', async () => {
  const chat = await group('Down', 1);
  const page = await open('/starred');
  const messages = /\/rest\/v1\/messages\?/;
  await page.route(messages, (route) => route.fulfill({ status: 500, json: { message: 'down' } }));
  // Runs at each page load before the app's code and removes the kept copy of the chat. With a
  // copy there would be messages to show in spite of the failed read.
  await page.addInitScript((id) => localStorage.removeItem(`cache:v1:chat:${id}`), chat);
  await page.goto(`/chat/${chat}`);
  await page.getByText('Could not load the messages').waitFor();
  // Nobody taps anything after this: the app has to try again by itself.
  await page.unroute(messages);
  await bubble(page, 'Number 1').waitFor();
});

test('the list stays at its end when messages come faster than it can follow', async () => {
  const chat = await group('Lively', 60);
  const page = await open(`/chat/${chat}`);
  // Created before the bubble is awaited, so an early answer isn't missed. The flood starts only
  // after the mark that belongs to the opening, and the unread count at the end depends on later
  // marks.
  const opened = page.waitForResponse(/mark_chat_read/);
  await bubble(page, 'Number').first().waitFor();
  await opened;
  // Each text repeats a sentence 8 times, so the rows are tall and the end of the list moves a
  // good way with each one.
  for (let count = 1; count <= 20; count++)
    await annaSays(chat, `Word ${count}. ${'And on it goes. '.repeat(8)}`);
  const top = async () => (await bubble(page, 'Word 20.').boundingBox())?.y;
  // The upper edge of the last message has to lie above the lower edge of the window, which it
  // does only if the list followed to the end.
  await expect.poll(top, { timeout: 30_000 }).toBeLessThan(page.viewportSize()!.height);
  await expect.poll(() => unreadIn(chat)).toBe(0);
});

test('older messages show when the newest are all from a muted member', async () => {
  const chat = await group('Loud');
  // Ben's message goes in first, so the 120 that follow from Anna are the newest of the chat.
  await journey.ben.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: journey.ben.id, content: 'Mine' });
  await journey.sql(`insert into messages (conversation_id, sender_id, content)
    select '${chat}', '${journey.anna.id}', 'Noise' from generate_series(1, 120)`);
  await journey.ben.client.rpc('mark_chat_read', { conv: chat });
  const page = await open('/');
  await row(page, 'Loud').waitFor();
  // Puts Anna's id among the muted members kept on this phone. The `goto` after it loads the app
  // anew, so it starts with that list.
  await page.evaluate(
    (id) => localStorage.setItem('tolvek:groupMutes', JSON.stringify([id])),
    journey.anna.id,
  );
  await page.goto(new URL(`/chat/${chat}`, page.url()).href);
  // The newest messages are all hidden, so the app must go on reading back until it finds one it
  // may show.
  await bubble(page, 'Mine').waitFor();
});

test('a chat made unread from a message opens there; a private pin goes with its message', async () => {
  const id = await annaSays(journey.chat, 'Read me again');
  const page = await open('/');
  await row(page, 'anna').click();
  await bubble(page, 'Read me again').waitFor();
  // The read mark of the opening has to land first; arriving later, it would undo the "Mark
  // unread" below.
  await expect.poll(() => unreadIn(journey.chat)).toBe(0);
  await choose(page, 'Read me again', 'Mark unread from here');
  // Marking it unread leaves the chat without a further tap; the row in the list can be used once
  // the field is gone.
  await field(page).waitFor({ state: 'hidden' });
  await row(page, 'anna').click();
  await page.getByText('Unread messages').waitFor();

  await choose(page, 'Read me again', 'Pin');
  await button(page, 'Pin for me only').click();
  await button(page, 'Pinned message: Read me again').waitFor();
  await journey.anna.client.from('messages').delete().eq('id', id);
  await button(page, 'Pinned message: Read me again').waitFor({ state: 'detached' });
});

test('the count of scheduled messages goes when the last has come', async () => {
  const chat = await group('Later', 1);
  const { ben, sql } = journey;
  const scheduled_for = new Date(Date.now() + 3_600_000).toISOString();
  await ben.client
    .from('scheduled_messages')
    .insert({ conversation_id: chat, sender_id: ben.id, content: 'Now', scheduled_for });
  const page = await open(`/chat/${chat}`);
  await page.getByText('1 scheduled message').waitFor();
  // Without a `where` this makes every waiting message due, and the next call sends them at once,
  // so the test needs no timer.
  await sql('update scheduled_messages set scheduled_for = now()');
  await sql('select send_due_messages()');
  await page.getByText('1 scheduled message').waitFor({ state: 'detached' });
});

test('a live location that ended during a break is not live afterwards', async () => {
  const chat = await group('Walk');
  const { anna } = journey;
  const until = new Date(Date.now() + 3_600_000).toISOString();
  const share = {
    sharer_id: anna.id,
    conversation_id: chat,
    expires_at: until,
    current_lat: 1,
    current_lng: 2,
  };
  const { id } = (await anna.client.from('live_location_shares').insert(share).select('id').single()).data!;
  // The message carries the share's id and its planned end, an hour ahead. That text stays as it
  // is when the share ends early, so the end has to be learned from the share itself.
  const content = JSON.stringify({ lat: 1, lng: 2, live: id, until });
  await anna.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: anna.id, content, media_type: 'location' });

  const page = await open('/');
  let isDown = false;
  const sockets: { close(): Promise<void> }[] = [];
  // Set before the chat loads, so its socket runs through here. While `isDown` holds, a new socket
  // is closed at once; otherwise it is joined to the server and kept for closing later.
  await page.routeWebSocket(/realtime/, (socket) => {
    if (isDown) return socket.close();
    socket.connectToServer();
    sockets.push(socket);
  });
  const requests = requestsOf(page);
  await page.goto(`/chat/${chat}`);
  await page.getByText(/^Live · until/).waitFor();
  await requests();
  // Set before the sockets are closed, or a quick reconnect could get through and hear the change
  // live.
  isDown = true;
  await Promise.all(sockets.map((socket) => socket.close()));
  await anna.client
    .from('live_location_shares')
    .update({ expires_at: new Date().toISOString() })
    .eq('id', id);
  // From here the app's next attempt to connect succeeds, and it must then look up what it missed.
  isDown = false;
  await page.getByText(/^Live · until/).waitFor({ state: 'detached' });
  await page.getByText('Ended · shows where it began').waitFor();
});

test('a mention far up is still unseen after a visit at which it could not be looked up', async () => {
  const chat = await group('Choir');
  await annaSays(chat, '@ben the key is under the mat');
  // 120 messages between the two mentions keep the first one far from what the chat shows on
  // opening.
  await journey.sql(`insert into messages (conversation_id, sender_id, content)
    select '${chat}', '${journey.anna.id}', 'Verse ' || n from generate_series(1, 120) n`);
  await annaSays(chat, '@ben are you there');
  await journey.ben.client.rpc('mark_chat_read', { conv: chat });
  const page = await open('/');
  const mark = `zelko:mentionsSeen:${chat}`;
  const since = '2020-01-01T00:00:00.000Z';
  // Both mentions are later than `since` and `seen` is empty, so neither counts as looked at,
  // although the chat itself was marked as read.
  await page.evaluate((entry) => localStorage.setItem(entry.mark, entry.kept), {
    mark,
    kept: JSON.stringify({ since, seen: [] }),
  });

  const mend = await refuseRequests(page, '**/rpc/chat_mentions');
  await row(page, 'Choir').click();
  const kept = () => page.evaluate((key) => JSON.parse(localStorage.getItem(key)!), mark);
  // One id is expected: that of the mention in view. Had the visit recorded the far one too, or
  // moved `since`, it would be lost as unseen.
  await expect.poll(kept).toEqual({ since, seen: [expect.any(String)] });
  await mend();
  await page.reload();
  // With the lookup working again, 2 mentions less the 1 already seen leave 1, and tapping it
  // leads to the old message.
  await button(page, '1 unread mention').click();
  await bubble(page, 'the key is under the mat').waitFor();
  await button(page, '1 unread mention').waitFor({ state: 'detached' });
});

test('a chat that I am not in says so, without a field, also when that comes while I look', async () => {
  // A direct chat between Anna and a third person, so it exists but Ben has no part in it.
  const { data } = await journey.anna.client.rpc('resolve_dm', { other_user: journey.stranger.id });
  const page = await open(`/chat/${data}`);
  await page.getByText('You are not in this chat.').waitFor();
  expect(await field(page).count()).toBe(0);

  const chat = await group('Not for long', 1);
  const requests = requestsOf(page);
  await page.goto(`/chat/${chat}`);
  await bubble(page, 'Number 1').waitFor();
  // Waits for the chat to finish loading, so the removal below meets an open chat and not one that
  // is still being read.
  await requests();
  await journey.anna.client
    .from('conv_members')
    .delete()
    .match({ conversation_id: chat, user_id: journey.ben.id });
  await page.getByText('You are not in this chat.').waitFor();
});

test('while the rights of a chat can’t be read, what others shared counts as protected', async () => {
  const chat = await group('Plans');
  const { anna, url } = journey;
  const media_url = `${url}/storage/v1/object/public/chat-media/${anna.id}/plan.pdf`;
  const file = {
    conversation_id: chat,
    sender_id: anna.id,
    media_url,
    media_type: 'file',
    media_name: 'Plan',
  };
  // The client returns errors instead of throwing them; without `throwOnError` a refused insert
  // would surface only as a missing file.
  await anna.client.from('messages').insert(file).throwOnError();
  const page = await open(`/shared-media/${chat}`);
  await shown(page, 'Files').click();
  // Seen once with the rights readable, so the change below comes from the refused request and not
  // from the file.
  await button(page, 'Open Plan').waitFor();
  // Refuses requests whose address names `restrict_saving`. The list of files can still load, and
  // without an answer about the rights the app has to take the stricter case.
  await refuseRequests(page, /restrict_saving/);
  await page.reload();
  await shown(page, 'Files').click();
  await button(page, 'Plan, protected file').waitFor();
  expect(await button(page, 'Open Plan').count()).toBe(0);
});

test('a protection that came while the chat was open holds after a start without a line', async () => {
  const chat = await group('Guarded', 1);
  const page = await open('/');
  await shown(page, 'Guarded').click();
  const forward = page.getByText('Forward', { exact: true });
  const openMenu = async () => {
    await bubble(page, 'Number 1').click({ button: 'right' });
    await shown(page, 'Reply').waitFor();
  };
  // Finds a stored entry by a part of its key and gives an empty string while there is none, so
  // the polls can simply go on.
  const kept = (name: string) =>
    page.evaluate(
      (part) => localStorage.getItem(Object.keys(localStorage).find((key) => key.includes(part)) ?? '') ?? '',
      name,
    );
  await openMenu();
  await forward.waitFor();
  // The list must be stored on the phone, or the start without a line would have no row to tap.
  await expect.poll(() => kept(':inbox:')).toContain('Guarded');
  await journey.anna.client
    .from('conversations')
    .update({ restrict_saving: true })
    .eq('id', chat)
    .throwOnError();
  // The protection has to be stored before the line is cut, since the next start knows only what
  // was kept.
  await expect.poll(() => kept(`chatlook:${chat}`)).toContain('"restrictSaving":true');

  // Cuts the data requests alone; the page and its code still load.
  await page.route(/rest\/v1/, (route) => route.abort());
  await page.goto(journey.url);
  await shown(page, 'Guarded').click();
  await openMenu();
  expect(await forward.count()).toBe(0);
});

test('a PIN that is set on another phone closes the chat here at once', async () => {
  const chat = await group('Diary', 1);
  const page = await open(`/chat/${chat}`);
  await bubble(page, 'Number 1').waitFor();
  await journey.ben.client.rpc('set_chat_pin', { p_conversation: chat, p_pin: '1111' });
  await page.getByText('This chat is locked').waitFor();

  // The same while this phone was off: it has the messages, and a list without this chat.
  await page.addInitScript(() => {
    // Empties the list of locked chats and keeps the other entries, before the app's code reads
    // them on the reload.
    const kept = JSON.parse(localStorage.getItem('tolvek:chatExtras')!);
    localStorage.setItem('tolvek:chatExtras', JSON.stringify({ ...kept, locked: [] }));
  });
  const asked: string[] = [];
  // Notes both kinds of request in the order they are sent and lets them through; that order is
  // what the test judges.
  await page.route(/chat_facts|user_pin_codes/, (route) => {
    asked.push(new URL(route.request().url()).pathname);
    return route.continue();
  });
  // The old page may still ask something before the reload. Emptying the list at the navigation
  // makes `asked[0]` the first question of the new page.
  page.once('framenavigated', () => asked.splice(0));
  await page.reload();
  await page.getByText('This chat is locked').waitFor();
  expect(asked[0] ?? '', 'the chat opens only after the question').not.toContain('chat_facts');
});

test('a locked chat shows nowhere, and keeps a half-written poll and a half-edited photo beneath its gate', async () => {
  const chat = await group('Vault');
  const { anna, ben } = journey;
  const id = await annaSays(chat, 'The secret');
  await anna.client.rpc('pin_message', { p_conversation_id: chat, p_message_id: id });
  await ben.client.from('starred_messages').insert({ user_id: ben.id, message_id: id });
  await ben.client.rpc('set_chat_pin', { p_conversation: chat, p_pin: '1111' });

  const page = await open('/starred');
  const go = (path: string) => page.goto(new URL(path, page.url()).href);
  await page.getByText('Locked chat').last().waitFor();
  for (const screen of ['pinned-messages', 'shared-media', 'scheduled']) {
    await go(`/${screen}/${chat}`);
    await page.getByText('This chat is locked').waitFor();
    expect(await page.getByText('The secret').count()).toBe(0);
  }

  // A phone that has never heard which chats are locked, and can't find out.
  const locks = /user_pin_codes|my_chat_notes|my_notice_facts/;
  await page.route(locks, (route) => route.fulfill({ status: 500, json: { message: 'down' } }));
  await page.addInitScript(() => localStorage.removeItem('tolvek:chatExtras'));
  await go(`/chat/${chat}`);
  await page.getByText('Could not open this chat').waitFor();
  // The secret stays out of sight and the message stays unread: a chat that could not be opened
  // must not be marked as read.
  expect([await page.getByText('The secret').count(), await unreadIn(chat)]).toEqual([0, 1]);
  await page.unroute(locks);
  await button(page, 'Try again').click();

  // The PIN set above is 1111, hence four taps on the same key.
  const unlock = async () => {
    for (let digit = 0; digit < 4; digit++) await button(page, '1').click();
    await button(page, 'Unlock').click();
  };
  await unlock();
  await button(page, 'Attach').click();
  await button(page, 'Poll').click();
  const question = page.getByPlaceholder('What do you want to ask?');
  await question.fill('Who knows');
  await turn(page, 'hidden');
  await turn(page, 'visible');
  await question.waitFor({ state: 'hidden' });
  // The chat may still be in the page beneath the gate, so only visible text is counted.
  expect(await page.getByText('The secret').filter({ visible: true }).count()).toBe(0);
  await unlock();
  expect(await question.inputValue()).toBe('Who knows');
  await button(page, 'Cancel').click();

  await button(page, 'Attach').click();
  // The wait for the chooser starts together with the tap; begun afterwards, it could miss the
  // event.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, 'Gallery').click()]);
  await chooser.setFiles(join(import.meta.dirname, '../../assets/icon.png'));
  const caption = page.getByRole('textbox', { name: 'Caption' });
  await caption.fill('Turned');
  await page.getByRole('tab', { name: 'Crop' }).click();
  await button(page, 'Rotate 90°').click();
  await turn(page, 'hidden');
  await turn(page, 'visible');
  await caption.waitFor({ state: 'hidden' });
  await unlock();
  await page.getByRole('tab', { name: 'Crop' }).click();
  // An enabled "Reset crop" shows that the rotation outlived the lock, just as the caption shows
  // it for the text.
  expect([await caption.inputValue(), await button(page, 'Reset crop').isEnabled()]).toEqual([
    'Turned',
    true,
  ]);
});
