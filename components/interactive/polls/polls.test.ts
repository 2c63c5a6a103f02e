/*
 * Tests the plain functions behind the poll form and the poll card, without rendering or queries.
 * Two small builders supply a complete form and a bare view, and each case overrides only the
 * fields it is about. The card cases pass their own time, so they don't depend on the real clock.
 */
import { describe, expect, it } from 'vitest';
import { readPoll, shareOf } from '@/components/interactive/polls/pollCard';
import {
  EMPTY_POLL,
  pollSettings,
  readPollForm,
  withoutOption,
} from '@/components/interactive/polls/pollForm';
import type { PollView } from '@/queries/interactive/polls';

/**
 * The base can be sent as it stands, so a case that can't be sent owes it to its own change.
 */
const form = (change: object) => ({
  ...EMPTY_POLL,
  question: 'Where?',
  options: ['Here', 'There'],
  ...change,
});

describe('the form of a poll', () => {
  // In the last case the mark sits on a blank row, which is dropped, so the quiz has no right
  // answer even though correctRow is set.
  it.each([
    [{}, true],
    [{ question: '  ' }, false],
    [{ options: ['Here', ' '] }, false],
    [{ options: ['Here', ' here '] }, false],
    [{ quiz: true }, false],
    [{ quiz: true, correctRow: 1 }, true],
    [{ quiz: true, options: ['Here', 'There', ''], correctRow: 2 }, false],
  ])('%o can be sent: %s', (change, can) => expect(readPollForm(form(change)).canSend).toBe(can));

  it('counts the right answer among those that are sent', () => {
    // Row 2 becomes index 1 once the blank row is gone. revote is on in EMPTY_POLL, so its false
    // below comes from the quiz rule.
    const quiz = form({ quiz: true, options: ['a', '', 'c'], correctRow: 2, multi: true, addOptions: true });
    expect(readPollForm(quiz).options).toEqual(['a', 'c']);
    expect(pollSettings(quiz)).toMatchObject({
      correctIndex: 1,
      multi: false,
      addOptions: false,
      revote: false,
    });
  });

  // One row before the mark, the marked row itself and one after it: the mark moves up, is cleared
  // or stays.
  it.each([
    [0, 1],
    [2, null],
    [3, 2],
  ])('the mark on the third row after row %i went: %s', (row, marked) => {
    // More than two rows are needed, since withoutOption returns a shorter form unchanged.
    const quiz = form({ options: ['a', 'b', 'c', 'd'], correctRow: 2 });
    expect(withoutOption(quiz, row).correctRow).toBe(marked);
  });
});

/**
 * Fields left out, such as closed and is_quiz, are undefined and read as false. The cast through
 * unknown lets the partial object stand in for a whole view.
 */
const view = (change: Partial<PollView>) =>
  ({
    creator_id: 'them',
    my_option_ids: [],
    allow_revote: true,
    total_voters: 0,
    closes_at: null,
    options: [],
    ...change,
  }) as unknown as PollView;

describe('the card of a poll', () => {
  // The last case closes at exactly the time passed as now, which fixes that this instant counts
  // as closed and that the hint about hidden results then goes away.
  it.each([
    [{}, true, null],
    [{ allow_multi: true }, true, 'Choose one or more answers'],
    [{ my_option_ids: ['a'], allow_revote: false }, false, "Votes can't be changed"],
    [{ my_option_ids: ['a'], is_quiz: true }, false, null],
    [{ hide_results: true }, true, 'Results show when the poll closes'],
    [{ hide_results: true, creator_id: 'me' }, true, 'Only you see results until the poll closes'],
    [{ closes_at: '2026-01-01T00:00:00Z', hide_results: true }, false, null],
  ])('%o: can vote %s, says %s', (change, canVote, hint) =>
    expect(readPoll(view(change), 'me', Date.parse('2026-01-01T00:00:00Z'), null)).toMatchObject({
      canVote,
      hint,
    }),
  );

  it('offers to send a choice only while it differs from the recorded one', () => {
    const voted = view({ allow_multi: true, my_option_ids: ['a', 'b'] });
    // The ids b, a equal the recorded a, b, while an empty set counts as a change; otherwise
    // taking all votes back could not be submitted.
    const changed = (...ids: string[]) => readPoll(voted, 'me', 0, new Set(ids)).choiceChanged;
    expect([changed('b', 'a'), changed('a'), changed()]).toEqual([false, true, true]);
  });

  it('shares add up to one when people chose several', () => {
    // Three votes in all: 2/3 and 1/3 round to 67 and 33, and the null count is taken as 0.
    const options = [{ votes: 2 }, { votes: 1 }, { votes: null }] as PollView['options'];
    const shares = options.map((option) => Math.round(shareOf(option, view({ options })) * 100));
    expect(shares).toEqual([67, 33, 0]);
  });
});
