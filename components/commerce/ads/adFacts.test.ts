/*
 * Pins the wording of an ad's status, which typed links count as leading to a shop's domain, and
 * the reach choices with their prices. Most cases are rows of a table, so a new case is one more
 * row.
 */
import { expect, test } from 'vitest';
import { adStatus, isOnDomain, reachChoices, shopLink, usdFor } from './adFacts';

const PAST = '2020-03-05T12:00:00Z';

// Each row overrides only the fields it names. The defaults hold a reach goal of 500, so a row
// must set `reach_goal: null` to have its end date shown.
test.each([
  [{ status: 'rejected' }, 'Not approved · refunded'],
  [{ status: 'rejected', starts_at: PAST }, 'Taken down'],
  [{ status: 'withdrawn', starts_at: PAST }, 'Stopped · unused reach refunded'],
  [{ status: 'completed' }, 'Done · reach delivered'],
  [{ status: 'active', reach_goal: null, ends_at: PAST }, 'Ended'],
  [{ status: 'paused', reach_goal: null, ends_at: '2120-03-05T12:00:00Z' }, 'Paused · ends Mar 5'],
  [{ status: 'active' }, 'Running'],
])('%o reads "%s"', (ad, label) =>
  expect(adStatus({ starts_at: null, ends_at: null, reach_goal: 500, ...ad }).label).toBe(label),
);

test.each([
  ['SHOP.example', true],
  [' http://anna.shop.example:8080/sandals ', true],
  ['myshop.example', false],
  ['shop.example.evil.example', false],
  ['https://shop.example:x@evil.example', false],
  ['not a link', false],
])('"%s" leads to the shop: %s', (typed, leads) =>
  expect(isOnDomain(shopLink(typed), 'Shop.example')).toBe(leads),
);

test('the choices begin at the least reach, each with its price', () => {
  // 5000 people at 3.5 per 1000 come to 17.50; the smaller usual reaches are dropped.
  const prices = reachChoices(5000).map((reach) => usdFor(reach, { usd_per_1000: 3.5 }));
  expect(prices).toEqual(['$17.50', '$35.00', '$87.50']);
});
