/*
 * Opens one newsletter issue for reading, with a bar for clapping, saving and sharing once it is
 * published. A single read collects the issue, its newsletter, its writer and my own relation to
 * it, and marks the issue as seen for a subscriber. The story is drawn from that data, and the bar
 * changes the same held data, so claps and bookmarks show before their writes are answered. Drafts
 * get the story without the bar.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useRef } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { RichBody } from '@/components/publishing/body/RichBody';
import { Byline, Page, PageBar, ParentName } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons, IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds } from '@/queries/people/people';
import {
  bookmark,
  clap,
  getIssue,
  getMyClaps,
  getMySubscription,
  getNewsletter,
  isBookmarked,
  markSeen,
  removeBookmark,
} from '@/queries/publishing/newsletters';

/**
 * The number of claps from one reader at which the button stops taking more.
 */
const CLAP_LIMIT = 50;
/**
 * One text covers both reasons, because the read gives null without saying which it was.
 */
const NOT_AVAILABLE = {
  icon: 'lock-closed-outline',
  title: "This issue isn't available",
  body: "It may have been deleted, or it's for subscribers only. Subscribe to the newsletter to read it.",
} as const;

/**
 * Reads the issue first, since its `newsletter_id` is needed for the rest. Besides reading, it
 * marks the issue as seen, so each reload does that again.
 */
async function readIssue(id: string, me: string) {
  const issue = await getIssue(id);
  if (!issue) return null;
  // None of these four depends on another, so together they take as long as the slowest. One
  // rejection fails the whole read.
  const [letter, mine, isSaved, subscription] = await Promise.all([
    getNewsletter(issue.newsletter_id),
    getMyClaps(id, me),
    isBookmarked(id, me),
    getMySubscription(issue.newsletter_id, me),
  ]);
  // An issue whose newsletter cannot be found is treated like a missing issue, as title, link and
  // writer all come from the newsletter.
  if (!letter) return null;
  // Should the mark not arrive, the issue only stays "New".
  if (subscription && issue.published_at) void markSeen(me, letter.id, issue.published_at);
  // The result is keyed by user id, so the single person is picked out again by the same id.
  const writer = (await getUsersByIds([letter.author_id]))[letter.author_id];
  // A missing total counts as 0, which lets the clap button add to it.
  const claps = { mine, total: issue.issue_clap_total ?? 0 };
  return {
    issue,
    letter,
    writer,
    claps,
    isSaved,
    isSubscribed: !!subscription,
    isWriter: letter.author_id === me,
  };
}
/**
 * Derived from `readIssue`, so a field added there reaches `Story` and `ReaderBar` without a
 * second declaration.
 */
type IssueData = NonNullable<Awaited<ReturnType<typeof readIssue>>>;

const copyLink = (id: string) => copyAppLink(`/newsletters/issue/${id}`);

/** Where an issue is read. */
export function IssueScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId()!;
  const router = useRouter();
  const load = useLoad(['issue', id], () => readIssue(id, me));

  // Both icons wait for the data. A draft offers no link to copy, and the edit icon is for the
  // writer alone, for drafts and published issues alike.
  const headerRight = () => (
    <HeaderIcons>
      {!!load.data?.issue.published_at && (
        <HeaderIcon icon="link-outline" label="Copy link" onPress={() => copyLink(id)} />
      )}
      {load.data?.isWriter && (
        <HeaderIcon
          icon="create-outline"
          label="Edit issue"
          onPress={() => router.push(`/newsletters/write?issue=${id}`)}
        />
      )}
    </HeaderIcons>
  );

  // The bar gets `show` rather than the load itself. It merges a partial change into the held
  // issue and passes a held null through untouched.
  return (
    <Screen>
      <Stack.Screen options={{ title: load.data?.letter.title ?? 'Issue', headerRight }} />
      <Loaded load={load} failure="Could not open this issue" missing={NOT_AVAILABLE}>
        {(data) => (
          <>
            <Story {...data} reload={load.reload} />
            {!!data.issue.published_at && (
              <ReaderBar
                {...data}
                show={(change) => load.change((held) => held && { ...held, ...change(held) })}
              />
            )}
          </>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The page itself, used for drafts too: without `published_at` the byline says so in place of a
 * date. The invitation to subscribe at the end is for readers who are neither the writer nor
 * subscribed.
 */
function Story({
  issue,
  letter,
  writer,
  isWriter,
  isSubscribed,
  reload,
}: IssueData & { reload: () => Promise<boolean> }) {
  const router = useRouter();
  const { tint } = useSurfaceColors();
  return (
    <Page
      reload={reload}
      cover={
        !!issue.cover_url && <Cover url={issue.cover_url} icon="newspaper-outline" style={styles.cover} />
      }
    >
      <ParentName name={letter.title} href={`/newsletters/${letter.id}`} />
      <Words kind="large">{issue.title}</Words>
      <Byline
        id={letter.author_id}
        person={writer}
        name={isWriter ? 'You' : personName(writer)}
        after={
          issue.published_at ? formatCalendarDate(new Date(issue.published_at)) : 'Draft — not published'
        }
      />
      {issue.is_premium && <Pill label="Subscribers only" icon="lock-closed" tone="muted" />}
      <RichBody text={issue.body_md} size={16} />
      {!isWriter && !isSubscribed && (
        <Column gap="s" style={[styles.invitation, { backgroundColor: tint }]}>
          <Words kind="title">Enjoyed this?</Words>
          <Words>{`Subscribe to ${letter.title} to see new issues in your reading list.`}</Words>
          <Button label="See the newsletter" onPress={() => router.push(`/newsletters/${letter.id}`)} />
        </Column>
      )}
    </Page>
  );
}

/**
 * Takes a function from the held data to the fields that change, so a change can build on the
 * newest values. The function it returns is handed on to `write` through `atOnce`.
 */
type Show = (change: (held: IssueData) => Partial<IssueData>) => () => void;

/**
 * Needs a published issue; the screen leaves it out for drafts. It keeps no counts of its own, so
 * what it shows is what the load holds.
 */
function ReaderBar({ issue, claps, isSaved, isWriter, show }: IssueData & { show: Show }) {
  const me = useMyUserId()!;
  const colors = useSurfaceColors();
  const { write } = useWrite();
  // A ref, because the number is not drawn and must be current after an `await`, where a state
  // value would still be that of the old render.
  const taps = useRef(0);
  const { mine, total } = claps;
  // Writers cannot clap for themselves. For others the tap from 49 to 50 disables the button at
  // once, since `mine` is raised before the answer comes.
  const isSpent = isWriter || mine >= CLAP_LIMIT;

  // Every tap is one write. Three quick taps from 2 of 10 show 5 of 13 at once; the answers to the
  // first two are dropped, and the third one's sets the final numbers.
  async function addClap() {
    const tap = ++taps.current;
    // Each tap has its own key, "clap 1", "clap 2" and so on, so that no two taps share one.
    const answer = await write('Could not clap', () => clap(issue.id), {
      key: `clap ${tap}`,
      // Adds to the held counts and not to `mine` and `total`, which belong to this render and
      // would lose a tap made before the next one.
      atOnce: () => show((held) => ({ claps: { mine: held.claps.mine + 1, total: held.claps.total + 1 } })),
    });
    // The answer to an earlier tap would make the count jump back.
    if (answer && tap === taps.current) show(() => ({ claps: answer.value }));
  }

  // The request and the new icon both follow from the `isSaved` of this render, so they cannot
  // point in different directions.
  const toggleSaved = () =>
    write('Could not change this', () => (isSaved ? removeBookmark : bookmark)(me, issue.id), {
      inTurn: true,
      atOnce: () => show(() => ({ isSaved: !isSaved })),
    });

  // The spoken label tells a writer only the total, as they have no claps of their own to give.
  // The border turns to the accent colour from the first clap of mine.
  return (
    <PageBar>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={isWriter ? `${total} claps` : `Clap. ${total} claps, ${mine} from you`}
        disabled={isSpent}
        onPress={addClap}
        style={[styles.clap, { borderColor: mine ? colors.accent : colors.border }, isSpent && styles.spent]}
      >
        <Words kind="title" selectable={false}>
          👏 {total}
        </Words>
        {mine > 0 && (
          <Words kind="muted" tone="accent" selectable={false}>
            +{mine} you
          </Words>
        )}
      </Pressable>
      <Line grow gap="xl" style={styles.end}>
        <IconButton
          icon={isSaved ? 'bookmark' : 'bookmark-outline'}
          label={isSaved ? 'Remove from saved' : 'Save for later'}
          size={24}
          color={isSaved ? colors.accent : undefined}
          onPress={toggleSaved}
        />
        <IconButton icon="share-outline" label="Copy link" size={24} onPress={() => copyLink(issue.id)} />
      </Line>
    </PageBar>
  );
}

const styles = StyleSheet.create({
  cover: { height: 200 },
  invitation: { marginTop: space.l, padding: space.l, borderRadius: radius.m },
  clap: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: 42,
    paddingHorizontal: space.l,
    borderWidth: 1,
    borderRadius: radius.full,
  },
  spent: { opacity: 0.6 },
  end: { justifyContent: 'flex-end' },
});
