/*
 * Checks the plain functions behind the board: the order of tasks in a column, sums of time, the
 * limits of typed minutes and the comparison of edits. Rows are built with just the fields that
 * each function reads and cast to the full type.
 */
import { expect, test } from 'vitest';
import type { ProjectTaskRow, TimeEntryRow } from '@/queries/workspace/projects';
import { changesTo, loggableMinutes, tasksIn, totalMinutes } from './board';

test('a task whose column is gone shows in the first, by position and then by age', () => {
  const columns = ['first', 'second'].map((id, position) => ({ id, name: id, position }));
  // The day sets the age, which matters only between equal positions: b and c both stand at 3, and
  // b is a day older. The youngest, a, still leads with position 0.
  const task = (id: string, column_id: string | null, position: number, day: number) =>
    ({ id, column_id, position, created_at: `2030-01-0${day}` }) as ProjectTaskRow;
  const tasks = [
    task('c', 'gone', 3, 2),
    task('x', 'second', 0, 1),
    task('b', 'first', 3, 1),
    task('a', null, 0, 9),
  ];
  expect(tasksIn({ tasks, columns }, 'first').map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});

// With now at 10:00 the entries give 1.5, 0 and 30 minutes, together 31.5.
test('a running timer counts until now, and an end before its start as nothing', () => {
  const at = (time: string) => `2030-01-01T${time}Z`;
  const entry = (from: string, to?: string) =>
    ({ started_at: at(from), ended_at: to ? at(to) : null }) as TimeEntryRow;
  expect(
    totalMinutes(
      [entry('09:58:30'), entry('09:00', '08:00'), entry('07:00', '07:30')],
      Date.parse(at('10:00')),
    ),
  ).toBe(31.5);
});

// Both bounds are tried: 1440 passes and 1441 does not. Parsing stops at the first character that
// is no digit, so "90m" gives 90.
test('between a minute and a day can be logged', () => {
  expect(['0', '1441', 'abc', '-5', '1440', '90m'].map(loggableMinutes)).toEqual([
    null,
    null,
    null,
    null,
    1440,
    90,
  ]);
});

test('only what was edited is sent, however a time is written', () => {
  const opened = {
    title: 'Paint',
    description: null,
    assignee_id: 'ben',
    due_at: '2030-01-01T10:00:00+00:00',
    done_at: '2030-01-01',
  };
  // The due time is the same moment in another notation, and the task is done in both, on
  // different days. Neither may count as an edit.
  const same = { ...opened, due_at: '2030-01-01T10:00:00.000Z', done_at: '2030-01-02' };
  expect(changesTo(opened, same)).toEqual({});
  // Each field differs, and the nulls must come through as values, since they clear what was
  // stored.
  const changes = { title: 'Walls', description: 'Blue', assignee_id: null, due_at: null, done_at: null };
  expect(changesTo(opened, changes)).toEqual(changes);
});
