/*
 * Works out what a poll's card shows and allows, and holds the helpers for order, shares and vote
 * counts that the card, its options and the voters sheet use. Nothing here keeps state or reads
 * the clock: the caller passes the time, so a poll runs out on screen only when readPoll is called
 * again with a later one.
 */
import type { PollOptionView, PollView } from '@/queries/interactive/polls';

/** What a poll's card shows and allows, for one reader at one moment. */
export function readPoll(view: PollView, me: string, now: number, unsent: ReadonlySet<string> | null) {
  // The closing instant itself already counts as closed.
  const closed = view.closed || (!!view.closes_at && Date.parse(view.closes_at) <= now);
  const voted = view.my_option_ids.length > 0;
  // A quiz answer is final, whatever allow_revote says.
  const mayRevote = !view.is_quiz && view.allow_revote;
  const canVote = !closed && (!voted || mayRevote);
  const isCreator = view.creator_id === me;
  const recorded = new Set(view.my_option_ids);
  // choiceChanged compares contents, not order: equal size and no unrecorded id mean no change, so
  // ticking an option and unticking it again takes the submit button away.
  return {
    closed,
    voted,
    canVote,
    isCreator,
    selection: unsent ?? recorded,
    choiceChanged:
      view.allow_multi &&
      !!unsent &&
      (unsent.size !== recorded.size || [...unsent].some((id) => !recorded.has(id))),
    revealed: view.is_quiz && !!view.correct_option_id,
    canAdd: !closed && !view.is_quiz && (view.allow_add_options || isCreator),
    canSeeVoters: !view.is_anonymous && view.total_voters > 0 && view.options.some(({ voters }) => voters),
    hint: hintOf(view, { closed, voted, mayRevote, canVote, isCreator }),
  };
}

function hintOf(
  view: PollView,
  is: { closed: boolean; voted: boolean; mayRevote: boolean; canVote: boolean; isCreator: boolean },
): string | null {
  // The first match wins, so hidden results are explained before anything about voting.
  if (!is.closed && view.hide_results)
    return is.isCreator ? 'Only you see results until the poll closes' : 'Results show when the poll closes';
  if (!is.closed && is.voted && !is.mayRevote) return view.is_quiz ? null : "Votes can't be changed";
  return is.canVote && view.allow_multi && !is.voted ? 'Choose one or more answers' : null;
}

/**
 * Sorts a copy, because sort reorders its array in place and this one belongs to the caller.
 */
export const byPosition = <Item extends { position: number }>(items: readonly Item[]): Item[] =>
  [...items].sort((a, b) => a.position - b.position);

/** Of all votes, so that the shares of a poll with several answers add up to one as well. */
export function shareOf(option: PollOptionView, view: PollView): number {
  const total = view.options.reduce((sum, { votes }) => sum + (votes ?? 0), 0);
  // Without any votes the share is 0, which avoids dividing by zero.
  return total ? (option.votes ?? 0) / total : 0;
}

export const votes = (count: number): string => `${count} ${count === 1 ? 'vote' : 'votes'}`;
