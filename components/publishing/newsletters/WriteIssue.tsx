/*
 * Lets the writer of a newsletter write, save, publish and delete an issue. `readDesk` loads the
 * newsletter and perhaps the issue, and answers null unless the user is the author, which shows
 * the locked message instead of the form. `IssueForm` then copies the issue into its own state.
 * Drafts, changes and publishing all go through `save`, which remembers the id it gets back so
 * that the next save concerns the same issue.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { FORMAT_HINT } from '@/components/publishing/body/lightMarkdown';
import { EndButton, Page, PageBar, ParentName, WideButton } from '@/components/publishing/Page';
import { Card } from '@/components/ui/display/Card';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import {
  deleteIssue,
  getIssue,
  getNewsletter,
  type NewsletterIssueRow,
  type NewsletterRow,
  saveIssue,
} from '@/queries/publishing/newsletters';

/**
 * Also shown when the issue or newsletter wasn't found, because `readDesk` answers null in those
 * cases too.
 */
const LOCKED = {
  icon: 'lock-closed-outline',
  title: "You can't edit this",
  body: "Only the newsletter's writer can write and edit its issues.",
} as const;

async function readDesk(me: string, newsletterId?: string, issueId?: string) {
  const issue = issueId ? await getIssue(issueId) : null;
  // With an issue id, the newsletter comes from the issue itself and the `newsletter` parameter is
  // ignored, so the two can't disagree. An issue that isn't found leaves no id, and the result is
  // null.
  const id = issueId ? issue?.newsletter_id : newsletterId;
  const letter = id ? await getNewsletter(id) : null;
  return letter?.author_id === me ? { letter, issue } : null;
}

/** The editor of an issue: a new one for `newsletter`, or the `issue` that exists. */
export function WriteIssue() {
  const { newsletter, issue } = useLocalSearchParams<{ newsletter?: string; issue?: string }>();
  const me = useMyUserId()!;
  // The form takes its starting values from this answer when it mounts. A later answer would not
  // reach the fields, so the desk is loaded with `useLoadOnce`.
  const load = useLoadOnce(['issue-desk', newsletter, issue], () => readDesk(me, newsletter, issue));
  return (
    <Screen>
      {!load.data && <Stack.Screen options={{ title: 'Write' }} />}
      <Loaded load={load} failure="Could not open the editor" missing={LOCKED}>
        {(desk) => <IssueForm {...desk} />}
      </Loaded>
    </Screen>
  );
}

function IssueForm({ letter, issue }: { letter: NewsletterRow; issue: NewsletterIssueRow | null }) {
  const router = useRouter();
  const goBack = () => leave(`/newsletters/${letter.id}`);
  const { write, busy, isBusy } = useWrite();
  const withId = useNewId();
  // Null until a new issue is first saved. After that it is handed to `saveIssue` on each save,
  // and its presence also brings up the delete button and the "Edit draft" title.
  const [id, setId] = useState(issue?.id ?? null);
  const [headline, setHeadline] = useState(issue?.title ?? '');
  const [story, setStory] = useState(issue?.body_md ?? '');
  const [cover, setCover] = useState(issue?.cover_url ?? null);
  const [isUploading, setUploading] = useState(false);
  const [isPremium, setPremium] = useState(issue?.is_premium ?? false);
  // Set when a try to publish came back without an id. The issue may be published all the same, so
  // `saveDraft` checks before it calls the issue a draft.
  const [mayBeOut, setMayBeOut] = useState(false);
  // Taken from the loaded issue, so it doesn't change while the form is open. Publishing from here
  // leaves the editor instead of switching its buttons.
  const wasPublished = !!issue?.published_at;
  // Spaces alone don't count as a headline or story. An upload in progress blocks saving too,
  // since `cover` might not hold the new picture yet.
  const canSave = !!headline.trim() && !!story.trim() && !busy && !isUploading;

  /** Answers the issue's id, when it was saved. */
  async function save(publishing: boolean) {
    // Only the saved copy is trimmed; the text fields keep what was typed.
    const fields = { title: headline.trim(), body_md: story.trim(), cover_url: cover, is_premium: isPremium };
    // `id` is null for an issue not saved before, and `newId` is passed along for that case. The
    // key tells the two kinds of save apart, so that only the pressed button shows as busy.
    const answer = await write(
      'Could not save the issue',
      () => withId(letter.id, (newId) => saveIssue(letter.id, id, fields, publishing, newId)),
      { key: publishing ? 'publish' : 'save' },
    );
    // The answer holds a list of rows. A failed write and an empty list both give undefined here,
    // and callers treat that as not saved.
    const saved = answer?.value.data[0]?.id;
    if (saved) setId(saved);
    else if (publishing) setMayBeOut(true);
    return saved;
  }

  // Replaces the editor in the history, so going back doesn't return to a form that still takes
  // the issue for a draft.
  function showPublished(issueId: string) {
    showAlert('Published', 'Your subscribers will see it in their reading list.');
    router.replace(`/newsletters/issue/${issueId}`);
  }

  // The usual draft save needs no second read. Only after an unanswered try to publish is the
  // stored issue fetched, and if it has a publishing date the user is told so and taken to it.
  async function saveDraft() {
    const saved = await save(false);
    if (!saved) return;
    // A try to publish may have arrived though its answer didn't, and the issue is then no draft.
    const stored = mayBeOut ? await getIssue(saved).catch(() => null) : null;
    if (stored?.published_at) showPublished(saved);
    else showAlert('Draft saved', 'Only you can see it. Publish when it’s ready.');
  }

  async function publish() {
    const message = isPremium
      ? 'Only subscribers will be able to read it.'
      : 'Everyone can read it; subscribers see it in their reading list.';
    // `saved` is false when the user declines and undefined when the save fails. Either way the
    // editor stays open with its text.
    const saved =
      (await confirmAction({ title: 'Publish this issue?', message, action: 'Publish' })) &&
      (await save(true));
    if (saved) showPublished(saved);
  }

  async function remove(issueId: string) {
    if (
      !(await confirmDestructive(
        wasPublished ? 'Delete this issue?' : 'Delete this draft?',
        'This can’t be undone.',
      ))
    )
      return;
    // Goes back to the newsletter's page only when the delete went through, and closes the screens
    // above it, which may show the deleted issue.
    if (await write('Could not delete it', () => deleteIssue(issueId)))
      router.dismissTo(`/newsletters/${letter.id}`);
  }

  // `wasPublished` decides between one button and two. A published issue offers only "Save
  // changes", which leaves the editor after a successful save, whereas "Save draft" stays in it.
  // The title and the delete button go by `id` as well, so they change as soon as a new issue has
  // been saved once.
  return (
    <>
      <Stack.Screen options={{ title: wasPublished ? 'Edit issue' : id ? 'Edit draft' : 'New issue' }} />
      <Page>
        <ParentName name={letter.title} />
        <TextField
          label="Headline"
          placeholder="What's this issue about?"
          autoFocus={!issue}
          maxLength={160}
          value={headline}
          onChangeText={setHeadline}
        />
        <CoverPicker icon="newspaper-outline" value={cover} onChange={setCover} onUploading={setUploading} />
        <TextField
          label="Story"
          placeholder="Write your issue…"
          hint={FORMAT_HINT}
          multiline
          minHeight={280}
          maxLength={60_000}
          value={story}
          onChangeText={setStory}
        />
        <Card padded={false}>
          <Row
            title="Subscribers only"
            subtitle="Only people who subscribe (free) can read it."
            accessibilityLabel="Subscribers only"
            on={isPremium}
            onChange={setPremium}
          />
        </Card>
        {!!id && (
          <EndButton label={wasPublished ? 'Delete issue' : 'Delete draft'} onPress={() => remove(id)} />
        )}
      </Page>
      <PageBar>
        {wasPublished ? (
          <WideButton
            label="Save changes"
            disabled={!canSave}
            busy={isBusy('save')}
            onPress={async () => (await save(false)) && goBack()}
          />
        ) : (
          <>
            <WideButton
              label="Save draft"
              kind="secondary"
              disabled={!canSave}
              busy={isBusy('save')}
              onPress={saveDraft}
            />
            <WideButton
              label="Publish"
              icon="send"
              disabled={!canSave}
              busy={isBusy('publish')}
              onPress={publish}
            />
          </>
        )}
      </PageBar>
    </>
  );
}
