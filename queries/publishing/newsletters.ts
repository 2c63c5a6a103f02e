/*
 * Loads and stores newsletters, their issues and what a reader does with them: subscribing,
 * clapping, bookmarking. An issue without `published_at` is a draft; `published` and `listDrafts`
 * split the table on that. Lists carry `issue_opening` in place of the text, and only `getIssue`
 * loads `body_md`. The small functions near the top start a new query at each call, because a
 * query gathers its filters as it is built and can't be shared.
 */
import { slices } from '@/lib/backend/pages';
import { BackendError, changed, madeRow, unwrap } from '@/lib/backend/result';
import { searchFilter } from '@/lib/backend/searchFilter';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type NewsletterRow = Tables<'newsletters'>;
export type NewsletterDetails = Pick<NewsletterRow, 'title' | 'description' | 'cover_url'>;
/**
 * Goes with `ISSUE_COLUMNS`, as `IssueSummary` goes with `SUMMARY_COLUMNS`; change a type and its
 * column list together.
 */
export type NewsletterIssueRow = Omit<Tables<'newsletter_issues'>, 'issue_opening'>;
/** An issue in a list: with the beginning of its text only. */
export type IssueSummary = Omit<Tables<'newsletter_issues'>, 'body_md'>;
/**
 * The date of publishing isn't among these: `saveIssue` sets it from its `publish` argument.
 */
export type IssueFields = Pick<NewsletterIssueRow, 'title' | 'body_md' | 'cover_url' | 'is_premium'>;

export type ClapCounts = {
  mine: number;
  total: number;
};

const NEWSLETTER_COLUMNS =
  'id, author_id, title, description, cover_url, created_at, newsletter_subscriber_count, newsletter_issue_count';
const ISSUE_COLUMNS =
  'id, newsletter_id, title, body_md, cover_url, is_premium, published_at, created_at, updated_at, issue_clap_total';
const SUMMARY_COLUMNS =
  'id, newsletter_id, title, issue_opening, cover_url, is_premium, published_at, created_at, updated_at, issue_clap_total';
const SUBSCRIPTION_COLUMNS = 'newsletter_id, subscribed_at, seen_at';
const NEWEST = { ascending: false };

const newsletters = () => supabase.from('newsletters');
const issues = () => supabase.from('newsletter_issues');
/**
 * Still open for further filters and a limit. As rows without a date are left out, `listFeed` may
 * treat `published_at` as present.
 */
const published = () =>
  issues().select(SUMMARY_COLUMNS).not('published_at', 'is', null).order('published_at', NEWEST);
const subscriptions = () => supabase.from('newsletter_subscriptions');
const bookmarks = () => supabase.from('post_bookmarks');

// Newsletters

export function listNewsletters(search = '', limit = 50): Promise<NewsletterRow[]> {
  const all = newsletters().select(NEWSLETTER_COLUMNS);
  // A row matches when either column does. If no filter comes back, the list holds all
  // newsletters, up to the limit.
  const filter = searchFilter(search, ['title', 'description']);
  return unwrap((filter ? all.or(filter) : all).order('created_at', NEWEST).limit(limit));
}

export const listMyNewsletters = (me: string): Promise<NewsletterRow[]> =>
  unwrap(newsletters().select(NEWSLETTER_COLUMNS).eq('author_id', me).order('created_at', NEWEST));

export const getNewsletter = (id: string): Promise<NewsletterRow | null> =>
  unwrap(newsletters().select(NEWSLETTER_COLUMNS).eq('id', id).maybeSingle());

/**
 * An id that isn't found has no entry, hence the `undefined` in the type.
 */
export async function getNewslettersByIds(ids: string[]): Promise<Record<string, NewsletterRow | undefined>> {
  // Repeated ids are asked for once: a, b, a becomes a, b. Each slice is a request of its own,
  // because `in` writes its ids into the address of the request, which would grow with the list.
  const parts = await Promise.all(
    slices([...new Set(ids)]).map((part) => unwrap(newsletters().select(NEWSLETTER_COLUMNS).in('id', part))),
  );
  return Object.fromEntries(parts.flat().map((letter) => [letter.id, letter]));
}

export const createNewsletter = (me: string, details: NewsletterDetails, id?: string) =>
  madeRow(
    id,
    newsletters()
      .insert({ ...details, id, author_id: me })
      .select('id')
      .single(),
  );

export const updateNewsletter = (id: string, details: NewsletterDetails) =>
  changed(newsletters().update(details).eq('id', id).select('id'));

export const deleteNewsletter = (id: string) => changed(newsletters().delete().eq('id', id).select('id'));

// Subscriptions

export const listMySubscriptions = (me: string) =>
  unwrap(subscriptions().select(SUBSCRIPTION_COLUMNS).eq('user_id', me));

/**
 * `null` when the person isn't subscribed.
 */
export const getMySubscription = (newsletterId: string, me: string) =>
  unwrap(
    subscriptions()
      .select(SUBSCRIPTION_COLUMNS)
      .match({ newsletter_id: newsletterId, user_id: me })
      .maybeSingle(),
  );

/**
 * Subscribing again is no error and leaves the existing row as it is, with its `seen_at`.
 */
export const subscribe = (me: string, newsletterId: string) =>
  subscriptions().upsert(
    { user_id: me, newsletter_id: newsletterId },
    { onConflict: 'user_id,newsletter_id', ignoreDuplicates: true },
  );

/**
 * Takes the `seen_at` mark away with the row, so a later `subscribe` starts afresh. Without a
 * subscription it deletes nothing and reports no error.
 */
export const unsubscribe = (me: string, newsletterId: string) =>
  subscriptions().delete().match({ user_id: me, newsletter_id: newsletterId });

/** Issues published up to then are no longer new. The mark only moves forward. */
export const markSeen = async (me: string, newsletterId: string, seenAt: string) =>
  subscriptions()
    .update({ seen_at: seenAt })
    .match({ user_id: me, newsletter_id: newsletterId })
    .lt('seen_at', seenAt);

// Issues

export const listIssues = (newsletterId: string, limit = 50): Promise<IssueSummary[]> =>
  unwrap(published().eq('newsletter_id', newsletterId).limit(limit));

/** How many of a newsletter's published issues the signed-in person may read. */
export async function countReadableIssues(newsletterId: string): Promise<number> {
  // `head` asks for the count without any rows. The number comes beside `data`, so the response is
  // read here instead of through `unwrap`, and its error has to be thrown by hand.
  const { count, error } = await issues()
    .select('id', { count: 'exact', head: true })
    .eq('newsletter_id', newsletterId)
    .not('published_at', 'is', null);
  if (error) throw new BackendError(error);
  return count ?? 0;
}

/**
 * Sorted by the last edit, since drafts have no date of publishing to sort by.
 */
export const listDrafts = (newsletterId: string): Promise<IssueSummary[]> =>
  unwrap(
    issues()
      .select(SUMMARY_COLUMNS)
      .eq('newsletter_id', newsletterId)
      .is('published_at', null)
      .order('updated_at', NEWEST),
  );

/** The latest issues of these newsletters. */
export async function listFeed(newsletterIds: string[], limit = 60): Promise<IssueSummary[]> {
  // Each slice asks for the full `limit`, because the newest issues may all belong to newsletters
  // of one slice. Two slices with a limit of 60 bring up to 120 issues, which are then sorted
  // together and cut to 60.
  const parts = await Promise.all(
    slices(newsletterIds).map((ids) => unwrap(published().in('newsletter_id', ids).limit(limit))),
  );
  return parts
    .flat()
    .sort((a, b) => Date.parse(b.published_at!) - Date.parse(a.published_at!))
    .slice(0, limit);
}

/**
 * Finds drafts as well as published issues; `published_at` tells them apart.
 */
export const getIssue = (id: string): Promise<NewsletterIssueRow | null> =>
  unwrap(issues().select(ISSUE_COLUMNS).eq('id', id).maybeSingle());

/** Without `publish` a draft stays a draft, and a published issue keeps its date. */
export async function saveIssue(
  newsletterId: string,
  issueId: string | null,
  fields: IssueFields,
  publish: boolean,
  newId?: string,
) {
  // Spreading `false` adds nothing, so the column isn't sent and keeps its value. With `publish`
  // the date becomes the current time, also on an issue that already had one.
  const row = { ...fields, ...(publish && { published_at: new Date().toISOString() }) };
  const update = (id: string) => changed(issues().update(row).eq('id', id).select('id'));
  // With an `issueId`, `newsletterId` and `newId` play no part: an issue doesn't move to another
  // newsletter.
  if (issueId) return update(issueId);
  // `update` goes along as the way to write the same fields to a row that is known by its id.
  const { data, error } = await madeRow(
    newId,
    issues()
      .insert({ ...row, id: newId, newsletter_id: newsletterId })
      .select('id')
      .single(),
    update,
  );
  // Puts the single row into an array, or gives an empty one without a row, since an update
  // selects a list of rows too.
  return { data: data ? [data] : [], error };
}

export const deleteIssue = (id: string) => changed(issues().delete().eq('id', id).select('id'));

// Claps and bookmarks

export const clap = (issueId: string) =>
  unwrap(supabase.rpc('nl_clap', { p_issue: issueId })) as Promise<ClapCounts>;

/**
 * Somebody who hasn't clapped has no row, which counts as 0.
 */
export async function getMyClaps(issueId: string, me: string): Promise<number> {
  const mine = await unwrap(
    supabase.from('post_claps').select().match({ issue_id: issueId, user_id: me }).maybeSingle(),
  );
  return mine?.count ?? 0;
}

export const isBookmarked = async (issueId: string, me: string): Promise<boolean> =>
  (await unwrap(bookmarks().select('issue_id').match({ issue_id: issueId, user_id: me }).maybeSingle())) !==
  null;

/**
 * Saving twice keeps the first row and its `bookmarked_at`, so the issue holds its place in
 * `listBookmarks`.
 */
export const bookmark = (me: string, issueId: string) =>
  bookmarks().upsert(
    { user_id: me, issue_id: issueId },
    { onConflict: 'user_id,issue_id', ignoreDuplicates: true },
  );

export const removeBookmark = (me: string, issueId: string) =>
  bookmarks().delete().match({ user_id: me, issue_id: issueId });

/** The saved issues that can still be read, the latest saved first. */
export async function listBookmarks(me: string): Promise<IssueSummary[]> {
  // The join isn't `!inner`, so a bookmark whose issue can't be read arrives with `null` in its
  // place.
  const rows = await unwrap(
    bookmarks()
      .select(`issue_id, newsletter_issues (${SUMMARY_COLUMNS})`)
      .eq('user_id', me)
      .order('bookmarked_at', NEWEST),
  );
  // Drops those empty places and keeps the order of saving.
  return rows.flatMap((row) => row.newsletter_issues ?? []);
}
