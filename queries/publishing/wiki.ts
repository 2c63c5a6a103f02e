/*
 * Keeps the wikis of group and channel conversations: categories, pages with their history,
 * follows and comments. `listWikiGroups` and `getWikiGroup` join a membership with its
 * conversation into a `WikiGroup`, from which `canModerateWiki` and `canWriteWiki` answer without
 * another query. Lists of pages carry summaries, and `getWikiPage` loads the text. A follow
 * remembers the `updated_at` of the version last seen, so a page with a later one has changed
 * since.
 */
import { readPages } from '@/lib/backend/pages';
import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

/** A conversation as the home of a wiki, with the signed-in person's role in it. */
export interface WikiGroup {
  id: string;
  name: string | null;
  type: string;
  avatar_url: string | null;
  created_by: string | null;
  role: string;
}

export type WikiCategoryRow = Tables<'wiki_categories'>;
/**
 * Leaves out `published`, which `PAGE_COLUMNS` doesn't load.
 */
export type WikiPageRow = Omit<Tables<'wiki_pages'>, 'published'>;
export type WikiPageSummary = Pick<
  WikiPageRow,
  'id' | 'conversation_id' | 'category_id' | 'title' | 'updated_at' | 'last_edited_by'
>;
export type WikiPageFields = Pick<WikiPageRow, 'title' | 'body_md' | 'category_id'>;
export type WikiHistoryRow = Tables<'wiki_page_history'>;
export type WikiCommentRow = Tables<'wiki_page_comments'>;

export interface WikiFollowRow {
  seen_at: string | null;
  page: WikiPageSummary;
}

/**
 * `archived_at` is there for the filter in `listWikiGroups`, though `WikiGroup` doesn't declare
 * it. `!inner` is what lets a filter on the conversation's type remove the membership row.
 */
const GROUP_COLUMNS = 'role, conversations!inner (id, name, type, avatar_url, created_by, archived_at)';
const SUMMARY_COLUMNS = 'id, conversation_id, category_id, title, updated_at, last_edited_by';
/**
 * Builds on the summary, so a column added there reaches the full page too.
 */
const PAGE_COLUMNS = `${SUMMARY_COLUMNS}, author_id, slug, body_md, created_at, wiki_follower_count`;
const NEWEST = { ascending: false };

const categories = () => supabase.from('wiki_categories');
const pages = () => supabase.from('wiki_pages');
const follows = () => supabase.from('wiki_subscriptions');
const comments = () => supabase.from('wiki_page_comments');

// Wikis, and who may do what

export async function listWikiGroups(me: string): Promise<WikiGroup[]> {
  const rows = await unwrap(
    supabase
      .from('conv_members')
      .select(GROUP_COLUMNS)
      .eq('user_id', me)
      .in('conversations.type', ['group', 'channel']),
  );
  // Archived conversations are dropped after loading. One without a name sorts as empty text,
  // ahead of the named ones.
  return rows
    .filter(({ conversations }) => !conversations.archived_at)
    .map(({ conversations, role }) => ({ ...conversations, role }))
    .sort((a, b) => (a.name ?? '').localeCompare(b.name ?? ''));
}

/** `null` for somebody who isn't a member. */
export async function getWikiGroup(conversationId: string, me: string): Promise<WikiGroup | null> {
  // Checks neither the type nor `archived_at`, unlike the list above, so an archived conversation
  // or one of another type can come back.
  const row = await unwrap(
    supabase
      .from('conv_members')
      .select(GROUP_COLUMNS)
      .match({ user_id: me, conversation_id: conversationId })
      .maybeSingle(),
  );
  return row && { ...row.conversations, role: row.role };
}

/**
 * Whoever created the conversation may moderate whatever their role is.
 */
export const canModerateWiki = (group: WikiGroup, me: string) =>
  group.role === 'admin' || group.created_by === me;

/**
 * In a group each member may write, in a channel only those who moderate. Any other type gives
 * false, even for an admin. Membership itself isn't tested: a `WikiGroup` comes from a membership
 * row.
 */
export const canWriteWiki = (group: WikiGroup, me: string) =>
  group.type === 'group' || (group.type === 'channel' && canModerateWiki(group, me));

// Categories

export const listWikiCategories = (conversationId: string): Promise<WikiCategoryRow[]> =>
  unwrap(
    categories()
      .select('id, conversation_id, name, position, created_by, created_at')
      .eq('conversation_id', conversationId)
      .order('position')
      .order('created_at'),
  );

/**
 * Categories made without a position all get 0, and `listWikiCategories` then sorts them by when
 * they were created.
 */
export const createWikiCategory = (
  conversationId: string,
  me: string,
  name: string,
  position = 0,
  id?: string,
) =>
  madeRow(
    id,
    categories()
      .insert({ id, conversation_id: conversationId, created_by: me, name: name.trim(), position })
      .select('id')
      .single(),
  );

export const renameWikiCategory = (id: string, name: string) =>
  changed(categories().update({ name: name.trim() }).eq('id', id).select('id'));

/** Its pages stay, without a category. */
export const deleteWikiCategory = (id: string) => changed(categories().delete().eq('id', id).select('id'));

// Pages

function slugify(title: string): string {
  // Each run of other characters becomes one hyphen, so a single one at either end is all there is
  // to trim: "Über uns!" turns into "-ber-uns-" and then "ber-uns".
  const words = title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  // A title with no letters a to z or digits leaves nothing, so 'page' stands in. The time in base
  // 36 tells pages of the same title apart: 1700000000000 gives "loyw3v28".
  return `${words.slice(0, 60) || 'page'}-${Date.now().toString(36)}`;
}

/** The pages of all of the signed-in person's wikis, the latest edit first. */
export const listAllMyWikiPages = (limit = 500): Promise<WikiPageSummary[]> =>
  unwrap(pages().select(SUMMARY_COLUMNS).order('updated_at', NEWEST).limit(limit));

/**
 * Read in ranges, which needs a fixed order. Titles can repeat, so `id` breaks the tie; otherwise
 * a page could turn up in two ranges or in none.
 */
export const listWikiPages = (conversationId: string): Promise<WikiPageSummary[]> =>
  unwrap(
    readPages((from, to) =>
      pages()
        .select(SUMMARY_COLUMNS)
        .eq('conversation_id', conversationId)
        .order('title')
        .order('id')
        .range(from, to),
    ),
  );

export const getWikiPage = (id: string): Promise<WikiPageRow | null> =>
  unwrap(pages().select(PAGE_COLUMNS).eq('id', id).maybeSingle());

/**
 * The trimmed title comes after the spread and replaces the one typed. The slug is made only here,
 * so renaming a page later doesn't change it. The last argument writes to an existing row by its
 * id and passes just the page's fields, which leaves its slug, author and conversation alone.
 */
export const createWikiPage = (conversationId: string, me: string, page: WikiPageFields, id?: string) =>
  madeRow(
    id,
    pages()
      .insert({
        ...page,
        id,
        conversation_id: conversationId,
        author_id: me,
        slug: slugify(page.title),
        title: page.title.trim(),
      })
      .select('id')
      .single(),
    (earlier) => updateWikiPage(earlier, { ...page, title: page.title.trim() }),
  );

/** Every save adds a version to the history, so it never costs somebody else's text. */
export const updateWikiPage = (id: string, fields: Partial<WikiPageFields>) =>
  changed(pages().update(fields).eq('id', id).select('id'));

export const deleteWikiPage = (id: string) => changed(pages().delete().eq('id', id).select('id'));

/** The newest version is the page as it stands. */
export const listPageHistory = (pageId: string, limit = 100): Promise<WikiHistoryRow[]> =>
  unwrap(
    supabase
      .from('wiki_page_history')
      .select('id, page_id, edited_by, title, body_md, created_at')
      .eq('page_id', pageId)
      .order('created_at', NEWEST)
      .limit(limit),
  );

// Following

export const getMyFollow = (pageId: string, me: string) =>
  unwrap(follows().select('seen_at').match({ page_id: pageId, user_id: me }).maybeSingle());

/**
 * Following again changes nothing, so the `seen_at` of an existing follow survives.
 */
export const followPage = (pageId: string, me: string) =>
  follows().upsert(
    { page_id: pageId, user_id: me },
    { onConflict: 'page_id,user_id', ignoreDuplicates: true },
  );

/**
 * Removes `seen_at` along with the follow.
 */
export const unfollowPage = (pageId: string, me: string) =>
  follows().delete().match({ page_id: pageId, user_id: me });

/** Notes the time of the version that was seen: the phone's own clock may be wrong. */
export const markFollowSeen = async (page: WikiPageSummary, me: string) =>
  follows().update({ seen_at: page.updated_at }).match({ page_id: page.id, user_id: me });

export async function listMyFollows(me: string): Promise<WikiFollowRow[]> {
  // A plain join keeps follows whose page can't be read, with `null` for the page; the next line
  // leaves them out.
  const rows = await unwrap(follows().select(`seen_at, wiki_pages (${SUMMARY_COLUMNS})`).eq('user_id', me));
  return rows.flatMap(({ seen_at, wiki_pages: page }) => (page ? { seen_at, page } : []));
}

// Comments

export const listPageComments = (pageId: string): Promise<WikiCommentRow[]> =>
  unwrap(
    readPages((from, to) =>
      comments()
        .select('id, page_id, user_id, body, created_at')
        .eq('page_id', pageId)
        .order('created_at')
        .range(from, to),
    ),
  );

/**
 * The text is trimmed but not checked for being empty, so that is up to the caller.
 */
export const commentOnPage = (pageId: string, me: string, text: string, id?: string) =>
  made(comments().insert({ id, page_id: pageId, user_id: me, body: text.trim() }));

export const deleteComment = (id: string) => changed(comments().delete().eq('id', id).select('id'));
