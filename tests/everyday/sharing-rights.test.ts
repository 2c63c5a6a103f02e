/*
 * Runs the music, shopping, recipe and place queries against a real test backend and checks who
 * may read or change what. The mocked backend module hands the queries the client of whoever holds
 * the phone, so each `as(person)` decides on whose behalf the following calls run. One backend and
 * its rows serve all the tests in turn, so a test that inserts a block deletes it again before it
 * ends. Where a write must fail, the data is often read again afterwards, to show that nothing
 * changed behind the refusal.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { changed } from '@/lib/backend/result';
import { getOrCreateDM } from '@/queries/chat/conversations';
import * as music from '@/queries/everyday/music';
import * as places from '@/queries/everyday/places';
import * as recipes from '@/queries/everyday/recipes';
import * as shopping from '@/queries/everyday/shopping';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';
import { allowed, refused } from './answers.ts';

// Vitest hoists this call above the imports, so the query modules already get the phone's client
// when they load.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

beforeEach(() => as(anna));

// Anna and Ben follow each other, while the stranger follows Anna without being followed back. The
// test of what is playing depends on that difference.
await sql('insert into user_follows (follower_id, followee_id) values ($1, $2), ($2, $1), ($3, $1)', [
  anna.id,
  ben.id,
  stranger.id,
]);

const track = (title: string) => ({
  title,
  artist: null,
  track_url: 'https://example.org/song',
  kind: 'link' as const,
});

test('a playlist opens for others once it is public, and only ever to listen', async () => {
  const { id } = await music.createPlaylist({ name: 'Mix', description: null, is_public: false });
  const ids: string[] = [];
  // One track at a time, because `ids.length` is also the position: A is added at 0 and B at 1.
  for (const title of ['A', 'B']) ids.push((await music.addTrack(id, ids.length, track(title))).data!.id);
  const titles = async () => (await music.listPlaylistTracks(id)).map(({ title }) => title);
  await allowed(music.reorderTracks([...ids].reverse()));
  expect(await music.listMyPlaylists(anna.id)).toMatchObject([{ track_count: 2 }]);
  as(stranger);
  expect([await music.getPlaylist(id), await titles()]).toEqual([null, []]);

  as(anna);
  await allowed(music.updatePlaylist(id, { is_public: true }));
  as(stranger);
  for (const write of [
    music.addTrack(id, 2, track('C')),
    music.reorderTracks(ids),
    music.deleteTrack(ids[0]!),
    music.updatePlaylist(id, { name: 'Mine' }),
    music.deletePlaylist(id),
  ])
    await refused(write);
  // B before A is the order Anna set. The stranger's refused reorder asked for A before B, so it
  // would show here had it taken effect.
  expect([(await music.getPlaylist(id))?.owner?.username, await titles()]).toEqual(['anna', ['B', 'A']]);
  // Being able to open a public playlist doesn't put it among one's own.
  expect(await music.listMyPlaylists(stranger.id)).toEqual([]);
});

test('a shared playlist is not found without its link, and closes with a block', async () => {
  const { id } = await music.createPlaylist({ name: 'For Ben', description: null, is_public: true });
  await allowed(music.addTrack(id, 0, track('A')));
  as(stranger);
  // Selecting without an id must give nothing, even though this playlist is public. Otherwise
  // anyone could list every public playlist instead of needing to be given its id.
  for (const table of ['playlists', 'playlist_tracks'] as const)
    expect((await stranger.client.from(table).select()).data).toEqual([]);
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [anna.id, stranger.id]);
  expect([await music.getPlaylist(id), await music.listPlaylistTracks(id)]).toEqual([null, []]);
  // Later tests use the same people and would find Anna closed to the stranger.
  await sql('delete from blocks');
});

test('a play neither keeps a removed file nor lies ahead', async () => {
  const name = `${anna.id}/song.mp3`;
  // The part after the bucket is the name under which `named_files` counts the uses of the file,
  // so the query at the end can look it up.
  const song = { ...track('A'), track_url: `${backend.url}/storage/v1/object/public/chat-media/${name}` };
  const { id } = await music.createPlaylist({ name: 'Files', description: null, is_public: true });
  await allowed(music.addTrack(id, 0, song));
  as(stranger);
  await allowed(music.recordPlay(song));
  await refused(music.recordPlay({ ...song, track_url: 'javascript:alert(1)' }));
  // The update itself is accepted, but the query below finds no row dated after the database's
  // clock, so 2199 isn't kept. A play dated ahead would otherwise stay fresh for years.
  await allowed(
    stranger.client.from('now_playing').update({ updated_at: '2199-01-01' }).eq('user_id', stranger.id),
  );
  expect(await sql('select from now_playing where updated_at > now()')).toEqual([]);
  as(anna);
  await allowed(music.deletePlaylist(id));
  // The stranger's play still happened, yet it doesn't count as a use. Once the playlist is gone
  // the count is 0.
  expect(await sql('select uses from named_files where name = $1', [name])).toEqual([{ uses: 0 }]);
});

test('what is playing shows to the owner’s friends, while it is switched on and fresh', async () => {
  // Asks in two ways, by Anna's id and through the person's list of friends, and drops what is
  // missing. Two titles mean that both ways show the track, one that a single way does, and none
  // that it is hidden. It hands the phone back to Anna, so the next write is hers.
  async function heardBy(person: typeof anna) {
    as(person);
    const heard = [
      (await music.getNowPlaying(anna.id))?.title,
      (await music.listFriendsNowPlaying(person.id))[0]?.title,
    ];
    as(anna);
    return heard.filter(Boolean);
  }
  // This play comes before the switch is on: Ben doesn't see it, but it does enter Anna's own
  // history below.
  await allowed(music.recordPlay(track('A')));
  expect(await heardBy(ben)).toEqual([]);
  await allowed(music.setNowPlayingVisible(true));
  await allowed(music.recordPlay(track('B')));
  expect(await heardBy(ben)).toEqual(['B', 'B']);
  // Following her doesn't make one her friend.
  expect(await heardBy(stranger)).toEqual([]);
  const plays = ({ client }: Person) => client.from('listening_history').select('title').order('played_at');
  // Ben is a friend and may see the current track, but the history stays empty for him.
  expect([(await plays(anna)).data, (await plays(ben)).data]).toEqual([[{ title: 'A' }, { title: 'B' }], []]);

  // At 25 hours old the track has dropped out of one of the two ways, so a single B is left.
  await sql(`update now_playing set updated_at = now() - interval '25 hours'`);
  expect(await heardBy(ben)).toEqual(['B']);
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [anna.id, ben.id]);
  expect(await heardBy(ben)).toEqual([]);
  await sql('delete from blocks');
  await allowed(music.clearNowPlaying(anna.id));
  // Clearing removes the track but leaves the switch on, so the next play shows without asking
  // again.
  expect(await music.getMyNowPlaying(anna.id)).toMatchObject({ track_url: null, visible: true });
});

/**
 * An update that row rules filter out matches no rows and reports no error. Asking for the ids
 * back gives `changed` something to tell the two apart by.
 */
const share = ({ client }: Person, id: string, shared_with: string[]) =>
  changed(client.from('shopping_lists').update({ shared_with }).eq('id', id).select('id'));

test('a shopping list’s items are everybody’s on it, the list is its owner’s', async () => {
  // The only contact row is Ben's for Anna. With it Anna can put Ben on her list, while the
  // stranger, who has none, is refused when she tries to put Anna on hers.
  await sql('insert into user_contacts (user_id, contact_id) values ($1, $2)', [ben.id, anna.id]);
  const { id } = await shopping.createList();
  for (const name of ['Milk', 'Eggs']) await allowed(shopping.addItem(id, { name, quantity: '' }));
  // Eggs comes before Milk in the answer, so Milk is at index 1 although it was added first. Its
  // empty quantity comes back as null.
  const milk = (await shopping.listItems(id))[1]!;
  expect(milk).toMatchObject({ name: 'Milk', quantity: null });
  await allowed(share(anna, id, [ben.id]));

  as(stranger);
  expect([await shopping.listMyLists(), await shopping.listItems(id)]).toEqual([[], []]);
  for (const write of [
    shopping.addItem(id, { name: 'Sand' }),
    shopping.toggleItem(milk.id, true),
    shopping.deleteItem(milk.id),
  ])
    await refused(write);
  // It would become her newest list, where her messages go.
  await refused(share(stranger, (await shopping.createList('Trap')).id, [anna.id]));

  as(ben);
  // Ben may tick and clear items, but he can't pass the list on to somebody else.
  await refused(share(ben, id, [ben.id, stranger.id]));
  await allowed(shopping.toggleItem(milk.id, true));
  await allowed(shopping.clearChecked(id));
  as(anna);
  expect(await shopping.listItems(id)).toMatchObject([{ name: 'Eggs' }]);
  await allowed(share(anna, id, []));
  as(ben);
  expect(await shopping.listItems(id)).toEqual([]);
});

test('a recipe is read whole by others once it is public, and changed by its author', async () => {
  const { id } = await recipes.createRecipe({
    title: 'Soup',
    description: null,
    cuisine: null,
    servings: 0,
    is_public: false,
  });
  await allowed(recipes.setRecipeIngredients(id, ['Stone']));
  // Setting replaces the whole list. The match below wants exactly Water and Leek, so a leftover
  // Stone would fail it.
  await allowed(recipes.setRecipeIngredients(id, ['Water', 'Leek']));
  await allowed(recipes.setRecipeSteps(id, ['Boil']));
  as(stranger);
  expect(await recipes.getRecipeWithDetails(id)).toBeNull();
  expect((await stranger.client.from('recipe_steps').select()).data).toEqual([]);
  as(anna);
  await allowed(recipes.updateRecipe(id, { is_public: true }));
  as(stranger);
  await refused(recipes.setRecipeIngredients(id, ['Sand']));
  await refused(recipes.deleteRecipe(id));
  expect(await recipes.listPublicRecipes()).toHaveLength(1);
  expect(await recipes.getRecipeWithDetails(id)).toMatchObject({
    ingredients: [{ name: 'Water' }, { name: 'Leek' }],
    steps: [{ step_number: 1, instruction: 'Boil' }],
  });
  // Here the reader blocks the author, the other way round from the playlist test, and the recipe
  // still disappears from the public list.
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [stranger.id, anna.id]);
  expect(await recipes.listPublicRecipes()).toEqual([]);
  await sql('delete from blocks');
  as(anna);
  // It is Anna's own recipe, so this refusal is about the length: 201 steps are too many.
  await refused(recipes.setRecipeSteps(id, Array(201).fill('Stir')));
});

test('places are private until one is sent: pinned as a card with its label, else as a text', async () => {
  // Latitude 0 is a real position, so a check for truthiness instead of null would lose the card
  // for this place.
  const place = {
    name: 'Hut',
    kind: 'other',
    address: 'Hill 1',
    notes: 'Knock',
    latitude: 0,
    longitude: -3.25,
  };
  const { id } = (await places.createPlace(place)).data!;
  const chat = (await getOrCreateDM(ben.id)).id!;
  await allowed(places.sharePlaceToChat(chat, anna.id, (await places.listPlaces())[0]!));
  // Half a position can't be pinned, so with longitude null the place goes out as text.
  await allowed(places.sharePlaceToChat(chat, anna.id, { ...place, longitude: null }));

  as(ben);
  expect(await places.listPlaces()).toEqual([]);
  await refused(places.updatePlace(id, { name: 'Mine' }));
  // The card's label joins name and address and leaves the notes out. The text carries all three
  // on lines of their own, then a map link whose query encodes "Hut, Hill 1".
  expect(
    (await ben.client.from('messages').select('content, media_type, media_name').order('created_at')).data,
  ).toMatchObject([
    { media_type: 'location', content: '{"lat":0,"lng":-3.25,"label":"Hut · Hill 1"}' },
    {
      media_type: null,
      content: expect.stringMatching(/^📍 Hut\nHill 1\nKnock\nhttps:.*q=Hut%2C%20Hill%201$/),
    },
  ]);
});
