/*
 * Pins the wording of the explore cards and the rounding of distances, mostly as tables of input
 * and expected text. The rows lean on edge cases: zero counts, missing values, the order in which
 * reasons win, and the points where units change.
 */
import { expect, test } from 'vitest';
import { formatDistance, usesMiles } from './distance';
import { forYouLine, suggestionReason, trendingLine } from './exploreLines';

/**
 * Each row is spread over this base, so a row without a `kind` is tested as a channel.
 */
const ITEM = { kind: 'channel', id: '1', title: 'News', avatar_url: null, starts_at: null };

test.each([
  [{ kind: 'community', recent_joins: 0, recent_posts: 1 }, '1 post'],
  [{ recent_joins: 2, recent_posts: 3 }, '2 new members · 3 posts'],
  [{ kind: 'event', recent_joins: 1, recent_posts: 9 }, '1 new RSVP'],
])('trending %j', (item, line) => expect(trendingLine({ ...ITEM, ...item })).toBe(line));

test.each([
  [
    { reason: 'interest', matched: ['Music', 'Art', 'Tea'], members: 1 },
    'Because you like Music & Art · 1 subscriber',
  ],
  [{ kind: 'community', reason: 'other', matched: null, members: 5 }, 'Popular · 5 members'],
])('for you %j', (item, line) => expect(forYouLine({ ...ITEM, ...item })).toBe(line));

// Rows with two hints fix the priority: the earlier reason wins and the other goes unmentioned.
test.each([
  [{ mutual_groups: 1, mutual_contacts: 3 }, '1 group in common'],
  [{ mutual_contacts: 3, has_number: true }, '3 mutual contacts'],
  [{ has_number: true, shared_interests: ['Art'] }, 'In your contacts'],
  [{ shared_interests: ['Music', 'Chess', 'Art'] }, 'Into Music, Chess'],
  [{}, 'Suggested for you'],
])('a suggestion with %j', (hints, line) => {
  // The neutral value of each hint, so that a row names just what it is about.
  const none = { mutual_groups: 0, mutual_contacts: 0, has_number: false, shared_interests: null };
  expect(suggestionReason({ ...none, ...hints })).toBe(line);
});

// 150 metres is about 0.093 miles, under the 0.1 limit, so it shows as 492 feet rounded to 490;
// 161 metres just passes the limit. 9960 metres is 9.96 km, still below 10, and so keeps its
// decimal as "10.0 km".
test.each([
  [0, false, '10 m'],
  [995, false, '1000 m'],
  [9960, false, '10.0 km'],
  [10_000, false, '10 km'],
  [Number.NaN, false, ''],
  [150, true, '490 ft'],
  [161, true, '0.1 mi'],
  [25_400, true, '16 mi'],
])('%d metres (in miles: %s) are %s', (metres, miles, words) =>
  expect(formatDistance(metres, miles)).toBe(words),
);

// Both arguments are passed in, so neither the stored preference nor the device's region affects
// the result.
test('the setting decides the unit, else the region', () => {
  const choices = [
    usesMiles('auto', 'GB'),
    usesMiles('auto', 'FR'),
    usesMiles('auto', null),
    usesMiles('metric', 'US'),
  ];
  expect(choices).toEqual([true, false, false, false]);
});
