/*
 * Posts stories together with their poll or question, and reads and fills in those stickers
 * afterwards. A story and its stickers are separate rows written one after the other, so posting
 * takes the story back when a sticker fails. Listeners from the stories module hear of a post only
 * once everything is stored. Votes refer to an option by its index in the stored list, which ties
 * voting, counting and the player's extras together.
 */
import { made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { uuid } from '@/platform/random';
import type { UserBrief } from '@/queries/people/people';
import { type StoryAudience, storiesChanged, withdrawStory } from '@/queries/people/stories';

export interface StoryMedia {
  url: string;
  type: 'image' | 'video';
  /**
   * Counts only together with `clipEndMs`; a start alone is not stored.
   */
  clipStartMs?: number;
  clipEndMs?: number;
}

export interface StickerInput {
  poll?: { question: string; options: string[] } | null;
  question?: { prompt: string } | null;
}

export interface StoryPollRow {
  id: string;
  story_id: string;
  question: string;
  options: string[];
}

export interface StoryQuestionRow {
  id: string;
  story_id: string;
  prompt: string;
}

/** What the player needs beside the stories: by story, and my votes by poll. */
export interface StoryExtras {
  audience: Record<string, string>;
  polls: Record<string, StoryPollRow>;
  questions: Record<string, StoryQuestionRow>;
  myVotes: Record<string, number>;
}

const POLL = 'id, story_id, question, options';
const QUESTION = 'id, story_id, prompt';
const PERSON = 'users(id, display_name, username, avatar_url)';
/**
 * The cap for the lists of voters and of answers. Totals must come from `getPollCounts`, since a
 * list may be cut off.
 */
const LISTED_AT_MOST = 200;

/** Posts a story with its stickers and gives its id. After a failure it is there only if the line broke midway. */
export async function postStory(
  me: string,
  media: StoryMedia,
  caption: string | null,
  audience: StoryAudience,
  { poll, question }: StickerInput = {},
  id = uuid(),
): Promise<string> {
  // The clip columns are sent as a pair or not at all. An end of 8000 without a start stores 0 to
  // 8000.
  const row = {
    id,
    user_id: me,
    media_url: media.url,
    media_type: media.type,
    caption: caption?.trim() || null,
    audience,
    ...(media.clipEndMs !== undefined && {
      clip_start_ms: media.clipStartMs ?? 0,
      clip_end_ms: media.clipEndMs,
    }),
  };
  // The story goes in before its stickers, since both carry its id.
  await unwrap(supabase.from('stories').insert(row));
  // A missing sticker leaves `null` or `undefined` here, which `Promise.all` passes through. Blank
  // options are dropped before storing, which shifts the indexes: "Yes", " ", "No" is stored as
  // "Yes", "No", and a vote for "No" is 1, not 2.
  const answers = await Promise.all([
    poll &&
      supabase.from('story_polls').insert({
        story_id: id,
        question: poll.question.trim(),
        options: poll.options.map((option) => option.trim()).filter(Boolean),
      }),
    question && supabase.from('story_questions').insert({ story_id: id, prompt: question.prompt.trim() }),
  ]);
  // Supabase reports a refusal inside the answer instead of rejecting, so each answer has to be
  // looked at. If both stickers failed, the poll's error is the one found.
  const error = answers.find((answer) => answer?.error)?.error;
  if (!error) return storiesChanged(id);
  // Without this, the story would stay up lacking a sticker its author had added. The caller still
  // gets the sticker's error, not the outcome of the withdrawal.
  await withdrawStory(id);
  throw error;
}

export async function getStoryExtras(storyIds: string[], me: string): Promise<StoryExtras> {
  const [stories, polls, questions] = await Promise.all([
    unwrap(supabase.from('stories').select('id, audience').in('id', storyIds)),
    unwrap(supabase.from('story_polls').select(POLL).in('story_id', storyIds)),
    unwrap(supabase.from('story_questions').select(QUESTION).in('story_id', storyIds)),
  ]);
  // Only builds the query. Supabase sends it when it is awaited, so without polls no request for
  // votes goes out.
  const mine = supabase.from('story_poll_votes').select('poll_id, option_index').eq('user_id', me);
  const votes = polls.length
    ? await unwrap(
        mine.in(
          'poll_id',
          polls.map(({ id }) => id),
        ),
      )
    : [];
  // Polls and questions are keyed by story, votes by poll. To find my vote for a story, look up
  // its poll first, then use that poll's id in `myVotes`. A vote of 0 is the first option, so test
  // for `undefined`, not for falsiness.
  return {
    audience: Object.fromEntries(stories.map((story) => [story.id, story.audience])),
    polls: Object.fromEntries(polls.map((poll) => [poll.story_id, poll])),
    questions: Object.fromEntries(questions.map((question) => [question.story_id, question])),
    myVotes: Object.fromEntries(votes.map((vote) => [vote.poll_id, vote.option_index])),
  };
}

/** `counted` is false when I had voted already, on another device. */
export async function voteOnStoryPoll(pollId: string, me: string, option: number) {
  const { error } = await supabase
    .from('story_poll_votes')
    .insert({ poll_id: pollId, user_id: me, option_index: option });
  // 23505 is Postgres's code for a broken unique constraint, here a second vote. It comes back as
  // not counted and without an error; other failures are not counted either but keep theirs.
  return { counted: !error, error: error?.code === '23505' ? null : error };
}

/** The votes for each option, in the options' order. */
export async function getPollCounts(poll: StoryPollRow): Promise<number[]> {
  const rows = await unwrap(supabase.rpc('story_poll_counts', { p_poll: poll.id }));
  // Options that have no row in the answer count as 0. With three options and rows for index 0 (4
  // votes) and index 2 (1 vote), this gives 4, 0, 1.
  return poll.options.map((_, index) => rows.find((row) => row.option_index === index)?.votes ?? 0);
}

/**
 * The caller brings the id, so a repeated try can send the same one instead of adding a second
 * answer.
 */
export const answerStoryQuestion = (questionId: string, me: string, text: string, id: string) =>
  made(
    supabase
      .from('story_question_answers')
      .insert({ id, question_id: questionId, user_id: me, answer: text.trim() }),
  );

export interface PollVoterRow {
  user_id: string;
  option_index: number;
  users: UserBrief | null;
}

export interface QuestionAnswerRow {
  id: string;
  user_id: string;
  answer: string;
  created_at: string;
  users: UserBrief | null;
}

/**
 * A sticker the story doesn't have comes back as `null`. `maybeSingle` takes more than one row for
 * an error, so this relies on one poll and one question per story at most.
 */
export async function getStoryStickers(
  storyId: string,
): Promise<{ poll: StoryPollRow | null; question: StoryQuestionRow | null }> {
  const [poll, question] = await Promise.all([
    unwrap(supabase.from('story_polls').select(POLL).eq('story_id', storyId).maybeSingle()),
    unwrap(supabase.from('story_questions').select(QUESTION).eq('story_id', storyId).maybeSingle()),
  ]);
  return { poll, question };
}

export const listPollVoters = (pollId: string): Promise<PollVoterRow[]> =>
  unwrap(
    supabase
      .from('story_poll_votes')
      .select(`user_id, option_index, ${PERSON}`)
      .eq('poll_id', pollId)
      .order('voted_at', { ascending: false })
      .limit(LISTED_AT_MOST),
  );

export const listQuestionAnswers = (questionId: string): Promise<QuestionAnswerRow[]> =>
  unwrap(
    supabase
      .from('story_question_answers')
      .select(`id, user_id, answer, created_at, ${PERSON}`)
      .eq('question_id', questionId)
      .order('created_at', { ascending: false })
      .limit(LISTED_AT_MOST),
  );
