/*
 * Calls the backend for rooms, live chats and streams as several people, and checks who may enter,
 * speak, pay and moderate. The small helpers at the top turn each call into a plain value: a word
 * such as "joined" or "locked", a yes or no, or a number of coins. People, wallets and rooms are
 * shared by the tests in order, so tests that count coins set the balances first. Limits are also
 * tried with calls made at once, since a count that is read and then written separately would let
 * too many through.
 */
import { randomUUID } from 'node:crypto';
import { TokenVerifier } from 'livekit-server-sdk';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import type { ProfileGifts } from '@/queries/rooms/gifts';
import type { Room } from '@/queries/rooms/rooms';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
// Lifts the media server settings made in one test, which would otherwise change the limits for
// those after it.
afterEach(() => vi.unstubAllEnvs());
const { anna, ben, stranger, person, sql } = backend;
const crowd: Person[] = [];
// Eight guests and anna make nine, one more than a room among peers holds.
for (let i = 0; i < 8; i++) crowd.push(await person(`guest${i}`));

/**
 * `more` is spread last, so a test can replace the kind as well as add options. The answer is the
 * room's id.
 */
const start = async (more = {}) =>
  (await anna.client.rpc('start_room', { p_kind: 'voice', ...more }).throwOnError()).data;
/**
 * A refusal is an ordinary answer here, not an error. The person's id doubles as the device id, so
 * joining again counts as the same device.
 */
const join = async ({ client, id }: Person, p_room: string, p_invite?: string) =>
  (await client.rpc('join_room', { p_room, p_device: id, p_invite }).throwOnError()).data;
/**
 * Someone who is not in the room gets only `out` with the reason, and none of the room's fields;
 * `seatOf` may therefore be asked only about people inside.
 */
const state = async ({ client, id }: Person, p_room: string) =>
  (await client.rpc('room_state', { p_room, p_device: id })).data as Room & { out?: string };
const seatOf = async (who: Person, room: string) =>
  (await state(who, room)).people.find(({ id }) => id === who.id);
/**
 * True when the backend carried the order out. Calls that ignore the result rely on the checks
 * after them.
 */
const order = async ({ client }: Person, roomId: string, action: string, more = {}) =>
  !(await client.functions.invoke('live-chat-admin', { body: { roomId, action, ...more } })).error;
const mayJoin = async ({ client }: Person, topic: string) =>
  (await client.rpc('may_join_room_channel', { topic })).data;
/**
 * A person who never had coins has no wallet row, which counts as 0.
 */
const coins = async ({ id }: Person) =>
  (await sql<{ balance: number }>('select balance from coin_wallets where user_id = $1', [id]))[0]?.balance ??
  0;
/**
 * Grants the difference to the current balance, which may be negative: from 20 to 100 it moves 80,
 * from 100 to 0 it moves -100. The balance is read first, so one person's wallet must not change
 * in between.
 */
const setCoins = async (who: Person, balance: number) =>
  sql(`select move_coins($1, 'admin_grant', $2)`, [who.id, balance - (await coins(who))]);

async function group() {
  const made = await anna.client
    .from('conversations')
    .insert({ type: 'group', name: 'Club' })
    .select('id')
    .single();
  const conversation_id = made.data!.id;
  const members = [
    { conversation_id, user_id: anna.id, role: 'admin' },
    { conversation_id, user_id: ben.id, role: 'member' },
  ];
  await anna.client.from('conv_members').insert(members).throwOnError();
  return conversation_id;
}

test('a live chat is for members, run by admins, and all of that is in the log', async () => {
  const p_conversation = await group();
  expect((await ben.client.rpc('start_room', { p_kind: 'voice', p_conversation })).error).toBeTruthy();
  const room = await start({ p_conversation });
  // Starting again in the same conversation returns the running room, not a second one.
  expect(await start({ p_conversation })).toBe(room);
  // The joins run one after another. The stranger is told "over", the same word as for a room that
  // has ended.
  expect([await join(anna, room), await join(ben, room), await join(stranger, room)]).toEqual([
    'joined',
    'joined',
    'over',
  ]);
  // The two ids are sorted, so both ends of a connection arrive at the same channel name.
  const pair = `room-link:${room}:${[anna.id, ben.id].sort().join(':')}`;
  expect([await mayJoin(ben, pair), await mayJoin(stranger, pair)]).toEqual([true, false]);
  for (const action of ['mute', 'remove', 'end'])
    expect(await order(ben, room, action, { userId: anna.id })).toBe(false);

  const speaks = async () =>
    !(await ben.client.rpc('set_my_seat', { p_room: room, p_microphone: true })).error;
  expect(await speaks()).toBe(true);
  await order(anna, room, 'mute', { userId: ben.id });
  // Joining again must not shake off a mute.
  await join(ben, room);
  expect(await speaks()).toBe(false);
  await order(anna, room, 'unmute', { userId: ben.id });
  // Unmuting gives back the right to speak but leaves the microphone off; turning it on stays with
  // ben.
  expect(await seatOf(ben, room)).toMatchObject({ maySpeak: true, microphoneOn: false });
  await order(anna, room, 'settings', { joinMuted: true, adminsOnlySpeak: true });
  expect(await speaks()).toBe(false);
  // A personal permission outweighs the rule that only admins speak.
  await order(anna, room, 'allow', { userId: ben.id });
  expect(await speaks()).toBe(true);
  await order(anna, room, 'remove', { userId: ben.id });
  // Removal closes all three ways at once: the door, the channel to the others and the view of the
  // room.
  expect([await join(ben, room), await mayJoin(ben, pair), await state(ben, room)]).toEqual([
    'removed',
    false,
    { out: 'removed' },
  ]);
  await order(anna, room, 'end');

  const log = await sql(
    `select action from conv_audit_log where conversation_id = $1 and action like 'live%' order by id`,
    [p_conversation],
  );
  // The log holds one entry per order that took effect. Ben's three refused orders and the second
  // start leave no trace in it.
  expect(log.map(({ action }) => action).join(' ')).toBe(
    'live_started live_muted live_unmuted live_settings live_allowed live_removed live_ended',
  );
});

test('who leaves the group or vanishes loses their seat, and an empty room ends', async () => {
  const p_conversation = await group();
  const room = await start({ p_conversation });
  for (const who of [anna, ben]) await join(who, room);
  // Ben never leaves the room itself; losing his membership has to cost him the seat, which brings
  // the count to 1.
  await ben.client.from('conv_members').delete().match({ conversation_id: p_conversation, user_id: ben.id });
  await anna.client.rpc('stay_in_room', { p_room: room });
  expect((await state(anna, room)).count).toBe(1);
  // Moves the last signs of life two minutes back instead of waiting, then runs the clean-up by
  // hand.
  await sql(`update voice_room_pulses set seen_at = now() - interval '2 minutes' where room_id = $1`, [room]);
  await sql('select end_deserted_rooms()');
  expect(await state(anna, room)).toEqual({ out: 'over' });
});

test('a room by invitation is neither listed nor entered without its link', async () => {
  const room = await start({ p_invite_only: true });
  await join(anna, room);
  const { invite } = await state(anna, room);
  // The room must be missing both from the listing function and from a direct read of the table.
  expect((await stranger.client.rpc('list_rooms', { p_kind: 'voice' })).data).toEqual([]);
  expect((await stranger.client.from('voice_rooms').select('id').eq('id', room)).data).toEqual([]);
  // A missing invitation and a wrong one get the same answer as an ended room.
  expect([await join(stranger, room), await join(stranger, room, randomUUID())]).toEqual(['over', 'over']);
  expect(await join(ben, room, invite!)).toBe('joined');
  // The guest isn't given the token to pass on, and enters as a listener.
  expect(await state(ben, room)).toMatchObject({ invite: null });
  expect(await seatOf(ben, room)).toMatchObject({ maySpeak: false });
});

test('among peers a room holds eight people and four cameras; a media server lifts that', async () => {
  const room = await start({ p_kind: 'video' });
  const answers = [];
  // The joins are made one by one so that the last guest is surely the ninth and the one turned
  // away.
  for (const who of [anna, ...crowd]) answers.push(await join(who, room));
  expect(answers).toEqual([...Array(8).fill('joined'), 'full']);
  const cameras = [];
  for (const { client } of crowd.slice(0, 5)) {
    cameras.push((await client.rpc('set_my_seat', { p_room: room, p_camera: true })).error?.message);
  }
  // All five guests have a seat; the first four get their camera, without an error, and the fifth
  // is refused.
  expect(cameras).toEqual([...Array(4).fill(undefined), 'Four cameras are on already.']);

  // Muted before the media server comes in, so that the mute can be looked for in the token.
  await order(anna, room, 'mute', { userId: crowd[0]!.id });
  const secret = 'a-secret-that-is-long-enough-for-signing';
  vi.stubEnv('LIVEKIT_URL', 'wss://media.example');
  vi.stubEnv('LIVEKIT_API_KEY', 'key');
  vi.stubEnv('LIVEKIT_API_SECRET', secret);
  const grant = async ({ client }: Person) => {
    const { data } = await client.functions.invoke('livekit-token', { body: { roomId: room } });
    // No data means the request was refused. Otherwise the token is checked with the same key and
    // secret that were set for the backend, so a wrongly signed one would throw.
    return data && new TokenVerifier('key', secret).verify(data.server.token);
  };
  expect(await grant(stranger)).toBeNull();
  expect(await grant(anna)).toMatchObject({
    sub: anna.id,
    video: { room: `videoroom:${room}`, canPublish: true },
  });
  // A muted guest may still enter and listen, but the token itself withholds sending.
  expect(await grant(crowd[0]!)).toMatchObject({ video: { roomJoin: true, canPublish: false } });
  // This guest was the ninth and heard "full" before; with a media server set up, the same call
  // succeeds.
  expect(await join(crowd[7]!, room)).toBe('joined');
});

test('a paid stream is paid once, only for a seat, and keeps everybody else out', async () => {
  const id = (
    await anna.client.rpc('go_live', { p_title: 'Bread', p_access: 'paid', p_price: 30 }).throwOnError()
  ).data;
  await join(anna, id);
  const unlock = ({ client, id: p_device }: Person) =>
    client.rpc('unlock_stream', { p_stream: id, p_device });
  await setCoins(ben, 50);
  expect(await join(ben, id)).toBe('locked');
  // Two presses at once both end in "joined" but cost once: ben goes from 50 to 20 and anna from 0
  // to 30.
  expect((await Promise.all([unlock(ben), unlock(ben)])).map(({ data }) => data)).toEqual([
    'joined',
    'joined',
  ]);
  expect((await unlock(stranger)).error?.message).toBe('insufficient coins');
  expect([await coins(anna), await coins(ben), await join(stranger, id)]).toEqual([30, 20, 'locked']);

  const say = ({ client }: Person, more = {}) =>
    client.from('stream_messages').insert({ stream_id: id, content: 'Hello', ...more });
  expect((await say(ben)).error).toBeNull();
  // Without a seat nobody writes, and even with one a viewer can't pass off a plain line as a tip.
  for (const attempt of [say(stranger), say(ben, { kind: 'tip' })])
    expect((await attempt).error).toBeTruthy();
  expect((await stranger.client.from('stream_messages').select('id')).data).toEqual([]);
  expect(await mayJoin(stranger, `chatter:${id}`)).toBe(false);
  expect(await order(anna, id, 'allow', { userId: ben.id })).toBe(false);

  await anna.client.rpc('leave_room', { p_room: id, p_device: anna.id });
  // The stranger can now afford the price, so the refusal comes from the ended stream alone. The
  // host's leaving ended it, and the 50 coins stay untouched.
  await setCoins(stranger, 50);
  expect([(await unlock(stranger)).data, await coins(stranger)]).toEqual(['over', 50]);
  expect(await sql('select status from live_streams where id = $1', [id])).toEqual([{ status: 'ended' }]);
});

test('a stream for subscribers lets in those whose subscription runs', async () => {
  await sql('insert into creator_profiles (user_id) values ($1)', [anna.id]);
  const [tier] = await sql(
    `insert into creator_tiers (creator_id, name, monthly_price) values ($1, 'Fan', 10) returning id`,
    [anna.id],
  );
  // Ben's subscription has a day left; the guest's ran out a day ago, through a negative interval.
  for (const [who, lasts] of [
    [ben, '1 day'],
    [crowd[0]!, '-1 day'],
  ] as const) {
    await sql(
      `insert into tier_subscriptions (creator_id, subscriber_id, tier_id, price_coins, expires_at)
       values ($1, $2, $3, 10, now() + $4::interval)`,
      [anna.id, who.id, tier!.id, lasts],
    );
  }
  const id = (await anna.client.rpc('go_live', { p_title: '', p_access: 'subscribers' }).throwOnError()).data;
  // A stream for subscribers can't be opened by the way meant for paid ones.
  const unlocked = await stranger.client.rpc('unlock_stream', { p_stream: id, p_device: stranger.id });
  expect([await join(ben, id), await join(crowd[0]!, id), unlocked.data]).toEqual([
    'joined',
    'locked',
    'locked',
  ]);
});

test('followers hear of a stream once, unless they switched that off', async () => {
  // Both follow anna and have a phone, but only ben keeps live notices on, so one phone is the
  // right number.
  for (const { id, username } of [ben, crowd[0]!]) {
    await sql('insert into user_follows (follower_id, followee_id) values ($1, $2)', [id, anna.id]);
    await sql('insert into notif_prefs (user_id, live) values ($1, $2)', [id, id === ben.id]);
    await sql('insert into push_tokens (user_id, token) values ($1, $2)', [id, `ExpoPushToken[${username}]`]);
  }
  // The push is seen through the line it logs, so the log is recorded and kept off the screen.
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const roomId = (await anna.client.rpc('go_live', { p_title: 'Soup', p_access: 'everyone' })).data;
  // A stranger's request must send nothing, and the host's second one must not repeat the first.
  for (const { client } of [stranger, anna, anna])
    await client.functions.invoke('notify-live', { body: { roomId } });
  await vi.waitFor(() =>
    expect(log.mock.calls.flat()).toEqual(['[push] to 1 phones: 🔴 anna is live: Soup']),
  );
  log.mockRestore();
  await sql('delete from push_tokens');
});

test('tips and gifts move coins once, to who accepts them, from where the two have met', async () => {
  const p_conversation = await group();
  await anna.client
    .from('messages')
    .insert({ conversation_id: p_conversation, sender_id: anna.id, content: 'Hi' });
  // Each of the three has a wallet of their own, so these can run side by side.
  await Promise.all([setCoins(anna, 0), setCoins(ben, 100), setCoins(stranger, 100)]);
  // Gives every sending a new id. Passing the same object twice stands for a repeated request.
  const to = () => ({ p_id: randomUUID(), p_recipient: anna.id, p_conversation });
  const tip = async ({ client }: Person, p_amount: number, sending = to()) =>
    (await client.rpc('send_tip', { ...sending, p_amount })).error?.message;
  const same = to();
  // Both calls report success, yet only 10 coins move. Ben keeps 90, which is why 91 is refused
  // below.
  expect([await tip(ben, 10, same), await tip(ben, 10, same)]).toEqual([undefined, undefined]);
  expect(await tip(ben, -10)).toMatch(/between/);
  expect(await tip(ben, 91)).toBe('insufficient coins');
  expect(await tip(stranger, 10)).toMatch(/that you are in/);
  await anna.client.from('users').update({ allow_tips: false }).eq('id', anna.id);
  expect(await tip(ben, 10)).toBe("This person isn't accepting tips.");
  for (let i = 0; i < 7; i++)
    await ben.client.rpc('send_gift', { ...to(), p_gift: 'rose', p_note: 'Thanks' }).throwOnError();
  // Refusing tips doesn't stop gifts. Seven roses at 5 coins make 35: anna has 10 + 35 = 45, ben
  // 90 - 35 = 55.
  expect([await coins(anna), await coins(ben)]).toEqual([45, 55]);

  const shown = async ({ client }: Person) =>
    (await client.rpc('profile_gifts', { p_user: anna.id })).data as ProfileGifts;
  const { total, gifts } = await shown(anna);
  // The receiver reads the note; a stranger sees the gift with its note left out.
  expect([total, gifts[0]!.note, (await shown(stranger)).gifts[0]!.note]).toEqual([7, 'Thanks', null]);
  const pins = async ({ client }: Person, p_send: string) =>
    !(await client.rpc('pin_profile_gift', { p_send, p_pin: true })).error;
  expect(await pins(ben, gifts[0]!.id)).toBe(false);
  const pinned = [];
  // Goes through the list from its end, so the gift at index 0 comes seventh. Six pins are
  // allowed, so that one is refused and then stands last, behind the pinned ones.
  for (const { id } of gifts.toReversed()) pinned.push(await pins(anna, id));
  expect(pinned).toEqual([...Array(6).fill(true), false]);
  expect((await shown(ben)).gifts.at(-1)).toMatchObject({ id: gifts[0]!.id, pinned: false });
});

test("a stream's chat can't be flooded, and who stepped out can still be removed", async () => {
  const [host, troll] = [crowd[1]!, crowd[2]!];
  const id = (await host.client.rpc('go_live', { p_title: '', p_access: 'everyone' }).throwOnError()).data;
  for (const who of [host, troll]) await join(who, id);
  const line = { stream_id: id, content: 'Look\n\n\nat me\n' };
  const lines = () => troll.client.from('stream_messages');
  // Six lines in one insert go over the limit, and the statement fails as a whole, so none of them
  // stays or counts towards the next attempt.
  expect((await lines().insert(Array(6).fill(line))).error?.code).toBe('PT429');
  await Promise.all(Array.from({ length: 8 }, () => lines().insert(line)));
  // Of eight lines sent at once five get in. Runs of line breaks become one space and the trailing
  // one goes, so a single message can't fill the chat.
  expect((await lines().select('content')).data).toEqual(Array(5).fill({ content: 'Look at me' }));

  await troll.client.rpc('leave_room', { p_room: id, p_device: troll.id });
  // The troll has no seat at this moment. The removal must work all the same, and hold when they
  // try to come back.
  expect(await order(host, id, 'remove', { userId: troll.id })).toBe(true);
  expect(await join(troll, id)).toBe('removed');
});

test('one person opens ten rooms in ten minutes, no more', async () => {
  const tries = Array.from({ length: 12 }, () => crowd[3]!.client.rpc('start_room', { p_kind: 'video' }));
  // All twelve are sent at once, so the limit must hold even when the requests can't see each
  // other's rooms yet.
  expect((await Promise.all(tries)).filter(({ data }) => data)).toHaveLength(10);
});
