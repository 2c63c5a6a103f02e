/*
 * Checks the bookmark helpers on plain values, without rendering a screen.
 */
import { expect, test } from 'vitest';
import { matches, mayOpen, tagsOf, visibleHost } from './bookmarks';

test.each([
  ['www.example.org/page', 'example.org', true],
  ['http://example.org:8080/x', 'example.org:8080', true],
  ['mailto:ben@example.org', 'mailto:ben@example.org', true],
  [' JavaScript:alert(1)', ' JavaScript:alert(1)', false],
  ['intent://scan', 'scan', false],
])('%s', (address, host, opens) => expect([visibleHost(address), mayOpen(address)]).toEqual([host, opens]));

test('tags stay as typed, without blank ones', () =>
  expect(tagsOf('Work, ,read , Work')).toEqual(['Work', 'read', 'Work']));

test('a search finds what only the notes hold', () => {
  const link = { id: '1', url: 'https://example.org', title: null, tags: [], notes: 'For the Trip' };
  // The query is trimmed and ignores case; a null title is skipped, not searched as the word
  // "null".
  expect([matches(link, ' TRIP '), matches(link, 'null')]).toEqual([true, false]);
});
