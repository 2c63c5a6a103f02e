/*
 * Checks the pure helpers that clean choices, turn entered values into answers and sum answers up.
 * Two small builders supply the data: `question` varies only in its kind, and `said` makes the
 * answer row expected from `answerTo` or fed to the summaries.
 */
import { expect, test } from 'vitest';
import type { Question, QuestionKind } from '@/queries/workspace/forms';
import { answerTo, averageRating, optionsFor, tally } from './questions';

/**
 * Options are present even for text kinds, which must ignore them.
 */
const question = (kind: QuestionKind): Question => ({
  id: 'q',
  prompt: '?',
  kind,
  required: true,
  options: ['A', 'B'],
});
const said = (value: string | string[]) =>
  Array.isArray(value)
    ? { question_id: 'q', answer: null, answer_multi: value }
    : { question_id: 'q', answer: value, answer_multi: null };

test('choices are kept once, and only by kinds that have them', () => {
  expect(optionsFor('checkbox', [' Red', 'Red', '', 'Blue'])).toEqual(['Red', 'Blue']);
  expect(optionsFor('short_text', ['Red', 'Blue'])).toEqual([]);
});

// The third column is what should be sent, with null for no answer at all. Remaining ticks keep
// the order they were entered in, hence B before A.
test.each<[QuestionKind, string | string[], string | string[] | null]>([
  ['short_text', '  ', null],
  ['long_text', ' Hi ', 'Hi'],
  ['checkbox', [], null],
  ['checkbox', ['B', 'Gone', 'A'], ['B', 'A']],
  ['multiple_choice', 'Gone', null],
  ['scale', 'typed before the kind changed', null],
])('%s with %j', (kind, entered, sent) => {
  expect(answerTo(question(kind), { q: entered })).toEqual(sent && said(sent));
});

// The answer holding only "Gone" matches no option but still counts as one of four, so A gets 3 /
// 4 = 75 percent.
test('ticks are counted against all answers, bars against the most ticked', () => {
  expect(tally(question('checkbox'), [['A'], ['A', 'B'], ['A', 'B'], ['Gone']].map(said))).toEqual([
    { option: 'A', count: 3, percent: 75, share: 1 },
    { option: 'B', count: 2, percent: 50, share: 2 / 3 },
  ]);
});

// The "x" and "9" are dropped, leaving 13 / 3. The second case is 87 / 20 = 4.35, which
// `toFixed(1)` alone would turn into 4.3.
test.each([
  [['5', '4', '4', 'x', '9'], '4.3'],
  [[...Array(13).fill('4'), ...Array(7).fill('5')], '4.4'],
  [[], '–'],
])('the mean of ratings (%#)', (ratings, mean) => expect(averageRating(ratings.map(said)).mean).toBe(mean));
