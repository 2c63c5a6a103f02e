import { made } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { MessagePoll } from '@/queries/chat/messages';
import { liveViews } from '@/queries/interactive/liveViews';

export type { MessagePoll };

/** Every poll message begins with this. */
export const POLL_PREFIX = '📊 ';
export const MAX_POLL_OPTIONS = 12;

interface PollVoter {
  id?: string;
  name: string;
  avatar_url: string | null;
}

export interface PollOptionView {
  id: string;
  text: string;
  position: number;
  added_by: string | null;
  /** `null` while the counts are hidden from me. */
  votes: number | null;
  /** Some of them; `null` when nobody is named. */
  voters: PollVoter[] | null;
}

/** A poll as it stands for me. */
export interface PollView {
  id: string;
  question: string;
  creator_id: string;
  options: PollOptionView[];
  my_option_ids: string[];
  total_voters: number;
  closed: boolean;
  closed_at: string | null;
  closes_at: string | null;
  is_quiz: boolean;
  correct_option_id: string | null;
  explanation: string | null;
  allow_multi: boolean;
  allow_revote: boolean;
  allow_add_options: boolean;
  is_anonymous: boolean;
  hide_results: boolean;
  results_visible: boolean;
}

export interface PollSettings {
  anonymous: boolean;
  multi: boolean;
  quiz: boolean;
  /** Place of the right answer among the options sent. */
  correctIndex: number | null;
  explanation: string;
  addOptions: boolean;
  hideResults: boolean;
  revote: boolean;
  closesAt: Date | null;
}

/** A second try under the same `messageId` makes no second poll. */
export function sendPoll(
  conversationId: string,
  question: string,
  options: string[],
  settings: PollSettings,
  messageId: string,
) {
  const { quiz } = settings;
  return made(
    supabase.rpc('send_poll', {
      p_message_id: messageId,
      p_conversation_id: conversationId,
      p_question: question.trim(),
      p_options: options.map((option) => option.trim()).filter(Boolean),
      p_settings: {
        anonymous: settings.anonymous,
        multi: !quiz && settings.multi,
        quiz,
        correct_index: quiz ? settings.correctIndex : null,
        explanation: (quiz && settings.explanation.trim()) || null,
        add_options: !quiz && settings.addOptions,
        hide_results: settings.hideResults,
        revote: !quiz && settings.revote,
        closes_at: settings.closesAt?.toISOString() ?? null,
      },
    }),
  );
}

/** The poll that belongs to a message, as the message's page would bring it. */
export const getPollForMessage = async (messageId: string) =>
  supabase
    .from('polls')
    .select(
      'id, message_id, question, poll_options(id, text, position), poll_votes(poll_id, option_id, user_id)',
    )
    .eq('message_id', messageId)
    .maybeSingle()
    .overrideTypes<MessagePoll & { message_id: string }, { merge: false }>();

const polls = liveViews<PollView>({
  table: 'polls',
  channel: 'poll',
  read: async (ids) => {
    const { data } = await supabase.rpc('get_poll_views', { p_poll_ids: ids });
    return data as PollView[] | null;
  },
  keyOf: (view) => view.id,
  rowOf: (id) => id,
  // The backend needs a moment to notice the time too.
  dueAt: (view) => (view.closed || !view.closes_at ? null : Date.parse(view.closes_at) + 1500),
});

/** A poll, kept current while its card is shown; `null` until it was read. */
export const usePollView = (pollId: string): PollView | null => polls.useView(pollId).view;

/** My whole new choice; none takes the vote back. The result is an error text. */
export function votePoll(pollId: string, optionIds: string[], me: string): Promise<string | null> {
  const vote = () => supabase.rpc('vote_poll', { p_poll_id: pollId, p_option_ids: optionIds });
  return polls.change(
    pollId,
    (view) => withVote(view, optionIds, me),
    async () => {
      const counted = await vote();
      if (!(counted.data as PollView | null)?.is_quiz) return counted;
      // A quiz tells its answer once the vote stands. Should that not arrive, the vote stands all the same.
      const told = await vote();
      return told.error ? counted : told;
    },
  );
}

/** A tap on an option where one may be chosen: a second tap takes the vote back. */
export function votePollOption(pollId: string, optionId: string, me: string): Promise<string | null> {
  const chosen = polls.get(pollId).view?.my_option_ids ?? [];
  const isOnlyChoice = chosen.length === 1 && chosen[0] === optionId;
  return votePoll(pollId, isOnlyChoice ? [] : [optionId], me);
}

export const closePoll = (pollId: string): Promise<string | null> =>
  polls.change(
    pollId,
    (view) => ({ ...view, closed: true, closed_at: new Date().toISOString() }),
    () => supabase.rpc('close_poll', { p_poll_id: pollId }),
  );

export const addPollOption = (pollId: string, text: string): Promise<string | null> =>
  polls.change(pollId, null, () =>
    supabase.rpc('add_poll_option', { p_poll_id: pollId, p_text: text.trim() }),
  );

/** The poll as it will look with this choice of mine. Who voted is left to the backend, except that I leave. */
function withVote(view: PollView, next: string[], me: string): PollView {
  const old = view.my_option_ids;
  return {
    ...view,
    my_option_ids: next,
    total_voters: Math.max(0, view.total_voters + Number(next.length > 0) - Number(old.length > 0)),
    options: view.options.map((option) => {
      const change = Number(next.includes(option.id)) - Number(old.includes(option.id));
      if (!change || option.votes === null) return option;
      return {
        ...option,
        votes: Math.max(0, option.votes + change),
        voters: change < 0 ? (option.voters?.filter((voter) => voter.id !== me) ?? null) : option.voters,
      };
    }),
  };
}

export function pollTimeLeft(closesAt: string, now: Date | number = Date.now()): string {
  const left = Date.parse(closesAt) - Number(now);
  if (left <= 0) return 'Closing…';
  const minutes = Math.ceil(left / 60_000);
  if (minutes < 60) return `Ends in ${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return minutes % 60 ? `Ends in ${hours}h ${minutes % 60}m` : `Ends in ${hours}h`;
  const days = Math.round(hours / 24);
  return `Ends in ${days} ${days === 1 ? 'day' : 'days'}`;
}
