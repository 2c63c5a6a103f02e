/*
 * Shows a user's newsletters under four tabs. Reading, Mine and Saved are three lists of one load,
 * which `readShelf` builds, while Discover has a load of its own that follows the search box. Both
 * kinds of list share one set of row, failure and empty settings, and a row is drawn as an issue
 * or a newsletter by its shape. The header button and some of the empty states open the same
 * sheet, and saving it creates a newsletter and moves on to its page.
 */
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Tabs } from '@/components/ui/display/Tabs';
import { HeaderIcon } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useSettled } from '@/components/ui/load/useSettled';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  createNewsletter,
  getNewslettersByIds,
  type IssueSummary,
  listBookmarks,
  listFeed,
  listMyNewsletters,
  listMySubscriptions,
  listNewsletters,
  type NewsletterDetails,
  type NewsletterRow,
} from '@/queries/publishing/newsletters';
import { IssueCard, LetterCard } from './cards';
import { NewsletterInfoSheet } from './NewsletterInfoSheet';

type Tab = 'feed' | 'discover' | 'mine' | 'saved';

interface IssueEntry {
  id: string;
  issue: IssueSummary;
  from: string;
  isNew?: boolean;
}

/** What is mine: the reading list, the newsletters that I write, the issues that I saved. */
async function readShelf(me: string) {
  // These three reads don't depend on each other, so they run together. If one of them fails the
  // whole shelf fails, and with it the three tabs that it fills.
  const [subscriptions, mine, saved] = await Promise.all([
    listMySubscriptions(me),
    listMyNewsletters(me),
    listBookmarks(me),
  ]);
  const subscribed = subscriptions.map(({ newsletter_id }) => newsletter_id);
  // Has to wait for the subscriptions, because the feed is asked for by their newsletter ids.
  const feed = await listFeed(subscribed);
  // An issue carries only its newsletter's id, so the titles are fetched in one go for the feed
  // and the saved issues. The same id is listed twice when two issues share a newsletter.
  const letters = await getNewslettersByIds([...feed, ...saved].map(({ newsletter_id }) => newsletter_id));
  const entry = (issue: IssueSummary): IssueEntry => ({
    id: issue.id,
    issue,
    from: letters[issue.newsletter_id]?.title ?? 'Newsletter',
  });
  // New means published after the reader's `seen_at` mark for that newsletter. With a mark of
  // 09:00, an issue from 10:00 is new and one from exactly 09:00 is not. Without a matching
  // subscription the answer is false.
  const isNew = ({ newsletter_id, published_at }: IssueSummary) =>
    subscriptions.some(
      (mark) => mark.newsletter_id === newsletter_id && Date.parse(published_at!) > Date.parse(mark.seen_at),
    );
  // `feed`, `mine` and `saved` must keep the names of their tabs, since the screen picks a list
  // with `lists[tab]`. Only feed entries get `isNew`, so saved issues carry no such mark.
  return {
    subscribed,
    mine,
    saved: saved.map(entry),
    feed: feed.map((issue) => ({ ...entry(issue), isNew: isNew(issue) })),
  };
}

/**
 * `isSearch` matters to Discover alone: a search without matches gets no offer to start a
 * newsletter, while an empty directory does.
 */
function emptyWords(tab: Tab, isSearch: boolean, onAction: () => void): EmptyWords {
  const offer = { action: 'Start a newsletter', onAction };
  switch (tab) {
    case 'feed':
      return {
        icon: 'mail-unread-outline',
        title: 'Nothing to read yet',
        body: 'Subscribe to newsletters and their new issues show up here.',
      };
    case 'discover':
      return isSearch
        ? { icon: 'newspaper-outline', title: 'No newsletters match your search' }
        : { icon: 'newspaper-outline', title: 'No newsletters yet', ...offer };
    case 'mine':
      return {
        icon: 'create-outline',
        title: "You haven't started a newsletter",
        body: 'Write issues for people who subscribe — updates, stories, tips.',
        ...offer,
      };
    default:
      return {
        icon: 'bookmark-outline',
        title: 'No saved issues',
        body: 'Tap the bookmark on an issue to keep it here.',
      };
  }
}

export function NewslettersScreen() {
  const me = useMyUserId()!;
  const router = useRouter();
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Stays undefined until the shelf first answers or the user taps a tab. The state is set during
  // render further down, and the check on `chosen` is what keeps that from looping.
  const [chosen, setTab] = useState<Tab>();
  const [search, setSearch] = useState('');
  const [isStarting, setStarting] = useState(false);
  // Trimmed first, so spaces around the words don't count as a different search. The load's key
  // and its request both use this value and so change together.
  const asked = useSettled(search.trim());
  const shelf = useLoad(['newsletter-shelf'], () => readShelf(me));
  const found = useLoad(['newsletters', asked], () => listNewsletters(asked), { keepShown: true });

  // The first answer picks a tab that has something to show; later ones move nobody.
  if (!chosen && shelf.data)
    setTab(shelf.data.feed.length ? 'feed' : shelf.data.mine.length ? 'mine' : 'discover');
  // The feed stands in while the shelf is loading. Once it answers, an empty feed and two
  // newsletters of one's own lead to Mine, and with both lists empty to Discover.
  const tab = chosen ?? 'feed';
  const openSheet = () => setStarting(true);

  // Answers the sheet with whether a newsletter was made. When the write gives nothing back,
  // `made` is undefined, so there is no navigation and the sheet gets false. `isStarting` is left
  // alone here; only `onClose` resets it.
  async function start(details: NewsletterDetails) {
    const made = (
      await write('Could not start the newsletter', () =>
        withId(details, (id) => createNewsletter(me, details, id)),
      )
    )?.value.data;
    if (made) router.push(`/newsletters/${made.id}`);
    return !!made;
  }

  // The badge is undefined until the shelf has loaded, and from then on the number of new issues
  // in the feed.
  const tabs = [
    { key: 'feed', label: 'Reading', badge: shelf.data?.feed.filter(({ isNew }) => isNew).length },
    { key: 'discover', label: 'Discover' },
    { key: 'mine', label: 'Mine' },
    { key: 'saved', label: 'Saved' },
  ] as const;
  const list = {
    spaced: true,
    failure: tab === 'discover' && asked ? 'Search failed' : 'Could not load newsletters',
    empty: emptyWords(tab, !!search.trim(), openSheet),
    // `issue` exists only on an `IssueEntry`, so testing for it tells the two row types apart.
    // Until the shelf has loaded, a Discover card shows as not subscribed.
    row: (item: IssueEntry | NewsletterRow) =>
      'issue' in item ? (
        <IssueCard {...item} />
      ) : (
        <LetterCard
          letter={item}
          mine={item.author_id === me}
          subscribed={!!shelf.data?.subscribed.includes(item.id)}
        />
      ),
  };

  // The shelf tabs use the same list component with different data. `key={tab}` makes React mount
  // a fresh one for each tab, so no list state carries over from one tab to the next.
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Newsletters',
          headerRight: () => <HeaderIcon icon="add" label="Start a newsletter" onPress={openSheet} />,
        }}
      />
      <Tabs tabs={tabs} value={tab} onChange={setTab} />
      {tab === 'discover' ? (
        <>
          <SearchBox
            placeholder="Search newsletters"
            value={search}
            onChangeText={setSearch}
            style={styles.search}
          />
          <LoadedList {...list} load={found} rows={(letters) => letters} />
        </>
      ) : (
        <LoadedList
          key={tab}
          {...list}
          load={shelf}
          rows={(lists): (IssueEntry | NewsletterRow)[] => lists[tab]}
        />
      )}
      <NewsletterInfoSheet
        visible={isStarting}
        title="Start a newsletter"
        saveLabel="Start newsletter"
        busy={busy}
        onSave={start}
        onClose={() => setStarting(false)}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({ search: { marginHorizontal: space.l, marginTop: space.l } });
