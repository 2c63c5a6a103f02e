/*
 * Plays rooms, live chats and streams in several browser pages at once and checks that sound and
 * pictures really travel between them. `open` puts a watcher into each page, whose record of
 * connections and recordings the media helpers and `recordings` read. The tests share one journey
 * with its people and wallets. After each test the pages and rooms are closed, so that the next
 * finds none running, and the errors gathered from the pages are checked.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';
import { allIsOff, arrivals, keepsArriving, press, sees, watchMedia } from '../support/media.ts';
import { loseNextAnswer } from '../support/requests.ts';

const journey = await startJourney();
afterAll(journey.stop);
const { anna, ben, stranger, openApp, browser, sql } = journey;
const cleo = await journey.person('cleo');
/**
 * Holds each page's own list of errors, not a copy, so errors that come after opening still show
 * up in the check at the end.
 */
const thrown: string[][] = [];

afterEach(async () => {
  // The pages go first, so that none is still at work in a room while the rooms are closed.
  for (const context of browser.contexts()) await context.close();
  await sql('select close_room(id) from voice_rooms');
  // `splice(0)` empties the list while reading it, so errors of one test aren't counted against
  // the next.
  expect(thrown.splice(0).flat()).toEqual([]);
});

async function open(path: string, as: Person): Promise<Page> {
  const { page, errors } = await openApp(path, { as });
  thrown.push(errors);
  // The watcher has to be in place before a test starts or joins anything, since the later checks
  // read what it noted.
  await watchMedia(page);
  return page;
}

/**
 * Counts every recording since the page was opened, ended ones too. A 0 therefore means that
 * neither microphone nor camera was ever switched on.
 */
const recordings = (page: Page) => page.evaluate(() => window.watched.recorded.length);

test('in a room of three a raised hand gets the floor, and loses it again', async () => {
  const [host, his, hers] = await Promise.all([
    open('/voice-rooms', anna),
    open('/voice-rooms', ben),
    open('/voice-rooms', cleo),
  ]);
  await press(host, 'Start a room');
  await host.getByLabel('Topic').fill('Sourdough');
  await press(host, 'Start');
  await sees(his, 'Sourdough');
  for (const page of [his, hers]) {
    await press(page, /^Sourdough/);
    await keepsArriving(page, 'loudness');
  }
  // Cleo receives one stream, that of the host: ben only listens, so nothing comes from him. Hers
  // reaches her by a relay.
  expect(await arrivals(hers)).toMatchObject([{ relayed: true }]);

  await press(his, 'Raise hand');
  await sees(host, /asking to speak/);
  await press(host, 'ben, hand raised');
  await sees(host, 'Remove from room');
  // The menu opened from ben's name is closed again, so that the button on the request itself
  // gives him the floor.
  await host.getByRole('dialog').getByText('Cancel').click();
  await press(host, 'Let ben speak');
  await his.getByLabel('Unmute').waitFor();
  // Being allowed to speak must not open the microphone; that happens only when ben presses
  // "Unmute".
  expect(await recordings(his)).toBe(0);
  await press(his, 'Unmute');
  // Cleo now hears two people, the host and ben. After the mute below her arrivals fall back to
  // one.
  await keepsArriving(hers, 'loudness', 2);
  await hers.getByLabel('ben, speaking').waitFor();

  await press(host, /^ben/);
  await host.getByRole('dialog').getByText('Mute').click();
  await his.getByLabel('Raise hand').waitFor();
  // A mute by the host has to end the recording itself, not just silence it, so that the
  // microphone is released.
  await his.waitForFunction(() => window.watched.recorded.every(({ readyState }) => readyState === 'ended'));
  await expect.poll(async () => (await arrivals(hers)).length).toBe(1);

  await press(host, 'Room settings');
  await press(host, 'End room');
  await press(host, 'End for everybody');
  await sees(hers, 'The room has ended');
  for (const page of [host, his, hers]) await allIsOff(page);
});

test('a video room by invitation: its link asks first, and switches nothing on', async () => {
  const host = await open('/voice-rooms', anna);
  await host.getByText('Video rooms', { exact: true }).click();
  await sees(host, 'No video rooms right now');
  await press(host, 'Start a room');
  await host.getByRole('switch', { name: /^Invite only/ }).click();
  await press(host, 'Start');
  await host.getByLabel('Stop video').waitFor();
  // Takes the id and token from the table to build the links. Rooms of earlier tests have been
  // closed, so the one still running is meant.
  const [room] = await sql('select id, invite_token from voice_rooms where ended_at is null');

  const outside = await open(`/video-room/${room!.id}`, stranger);
  await press(outside, 'Join');
  await sees(outside, 'This room has ended, or is not open to you');

  const his = await open(`/video-room/${room!.id}?invite=${room!.invite_token}`, ben);
  await press(his, 'Join');
  await keepsArriving(his, 'frames');
  // Ben already sees the host's pictures, while nothing of his own has been recorded.
  expect(await recordings(his)).toBe(0);
  await press(his, 'Start video');
  await keepsArriving(host, 'frames');
});

test('a group plans a live chat, and it runs docked in the chat', async () => {
  const made = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Book club' })
    .select('id')
    .single();
  const conversation_id = made.data!.id;
  await anna.client.from('conv_members').insert([
    { conversation_id, user_id: anna.id, role: 'admin' },
    { conversation_id, user_id: ben.id, role: 'member' },
  ]);
  const [hers, his] = await Promise.all([
    open(`/chat/${conversation_id}`, anna),
    open(`/chat/${conversation_id}`, ben),
  ]);
  await hers.getByLabel('Start live chat').waitFor();
  await press(hers, 'More options');
  await hers.getByText('Schedule live chat').click();
  await hers.getByLabel('Topic').fill('Chapter nine');
  await press(hers, 'Schedule');
  await press(his, 'Remind me');
  await his.getByLabel('Remove reminder').waitFor();
  expect(await sql('select title, target_kind from user_reminders')).toEqual([
    { title: 'Chapter nine starts', target_kind: 'voice_chat' },
  ]);

  await press(hers, 'Live chat options');
  await hers.getByText('Start now').click();
  await sees(his, '1 in it');
  await sees(his, 'Chapter nine');
  // Starting the chat early takes the reminder away, as it would announce something already
  // running.
  expect(await sql('select id from user_reminders')).toEqual([]);
  await press(his, 'Join');
  await keepsArriving(his, 'loudness');
  await press(his, 'Unmute');
  await keepsArriving(hers, 'loudness');

  await press(hers, 'Open live chat');
  await press(hers, /^ben/);
  await hers.getByText('Remove from live chat').click();
  await press(hers, 'Remove');
  await sees(his, 'You were removed from this live chat');
  await allIsOff(his);
});

test('a stream with a paying viewer, a word, a tip and a gift; who can’t pay sees nothing', async () => {
  await sql(`select move_coins($1, 'admin_grant', 100)`, [ben.id]);
  const [host, his, outside] = await Promise.all([
    open('/live', anna),
    open('/live', ben),
    open('/live', stranger),
  ]);
  await press(host, 'Go live');
  await host.getByLabel('Title').fill('Baking bread');
  await host.getByText('For coins').click();
  await press(host, 'Start stream');

  await sees(outside, 'Baking bread');
  await press(outside, /^Baking bread/);
  await press(outside, 'Unlock for 20 coins');
  await sees(outside, 'Not enough coins');
  // Without payment the page must not even have opened a connection; hiding the picture alone
  // would not do.
  expect(await outside.evaluate(() => window.watched.connections.length)).toBe(0);

  await press(his, /^Baking bread/);
  await press(his, 'Unlock for 20 coins');
  await keepsArriving(his, 'frames');
  await keepsArriving(his, 'loudness');
  await his.getByLabel('Message').fill('Looks good');
  // The message typed but not sent has to survive minimising and coming back.
  await press(his, 'Minimise');
  await press(his, 'Return to call');
  await loseNextAnswer(his, /stream_messages/);
  // The first "Send" is stored but its answer is lost, "OK" closes the notice and the second
  // "Send" repeats it. One row in the table shows that the repeat was recognised.
  for (const button of ['Send', 'OK', 'Send']) await press(his, button);
  // The field is emptied only once a sending has been confirmed, so this also waits for the retry
  // to finish.
  await expect.poll(() => his.getByLabel('Message').inputValue(), { timeout: 10_000 }).toBe('');
  expect(await sql('select content from stream_messages')).toEqual([{ content: 'Looks good' }]);
  await sees(host, 'ben Looks good');
  await press(his, 'Send a tip or gift');
  await press(his, 'Send 10 coins');
  await sees(host, 'ben sent 10 coins');
  await press(his, 'Send a tip or gift');
  await his.getByRole('tab', { name: 'Gift' }).last().click();
  await his.getByLabel('Cake, 50 coins').click();
  await press(his, 'Send Cake · 50 coins');
  await sees(host, 'ben sent 🎂 Cake');
  await press(his, 'React with fire');
  await expect.poll(() => host.getByText('🔥').count(), { timeout: 10_000 }).toBe(2);
  // Ben pays 20 for the stream, 10 as a tip and 50 for the cake out of his 100. That leaves him 20
  // and gives anna 80.
  expect(await sql('select balance from coin_wallets order by balance')).toEqual([
    { balance: 20 },
    { balance: 80 },
  ]);

  await press(his, 'Minimise');
  // A call would end what he has paid for: the host is asked first.
  const chat = (await cleo.client.rpc('resolve_dm', { other_user: anna.id }).throwOnError()).data;
  const caller = await open(`/chat/${chat}`, cleo);
  await press(caller, 'Voice call');
  await press(host, 'Answer');
  await sees(host, 'End your stream?');
  // "Cancel" only takes back the answer: the stream goes on and the call still rings, so it has to
  // be declined separately.
  await press(host, 'Cancel');
  await press(host, 'Decline');
  await keepsArriving(his, 'frames');
  await press(host, 'End');
  await press(host, 'End for everybody');
  await sees(his, 'The stream has ended');
  for (const page of [host, his]) await allIsOff(page);
});

test('a broken link to a stream says so in plain words, and leaves nothing in the address', async () => {
  const his = await open('/live/cut-off', ben);
  await sees(his, 'This stream has ended, or is not open to you');
  // The link's last part is no usable id. After the notice the page must be at the start address,
  // or a reload would run into the same broken link.
  await expect.poll(() => his.url(), { timeout: 10_000 }).toBe(`${journey.url}/`);
});

test('a tip for a message', async () => {
  await sql(`select move_coins($1, 'admin_grant', 30)`, [cleo.id]);
  const chat = (await stranger.client.rpc('resolve_dm', { other_user: cleo.id })).data!;
  await stranger.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: stranger.id, content: 'Here is the recipe' });
  const hers = await open(`/chat/${chat}?otherUserId=${stranger.id}`, cleo);
  // Holding the pointer down for 700 ms makes this a long press, which opens the message's menu.
  await hers.getByText('Here is the recipe').filter({ visible: true }).click({ delay: 700 });
  await hers.getByText('Send tip').click();
  await hers.getByRole('radio', { name: '25' }).click();
  await press(hers, 'Send 25 coins');
  await sees(hers, '25 coins sent to stranger');
  // The author of the message gets one entry, for the full 25 of cleo's 30 coins.
  expect(await sql('select kind, delta from coin_transactions where user_id = $1', [stranger.id])).toEqual([
    { kind: 'tip_received', delta: 25 },
  ]);
});
