import type { Load } from '@/components/ui/load/useLoad';
import { personName } from '@/lib/user/personName';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import {
  getMyFollow,
  getWikiGroup,
  getWikiPage,
  listPageComments,
  listWikiCategories,
  markFollowSeen,
} from '@/queries/publishing/wiki';

type People = Record<string, UserBrief | undefined>;

export const peopleOf = (ids: (string | null)[]): Promise<People> =>
  getUsersByIds(ids.filter((id) => id !== null));

/** What somebody is called in the middle of a sentence. */
export const whoIs = (id: string | null, people: People, me: string) =>
  id === me ? 'you' : personName(people[id ?? ''], 'someone');

/** A page with all that stands around it. To its follower it then counts as seen. */
export async function readWikiPage(id: string, me: string) {
  const page = await getWikiPage(id);
  if (!page) return null;
  const [group, categories, comments, follow] = await Promise.all([
    getWikiGroup(page.conversation_id, me),
    listWikiCategories(page.conversation_id),
    listPageComments(id),
    getMyFollow(id, me),
  ]);
  if (!group) return null;
  // Should the mark not arrive, the page only stays "Updated".
  if (follow) void markFollowSeen(page, me);
  const editor = page.last_edited_by ?? page.author_id;
  return {
    page,
    group,
    comments,
    editor,
    category: categories.find((category) => category.id === page.category_id)?.name,
    isFollowing: !!follow,
    people: await peopleOf([editor, ...comments.map(({ user_id }) => user_id)]),
  };
}

type WikiPageData = NonNullable<Awaited<ReturnType<typeof readWikiPage>>>;
export type WikiPageProps = WikiPageData & { load: Load<WikiPageData | null> };
