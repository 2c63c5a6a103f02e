/*
 * Runs the wiki queries of the app against a started backend and checks who may read, write and
 * moderate. The queries work for one current person, whom `as` sets, so each change of role starts
 * with a call to it; direct calls through a person's own `client` don't depend on that. `makeWiki`
 * builds a fresh conversation for each test, with an owner, a plain member, a category, a page and
 * a comment, so the tests don't share pages. Refusals are expected in two forms: reads come back
 * empty or null, writes come back with an error.
 */
import { afterAll, expect, test, vi } from 'vitest';
import * as wiki from '@/queries/publishing/wiki';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Vitest moves this above the imports, so the wiki queries already get the replaced client when
// they load. It comes from the same module as `as`, which is how the current person reaches them.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: owner, ben: member, stranger, sql } = backend;

const text = (title: string, category_id: string | null = null) => ({
  title,
  body_md: `About ${title}`,
  category_id,
});

/**
 * Leaves the owner as the current person; a test that acts for someone else has to call `as`
 * afterwards.
 */
async function makeWiki(type: 'group' | 'channel') {
  as(owner);
  const { id } = (await owner.client.from('conversations').insert({ type, name: type }).select('id').single())
    .data!;
  await owner.client.from('conv_members').insert({ conversation_id: id, user_id: owner.id, role: 'admin' });
  // No role is given, so the member gets the column's default, which the first test reads back as
  // "member".
  await sql('insert into conv_members (conversation_id, user_id) values ($1, $2)', [id, member.id]);
  const category = (await wiki.createWikiCategory(id, owner.id, ' Rules ')).data!.id;
  const page = (await wiki.createWikiPage(id, owner.id, text(' Team Rules: 2024! ', category))).data!.id;
  await wiki.commentOnPage(page, owner.id, 'Read this');
  return { id, category, page, comment: (await wiki.listPageComments(page))[0]!.id };
}

test('a wiki is closed to strangers and to those who have left', async () => {
  const { id, page } = await makeWiki('group');
  as(member);
  await wiki.followPage(page, member.id);
  // The title " Team Rules: 2024! " turns into "team-rules-2024-" with an ending added: lower
  // case, with spaces and punctuation reduced to single hyphens.
  expect(await wiki.getWikiPage(page)).toMatchObject({
    slug: expect.stringMatching(/^team-rules-2024-\w+$/),
    wiki_follower_count: 1,
  });
  expect(await wiki.listWikiGroups(member.id)).toMatchObject([{ id, role: 'member' }]);
  await member.client.from('conv_members').delete().match({ conversation_id: id, user_id: member.id });

  // The former member followed the page before leaving, so the empty list of follows shows that
  // leaving closes that way in too.
  for (const outsider of [member, stranger]) {
    as(outsider);
    expect(await wiki.getWikiGroup(id, outsider.id)).toBeNull();
    expect(await wiki.getWikiPage(page)).toBeNull();
    for (const list of [
      wiki.listAllMyWikiPages(),
      wiki.listWikiCategories(id),
      wiki.listPageHistory(page),
      wiki.listPageComments(page),
      wiki.listMyFollows(outsider.id),
    ])
      expect(await list).toEqual([]);
    for (const refused of [
      wiki.updateWikiPage(page, text('Mine')),
      wiki.createWikiPage(id, outsider.id, text('Mine')),
      wiki.commentOnPage(page, outsider.id, 'Hi'),
    ])
      expect((await refused).error).not.toBeNull();
  }
});

test.each([
  ['group', true],
  ['channel', false],
] as const)('a member of a %s writes: %s; comments; and moderates nothing', async (type, writes) => {
  const { id, category, page, comment } = await makeWiki(type);
  as(member);
  const works = async (write: PromiseLike<{ error: unknown }>) => !(await write).error;
  // The app's own check of the right to write must agree with what the backend does in the three
  // writes that follow.
  expect(wiki.canWriteWiki((await wiki.getWikiGroup(id, member.id))!, member.id)).toBe(writes);
  expect(await works(wiki.updateWikiPage(page, text('Better')))).toBe(writes);
  expect(await works(wiki.createWikiPage(id, member.id, text('Mine')))).toBe(writes);
  expect(await works(wiki.createWikiCategory(id, member.id, 'Mine'))).toBe(writes);
  expect(await works(wiki.commentOnPage(page, member.id, 'Hi'))).toBe(true);
  // The first three name the owner as author while the member is signed in. They must fail even in
  // a group, where the member may write under their own id.
  for (const refused of [
    wiki.createWikiPage(id, owner.id, text('Forged')),
    wiki.createWikiCategory(id, owner.id, 'Forged'),
    wiki.commentOnPage(page, owner.id, 'Forged'),
    wiki.renameWikiCategory(category, 'Mine'),
    wiki.deleteWikiCategory(category),
    wiki.deleteComment(comment),
    wiki.deleteWikiPage(page),
  ])
    expect(await works(refused)).toBe(false);

  as(owner);
  // Index 0 is the comment from `makeWiki`, index 1 the one the member added above. The owner may
  // delete what somebody else wrote.
  expect(await works(wiki.deleteComment((await wiki.listPageComments(page))[1]!.id))).toBe(true);
  expect(await works(wiki.deleteWikiPage(page))).toBe(true);
  // An update that finds no page has to come back as an error, not as a silent success on zero
  // rows.
  expect(await works(wiki.updateWikiPage(page, text('Gone')))).toBe(false);
});

test('two people who save at once both stay in the history', async () => {
  const { page } = await makeWiki('group');
  // Each save goes through that person's own client, because the wiki queries know only one
  // current person at a time.
  await Promise.all(
    [owner, member].map(({ client, username }) =>
      client.from('wiki_pages').update({ body_md: username }).eq('id', page),
    ),
  );
  const [newest, before] = await wiki.listPageHistory(page);
  // Either save may land last, so the two texts are sorted before comparing. What must hold is
  // that the page matches its newest entry, in text and in editor.
  expect([newest!.body_md, before!.body_md].sort()).toEqual(['anna', 'ben']);
  expect(await wiki.getWikiPage(page)).toMatchObject({
    body_md: newest!.body_md,
    last_edited_by: newest!.edited_by,
  });
});

test('a deleted category edits no page and fails no save; that of another wiki is not taken', async () => {
  const other = await makeWiki('group');
  const { category, page } = await makeWiki('group');
  const before = await wiki.getWikiPage(page);
  await wiki.deleteWikiCategory(category);
  // The whole row is compared: apart from the category nothing may change, and the history keeps
  // its single entry.
  expect(await wiki.getWikiPage(page)).toEqual({ ...before, category_id: null });
  expect(await wiki.listPageHistory(page)).toHaveLength(1);
  // A form opened earlier may still send a category that is gone. The save goes through without
  // one, and an id from another wiki is treated alike.
  for (const gone of [category, other.category]) {
    expect((await wiki.updateWikiPage(page, text('Kept', gone))).error).toBeNull();
    expect(await wiki.getWikiPage(page)).toMatchObject({ title: 'Kept', category_id: null });
  }
});

test('a direct chat is no way to put pages into somebody’s wikis', async () => {
  // Resolving a direct chat puts the stranger in a conversation with the owner, yet that must not
  // be enough to create a page in it.
  const chat = (await stranger.client.rpc('resolve_dm', { other_user: owner.id })).data!;
  as(stranger);
  expect((await wiki.createWikiPage(chat, stranger.id, text('Read me'))).error).not.toBeNull();
});
