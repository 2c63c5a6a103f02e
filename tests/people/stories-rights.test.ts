/*
 * Checks who can see, answer and manage Anna's stories, from the day they are posted to their time
 * in the gallery. The post helper writes a story as Anna, while sees and gallery read the current
 * and the kept ones as whichever person is given. The tests share one database and leave their
 * stories in it: the gallery test expects all five posted before it, in order. A new story in an
 * earlier test therefore changes that list.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger } = backend;
const carla = await backend.person('carla');

// Ben has a chat with Anna and Carla follows her, two different ties that both let her stories
// through. The stranger has neither and serves as the counterpart in most tests.
beforeAll(async () => {
  await ben.client.rpc('resolve_dm', { other_user: anna.id });
  await carla.client.from('user_follows').insert({ follower_id: carla.id, followee_id: anna.id });
});

/**
 * The caption is also the file name, which is how the gallery helper can tell stories apart. It
 * has to be fit for a path and contain no slash.
 */
const post = async (caption: string, audience = 'everyone') => {
  const row = {
    user_id: anna.id,
    media_url: `${backend.url}/storage/v1/object/public/chat-media/${anna.id}/${caption}.jpg`,
    media_type: 'image',
    caption,
    audience,
  };
  const { data, error } = await anna.client.from('stories').insert(row).select('id').single();
  expect(error).toBeNull();
  return data!.id;
};
/**
 * Lists captions from oldest to newest. The query itself drops expired stories, and the key named
 * in the select tells the API which link between stories and users to follow.
 */
const sees = async (person: Person) =>
  (
    await person.client
      .from('stories')
      .select('caption, users!stories_user_id_fkey(username)')
      .gt('expires_at', new Date().toISOString())
      .order('created_at')
  ).data!.map(({ caption }) => caption);
/**
 * Gets the name back out of the address: from ".../lake.jpg" it takes what follows the last slash
 * and cuts the four characters of ".jpg", leaving "lake".
 */
const gallery = async (person: Person) =>
  (await person.client.rpc('story_gallery', { p_user: anna.id })).data!.map(({ media_url }) =>
    media_url.slice(media_url.lastIndexOf('/') + 1, -4),
  );

test('stories reach those who know their author, and the closer ones only close friends', async () => {
  await post('lake');
  const close = await post('secret', 'close_friends');
  await anna.client.from('user_close_friends').insert({ user_id: anna.id, friend_id: ben.id });
  expect(await sees(ben)).toEqual(['lake', 'secret']);
  expect(await sees(carla)).toEqual(['lake']);
  expect(await sees(stranger)).toEqual([]);
  // Ben is on Anna's list of close friends but can't read that he is.
  expect((await ben.client.from('user_close_friends').select('*')).data).toEqual([]);

  await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ben.id });
  expect(await sees(ben)).toEqual([]);
  // The later tests need Ben among the viewers again, and the gallery test still expects him to
  // see "secret" as a close friend.
  await anna.client.from('blocks').delete().eq('blocked_id', ben.id);

  // Carla can't see this story, so she may not leave a view on it either, even under her own name.
  const forged = await carla.client.from('story_views').insert({ story_id: close, user_id: carla.id });
  expect(forged.error?.code).toBe('42501');
});

test('the author learns who saw it; the others only that they did', async () => {
  const id = await post('bridge');
  // Ben looks twice on purpose. The upsert on story and person turns his second view into an
  // update, where a plain insert would clash with the first.
  for (const person of [ben, carla, ben]) {
    const view = { story_id: id, user_id: person.id };
    const { error } = await person.client
      .from('story_views')
      .upsert(view, { onConflict: 'story_id,user_id' });
    expect(error).toBeNull();
  }
  const viewers = async (by: Person) =>
    (await by.client.from('story_views').select('users(username)').eq('story_id', id).order('viewed_at'))
      .data;
  // Two viewers from three views, with Ben still first: looking again doesn't move his viewed_at
  // behind Carla's.
  expect(await viewers(anna)).toEqual([{ users: { username: 'ben' } }, { users: { username: 'carla' } }]);
  expect(await viewers(ben)).toEqual([{ users: { username: 'ben' } }]);
});

test('one vote each, counted for everybody, named to the author', async () => {
  const id = await post('poll');
  const poll = { story_id: id, question: 'Tea?', options: ['Yes', 'No'] };
  expect((await ben.client.from('story_polls').insert(poll)).error).not.toBeNull();
  const { data } = await anna.client.from('story_polls').insert(poll).select('id').single();
  const vote = (person: Person, option_index: number) =>
    person.client.from('story_poll_votes').insert({ poll_id: data!.id, user_id: person.id, option_index });
  // The poll has two options, so the valid indexes are 0 and 1, and 5 must be refused.
  expect((await vote(ben, 5)).error).not.toBeNull();
  expect((await vote(ben, 1)).error).toBeNull();
  // A second vote hits the unique rule even for another option, so Ben's first choice stands.
  expect((await vote(ben, 0)).error?.code).toBe('23505');
  expect((await vote(carla, 1)).error).toBeNull();
  expect((await vote(stranger, 1)).error).not.toBeNull();
  // An option without votes gets no row: "Yes" at index 0 is missing and not listed with 0. The
  // stranger, who can't see the story, gets an empty list and no error.
  expect((await ben.client.rpc('story_poll_counts', { p_poll: data!.id })).data).toEqual([
    { option_index: 1, votes: 2 },
  ]);
  expect((await stranger.client.rpc('story_poll_counts', { p_poll: data!.id })).data).toEqual([]);
  // Ben finds just his own vote in the table and learns the rest from the counts; Anna sees both
  // votes with their voters.
  expect((await ben.client.from('story_poll_votes').select('user_id')).data).toHaveLength(1);
  expect((await anna.client.from('story_poll_votes').select('user_id')).data).toHaveLength(2);
});

test('answers to a question are for its author', async () => {
  const id = await post('question');
  const { data } = await anna.client
    .from('story_questions')
    .insert({ story_id: id, prompt: 'Where?' })
    .select('id')
    .single();
  const answer = { question_id: data!.id, user_id: ben.id, answer: 'Here' };
  expect((await ben.client.from('story_question_answers').insert(answer)).error).toBeNull();
  // Carla can see the story but not what Ben answered. Reading gives her an empty list, not an
  // error.
  expect((await carla.client.from('story_question_answers').select('answer')).data).toEqual([]);
  expect((await anna.client.from('story_question_answers').select('answer, users(username)')).data).toEqual([
    { answer: 'Here', users: { username: 'ben' } },
  ]);
});

test('after a day a story stays in the gallery, for those who could see it', async () => {
  // Ends every story at once instead of waiting a day. From here on they show up in the gallery
  // and no longer in sees.
  await backend.sql(`update stories set expires_at = now() - interval '1 minute'`);
  expect(await sees(ben)).toEqual([]);
  // Newest first, the reverse of what sees returns. The names come from the tests above, in the
  // order they ran.
  expect(await gallery(anna)).toEqual(['question', 'poll', 'bridge', 'secret', 'lake']);
  expect(await gallery(ben)).toContain('secret');
  expect(await gallery(carla)).not.toContain('secret');
  expect(await gallery(stranger)).toEqual([]);

  const [lake] = await backend.sql(`select id from stories where caption = 'lake'`);
  expect(
    (await ben.client.rpc('set_story_gallery_hidden', { p_story: lake!.id, p_hidden: true })).error,
  ).not.toBeNull();
  await anna.client.rpc('set_story_gallery_hidden', { p_story: lake!.id, p_hidden: true });
  // Hiding takes a story out of the gallery for others, while its author keeps it in her list and
  // can still manage it.
  expect(await gallery(ben)).not.toContain('lake');
  expect(await gallery(anna)).toContain('lake');

  await anna.client.from('users').update({ show_story_gallery: false }).eq('id', anna.id);
  // Switching the gallery off empties it for others in one step, whatever the single stories are
  // set to.
  expect(await gallery(ben)).toEqual([]);
  expect((await ben.client.rpc('delete_gallery_story', { p_story: lake!.id })).error).not.toBeNull();
  await anna.client.rpc('delete_gallery_story', { p_story: lake!.id });
  expect(await gallery(anna)).not.toContain('lake');
});

test('nobody pushes stories on who takes no messages, floods a rail or a question, or watches unseen', async () => {
  const [pest, quiet] = [await backend.person('pest'), await backend.person('quiet')];
  const media_url = `${backend.url}/storage/v1/object/public/chat-media/${pest.id}/ad.jpg`;
  const ad = { user_id: pest.id, media_url, media_type: 'image', caption: 'ad' };
  const { data: own } = await pest.client.from('stories').insert(ad).select('id').single().throwOnError();
  // Naming somebody a close friend is one-sided: the quiet person did nothing and still gets the
  // story. The setting below is their way to stop it.
  await pest.client
    .from('user_close_friends')
    .insert({ user_id: pest.id, friend_id: quiet.id })
    .throwOnError();
  expect(await sees(quiet)).toEqual(['ad']);
  await quiet.client
    .from('users')
    .update({ who_can_message: 'contacts_only' })
    .eq('id', quiet.id)
    .throwOnError();
  expect(await sees(quiet)).toEqual([]);

  // One story exists already, so a hundred more would make 101 and pass the limit. They go in as
  // one statement, so the refusal stores none of them.
  const flood = await pest.client.from('stories').insert(Array(100).fill(ad));
  expect(flood.error?.message).toMatch(/up to 100 stories/);

  const story_id = await post('asking');
  const asked = await anna.client
    .from('story_questions')
    .insert({ story_id, prompt: 'Why?' })
    .select('id')
    .single();
  // Following Anna gives this person sight of her story, which answering and viewing depend on.
  await pest.client
    .from('user_follows')
    .insert({ follower_id: pest.id, followee_id: anna.id })
    .throwOnError();
  const answer = { question_id: asked.data!.id, user_id: pest.id, answer: 'Buy this' };
  // Ten answers are just allowed, so this insert has to succeed; the eleventh is the one refused.
  await pest.client.from('story_question_answers').insert(Array(10).fill(answer)).throwOnError();
  expect((await pest.client.from('story_question_answers').insert(answer)).error?.message).toMatch(
    /10 times/,
  );

  await pest.client.from('story_views').insert({ story_id, user_id: pest.id }).throwOnError();
  // Pointing the view at another story would wipe the trace from Anna's list of viewers, so a
  // recorded view may not be moved.
  const moved = await pest.client.from('story_views').update({ story_id: own.id }).eq('story_id', story_id);
  expect(moved.error?.code).toBe('42501');
});
