/*
 * Shows a newsletter with its issues, and adapts to who looks at it. The writer gets drafts,
 * editing and deletion; others get a button to subscribe or unsubscribe. One read works out that
 * role along with the lists and the number of issues the reader cannot open. Edits and
 * subscription changes do not touch the held data themselves but reload it, while deletion leaves
 * for the list of newsletters.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { Byline, EndButton, Page, PageLabel } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds } from '@/queries/people/people';
import {
  countReadableIssues,
  deleteNewsletter,
  getMySubscription,
  getNewsletter,
  listDrafts,
  listIssues,
  type NewsletterDetails,
  subscribe,
  unsubscribe,
  updateNewsletter,
} from '@/queries/publishing/newsletters';
import { IssueCard } from './cards';
import { NewsletterInfoSheet } from './NewsletterInfoSheet';

const NOT_FOUND = {
  icon: 'newspaper-outline',
  title: 'Newsletter not found',
  body: 'It may have been deleted.',
} as const;
/**
 * How many issues are asked for at most. `readNewsletter` also uses it to tell whether the list it
 * got may have been cut short.
 */
const LISTED = 50;

/**
 * Gives null when there is no such newsletter, and then asks for nothing else. Everything that
 * depends on the viewer is settled here, so the page only has to draw it.
 */
async function readNewsletter(id: string, me: string) {
  const letter = await getNewsletter(id);
  if (!letter) return null;
  const isWriter = letter.author_id === me;
  // Drafts are requested for the writer alone. `Promise.all` takes the plain empty array as it is,
  // so the results keep their places.
  const [issues, drafts, subscription, people] = await Promise.all([
    listIssues(id, LISTED),
    isWriter ? listDrafts(id) : [],
    getMySubscription(id, me),
    getUsersByIds([letter.author_id]),
  ]);
  // A list shorter than the limit is complete, so 12 issues mean 12 readable ones and no further
  // query. With 50 there may be more, and the real number has to be counted.
  const readable = issues.length < LISTED ? issues.length : await countReadableIssues(id);
  // With 20 issues in all and 12 readable, 8 are hidden. Writers and subscribers get 0 without any
  // subtraction. A missing total can make this negative, which is why the page tests for more than
  // zero.
  const hidden = isWriter || subscription ? 0 : (letter.newsletter_issue_count ?? 0) - readable;
  return {
    letter,
    issues,
    drafts,
    hidden,
    isWriter,
    isSubscribed: !!subscription,
    writer: people[letter.author_id],
  };
}
type NewsletterData = NonNullable<Awaited<ReturnType<typeof readNewsletter>>>;

/** One newsletter with its issues, for its readers and its writer. */
export function NewsletterScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId()!;
  // This `busy` belongs to the edit sheet. The page has its own, so saving details does not make
  // the subscribe button look busy.
  const { write, busy } = useWrite();
  const [isEditing, setEditing] = useState(false);
  const load = useLoad(['newsletter', id], () => readNewsletter(id, me));

  // Turned into a boolean because the sheet closes on true and stays open on false. The reload
  // brings the new title and cover to the page and the header.
  const save = async (details: NewsletterDetails) =>
    !!(await write('Could not save', () => updateNewsletter(id, details), { reload: load }));

  // Shows nothing until the data is there, as the role decides about the second icon. The link can
  // be copied by everyone.
  const headerRight = () =>
    load.data && (
      <HeaderIcons>
        <HeaderIcon icon="link-outline" label="Copy link" onPress={() => copyAppLink(`/newsletters/${id}`)} />
        {load.data.isWriter && (
          <HeaderIcon icon="settings-outline" label="Edit newsletter" onPress={() => setEditing(true)} />
        )}
      </HeaderIcons>
    );

  // The sheet stands beside `Loaded`, not within it, so its `initial` is undefined until the
  // newsletter has been read. The icon that opens it appears only after that.
  return (
    <Screen>
      <Stack.Screen options={{ title: load.data?.letter.title ?? 'Newsletter', headerRight }} />
      <Loaded load={load} failure="Could not load this newsletter" missing={NOT_FOUND}>
        {(data) => <NewsletterPage {...data} load={load} />}
      </Loaded>
      <NewsletterInfoSheet
        visible={isEditing}
        title="Edit newsletter"
        saveLabel="Save"
        initial={load.data?.letter}
        busy={busy}
        onSave={save}
        onClose={() => setEditing(false)}
      />
    </Screen>
  );
}

/**
 * Draws what `readNewsletter` settled. `load` is typed as unknown data because only reloading
 * matters here; the data itself comes in as props.
 */
function NewsletterPage({
  letter,
  issues,
  drafts,
  hidden,
  writer,
  isWriter,
  isSubscribed,
  load,
}: NewsletterData & { load: Load<unknown> }) {
  const me = useMyUserId()!;
  const router = useRouter();
  // Shared by joining, leaving and deleting, so the subscription button shows as busy while its
  // own write runs.
  const { write, busy } = useWrite();

  // After the reload `isSubscribed` is true, which swaps the button, and `hidden` is 0, which
  // removes the notice about locked issues.
  const join = () => write('Could not subscribe', () => subscribe(me, letter.id), { reload: load });

  // Asks first, unlike `join`. Declining leaves everything as it was, with no write and no reload.
  async function leave() {
    const message = `You'll stop seeing new issues of ${letter.title} in your reading list.`;
    if (await confirmDestructive('Unsubscribe?', message, 'Unsubscribe'))
      await write('Could not unsubscribe', () => unsubscribe(me, letter.id), { reload: load });
  }

  // Passes no `load`, as there is nothing left to read after a delete. `dismissTo` goes back to
  // the list instead of pushing it, so the deleted newsletter's screen is not left underneath.
  async function remove() {
    const message = 'All its issues, claps and subscriptions are deleted. This can’t be undone.';
    if (!(await confirmDestructive('Delete this newsletter?', message))) return;
    if (await write('Could not delete it', () => deleteNewsletter(letter.id)))
      router.dismissTo('/newsletters');
  }

  // The first button depends on the role: writing comes before any subscription, so a writer is
  // never offered to subscribe to their own newsletter. The "Issues" heading stays even with an
  // empty list, where the line below it differs for writer and reader.
  return (
    <Page reload={load.reload} cover={<Cover url={letter.cover_url} icon="newspaper-outline" />}>
      <Words kind="large">{letter.title}</Words>
      <Byline
        id={letter.author_id}
        person={writer}
        label="Open the writer's profile"
        before="By "
        name={isWriter ? 'you' : personName(writer, 'someone')}
        after={countOf(letter.newsletter_subscriber_count ?? 0, 'subscriber')}
      />
      {!!letter.description && <Words>{letter.description}</Words>}
      {isWriter ? (
        <Button
          label="Write an issue"
          icon="create-outline"
          onPress={() => router.push(`/newsletters/write?newsletter=${letter.id}`)}
        />
      ) : isSubscribed ? (
        <Button label="Subscribed" icon="checkmark" kind="secondary" busy={busy} onPress={leave} />
      ) : (
        <Button label="Subscribe — free" icon="mail-outline" busy={busy} onPress={join} />
      )}
      {drafts.length > 0 && <PageLabel text="Drafts — only you can see these" />}
      {drafts.map((draft) => (
        <IssueCard key={draft.id} issue={draft} />
      ))}
      <PageLabel text="Issues" />
      {issues.map((issue) => (
        <IssueCard key={issue.id} issue={issue} />
      ))}
      {!issues.length && (
        <Words kind="muted">
          {isWriter ? 'Nothing published yet. Write your first issue.' : 'No issues yet.'}
        </Words>
      )}
      {hidden > 0 && (
        <Notice
          icon="lock-closed"
          text={`${hidden} more ${hidden === 1 ? 'issue is' : 'issues are'} for subscribers only. Subscribe (it’s free) to read ${hidden === 1 ? 'it' : 'them'}.`}
        />
      )}
      {isWriter && <EndButton label="Delete newsletter" onPress={remove} />}
    </Page>
  );
}
