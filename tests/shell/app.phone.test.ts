/*
 * Takes the phone build of the app through whole journeys against a running backend, and checks
 * what is on screen, how many screens are stacked and what reached the database. One backend, one
 * bundle and one conversation between anna and ben are made up front and shared, so rows written
 * by an earlier test are still there for a later one. Each test opens a phone of its own in the
 * shared variable, which the helpers read and the hook after the test closes.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { encodeSharedContact, encodeSharedLocation } from '@/lib/chat/sharedContent';
import { TEXT_STYLES } from '@/lib/text/textStyles';
import { type Person, startBackend } from '../support/backend.ts';
import { buildPhoneApp } from '../support/phone/bundle.ts';
import { loadGraphics, SQUARE } from '../support/phone/graphics.ts';
import { openPhone } from '../support/phone/phone.ts';

/**
 * Looks again after a millisecond, so a lock or a question is noticed almost as it appears.
 */
const SOON = { interval: 1, timeout: 10_000 };

let backend: Awaited<ReturnType<typeof startBackend>>;
let app: string;
let chat: string;
let phone: Awaited<ReturnType<typeof openPhone>>;

// The order matters: the bundle is built for the backend's address, and the chat id that send
// writes to comes from the running backend.
beforeAll(async () => {
  backend = await startBackend();
  app = await buildPhoneApp(backend.url);
  const { anna, ben } = backend;
  chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id }).throwOnError()).data!;
}, 300_000);
afterEach(() => phone?.close());
afterAll(() => backend?.stop());

/**
 * Starts with the session of the person's client, so the sign-in form is passed over. A link's
 * screen lies above the inbox, which makes two screens; without a link there is one.
 */
async function openAs({ client }: Person, link?: string) {
  const { data } = await client.auth.getSession();
  phone = await openPhone(app, data.session!, link);
  await vi.waitFor(() => expect(phone.screens()).toBe(link ? 2 : 1));
}

/**
 * Writes as the person, through their own client. The message is spread last, so a field in it
 * wins over the defaults before it, and a refused insert throws.
 */
const send = ({ id, client }: Person, ...messages: object[]) =>
  client
    .from('messages')
    .insert(messages.map((message) => ({ conversation_id: chat, sender_id: id, ...message })))
    .throwOnError();

const expectNoFaults = (where: string) =>
  expect([where, phone.faults, phone.strayTexts()]).toEqual([where, [], []]);

test('signs in, chats live, and goes back', async () => {
  const { ben } = backend;
  phone = await openPhone(app);
  await phone.write('Email', 'anna@example.com');
  await phone.write('Password', 'test-password');
  await phone.press('Sign In');
  await phone.press('I agree');
  await phone.press('Skip');

  await phone.press('ben');
  await phone.write('Message', 'Hello from a phone');
  await phone.press('Send message');
  // Read as ben, so the message has to be visible to the other side as well. Exactly one row may
  // be in the chat, so this test has to run before those that write there.
  await vi.waitFor(async () => {
    const { data } = await ben.client.from('messages').select('content').eq('conversation_id', chat);
    expect(data).toEqual([{ content: 'Hello from a phone' }]);
  });
  // Goes straight into the database, so the text can be pressed on the phone only if the open chat
  // picked it up by itself.
  await send(ben, { content: 'And back' });
  await phone.press('And back', 600);
  await phone.press('Copy text');
  phone.back();
  await vi.waitFor(() => expect(phone.screens()).toBe(1));
  expectNoFaults('the journey');
}, 60_000);

test('opens links from elsewhere, with the inbox beneath', async () => {
  const { anna, ben } = backend;
  await openAs(anna, `ombrivane://chat/${chat}`);
  await vi.waitFor(() => expect(phone.sees('Hello from a phone')).toBe(true));
  phone.back();
  await vi.waitFor(() => expect(phone.screens()).toBe(1));
  phone.openLink(`tolvek://user/${ben.id}`);
  await vi.waitFor(() => expect(phone.screens()).toBe(2));
  phone.openLink(
    `ombrivane://call/${crypto.randomUUID()}?role=caller&type=video&otherUserId=${ben.id}&conversationId=${chat}`,
  );
  // Links are taken in their order: once this one has asked, the call would have begun.
  phone.openLink(`ombrivane://video-room/${chat}`);
  await vi.waitFor(() => expect(phone.sees('Join this room?')).toBe(true), SOON);
  await phone.press('Cancel');
  // What must not happen can't be waited for, so a call gets half a second to leave a row.
  await sleep(500);
  expect(await backend.sql('select id from calls')).toEqual([]);
  expectNoFaults('the links');
}, 60_000);

test('nothing comes up over the lock, and what waited comes after it', async () => {
  const { data } = await backend.anna.client.auth.getSession();
  phone = await openPhone(app, data.session!, null, { 'tolvek:appLockEnabled': '1' });
  await vi.waitFor(() => expect([phone.sees('Vantiro is locked'), phone.screens()]).toEqual([true, 1]), SOON);
  // Its "Join" would switch on the microphone for whoever holds the phone.
  phone.openLink(`ombrivane://voice-room/${chat}`);
  await sleep(500);
  expect(phone.sees('Join this room?')).toBe(false);

  phone.showFinger();
  await phone.press('Unlock');
  await vi.waitFor(() => expect(phone.sees('Join this room?')).toBe(true), SOON);
  expect(phone.sees('Vantiro is locked')).toBe(false);
  expectNoFaults('the lock');
}, 60_000);

test('a tapped notification joins its room only after the unlock', async () => {
  const { data } = await backend.anna.client.auth.getSession();
  phone = await openPhone(app, data.session!, null, { 'tolvek:appLockEnabled': '1' });
  await vi.waitFor(() => expect([phone.sees('Vantiro is locked'), phone.screens()]).toEqual([true, 1]), SOON);
  const requests = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => requests.mockRestore());
  // The random id is a mark to look for in the address and body of the requests. The test sees the
  // attempt to join by it, and needs no real room.
  const id = crypto.randomUUID();
  const askedForRoom = () =>
    requests.mock.calls.some(([url, options]) => `${url}${options?.body}`.includes(id));
  phone.tapNotification({ kind: 'voice_room', id });
  await sleep(1500);
  expect(askedForRoom()).toBe(false);

  phone.showFinger();
  await phone.press('Unlock');
  await vi.waitFor(() => expect(askedForRoom()).toBe(true), SOON);
}, 60_000);

test.each([
  ['nothing', false],
  ['a room', true],
])(
  'with %s in the dock, a call tapped on the way back waits for the unlock',
  async (_, isInRoom) => {
    const { client } = backend.anna;
    const { data } = await client.auth.getSession();
    // With a timeout of 0, the short stay in the background below is enough to bring the lock
    // back.
    const lock = { 'tolvek:appLockEnabled': '1', 'tolvek:appLockTimeout': '0' };
    phone = await openPhone(app, data.session!, null, lock);
    // Serves for the lock at the start and for the one on return. One screen is expected both
    // times, as Minimise has put the room's screen away by then.
    const unlock = async () => {
      await vi.waitFor(
        () => expect([phone.sees('Vantiro is locked'), phone.screens()]).toEqual([true, 1]),
        SOON,
      );
      phone.showFinger();
      await phone.press('Unlock');
      await vi.waitFor(() => expect(phone.sees('Vantiro is locked')).toBe(false), SOON);
      // Taken away again, so the finger from the first unlock isn't still there when the second
      // lock comes up.
      phone.showFinger(false);
    };
    await unlock();
    const requests = vi.spyOn(globalThis, 'fetch');
    onTestFinished(() => requests.mockRestore());
    const askedFor = (id: string) =>
      requests.mock.calls.some(([url, options]) => `${url}${options?.body}`.includes(id));
    if (isInRoom) {
      const room = await client.rpc('start_room', { p_kind: 'voice' }).throwOnError();
      onTestFinished(
        async () => void (await backend.sql('delete from voice_rooms where id = $1', [room.data])),
      );
      phone.tapNotification({ kind: 'voice_room', id: room.data });
      await phone.press('Minimise');
    }

    // The tap has to fall between background and active: the call is then already waiting when the
    // app comes back and the lock goes up.
    phone.turn('background');
    await sleep(200);
    const callId = crypto.randomUUID();
    phone.tapNotification({ kind: 'call', callId, callerName: 'Somebody' });
    await sleep(200);
    phone.turn('active');
    await vi.waitFor(() => expect(phone.sees('Vantiro is locked')).toBe(true), SOON);
    await sleep(1500);
    expect(askedFor(callId)).toBe(false);
    await unlock();
    await vi.waitFor(() => expect(askedFor(callId)).toBe(true), SOON);
  },
  60_000,
);

test('a newer build is offered from the backend’s own address, and a required one stays', async () => {
  const android = {
    version: '9.0',
    build: 900,
    minBuild: 900,
    url: `${backend.url}/a.apk`,
    notes: ['Quicker'],
  };
  // Kept before the spy takes its place; a call to globalThis.fetch inside the mock would lead
  // back into the mock.
  const { fetch } = globalThis;
  const feed = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (address, options) =>
      String(address).startsWith(`${backend.url}/version.json?`)
        ? Response.json({ android })
        : fetch(address, options),
    );
  onTestFinished(() => feed.mockRestore());
  await openAs(backend.anna);
  await vi.waitFor(() => expect(phone.sees('Vantiro 9.0 · build 900')).toBe(true), { timeout: 20_000 });
  await phone.press('Update');
  await sleep(300);
  // Looked at after Update was pressed: minBuild is as high as the build on offer, so the offer
  // stays up and has no Later.
  expect(['Quicker', 'needed to keep using', 'Later'].map(phone.sees)).toEqual([true, true, false]);
  expectNoFaults('the offer');
}, 60_000);

test('draws every kind of message', async () => {
  const { anna, ben } = backend;
  const media_url = `${backend.url}/storage/v1/object/public/chat-media/${ben.id}/none.jpg`;
  await send(
    ben,
    ...TEXT_STYLES.map(({ id }) => ({ content: `In ${id} 🎉`, client_metadata: { text_style: id } })),
    ...['image', 'video', 'audio', 'file'].map((media_type) => ({ media_type, media_url, content: '3' })),
    { media_type: 'contact', content: encodeSharedContact({ name: 'Clara', phone: '1234' }) },
    { media_type: 'location', content: encodeSharedLocation({ lat: 52.5, lng: 13.4 }) },
    { content: '*Bold* https://example.com @anna tomorrow at 5pm' },
    { content: '🎉' },
  );
  await openAs(anna);
  phone.router.push(`/chat/${chat}`);
  // It opens at the first of them; once they are read, at the last.
  await vi.waitFor(() => expect(phone.sees('Unread messages')).toBe(true), { timeout: 10_000 });
  await sleep(500);
  phone.back();
  // Marked as read while the chat is closed, so that the next opening starts from the end, where
  // the contact is the fourth from last.
  await anna.client.rpc('mark_chat_read', { conv: chat });
  phone.router.push(`/chat/${chat}`);
  await vi.waitFor(() => expect(phone.sees('Clara')).toBe(true), { timeout: 10_000 });
  await sleep(500);
  expectNoFaults('the chat');
}, 60_000);

test('edits a photo, and sends what it showed', async () => {
  const graphics = await loadGraphics();
  await openAs(backend.anna);
  const shownIn = phone.installGraphics(graphics);
  // After the quarter turn the photo is 600 by 800, and the square crop cuts 600 by 600 out of it.
  phone.putInGallery(graphics.quarters(800, 600, ['#C80000', '#00C800', '#0000C8', '#646464']));
  phone.router.push(`/chat/${chat}`);
  for (const name of ['Attach', 'Gallery', 'Fade filter', 'Crop', 'Rotate 90°', 'Square crop'])
    await phone.press(name);
  // The view's size turns shares of the square into points. In a view 300 wide and 500 high,
  // inView(0.5, 0) gives 150 and (500 - 300) / 2 + 0 = 100.
  const [width, height] = graphics.look(await shownIn('Photo')).size as [number, number];
  /** Once cropped, the photo is a square in the middle of its view. */
  const inView = (x: number, y: number): [number, number] => [x * width, (height - width) / 2 + y * width];
  // The centred square has 100 of the photo's pixels free above it. This drag asks for far more,
  // so the crop stops at the top edge and its place is known exactly.
  await phone.drag(
    'Crop area. Drag the corners to resize, drag inside to move.',
    inView(0.5, 0.5),
    inView(0.5, 0),
  );
  for (const name of ['Draw', 'Colour yellow', 'Thick brush']) await phone.press(name);
  await phone.drag('Drawing area', inView(0.2, 0.2), inView(0.5, 0.2), inView(0.8, 0.2));
  for (const name of ['Text', 'Large text', 'Add text']) await phone.press(name);
  await phone.write('Type something', SQUARE);
  await phone.press('Done');
  const texts = 'Text layer. Drag a text to move it, tap a selected text to edit it.';
  await vi.waitFor(() => expect(phone.sees('Done')).toBe(false));
  await phone.drag(texts, inView(0.5, 0.5), inView(0.25, 0.85));

  const shown = graphics.look(await shownIn('Photo'));
  for (const name of ['Send as file', 'Send']) await phone.press(name);
  const stored = () =>
    backend.sql<{ media_url: string }>(`select media_url from messages where media_name = 'photo.jpg'`);
  await expect.poll(stored).toHaveLength(1);
  const sent = graphics.look(await (await fetch((await stored())[0]!.media_url)).bytes());
  expect(sent.size).toEqual([600, 600]);
  // The crop was pushed to the top, so the quarters meet two thirds down.
  const expected: [x: number, y: number, color: number[]][] = [
    [0.25, 0.62, [22, 22, 202]],
    [0.75, 0.62, [202, 22, 22]],
    [0.75, 0.71, [22, 202, 22]],
    [0.4, 0.2, [250, 204, 21]],
    [0.25, 0.85, [255, 255, 255]],
    [0.35, 0.85, [112, 112, 112]],
    [0.25, 0.95, [112, 112, 112]],
  ];
  // The fade filter accounts for the colours of the quarters: 200 becomes 202, 0 becomes 22 and
  // 100 becomes 112. The stroke and the white text lie on top. With y at 0.62 and 0.71 the points
  // fall on either side of the seam at 400 / 600, about 0.67.
  for (const [x, y, color] of expected) {
    // A precision of -1.1 allows a difference of 10^1.1 / 2, about 6.3, so 196 to 208 pass for
    // 202. That leaves room for what JPEG loses.
    const about = color.map((part) => expect.closeTo(part, -1.1));
    expect([shown.at(...inView(x, y)), sent.at(x * 600, y * 600)], `${x}, ${y}`).toEqual([about, about]);
  }
  expectNoFaults('the photo editor');
}, 60_000);

test('takes a call, and goes into a room and a stream', async () => {
  const { anna, ben, sql } = backend;
  await openAs(anna);
  await ben.client
    .from('calls')
    .insert({ conversation_id: chat, callee_id: anna.id, type: 'video' })
    .throwOnError();
  await phone.press('Answer');
  await phone.press('Stop video');
  await phone.press('Earpiece');
  await phone.press('Minimise');
  await phone.press('Return to call');
  await phone.press('End');
  // The whole table is read, so a call left behind by another test would break this.
  await expect.poll(() => sql('select status from calls')).toEqual([{ status: 'ended' }]);

  const room = await ben.client.rpc('start_room', { p_kind: 'video' });
  phone.router.push(`/video-room/${room.data}`);
  await phone.press('Start video');
  await expect
    .poll(() => sql('select camera_on from voice_room_participants'))
    .toEqual([{ camera_on: true }]);
  await phone.press('Leave');
  await vi.waitFor(() => expect(phone.sees('Flip')).toBe(false));

  const stream = await ben.client.rpc('go_live', { p_title: 'Bread', p_access: 'everyone' });
  phone.router.push(`/live/${stream.data}`);
  await phone.press('React with fire');
  await phone.press('Leave');
  await vi.waitFor(() => expect(phone.screens()).toBe(1));
  expectNoFaults('calls and rooms');
}, 60_000);
