/*
 * Keeps one chat open in two browser windows, anna's and ben's, and checks that what one does or
 * sends shows, sounds or stops at the other's. The start creates the chat, puts a first message
 * into it and waits until both windows show it. The tests then run in order on the same two pages
 * and leave most of their messages behind, which is why elements are looked up as the last match.
 * Errors of both pages are gathered along the way and judged at the very end.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Person } from '../support/backend.ts';
import { startJourney } from '../support/journey.ts';

const PHOTO = join(import.meta.dirname, '../../assets/icon.png');
/** Two seconds of changing colours. */
const FILM = join(import.meta.dirname, '../support/film.webm');

let journey: Awaited<ReturnType<typeof startJourney>>;
/** The same chat in two windows. */
let anna: Page;
let ben: Page;
let chat: string;
/**
 * One list for each of the two windows, which their pages go on filling. The order doesn't matter,
 * as both must stay empty.
 */
const errors: string[][] = [];

beforeAll(async () => {
  journey = await startJourney();
  const people = [journey.anna, journey.ben];
  const { data } = await journey.anna.client.rpc('resolve_dm', { other_user: journey.ben.id });
  // Has to be set before the first `send`, which reads it.
  chat = data!;
  await send(journey.ben, { content: 'Look at this' });
  [anna, ben] = (await Promise.all(
    people.map(async (person, index) => {
      // `1 - index` picks the other person: anna at 0 gets ben at 1, and the other way round.
      const path = `/chat/${chat}?otherUserId=${people[1 - index]!.id}`;
      const app = await journey.openApp(path, { as: person });
      errors.push(app.errors);
      await message(app.page).waitFor();
      return app.page;
    }),
  )) as [Page, Page];
});
afterAll(() => journey?.stop());

type Sent = { content?: string; media_url?: string; media_type?: string; media_name?: string };

async function send(person: Person, message: Sent) {
  const row = { conversation_id: chat, sender_id: person.id, ...message };
  // The client reports a refusal in its result instead of throwing. Rethrowing it with its message
  // lets a test look for the reason by name.
  const { error } = await person.client.from('messages').insert(row);
  if (error) throw new Error(error.message);
}

async function upload({ id, client }: Person, bytes: Uint8Array, type: string): Promise<string> {
  const files = client.storage.from('chat-media');
  const { data, error } = await files.upload(`${id}/${crypto.randomUUID()}`, bytes, { contentType: type });
  if (error) throw error;
  return files.getPublicUrl(data.path).data.publicUrl;
}

/** In the chat; the list of chats below shows its text, too. */
const message = (page: Page) => page.getByText('Look at this').last();
/**
 * Exact names keep "Reaction ❤️" apart from "Reaction ❤️, yours". The last match is the newest in
 * the chat, or the one in a sheet on top.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();

test('a reaction shows at the other person’s and goes again', async () => {
  await message(anna).dblclick();
  await button(anna, 'Reaction ❤️, yours').waitFor();
  // Without "yours", this name fits only while the other person's reaction stands alone. The same
  // locator can therefore wait for it to come and, at the end, to be gone.
  const theirs = button(ben, 'Reaction ❤️');
  await theirs.waitFor();

  // Both together are one badge, and a resting finger tells whose they are.
  await theirs.click();
  await button(anna, 'Reaction 2 ❤️, yours').waitFor();
  // A short click would take ben's reaction back; held for 600 milliseconds it opens the list
  // instead.
  await button(ben, 'Reaction 2 ❤️, yours').click({ delay: 600 });
  await ben.getByRole('tab', { name: 'All 2' }).waitFor();
  for (const name of ['anna', 'ben']) await ben.getByText(name, { exact: true }).last().waitFor();
  // A sheet hears the key once it has come up.
  await ben.waitForTimeout(400);
  await ben.keyboard.press('Escape');
  await ben.getByRole('tab', { name: 'All 2' }).waitFor({ state: 'detached' });

  // Ben's goes first, so anna's badge must fall from 2 to her own before her click can find it.
  // That click then shows that his removal reached her.
  await button(ben, 'Reaction 2 ❤️, yours').click();
  await button(anna, 'Reaction ❤️, yours').click();
  await theirs.waitFor({ state: 'detached' });
  expect(await journey.sql('select emoji from public.reactions')).toEqual([]);
});

test('a photo opens in the viewer, comes close, and closes with a swipe down', async () => {
  const media_url = await upload(journey.ben, readFileSync(PHOTO), 'image/png');
  await send(journey.ben, { media_url, media_type: 'image' });
  await button(anna, 'Photo').click();
  await button(anna, 'Save to gallery').waitFor();

  const photo = anna.getByRole('img', { name: 'Photo' }).last();
  // The bounding box includes scaling by transforms, so the zoom can be read from it.
  const width = async () => (await photo.boundingBox())!.width;
  const small = await width();
  await anna.mouse.dblclick(195, 420);
  // Polls, because the zoom may take a moment. With 0 digits the width may be off by less than
  // half a pixel.
  await expect.poll(width).toBeCloseTo(small * 2.5, 0);
  await anna.mouse.dblclick(195, 420);
  await expect.poll(width).toBeCloseTo(small, 0);

  await anna.mouse.move(195, 400);
  await anna.mouse.down();
  // Ten steps make a drag of 200 pixels with moves in between, as a finger would, rather than a
  // single jump.
  await anna.mouse.move(195, 600, { steps: 10 });
  await anna.mouse.up();
  await button(anna, 'Save to gallery').waitFor({ state: 'detached' });
  await message(anna).waitFor();
});

test('a video plays silently while it can be seen, and has no player behind the viewer', async () => {
  const media_url = await upload(journey.ben, readFileSync(FILM), 'video/webm');
  await send(journey.ben, { media_url, media_type: 'video' });
  // Lists all players in the document, so an exact comparison also proves that there is no second
  // one, such as a chat video left running behind the viewer.
  const videos = () =>
    anna.evaluate(() =>
      [...document.querySelectorAll('video')].map(({ paused, muted }) => ({ playing: !paused, muted })),
    );
  await expect.poll(videos).toEqual([{ playing: true, muted: true }]);

  await button(anna, 'Video').click();
  await button(anna, 'Mute').waitFor();
  // Only the viewer's own is left, with its sound on.
  await expect.poll(async () => (await videos()).map(({ muted }) => muted)).toEqual([false]);
  await anna.keyboard.press('Escape');
  await expect.poll(videos).toEqual([{ playing: true, muted: true }]);
});

/** Two minutes of silence, as a sound file. */
function silence(): Buffer {
  // 8000 bytes a second for 120 seconds plus 44 of header make 960044 bytes. The fill of 128 is
  // the middle of unsigned 8-bit sound, and so silence.
  const rate = 8000;
  const file = Buffer.alloc(44 + 120 * rate, 128);
  // The underscores hold the places of the numbers written below, which puts "data" at offset 36
  // and its length at 40.
  file.write('RIFF____WAVEfmt ____________________data');
  const fields = {
    4: file.length - 8,
    16: 16,
    20: 0x1_0001,
    24: rate,
    28: rate,
    32: 0x8_0001,
    40: file.length - 44,
  };
  for (const [offset, value] of Object.entries(fields)) file.writeUInt32LE(value, Number(offset));
  return file;
}

/** From now on tells whether the page plays this file. */
async function listenTo(page: Page, media_url: string) {
  // Wraps `play` on audio elements only, videos keep theirs, and notes each one that starts. It
  // has to be called before the sound is started, and again after a page load, which drops both
  // the wrapper and the list.
  const heard = await page.evaluateHandle(() => {
    const started: HTMLMediaElement[] = [];
    const { play } = Audio.prototype;
    Audio.prototype.play = function () {
      started.push(this);
      return play.call(this);
    };
    return started;
  });
  // The function runs inside the page and can't see variables of the test, so the address is
  // handed over as an argument.
  return () => heard.evaluate((all, url) => all.some(({ src, paused }) => src === url && !paused), media_url);
}

test('a voice message falls silent when its sender deletes it', async () => {
  const media_url = await upload(journey.ben, silence(), 'audio/wav');
  const isSounding = await listenTo(anna, media_url);
  await send(journey.ben, { media_url, media_type: 'audio', content: '120' });
  await button(anna, 'Play').click();
  await expect.poll(isSounding).toBe(true);
  // Ben deletes through his client, and nothing is done in anna's window: the news alone must stop
  // the sound.
  await journey.ben.client.from('messages').delete().eq('media_url', media_url).throwOnError();
  await expect.poll(isSounding).toBe(false);
});

test('it does so in the shared media too, and leaves the list', async () => {
  const media_url = await upload(journey.ben, silence(), 'audio/wav');
  await send(journey.ben, { media_url, media_type: 'audio', content: '120' });
  // A third window, whose errors are not among those judged at the end.
  const { page } = await journey.openApp(`/shared-media/${chat}`, { as: journey.anna });
  await page.getByRole('tab', { name: 'Voice' }).click();
  const isSounding = await listenTo(page, media_url);
  await button(page, 'Play').click();
  await expect.poll(isSounding).toBe(true);
  // A banner shows that the page's live line stands.
  await expect
    .poll(
      async () => {
        // The first round finds no banner, sends a message and returns undefined, so the poll
        // tries again a second later, for up to 30 seconds. A deletion sent before the page
        // listens could pass unheard, and the sound would play on.
        if (await page.getByText('Can you hear it?').filter({ visible: true }).count()) return true;
        await send(journey.ben, { content: 'Can you hear it?' });
      },
      { interval: 1000, timeout: 30_000 },
    )
    .toBe(true);
  await journey.ben.client.from('messages').delete().eq('media_url', media_url).throwOnError();
  await expect.poll(isSounding).toBe(false);
  // The list is empty only because the voice message of the test before was deleted as well.
  await page.getByText('No voice yet').waitFor();
  await page.close();
});

test('a contact can be sent only where the browser has contacts, and saved as a card everywhere', async () => {
  await button(anna, 'Attach').click();
  // `count` doesn't wait. Without an entry known to be there, it could find 0 just because the
  // menu wasn't open yet.
  await button(anna, 'File').waitFor();
  expect(await button(anna, 'Contact').count()).toBe(0);
  await anna.reload();

  // Runs before the page's own scripts on every load, so it takes effect with the reload. Names
  // and numbers are lists, as in the browser's contact picker.
  await ben.addInitScript(() =>
    Object.assign(navigator, {
      contacts: { select: async () => [{ name: ['Mary Ann Smith'], tel: ['555'] }] },
    }),
  );
  await ben.reload();
  await button(ben, 'Attach').click();
  await button(ben, 'Contact').click();
  const [card] = await Promise.all([
    anna.waitForEvent('download'),
    button(anna, 'Save Mary Ann Smith to your phone contacts').click(),
  ]);
  // A card puts the family name first. The name is split at its first space: "Mary" is the given
  // name and "Ann Smith" the rest.
  expect(readFileSync(await card.path(), 'utf8')).toContain('N:Ann Smith;Mary;;;');
});

test('a file opens on the web, and nowhere else', async () => {
  const opened: Page[] = [];
  // Gathers every new tab of this window, so that the exact comparison below also shows that just
  // one was opened.
  anna.context().on('page', (page) => opened.push(page));
  const address = await upload(journey.ben, Buffer.from('hello'), 'text/plain');
  const file = { media_type: 'file', media_name: 'notes.txt' };
  // The database refuses this address on insert, so such a message never reaches a chat.
  await expect(send(journey.ben, { ...file, media_url: 'javascript:window.trapped=1' })).rejects.toThrow(
    'media_address',
  );
  // The same path on another host. The tab that opens has the app's own address, so the host named
  // in the message is never visited.
  await send(journey.ben, { ...file, media_url: address.replace(journey.url, 'https://spy.test') });
  await button(anna, 'Open notes.txt').click();
  await expect.poll(() => opened.map((page) => page.url())).toEqual([address]);
});

test('a finger that rests on a link brings its menu, and a tap opens it', async () => {
  const opened: string[] = [];
  // Set on the context, so that it also covers a new tab. The answer is made here, and the test
  // needs no network.
  await anna.context().route('https://example.com/**', (route) => {
    opened.push(route.request().url());
    return route.fulfill({ body: 'A page' });
  });
  const address = 'https://example.com/menu';
  await send(journey.ben, { content: address });
  const link = anna.getByRole('link', { name: address, exact: true }).last();
  await link.click({ delay: 600 });
  await button(anna, 'Open in browser').waitFor();
  await button(anna, 'Cancel').click();
  // The menu has to be gone before the check, and before the next click, which it could otherwise
  // catch.
  await button(anna, 'Cancel').waitFor({ state: 'detached' });
  expect(opened).toEqual([]);
  await link.click();
  await expect.poll(() => opened).toEqual([address]);
});

test('a finger that rests on an answer of a poll brings the message’s menu and casts no vote', async () => {
  const { error } = await journey.ben.client.rpc('send_poll', {
    p_conversation_id: chat,
    p_question: 'Tea?',
    p_options: ['Yes please', 'No'],
    p_settings: {},
  });
  expect(error).toBeNull();
  // A press of 600 milliseconds: on release it must not count as a choice as well. The empty table
  // of votes at the end proves that.
  await anna.getByText('Yes please').last().click({ delay: 600 });
  await anna.getByText('Reply', { exact: true }).last().waitFor();
  await anna.waitForTimeout(400);
  await anna.keyboard.press('Escape');
  expect(await journey.sql('select option_id from public.poll_votes')).toEqual([]);
});

test('in a narrow window cards stay inside their bubbles, and the time above what follows the text', async () => {
  // `ben` is the window in this file, so the person gets another name here.
  const { ben: sender } = journey;
  await send(sender, { content: '{"lat":52.52,"lng":13.4}', media_type: 'location' });
  const { data: root } = await sender.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: sender.id, content: 'Ok' })
    .select('id')
    .single();
  // Only the counter is set, without any reply; that is enough for the message to show its thread
  // button.
  await journey.sql(`update public.messages set thread_count = 1 where id = '${root!.id}'`);
  await anna.setViewportSize({ width: 300, height: 800 });
  // Loads again after the resize, so that everything is laid out for 300 pixels from the start.
  await anna.reload();

  await button(anna, '1 reply').waitFor();
  const card = anna.getByRole('button', { name: /Shared location/ }).last();
  // Climbs from the card to the top of the document. If the card ends at 310 and something around
  // it at 290, it sticks out. Ancestors without width are passed over, as they would always seem
  // too narrow.
  const sticksOut = await card.evaluate((element) => {
    const { right } = element.getBoundingClientRect();
    for (let node = element.parentElement; node; node = node.parentElement) {
      const box = node.getBoundingClientRect();
      if (box.width && box.right < right) return true;
    }
    return false;
  });
  expect(sticksOut).toBe(false);

  const thread = await button(anna, '1 reply').boundingBox();
  // Matches times such as 9:05, 14:30 or 9:05 PM, whichever way the browser writes them.
  const time = await anna
    .getByText(/^\d\d?:\d\d( [AP]M)?$/)
    .last()
    .boundingBox();
  // Measured downwards from the top: the lower edge of the time may touch the thread button's
  // upper edge but not pass it.
  expect(time!.y + time!.height).toBeLessThanOrEqual(thread!.y);
});

test('of an enormous text only the beginning is laid out, until somebody asks for all', async () => {
  // 2500 times five characters put 12500 in front of the last words, so these are found only when
  // the whole text is drawn.
  await send(journey.ben, { content: `${'word '.repeat(2500)}the end` });
  const end = anna.getByText(/the end/);
  // Waits for the message to be there first; otherwise a count of 0 would prove nothing.
  await button(anna, 'Show all').waitFor();
  expect(await end.count()).toBe(0);
  await button(anna, 'Show all').click();
  await end.waitFor();
});

// Has to stay last, since it judges what the two windows gathered during all the tests above.
test('no page threw an error on the way', () => expect(errors).toEqual([[], []]));
