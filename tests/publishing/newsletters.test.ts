/*
 * Checks the newsletter queries against a started backend: who reads drafts and issues for
 * subscribers, how claps are counted, and how publishing dates and the seen mark behave.
 * makeLetter gives each test a newsletter with one subscriber and three issues, and leaves the
 * writer chosen. Each as() call switches the person for the queries after it, so the same query
 * can be tried from several sides.
 */
import { afterAll, expect, test, vi } from 'vitest';
import * as letters from '@/queries/publishing/newsletters';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: writer, ben: reader, stranger, sql } = backend;

const fields = (title: string, is_premium = false) => ({
  title,
  body_md: 'Text',
  cover_url: null,
  is_premium,
});
const titles = (issues: { title: string }[]) => issues.map(({ title }) => title);

async function makeLetter() {
  as(writer);
  const details = { title: 'Weekend reads', description: null, cover_url: null };
  const { id } = (await letters.createNewsletter(writer.id, details)).data!;
  as(reader);
  await letters.subscribe(reader.id, id);
  as(writer);
  // Returns the new issue's id. If saving gave no row, reading it would throw here and not in the
  // middle of a test.
  const add = async (title: string, premium: boolean, publish: boolean) =>
    (await letters.saveIssue(id, null, fields(title, premium), publish)).data[0]!.id;
  // The awaits run from top to bottom, so "Open" is published before "Closed". The tests on the
  // feed's order and the seen mark depend on that.
  return {
    id,
    open: await add('Open', false, true),
    closed: await add('Closed', true, true),
    draft: await add('Draft', false, false),
  };
}

test('drafts are the writer’s, and an issue for subscribers closes with the subscription', async () => {
  const { id, closed, draft } = await makeLetter();
  expect(titles(await letters.listDrafts(id))).toEqual(['Draft']);

  as(reader);
  // The newest issue comes first, and the draft is missing even for a subscriber.
  expect(titles(await letters.listFeed([id]))).toEqual(['Closed', 'Open']);
  expect(await letters.getIssue(draft)).toBeNull();
  expect((await letters.bookmark(reader.id, draft)).error).not.toBeNull();
  // Bookmarking again is no error and leaves a single entry in the list.
  for (const _ of ['once', 'twice']) expect((await letters.bookmark(reader.id, closed)).error).toBeNull();
  expect(await letters.listBookmarks(reader.id)).toMatchObject([{ title: 'Closed', issue_clap_total: 0 }]);
  await letters.unsubscribe(reader.id, id);
  // The bookmark pointed to an issue for subscribers, so it drops out of the list with the
  // subscription.
  expect(await letters.listBookmarks(reader.id)).toEqual([]);

  as(stranger);
  // The count covers the two published issues, including the closed one that the stranger cannot
  // read; the readable count below is therefore 1.
  expect(await letters.getNewsletter(id)).toMatchObject({
    newsletter_issue_count: 2,
    newsletter_subscriber_count: 0,
  });
  expect(await letters.countReadableIssues(id)).toBe(1);
  const embedded = await stranger.client.from('newsletters').select('newsletter_issues (title)').eq('id', id);
  expect(embedded.data).toEqual([{ newsletter_issues: [{ title: 'Open' }] }]);
  await expect(letters.clap(closed)).rejects.toThrow("isn't available");
});

test('a subscriber writes nothing', async () => {
  const { id, open } = await makeLetter();
  as(reader);
  // Covers new and existing issues, the newsletter itself, and subscribing somebody else in their
  // place.
  for (const refused of [
    letters.saveIssue(id, null, fields('Mine'), true),
    letters.saveIssue(id, open, fields('Mine'), false),
    letters.deleteIssue(open),
    letters.deleteNewsletter(id),
    letters.subscribe(stranger.id, id),
  ])
    expect((await refused).error).not.toBeNull();
});

test('claps add up to fifty a reader, and are no edit of the issue', async () => {
  const { open, draft } = await makeLetter();
  const before = await letters.getIssue(open);
  // The writer is still chosen from makeLetter.
  await expect(letters.clap(open)).rejects.toThrow('your own issue');
  as(stranger);
  await expect(letters.clap(draft)).rejects.toThrow("isn't available");
  await letters.clap(open);
  as(reader);
  expect(await letters.clap(open)).toEqual({ mine: 1, total: 2 });
  // Sets the reader to the limit directly instead of clapping 49 more times.
  await sql('update post_claps set count = 50 where user_id = $1', [reader.id]);
  // The next clap changes nothing: 50 from the reader and 1 from the stranger make 51.
  expect(await letters.clap(open)).toEqual({ mine: 50, total: 51 });
  expect(await letters.getMyClaps(open, reader.id)).toBe(50);
  // Apart from the total, the issue must read exactly as it did before the claps.
  expect(await letters.getIssue(open)).toEqual({ ...before, issue_clap_total: 51 });
});

test('an issue is dated once, by the backend, and the seen mark only moves forward', async () => {
  const { id, open, closed, draft } = await makeLetter();
  const publishedAt = async (issue: string) => (await letters.getIssue(issue))!.published_at!;
  const first = await publishedAt(open);
  // Goes past the query functions with a date of the writer's choosing. The published issue keeps
  // its first date, and the draft is published with a date no later than now.
  await writer.client
    .from('newsletter_issues')
    .update({ published_at: '2099-01-01' })
    .in('id', [open, draft]);
  expect(await publishedAt(open)).toBe(first);
  expect(Date.parse(await publishedAt(draft))).toBeLessThanOrEqual(Date.now());

  as(reader);
  // The later issue is marked first and the earlier one second, so the second call would set the
  // mark back if it were simply written.
  for (const issue of [closed, open]) await letters.markSeen(reader.id, id, await publishedAt(issue));
  expect((await letters.getMySubscription(id, reader.id))!.seen_at).toBe(await publishedAt(closed));
});

test('a block shuts a subscriber out of what is for subscribers', async () => {
  const { id } = await makeLetter();
  await writer.client.from('blocks').insert({ blocker_id: writer.id, blocked_id: reader.id }).throwOnError();
  as(reader);
  // The subscription was made before the block, yet only the issue open to everybody is left.
  expect(await letters.listIssues(id)).toMatchObject([{ title: 'Open', issue_opening: 'Text' }]);
});
