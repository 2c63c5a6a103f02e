/*
 * Shows the owner of a story who watched it, with the poll votes and question answers above that
 * list. Three loads run side by side: whether the story is mine, the viewers page by page, and the
 * sticker results. The ownership check wraps the list, and the results are the list's header, so
 * they scroll along with the viewers. Votes and answers load and fail apart from the viewers, so
 * trouble with one doesn't hide the other.
 */
import { Stack } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { PersonLink } from '@/components/people/profile/personLinks';
import { shareOf } from '@/components/people/stories/stickers';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { UnlessMissing } from '@/components/ui/load/UnlessMissing';
import { useLoad } from '@/components/ui/load/useLoad';
import { usePages } from '@/components/ui/load/usePages';
import { Screen } from '@/components/ui/Screen';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import {
  getStoryViewers,
  isStoryOf,
  STORY_VIEWERS_PAGE_SIZE,
  type StoryViewerRow,
} from '@/queries/people/stories';
import {
  getStoryStickers,
  listPollVoters,
  listQuestionAnswers,
  type PollVoterRow,
  type QuestionAnswerRow,
  type StoryPollRow,
} from '@/queries/people/storyStickers';

/** Who saw my story, and what they voted and answered. */
export function StoryViewersScreen({ storyId }: { storyId: string }) {
  const me = useMyUserId() ?? '';
  // My id is part of the key, so the answer for one account is never filed under another.
  const isMine = useLoad(['story-of', storyId, me], () => isStoryOf(storyId, me));
  // The `viewed_at` of the last row loaded is the cursor for the next page; the first page has no
  // last row and so passes undefined.
  const viewers = usePages(
    ['story-viewers', storyId],
    (last?: StoryViewerRow) => getStoryViewers(storyId, last?.viewed_at),
    STORY_VIEWERS_PAGE_SIZE,
  );
  const count = viewers.data?.length;
  // Counts the rows loaded so far, not all there are: 50 rows with more to come read "50+ views",
  // a single one "1 view". The title is set outside `UnlessMissing`, so it needs its own check to
  // keep the number from someone whose story this isn't.
  const title =
    count === undefined || isMine.data === false
      ? 'Views'
      : `${count}${viewers.more.isThere ? '+' : ''} ${count === 1 ? 'view' : 'views'}`;
  return (
    <Screen>
      <Stack.Screen options={{ title }} />
      <UnlessMissing load={isMine}>
        <LoadedList
          load={viewers}
          failure="Could not load the views"
          keyOf={(viewer) => viewer.user_id}
          header={<StickerResults storyId={storyId} />}
          empty={{
            icon: 'eye-off-outline',
            title: 'No one has viewed yet',
            body: "You'll see here who has watched your story",
          }}
          row={({ user_id, users, viewed_at }) => (
            <PersonLink
              id={user_id}
              person={users}
              otherwise="Unknown"
              size={42}
              subtitle={formatInboxTime(viewed_at)}
            />
          )}
        />
      </UnlessMissing>
    </Screen>
  );
}

/**
 * The stickers have to come first, because their ids are needed to ask for votes and answers.
 * Those two are then fetched together. A sticker that isn't there costs no request and gives an
 * empty list. If either request fails the whole result fails, so a poll is never shown as having
 * no votes just because they didn't load.
 */
async function getResults(storyId: string) {
  const { poll, question } = await getStoryStickers(storyId);
  const [votes, answers] = await Promise.all([
    poll ? listPollVoters(poll.id) : [],
    question ? listQuestionAnswers(question.id) : [],
  ]);
  return { poll, votes, question, answers };
}

function StickerResults({ storyId }: { storyId: string }) {
  const { data, error, reload } = useLoad(['story-results', storyId], () => getResults(storyId));
  // Results that are already there stay on screen when a later load fails; the notice is for
  // having nothing to show.
  if (error && !data)
    return (
      <Notice
        tone="muted"
        text="Could not load votes and answers."
        action="Try again"
        onAction={reload}
        style={styles.failure}
      />
    );
  // This covers both a story without stickers and results still loading, so the header takes no
  // room until there is something to put in it. The VIEWERS label goes with it, since it is needed
  // only to part the viewers from the results above.
  if (!data?.poll && !data?.question) return null;
  return (
    <View style={styles.results}>
      {data.poll && <PollResults poll={data.poll} votes={data.votes} />}
      {data.question && <Answers prompt={data.question.prompt} answers={data.answers} />}
      <SectionLabel>VIEWERS</SectionLabel>
    </View>
  );
}

/**
 * Votes refer to an option by its position in `poll.options`, so the order of that array must be
 * left as it is: sorting it for display would credit votes to the wrong option. The upper half
 * sums up the votes per option, the lower half names each voter with their choice.
 */
function PollResults({ poll, votes }: { poll: StoryPollRow; votes: PollVoterRow[] }) {
  const { accent } = useSurfaceColors();
  return (
    <>
      <SectionLabel>POLL</SectionLabel>
      <Card padded={false}>
        <Column style={styles.top}>
          <Words kind="title">{poll.question}</Words>
          {poll.options.map((text, option) => {
            const count = votes.filter((vote) => vote.option_index === option).length;
            // A whole percentage, used for both the text and the bar so that they agree: 2 of 3
            // votes give 67 and a bar at 0.67. Without votes it is 0.
            const share = shareOf(count, votes.length);
            // The position is the key, so two options with the same wording stay apart.
            return (
              <Column key={option} gap="xs">
                <Line>
                  <Words numberOfLines={1} style={styles.option}>
                    {text}
                  </Words>
                  <Words kind="muted">
                    {share}% · {count}
                  </Words>
                </Line>
                <ProgressBar value={share / 100} label={text} color={accent} />
              </Column>
            );
          })}
          {!votes.length && <Words kind="muted">No votes yet.</Words>}
        </Column>
        {votes.map(({ user_id, users, option_index }) => (
          <PersonLink
            key={user_id}
            id={user_id}
            person={users}
            size={28}
            subtitle={null}
            accessibilityLabel={`${personName(users)} voted ${poll.options[option_index] ?? ''}`}
            accessory={
              <Words tone="accent" numberOfLines={1} style={styles.choice}>
                {poll.options[option_index]}
              </Words>
            }
          />
        ))}
      </Card>
    </>
  );
}

/**
 * Rows are keyed by the answer's id, so several answers from one person can stand side by side;
 * the votes above are keyed by person and count on one vote each. The time moves into the title
 * because the subtitle holds the answer, which may run over several lines.
 */
const Answers = ({ prompt, answers }: { prompt: string; answers: QuestionAnswerRow[] }) => (
  <>
    <SectionLabel>QUESTION</SectionLabel>
    <Card padded={false}>
      <Column style={styles.top}>
        <Words kind="title">{prompt}</Words>
        {!answers.length && <Words kind="muted">No answers yet.</Words>}
      </Column>
      {answers.map(({ id, user_id, users, answer, created_at }) => (
        <PersonLink
          key={id}
          id={user_id}
          person={users}
          size={28}
          title={`${personName(users)} · ${formatInboxTime(created_at)}`}
          subtitle={answer}
          oneLine={false}
          accessory={null}
        />
      ))}
    </Card>
  </>
);

/**
 * `choice` is capped so that a long option leaves room for the voter's name beside it.
 */
const styles = StyleSheet.create({
  results: { paddingHorizontal: space.l },
  failure: { margin: space.l },
  top: { padding: space.l },
  option: { flex: 1 },
  choice: { maxWidth: '45%', fontWeight: '600' },
});
