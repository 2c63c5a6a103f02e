/*
 * Checks the helpers for prices, offers and the seller's line with plain values, mostly at the
 * edges.
 */
import { expect, test } from 'vitest';
import { buyerOptions, formatPrice, readAskingPrice, sellerLine } from './listings';

// 9.999 rounds to a whole number yet keeps its two digits, and text that is no number counts as 0.
test.each([
  [1250, 'USD 1,250'],
  ['12.5', 'USD 12.50'],
  [9.999, 'USD 10.00'],
  ['none', 'USD 0'],
])('the price %s reads %s', (value, text) => expect(formatPrice(value, 'USD')).toBe(text));

// 0 is a price but an empty field is not. The upper bound itself passes, and a cent more does not.
test.each([
  ['0', 0],
  ['', null],
  [',', null],
  ['1,250', 1250],
  ['12.346', 12.35],
  ['1.2.3', null],
  ['100000000', 100_000_000],
  ['100000000.01', null],
])('"%s" asks %s', (text, price) => expect(readAskingPrice(text)).toBe(price));

test('an item can be sold to each buyer’s newest offer that stands', () => {
  // Newest first, as buyerOptions expects. Ben's withdrawn offer is skipped for his older accepted
  // one, while Clara's newer pending offer wins over her accepted one.
  const offers = [
    { buyer_id: 'ben', status: 'withdrawn' },
    { buyer_id: 'clara', status: 'pending' },
    { buyer_id: 'ben', status: 'accepted' },
    { buyer_id: 'clara', status: 'accepted' },
    { buyer_id: 'david', status: 'declined' },
  ];
  expect(buyerOptions(offers)).toEqual([offers[1], offers[2]]);
});

test.each([
  [null, 0, 0, 'No reviews yet'],
  [4, 1, 3, '★ 4.0 (1 review) · 3 sold'],
])('a seller with %s stars', (rating_avg, rating_count, sold_count, line) =>
  expect(sellerLine({ rating_avg, rating_count, sold_count, active_count: 0 })).toBe(line),
);
