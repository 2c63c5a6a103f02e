import type { WikiCategoryRow, WikiFollowRow, WikiGroup, WikiPageSummary } from '@/queries/publishing/wiki';

const MOST_RESULTS = 50;

export const wikiTitle = (group?: Pick<WikiGroup, 'name'> | null) =>
  group?.name ? `${group.name} wiki` : 'Wiki';

/** Wikis with their size, the latest edit first. `pages` come newest first, `groups` by name, which settles ties. */
export function byLatestEdit(groups: WikiGroup[], pages: WikiPageSummary[]) {
  return groups
    .map((group) => {
      const own = pages.filter(({ conversation_id }) => conversation_id === group.id);
      return { group, count: own.length, editedAt: own[0]?.updated_at ?? '' };
    })
    .sort((a, b) => (Date.parse(b.editedAt) || 0) - (Date.parse(a.editedAt) || 0));
}

/** Somebody else has saved the page since its follower last opened it. */
export const isUpdated = ({ page, seen_at }: WikiFollowRow, me: string) =>
  !!seen_at && Date.parse(page.updated_at) > Date.parse(seen_at) && page.last_edited_by !== me;

export const findPages = (pages: WikiPageSummary[], search: string) =>
  pages.filter(({ title }) => title.toLowerCase().includes(search.toLowerCase())).slice(0, MOST_RESULTS);

export type WikiLine = { id: string; heading: string; isEmpty: boolean } | WikiPageSummary;

/** A wiki's pages under their categories; those without one come last. */
export function fileByCategory(
  categories: Pick<WikiCategoryRow, 'id' | 'name'>[],
  pages: WikiPageSummary[],
): WikiLine[] {
  const section = (id: string, heading: string, own: WikiPageSummary[]) => [
    { id, heading, isEmpty: !own.length },
    ...own,
  ];
  const others = pages.filter(({ category_id }) => !categories.some(({ id }) => id === category_id));
  return [
    ...categories.flatMap(({ id, name }) =>
      section(
        id,
        name,
        pages.filter(({ category_id }) => category_id === id),
      ),
    ),
    ...(others.length ? section('others', categories.length ? 'Other pages' : 'Pages', others) : []),
  ];
}
