/*
 * Walks through calls between real pages in a browser and checks both what people see and whether
 * sound and picture arrive. Each person gets a page through inChat, and talking brings two of them
 * into an answered call, from which most tests go on. The media helpers read what the page has
 * recorded about its connections and tracks, while sql sets preferences and looks at the calls
 * table. After each test the pages are closed, calls and messages are cleared, and errors thrown
 * in any page fail the test.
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
/**
 * Holds the error list of each page that inChat opened, to be looked at when the test is over.
 */
const thrown: string[][] = [];

afterEach(async () => {
  // Pages go first, so that none is still taking part in a call while the tables are cleared.
  for (const context of browser.contexts()) await context.close();
  await sql(`select finish_call(id, 'missed') from calls`);
  await sql('delete from messages');
  // splice empties the list as it reads it, so one test's errors aren't reported again by the
  // next.
  expect(thrown.splice(0).flat()).toEqual([]);
});

/** Somebody with their chat with another open. */
async function inChat(as: Person, other: Person): Promise<Page> {
  const { data: chat } = await as.client.rpc('resolve_dm', { other_user: other.id });
  const { page, errors } = await openApp(`/chat/${chat}?otherUserId=${other.id}&title=${other.username}`, {
    as,
  });
  thrown.push(errors);
  await page.getByLabel('Voice call').waitFor();
  await watchMedia(page);
  return page;
}

async function talking(button: 'Voice call' | 'Video call', p2p = 'everyone') {
  // Written for all people on each use, so a choice made by one test doesn't carry over to the
  // next. It has to come before the pages open the call; 'nobody' leads to a relayed connection.
  await sql('update users set call_p2p = $1', [p2p]);
  const [hers, his] = await Promise.all([inChat(anna, ben), inChat(ben, anna)]);
  await press(hers, button);
  await sees(his, /^Incoming/);
  await press(his, 'Answer');
  // The call counts as established once sound arrives on both sides, and not when the buttons have
  // changed.
  for (const page of [hers, his]) await keepsArriving(page, 'loudness');
  return [hers, his] as const;
}

test('a direct video call goes on minimised while both chat, and leaves nothing on', async () => {
  const [hers, his] = await talking('Video call');
  for (const page of [hers, his]) await keepsArriving(page, 'frames');
  expect(await arrivals(his)).toMatchObject([{ relayed: false }]);

  const [call] = await sql<{ id: string }>(`select id from calls where status = 'active'`);
  // Knowing the id of a call isn't enough: somebody outside it may not join the channel that its
  // two sides share.
  expect((await stranger.client.rpc('may_join_channel', { topic: `call:${call!.id}` })).data).toBe(false);

  await press(hers, 'Mute');
  await sees(his, 'anna is muted');
  await press(hers, 'Unmute');
  await press(hers, 'Flip');
  // New frames have to come after the switch of camera, so a picture frozen at the last frame
  // would fail.
  await keepsArriving(his, 'frames');
  await press(his, 'Share');
  await sees(his, 'You are sharing your screen');
  await keepsArriving(hers, 'frames');
  await press(his, 'Stop sharing');

  // The chat has to be usable with the call reduced to its small window, and picture and sound
  // must go on meanwhile.
  for (const page of [hers, his]) await press(page, 'Minimise');
  await hers.getByRole('textbox').fill('Can you still hear me?');
  await press(hers, /^Send/);
  await sees(his, 'Can you still hear me?');
  await keepsArriving(his, 'frames');
  await keepsArriving(hers, 'loudness');

  // Dragged, the small window settles at the nearer side and doesn't open.
  const small = his.getByLabel('Return to call');
  // Places the pointer on the window before the button goes down. The move is made in steps, so
  // the page sees a drag. Since 'Return to call' is pressed afterwards, the release must not have
  // opened the window already.
  await small.hover();
  await his.mouse.down();
  await his.mouse.move(120, 400, { steps: 8 });
  await his.mouse.up();
  await expect.poll(async () => (await small.boundingBox())?.x).toBeLessThan(16);

  await press(his, 'Return to call');
  await press(his, 'End');
  for (const page of [hers, his]) {
    // Checked on both pages, since hanging up on one side must also release camera and microphone
    // on the other.
    await allIsOff(page);
    await sees(page, /^Video call · \d:\d\d$/);
  }
});

test('a relayed call outlives a broken connection, and a second phone of the callee stops ringing', async () => {
  // Opened before the call, so ben has two pages that ring. He answers on the other one, and this
  // one has to fall silent without having recorded anything.
  const tablet = await inChat(ben, anna);
  const [hers, his] = await talking('Voice call', 'nobody');
  await tablet.getByLabel('Answer').waitFor({ state: 'detached' });
  expect(await tablet.evaluate(() => window.watched.recorded.length)).toBe(0);
  for (const page of [hers, his]) expect(await arrivals(page)).toMatchObject([{ relayed: true }]);

  // While he is offline his page can't arrange a new connection through the backend, so closing
  // the current one leaves a gap long enough for her to be told. Once he is back, sound has to
  // return without anybody pressing a button.
  await his.context().setOffline(true);
  await his.evaluate(() => window.watched.connections.at(-1)?.close());
  await sees(hers, 'Reconnecting…');
  await his.context().setOffline(false);
  for (const page of [hers, his]) await keepsArriving(page, 'loudness');
  await press(hers, 'End');
  await allIsOff(his);
});

test('a declined and a missed call leave their lines, in the chat and among the calls', async () => {
  const [hers, his] = await Promise.all([inChat(anna, ben), inChat(ben, anna)]);
  await press(hers, 'Video call');
  await press(his, 'Decline');
  await sees(hers, 'Call declined');
  await allIsOff(hers);
  await hers.getByLabel('Minimise').waitFor({ state: 'detached' });

  // From here her page runs on a clock that the test moves. His keeps real time, so it is her side
  // giving up after 46 seconds that makes his phone stop ringing.
  await hers.clock.install();
  await press(hers, 'Voice call');
  await sees(his, 'Incoming voice call');
  await sees(hers, 'Calling…');
  await hers.clock.fastForward(46_000);
  await his.getByLabel('Answer').waitFor({ state: 'detached' });
  await allIsOff(hers);
  for (const line of ['Declined video call', 'Missed voice call']) await sees(his, line);
  await his.goto('/calls');
  await sees(his, /^Missed · /);
  await sees(his, /^Declined · /);
});

test('a call is answered above an open sheet, which keeps what was typed', async () => {
  const [hers, his] = await Promise.all([inChat(anna, ben), inChat(ben, anna)]);
  // The sheet is opened and filled before the call comes in. Being able to answer, mute and end
  // shows that the call lies above it, and the topic read at the end shows that the sheet was
  // never rebuilt.
  await his.goto('/voice-rooms');
  await press(his, 'Start a room');
  await his.getByLabel('Topic').fill('Sourdough');
  await press(hers, 'Voice call');
  await press(his, 'Answer');
  await press(his, 'Mute');
  await sees(hers, 'ben is muted');
  await press(his, 'End');
  await allIsOff(hers);
  expect(await his.getByLabel('Topic').inputValue()).toBe('Sourdough');
});

test('a second caller waits, and answering them ends the first call', async () => {
  const [hers, his] = await talking('Voice call');
  const third = await inChat(stranger, ben);
  await press(third, 'Voice call');
  await sees(his, 'Waiting voice call');
  // One press does both: anna's page lets go of everything, and sound from the new caller arrives.
  await press(his, 'End and answer');
  await allIsOff(hers);
  await keepsArriving(third, 'loudness');

  // Closing the page is a caller who vanishes without hanging up. His side first tries to
  // reconnect, and after 31 seconds on its clock it gives up and switches everything off.
  await third.close();
  await sees(his, 'Reconnecting…');
  await his.clock.install();
  await his.clock.fastForward(31_000);
  await sees(his, 'Connection lost');
  await allIsOff(his);
});

test('without call waiting a second caller hears that one is busy', async () => {
  // The clean-up after each test doesn't touch this setting, so ben stays without call waiting in
  // the tests that follow.
  await sql('update users set call_waiting_enabled = false where id = $1', [ben.id]);
  const [, his] = await talking('Voice call');
  const third = await inChat(stranger, ben);
  await press(third, 'Voice call');
  await sees(third, 'ben is on another call');
  await keepsArriving(his, 'loudness');
});

test('a refused microphone ends the call and says what to do', async () => {
  const hers = await inChat(anna, ben);
  await hers.evaluate(() => {
    // NotAllowedError is the name under which browsers report a refused permission. The call must
    // also be over in the database, or ben would go on being rung by somebody who can't speak.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'));
  });
  await press(hers, 'Voice call');
  await sees(hers, /isn’t allowed to use the microphone/);
  await expect.poll(() => sql('select id from calls where ended_at is null')).toEqual([]);
});

test('a call whose caller heard that it failed doesn’t ring on', async () => {
  const hers = await inChat(stranger, anna);
  // The call is placed although her page is told that it failed. The row must therefore end as
  // missed, and there must be exactly one.
  await loseNextAnswer(hers, '**/rest/v1/calls');
  await press(hers, 'Voice call');
  await press(hers, 'OK');
  const placed = () =>
    sql('select status from calls where caller_id = $1 and callee_id = $2', [stranger.id, anna.id]);
  await expect.poll(placed, { timeout: 10_000 }).toEqual([{ status: 'missed' }]);
});

test('a page without a secure address rings nobody', async () => {
  const hers = await inChat(anna, ben);
  // The property is read-only, so a plain assignment would have no effect.
  await hers.evaluate(() => Object.defineProperty(window, 'isSecureContext', { value: false }));
  await press(hers, 'Video call');
  await sees(hers, /only on a secure address/);
  // Asked once and without polling: the message is already on the screen, and no call may have
  // been placed before it.
  expect(await sql('select id from calls where ended_at is null')).toEqual([]);
});

test('the settings reach the call: raw microphone, small picture, the rate in sight, and a time limit', async () => {
  const hers = await inChat(anna, ben);
  await hers.goto('/settings/calls');
  for (const name of [/^Data saver/, /^Show quality/]) await hers.getByRole('switch', { name }).click();
  await hers.getByRole('radio', { name: '15m' }).click();
  await press(hers, 'Save');
  // Waits until the setting is stored before leaving the page, as going elsewhere could cut the
  // saving short.
  await expect.poll(() => sql('select id from users where call_max_duration_minutes = 15')).toHaveLength(1);
  await hers.goto('/settings/voice-video');
  await hers.getByRole('switch', { name: /^Clarity boost/ }).click();
  await press(hers, 'Save');
  await expect.poll(() => sql('select id from users where not voice_clarity_boost')).toHaveLength(1);
  // The call is made from fresh pages, so the values have to come from what was saved and not from
  // what this page still remembers.
  await hers.close();

  const [caller, his] = await talking('Video call');
  await keepsArriving(his, 'frames');
  await sees(caller, /^[1-9]\d* kbps$/);
  const sent = await caller.evaluate(() =>
    window.watched.connections
      .at(-1)!
      .getSenders()
      .map((sender) => ({
        ...sender.track?.getSettings(),
        bits: sender.getParameters().encodings[0]?.maxBitrate,
      })),
  );
  // The first sender carries the sound and the second the picture, which data saver holds to a
  // height of 360.
  expect(sent).toMatchObject([{ bits: 20_000 }, { height: 360, bits: 300_000 }]);
  expect(await caller.evaluate(() => window.watched.microphoneWishes)).toMatchObject({
    echoCancellation: false,
  });
  await caller.clock.install();
  // Fifteen minutes in minutes and seconds, the limit chosen above. Only the caller's clock is
  // moved, so the end must reach ben's page from hers.
  await caller.clock.fastForward('15:00');
  for (const page of [caller, his]) await allIsOff(page);
});
