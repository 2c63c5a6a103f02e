/*
 * Calls the app's modules for stories, friends, photos, presence and search directly and checks
 * what they return and what others then see. The app's client is signed in as Anna, while
 * `anna.client` and `ben.client` are separate connections that act as another device and another
 * person. The tests run in order and share their data, such as Anna's first story or her audience
 * setting.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startBackend } from '../support/backend.ts';

// The app's own readers and writers, as Anna, against the real backend.

const backend = await startBackend();
const { anna, ben, stranger, sql } = backend;
// Has to be set before the app's modules load. That is why they are imported with `await` below:
// static imports would run before this line.
vi.stubEnv('EXPO_PUBLIC_SUPABASE_URL', backend.url);
const { supabase } = await import('@/lib/backend/supabase');
const { applyPrefs, getPrefs } = await import('@/lib/settings/prefs');
const { addCloseFriends, listCloseFriends } = await import('@/queries/people/closeFriends');
const { findRegisteredContacts } = await import('@/queries/people/contacts');
const { searchUsers } = await import('@/queries/people/people');
const { addUserPhoto } = await import('@/queries/people/photos');
const presence = await import('@/queries/people/presence');
const { followSettings } = await import('@/services/settings/followSettings');
const { deleteStory, getActiveStories, viewStory } = await import('@/queries/people/stories');
const { getStoryExtras, postStory, voteOnStoryPoll } = await import('@/queries/people/storyStickers');
// Loaded for its effects alone, and before the sign-in, so that it is there when the session
// starts.
await import('@/lib/user/session');
await supabase.auth.signInWithPassword({ email: 'anna@example.com', password: 'test-password' });

afterAll(async () => {
  // The refresh timer and the open connections end before the backend does, so nothing tries to
  // reach it afterwards.
  supabase.auth.stopAutoRefresh();
  supabase.realtime.disconnect();
  ben.client.realtime.disconnect();
  await backend.stop();
});

/**
 * Only an address in Anna's folder. Nothing is uploaded to it here, and the stories of the others
 * use it too.
 */
const url = `${backend.url}/storage/v1/object/public/chat-media/${anna.id}/a.jpg`;
const photo = { url, type: 'image' } as const;

test('a story goes out with its stickers or not at all, and a second vote is no error', async () => {
  // The second option is blank, so the poll has just one real answer. 23514 is the Postgres code
  // for a failed check.
  const broken = { poll: { question: 'Tea?', options: ['Yes', ' '] } };
  await expect(postStory(anna.id, photo, null, 'everyone', broken)).rejects.toMatchObject({ code: '23514' });
  // The story itself must not stay behind when its poll is refused.
  expect(await getActiveStories(anna.id)).toEqual([]);

  const id = await postStory(anna.id, photo, '  ', 'close_friends', {
    poll: { question: 'Tea?', options: [' Yes', '', 'No'] },
  });
  const poll = (await getStoryExtras([id], anna.id)).polls[id]!;
  // Options are trimmed and empty ones dropped, so a vote for 1 below means "No", although that
  // was third in the input.
  expect(poll.options).toEqual(['Yes', 'No']);
  expect(await voteOnStoryPoll(poll.id, anna.id, 1)).toEqual({ counted: true, error: null });
  expect(await voteOnStoryPoll(poll.id, anna.id, 0)).toEqual({ counted: false, error: null });
  // The second vote, for 0, changed nothing: the first one stands.
  expect((await getStoryExtras([id], anna.id)).myVotes).toEqual({ [poll.id]: 1 });
});

test('my stories come first, then those with something new; only mine can be deleted', async () => {
  for (const { id, client } of [ben, stranger]) {
    await anna.client.from('user_follows').insert({ follower_id: anna.id, followee_id: id });
    await client.from('stories').insert({ user_id: id, media_url: url, media_type: 'image' });
  }
  const order = async () => (await getActiveStories(anna.id)).map(({ user }) => user.username);
  // Anna's own story is left from the test before. Without it she wouldn't be in this list.
  expect(await order()).toEqual(['anna', 'ben', 'stranger']);
  const his = (await getActiveStories(anna.id, ben.id))[0]!.stories[0]!.id;
  await viewStory(anna.id, his);
  expect((await viewStory(anna.id, his)).error).toBeNull();
  // Ben's only story has now been viewed, so he goes behind the stranger, whose story is still
  // new. Viewing it twice gave no error.
  expect(await order()).toEqual(['anna', 'stranger', 'ben']);
  expect((await deleteStory(his)).error).not.toBeNull();
});

test('close friends are listed once each, and never I myself', async () => {
  await addCloseFriends(anna.id, [ben.id]);
  // Ben is on the list already and Anna is herself, yet neither makes the whole call fail: the
  // stranger is still added.
  expect((await addCloseFriends(anna.id, [anna.id, ben.id, stranger.id])).error).toBeNull();
  expect((await listCloseFriends(anna.id)).map(({ user }) => user?.username)).toEqual(['stranger', 'ben']);
});

test('a profile holds ten photos', async () => {
  for (let count = 0; count < 10; count++) expect((await addUserPhoto(anna.id, url)).error).toBeNull();
  // The eleventh is refused with a message that names the limit.
  expect((await addUserPhoto(anna.id, url)).error?.message).toMatch(/up to 10 photos/);
});

test('others see me go and come as I change who may see me, without a restart', async () => {
  // The channel is private, so the connection needs Ben's token before he subscribes.
  await ben.client.realtime.setAuth();
  const room = ben.client.channel('tolvek:presence', { config: { private: true } });
  // The listener has nothing to do, because `seen` reads the state of the room itself.
  room.on('presence', { event: 'sync' }, () => {}).subscribe();
  const seen = () =>
    expect.poll(() => JSON.stringify(room.presenceState()).includes(anna.id), { timeout: 10_000 });
  // The question whether Anna may be shown is passed as a function, so it can be asked again after
  // each change while the same watch goes on.
  const stop = presence.watchOnline(
    anna.id,
    () => {},
    () => presence.mayShowOnline(anna.id),
  );
  await seen().toBe(true);
  applyPrefs({ hide_online_status: true });
  await seen().toBe(false);
  applyPrefs({ hide_online_status: false });
  await seen().toBe(true);
  // Ben isn't among those she now shows herself to, so for him this has the same effect as hiding.
  await presence.setLastSeenTo(anna.id, 'contacts_only');
  await seen().toBe(false);

  // The same, chosen on another device.
  await presence.setLastSeenTo(anna.id, 'everyone');
  stop();
  const stopAgain = presence.watchOnline(
    anna.id,
    () => {},
    () => presence.mayShowOnline(anna.id),
  );
  await seen().toBe(true);
  // This setting only serves as a sign. Once it turns up in the preferences, `followSettings` has
  // brought in what is stored, and the changes below can begin.
  await anna.client.from('users').update({ compact_inbox: true }).eq('id', anna.id).throwOnError();
  const stopFollowing = followSettings(anna.id);
  await expect.poll(() => getPrefs().compact_inbox, { timeout: 10_000 }).toBe(true);
  for (const [change, shown] of [
    [{ hide_online_status: true }, false],
    [{ hide_online_status: false }, true],
    [{ last_seen_to: 'contacts_only' }, false],
  ] as const) {
    // Written through the other client, so the app can only learn of it from the server.
    await anna.client.from('users').update(change).eq('id', anna.id).throwOnError();
    await seen().toBe(shown);
  }
  stopFollowing();
  stopAgain();
  // An audience that can't be read hides.
  expect(await presence.mayShowOnline('no id')).toBe(false);
});

test('who is invisible is not shown online', async () => {
  // The test before ended with contacts only. With that left in place, "busy" would not be shown
  // either.
  await anna.client.from('users').update({ last_seen_to: 'everyone' }).eq('id', anna.id).throwOnError();
  const asksAgain = vi.fn();
  const stop = presence.onVisibilityChange(asksAgain);
  for (const [availability_status, shown] of [
    ['invisible', false],
    ['busy', true],
  ] as const) {
    applyPrefs({ ...getPrefs(), availability_status });
    expect(await presence.mayShowOnline(anna.id)).toBe(shown);
  }
  stop();
  // One call for each of the two changes. `stop` comes before the count.
  expect(asksAgain).toHaveBeenCalledTimes(2);
});

test('a status set by hand shows until its end; saved statuses and the history are mine alone', async () => {
  // Read as Ben, because what counts is what others get to see.
  const shown = async () =>
    (await ben.client.from('users').select('live_status').eq('id', anna.id).single()).data;
  const line = async () => presence.liveStatusLine(presence.liveStatusOf(await shown()));
  // Without minutes the end is null, and the status stays until it is changed.
  const set = (availability_status: string, availability_emoji: string | null, minutes?: number) =>
    anna.client
      .from('users')
      .update({
        availability_status,
        availability_emoji,
        availability_expires_at: minutes ? new Date(Date.now() + minutes * 60_000).toISOString() : null,
      })
      .eq('id', anna.id)
      .throwOnError();
  await set('dnd', '🎧', 5);
  expect(await line()).toBe('🎧 Do not disturb');
  // The end is moved into the past instead of waiting five minutes. The status column still says
  // "dnd", but Ben must no longer see it.
  await sql(`update users set availability_expires_at = now() - interval '1 second' where id = $1`, [
    anna.id,
  ]);
  expect(await line()).toBeNull();
  await set('busy', null);
  expect(await line()).toBe('Busy');
  await set('available', null);
  // Being available is the normal case and gives no line.
  expect(await line()).toBeNull();

  await anna.client.from('user_status_templates').insert({ user_id: anna.id, name: 'Lunch' }).throwOnError();
  await anna.client.from('user_presence_history').insert({ user_id: anna.id, status: 'busy' }).throwOnError();
  for (const table of ['user_status_templates', 'user_presence_history'] as const) {
    expect((await anna.client.from(table).select('status')).data).toHaveLength(1);
    // Ben gets an empty list and not Anna's row, although he asks for the whole table.
    expect((await ben.client.from(table).select('status')).data).toEqual([]);
  }
});

test('somebody is found by their username as it is shown', async () => {
  expect((await searchUsers('@ben')).data).toMatchObject([{ id: ben.id }]);
});

test('somebody is found by their number, typed or from the address book', async () => {
  await sql(`update users set phone = '+491715550100' where id = $1`, [ben.id]);
  // Spaces, brackets and the hyphen are dropped, which leaves +491715550100 as stored.
  expect((await searchUsers(' +49 (171) 555-0100 ')).data).toMatchObject([{ id: ben.id }]);
  // The second number belongs to nobody. It is simply left out of the answer.
  expect(await findRegisteredContacts(['+491715550100', '+491715550101'])).toMatchObject([{ id: ben.id }]);
});
