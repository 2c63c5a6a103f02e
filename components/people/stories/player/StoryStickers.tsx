/*
 * The poll and question stickers as they work in the player. On my own story, marked by
 * `onViewers`, they show results or a way to the answers; on others' they take a vote or an
 * answer. Both hold the story while the viewer is busy with them and release it through `onHold`.
 * What was voted, typed or answered is kept by the parent and comes back as props, so it outlasts
 * these components.
 */
import { Pressable } from 'react-native';
import {
  PollSticker,
  QuestionSticker,
  StickerNote,
  StickerPill,
  StickerResult,
  shareOf,
} from '@/components/people/stories/stickers';
import { IconButton } from '@/components/ui/IconButton';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { theme } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import {
  answerStoryQuestion,
  getPollCounts,
  type StoryPollRow,
  type StoryQuestionRow,
  voteOnStoryPoll,
} from '@/queries/people/storyStickers';

/** A vote of which this phone doesn't know the option. */
const CAST_ELSEWHERE = -1;

interface Common {
  me: string;
  /** Given on my own story: leads to who voted and answered. */
  onViewers?: () => unknown;
  /** Stops the story, and lets it go on. */
  onHold: (held: boolean) => void;
}

export function StoryPoll(
  props: Common & { poll: StoryPollRow; myVote?: number; onVoted: (option: number) => void },
) {
  const { poll, myVote, me, onViewers, onHold, onVoted } = props;
  // `CAST_ELSEWHERE` also counts as a vote here: results are shown, but as no option has index -1,
  // none is marked as chosen.
  const showsResults = !!onViewers || myVote !== undefined;
  // Counts aren't loaded before the viewer has voted. `onVoted` makes the parent pass `myVote`,
  // which enables this load.
  const counts = useLoad(['story-poll', poll.id], () => getPollCounts(poll), { enabled: showsResults });
  const { write, busy } = useWrite();
  // Counts of 3 and 1 make a total of 4, against which each option's share is taken. It is 0 while
  // nothing is loaded.
  const total = counts.data?.reduce((sum, count) => sum + count, 0) ?? 0;

  async function vote(option: number) {
    onHold(true);
    const voted = await write('Could not vote', () => voteOnStoryPoll(poll.id, me, option));
    // If the vote wasn't counted, the tapped option may not be the one on record, so it isn't
    // marked as mine. After a failed write `onVoted` isn't called and the options can be tapped
    // again.
    if (voted) onVoted(voted.value.counted ? option : CAST_ELSEWHERE);
    // Runs after a failure as well, or the story would stay stopped.
    onHold(false);
  }

  return (
    <PollSticker title={poll.question} onPress={onViewers}>
      {poll.options.map((text, option) =>
        showsResults ? (
          <StickerResult
            key={option}
            text={text}
            share={counts.data ? shareOf(counts.data[option] ?? 0, total) : undefined}
            chosen={option === myVote}
          />
        ) : (
          <Pressable
            key={option}
            accessibilityRole="button"
            accessibilityLabel={`Vote ${text}`}
            disabled={busy}
            onPress={() => vote(option)}
            style={busy && { opacity: 0.5 }}
          >
            <StickerPill text={text} />
          </Pressable>
        ),
      )}
      {counts.error && !counts.data ? (
        <StickerNote text="Could not load the votes" />
      ) : (
        onViewers && <StickerNote text={`${countOf(total, 'vote')} · tap to see who voted`} />
      )}
    </PollSticker>
  );
}

export function StoryQuestion(
  props: Common & {
    question: StoryQuestionRow;
    /**
     * Swaps the field for the "Answer sent" pill. On my own story `onViewers` takes precedence
     * over it.
     */
    answered: boolean;
    text: string;
    onChange: (text: string) => void;
    onAnswered: () => void;
  },
) {
  const { question, answered, text, me, onViewers, onHold, onChange, onAnswered } = props;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const answer = text.trim();

  async function send() {
    // The trimmed answer is both what the id is asked for and what is sent.
    const deliver = () => withId(answer, (id) => answerStoryQuestion(question.id, me, answer, id));
    // An empty answer or a failed write ends here, with the text still in place and the story
    // still held.
    if (!answer || !(await write('Could not send your answer', deliver))) return;
    onChange('');
    onAnswered();
    onHold(false);
  }

  // Focus holds the story, but losing it releases the hold only when the field is blank. So
  // putting the keyboard away with a half-written answer doesn't let the story run on.
  return (
    <QuestionSticker title={question.prompt} onPress={onViewers}>
      {onViewers ? (
        <StickerPill text="See answers" />
      ) : answered ? (
        <StickerPill done text="Answer sent" />
      ) : (
        <TextField
          placeholder="Type something…"
          returnKeyType="send"
          maxLength={500}
          value={text}
          onChangeText={onChange}
          onSubmitEditing={send}
          onFocus={() => onHold(true)}
          onBlur={() => !answer && onHold(false)}
          end={
            !!answer && (
              <IconButton
                icon="arrow-up-circle"
                label="Send answer"
                size={28}
                color={theme.white}
                disabled={busy}
                onPress={send}
              />
            )
          }
        />
      )}
    </QuestionSticker>
  );
}
