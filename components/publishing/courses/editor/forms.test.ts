/*
 * Checks the rules of the lesson and question forms with tables of input and outcome.
 * toMatchObject compares just the fields a row names, so a row can leave the rest out.
 */
import { expect, test } from 'vitest';
import { checkQuestion, lessonFields, lessonForm, withoutAnswer } from './forms';

test.each([
  [
    { url: ' example.org/a b ', minutes: '007' },
    { video_url: 'https://example.org/a%20b', duration_s: 420 },
  ],
  [
    { url: 'HTTP://example.org', minutes: '0' },
    { video_url: 'HTTP://example.org', duration_s: null },
  ],
  [{ url: 'javascript:alert(1)' }, { video_url: 'https://javascript:alert(1)' }],
  [
    { url: ' ', content: ' \n' },
    { video_url: null, content_md: null, duration_s: null },
  ],
])('a lesson typed as %j', (typed, saved) => {
  expect(lessonFields({ ...lessonForm(), ...typed })).toMatchObject(saved);
});

// With the blank middle answer dropped, the mark moves from 2 to 1. "a " trims to a second "a", so
// the mark lands on the first.
test.each([
  [['a', ' ', 'c'], 2, { fields: { options: ['a', 'c'], correct_idx: 1 } }],
  [['a', 'a '], 1, { fields: { correct_idx: 0 } }],
  [['a', ' ', 'c'], 1, { title: 'Pick the right answer' }],
  [['a', ' '], 0, { title: 'Almost there' }],
])('answers %j with number %i marked', (options, correct_idx, outcome) => {
  expect(checkQuestion({ prompt: 'Which?', options, correct_idx })).toMatchObject(outcome);
});

// Answer "c" is marked at 2. Removing a neighbour must keep it marked; removing it falls back to
// the first, "a".
test.each([
  [0, 'c'],
  [2, 'a'],
  [3, 'c'],
])('without answer %i the right one is %s', (index, right) => {
  const { options, correct_idx } = withoutAnswer(
    { prompt: '', options: ['a', 'b', 'c', 'd'], correct_idx: 2 },
    index,
  );
  expect(options[correct_idx]).toBe(right);
});
