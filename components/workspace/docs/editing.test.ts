/*
 * Checks how the editing state settles when typing, own saves and the saves of others cross each
 * other. The states are plain values, so each case is built by hand and compared whole.
 */
import { expect, test } from 'vitest';
import { hasUnsaved, received, stored, takeOver } from './editing';

/**
 * The second fills one digit of the time, so it must stay between 0 and 9; a higher one is a later
 * version.
 */
const version = (second: number, body_md: string) => ({
  title: 'Plan',
  body_md,
  updated_at: `2030-01-01T10:00:0${second}.123456+00:00`,
  last_edited_by: null,
});
const text = (body: string, title = 'Plan') => ({ title, body });
const clean = takeOver(version(1, 'one'));
const typing = (body: string, title?: string) => ({ ...clean, typed: text(body, title) });

test("another's save replaces a clean text, waits beside typing, and an old one changes nothing", () => {
  const theirs = version(2, 'theirs');
  expect(received(clean, theirs)).toEqual(takeOver(theirs));
  expect(received(typing('mine'), theirs)).toEqual({ ...typing('mine'), newer: theirs });
  // `toBe` asks for the very same object: an echo must not even produce a new state.
  expect(received(clean, version(1, 'echo'))).toBe(clean);
});

test('what is typed while a save is under way stays, as unsaved', () => {
  // The title is still what was sent, so it takes the stored 'Plan' without its spaces, while the
  // body has moved on and stays.
  const after = stored(typing('two, three', ' Plan '), version(2, 'two'), text('two', ' Plan '));
  expect(after).toEqual({ saved: version(2, 'two'), typed: text('two, three'), newer: null });
  expect(hasUnsaved(after)).toBe(true);
});

test('a save drops the version that it overwrote, but not one that came after it', () => {
  const overwritten = received(typing('mine'), version(2, 'theirs'));
  expect(stored(overwritten, version(3, 'mine'), text('mine'))).toEqual(takeOver(version(3, 'mine')));
  // Second 4 is later than the save at 3, and nothing is unsaved by then, so their text takes
  // over.
  const overtaken = received(typing('mine'), version(4, 'theirs'));
  expect(stored(overtaken, version(3, 'mine'), text('mine'))).toEqual(takeOver(version(4, 'theirs')));
});
