/*
 * Gathers the wikis of the user's groups on one screen, with followed pages, a search by title and
 * a button for a new page. readWikis loads groups, pages and follows together, and WikiHome shows
 * either an invitation to start a group or the Overview. Overview keeps the search text and puts
 * the results in place of the followed pages and group rows while there is something to search
 * for. A new page goes to the editor directly or by way of a sheet that asks for the group.
 */
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { Page, PageLabel } from '@/components/publishing/Page';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { FormSheet } from '@/components/ui/FormSheet';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { SearchBox } from '@/components/ui/TextField';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  canWriteWiki,
  listAllMyWikiPages,
  listMyFollows,
  listWikiGroups,
  type WikiGroup,
  type WikiPageSummary,
} from '@/queries/publishing/wiki';
import { useIsChatClosed } from '@/services/chat/chatExtras';
import { PageRow } from './PageRow';
import { byLatestEdit, findPages, isUpdated } from './wikiLists';

/**
 * The three reads do not depend on each other and run at the same time. If one of them fails, the
 * whole load fails, so the screen never shows groups without their pages.
 */
async function readWikis(me: string) {
  const [groups, pages, follows] = await Promise.all([
    listWikiGroups(me),
    listAllMyWikiPages(),
    listMyFollows(me),
  ]);
  // The followed page with the latest edit comes first. The times are parsed because subtraction
  // needs numbers, not strings.
  follows.sort((a, b) => Date.parse(b.page.updated_at) - Date.parse(a.page.updated_at));
  return { groups, pages, follows };
}
type Wikis = Awaited<ReturnType<typeof readWikis>>;

/** The wikis of all my groups and channels in one place. */
export function WikiHome() {
  const me = useMyUserId()!;
  const router = useRouter();
  const [isPicking, setPicking] = useState(false);
  const load = useLoad(['wikis'], () => readWikis(me));
  // Empty until the data is there, which also keeps the add button out of the header until then.
  const writable = load.data?.groups.filter((group) => canWriteWiki(group, me)) ?? [];

  // Closing the sheet first keeps it from still being open when the user returns from the editor.
  // When there was no sheet, because only one group is writable, this changes nothing.
  function writeIn({ id }: WikiGroup) {
    setPicking(false);
    router.push(`/wiki/edit?group=${id}`);
  }
  // A choice among one is skipped. The button that calls this exists only while `writable` has an
  // entry, so the sheet is not opened empty from here.
  const newPage = () => (writable.length === 1 ? writeIn(writable[0]!) : setPicking(true));

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Wiki',
          headerRight: () =>
            writable.length > 0 && <HeaderIcon icon="add" label="New page" onPress={newPage} />,
        }}
      />
      <Loaded load={load} failure="Could not load the wiki">
        {(wikis) =>
          wikis.groups.length ? (
            <Overview {...wikis} reload={load.reload} />
          ) : (
            <EmptyState
              icon="library-outline"
              title="No wikis yet"
              body="Every group has its own wiki. Join or start a group to write shared pages together."
              action="Start a group"
              onAction={() => router.push('/new-group')}
            />
          )
        }
      </Loaded>
      <FormSheet visible={isPicking} title="New page in…" padded={false} onClose={() => setPicking(false)}>
        {writable.map((group) => (
          <Row
            key={group.id}
            oneLine
            title={group.name || 'Unnamed group'}
            leading={<ChatAvatar type={group.type} url={group.avatar_url} name={group.name} size={34} />}
            onPress={() => writeIn(group)}
          />
        ))}
      </FormSheet>
    </Screen>
  );
}

/**
 * Pages of closed chats are held back from the followed pages and the search results. The group
 * rows are built from the unfiltered `pages`, so their counts and edit times include those pages.
 */
function Overview({ groups, pages, reload, ...wikis }: Wikis & { reload: () => Promise<boolean> }) {
  const isClosed = useIsChatClosed();
  const isShown = (page: WikiPageSummary) => !isClosed(page.conversation_id);
  const follows = wikis.follows.filter(({ page }) => isShown(page));
  const me = useMyUserId()!;
  const [text, setText] = useState('');
  // Text made only of spaces counts as no search and leaves the normal view in place.
  const search = text.trim();
  // Closed chats are filtered out before the search, because findPages cuts its result at 50 and
  // hidden pages would otherwise use up places.
  const results = findPages(pages.filter(isShown), search);

  // The results are mapped through an arrow function on purpose: handed straight to `map`, this
  // would receive the index as `updated` and mark every result but the first. "Group" stands in
  // when the page's group is not in the list or has no name.
  const pageRow = (page: WikiPageSummary, updated = false) => {
    const from = groups.find(({ id }) => id === page.conversation_id)?.name || 'Group';
    return (
      <PageRow
        key={page.id}
        page={page}
        subtitle={`${from} · ${formatInboxTime(page.updated_at)}`}
        updated={updated}
      />
    );
  };

  return (
    <Page reload={reload}>
      <SearchBox placeholder="Search pages in your groups" value={text} onChangeText={setText} />
      {search ? (
        <>
          <PageLabel text="Results" />
          {results.map((page) => pageRow(page))}
          {!results.length && <Words kind="muted">{`No pages match “${search}”.`}</Words>}
        </>
      ) : (
        <>
          {follows.length > 0 && <PageLabel text="Pages you follow" />}
          {follows.map((follow) => pageRow(follow.page, isUpdated(follow, me)))}
          <PageLabel text="Your groups" />
          {byLatestEdit(groups, pages).map((wiki) => (
            <GroupRow key={wiki.group.id} {...wiki} />
          ))}
        </>
      )}
    </Page>
  );
}

/**
 * byLatestEdit gives a wiki without pages no edit time, so `count` is checked before the time is
 * formatted. An empty channel reads "Channel · No pages yet".
 */
function GroupRow({ group, count, editedAt }: { group: WikiGroup; count: number; editedAt: string }) {
  const router = useRouter();
  const size = count ? `${countOf(count, 'page')} · edited ${formatInboxTime(editedAt)}` : 'No pages yet';
  return (
    <Card padded={false}>
      <Row
        oneLine
        title={group.name || 'Unnamed group'}
        subtitle={group.type === 'channel' ? `Channel · ${size}` : size}
        accessibilityLabel={`${group.name || 'Group'} wiki`}
        leading={<ChatAvatar type={group.type} url={group.avatar_url} name={group.name} size={40} />}
        onPress={() => router.push(`/wiki/group/${group.id}`)}
      />
    </Card>
  );
}
