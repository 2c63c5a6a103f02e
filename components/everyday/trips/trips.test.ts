/*
 * Checks the money, leg and date helpers of trips without any screen. Settling up is tested with
 * fixed cases and with 500 rounds of generated costs, while legs and days run under chosen time
 * zones, which are undone after each test.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { formatMoney, readAmount, settlementOf, tripTotal } from './costs';
import { legDraft, legFields } from './legs';
import { centsOf, settleUp } from './settleUp';
import { tripBadge, tripSections } from './trips';

afterEach(() => vi.unstubAllEnvs());

/**
 * Each letter of `sharers` is a person: 'ABC' splits the cost three ways, and '' gives an empty
 * list, which `settleUp` charges to the payer alone.
 */
const cost = (paid_by: string, amount: number, sharers: string, currency = 'USD') => ({
  paid_by,
  amount,
  currency,
  description: null,
  split_among: [...sharers],
});

describe('settling up', () => {
  test.each([
    ['nothing', [], []],
    ['a cost for the payer alone', [cost('A', 5, '')], []],
    ['the first sharer bears the odd cent', [cost('A', 10, 'ABC')], ['B A 3.33 USD', 'C A 3.33 USD']],
    ['one cent among three', [cost('A', 0.01, 'CBA')], ['C A 0.01 USD']],
    ['0.29 is 29 cents', [cost('A', 0.29, 'B')], ['B A 0.29 USD']],
    ['the largest debt first', [cost('A', 1, 'B'), cost('A', 3, 'C')], ['C A 3 USD', 'B A 1 USD']],
    ['currencies stay apart', [cost('A', 4, 'B', 'EUR'), cost('B', 4, 'A')], ['B A 4 EUR', 'A B 4 USD']],
  ])('%s', (_, costs, transfers) => {
    // Joins the values in the order in which `transfersOf` writes them, so 'B A 3.33 USD' means
    // that B pays A. There 1000 cents among three make 333 each, and A bears the odd one.
    expect(settleUp(costs).transfers.map((transfer) => Object.values(transfer).join(' '))).toEqual(transfers);
  });

  test('whatever the costs, balances add up to nothing and the payments leave everybody at zero', () => {
    // A fixed seed gives the same costs on every run, so a failing round can be repeated.
    let seed = 7;
    const below = (limit: number) => {
      seed = (seed * 48_271) % 2_147_483_647;
      return seed % limit;
    };
    for (let round = 0; round < 500; round++) {
      const people = [...'ABCDEFGHIJKLMNOPQRST'.slice(0, 1 + below(20))];
      // Amounts run from 0.01 to 10,000,000, and choosing the power of ten first makes small ones
      // common. The sharers can be empty or leave out the payer.
      const costs = Array.from({ length: 1 + below(30) }, () =>
        cost(
          people[below(people.length)]!,
          (1 + below(10 ** (1 + below(9)))) / 100,
          people.filter(() => below(2)).join(''),
          below(3) ? 'USD' : 'EUR',
        ),
      );
      const { balances, transfers } = settleUp(costs);
      // Added up in whole cents, since sums of fractions could miss zero by a rounding error.
      for (const byPerson of Object.values(balances))
        expect(Object.values(byPerson).reduce((sum, amount) => sum + centsOf(amount), 0)).toBe(0);

      // Each transfer is put back as a cost that the debtor pays for the creditor, after which no
      // balance other than zero may remain.
      const settled = [...costs, ...transfers.map(settlementOf)];
      expect(Object.values(settleUp(settled).balances).flatMap(Object.values).filter(Boolean)).toEqual([]);
      if (round < 20) expect(tripTotal(settled)).toBe(tripTotal(costs));
    }
  });
});

test.each([
  ['45,50', 45.5],
  ['1,5', 1.5],
  ['1,250', 1250],
  ['1,250.75', 1250.75],
  ['0,125', 0.13],
  ['€ 12.345', 12.35],
  ['1.005', 1.01],
  ['1.2.3', null],
  ['0.004', null],
  ['lots', null],
])('the amount %s', (typed, amount) => expect(readAmount(typed)).toBe(amount));

test('a currency that can’t be formatted is still shown', () =>
  expect(formatMoney(12.5, 'AB')).toBe('AB 12.50'));

test('a leg without a time is on the same day for a traveller further west', () => {
  const draft = { kind: 'car', from: 'Here', to: '', day: '2027-03-04', time: '', note: '' };
  vi.stubEnv('TZ', 'Asia/Tokyo');
  // 9:30 in Tokyo is 19:30 of the day before in Lima, 14 hours behind. The leg without a time must
  // keep its day all the same.
  const [allDay, timed] = [legFields(draft), legFields({ ...draft, time: '930' })];
  vi.stubEnv('TZ', 'America/Lima');
  expect(legDraft(allDay)).toEqual(draft);
  expect(legDraft(timed)).toMatchObject({ day: '2027-03-03', time: '19:30' });
  // A note or a day of the wrong type is ignored, and the day then comes from `starts_at`.
  expect(legDraft({ ...timed, details: { note: { not: 'a text' }, all_day: true, day: 7 } })).toMatchObject({
    note: '',
    day: '2027-03-03',
  });
});

test.each([
  ['2027-03-20', '2027-03-27', 'Now', 'Upcoming'],
  ['2027-03-20', '2027-03-26', null, 'Past trips'],
  ['2020-01-01', null, 'Now', 'Upcoming'],
  ['2027-03-28', null, 'Tomorrow', 'Upcoming'],
  ['2027-03-29', null, 'In 2 days', 'Upcoming'],
  [null, null, null, 'Upcoming'],
])('a trip from %s to %s, seen the day before the clocks change', (starts_on, ends_on, badge, section) => {
  // Berlin loses an hour on 2027-03-28, so the 29th begins 47 hours after the 27th does and must
  // still count as 2 days away.
  vi.stubEnv('TZ', 'Europe/Berlin');
  const trip = { starts_on, ends_on, my_rsvp: 'no' as const };
  expect(tripBadge(trip, '2027-03-27')).toBe(badge);
  expect(tripSections([trip], '2027-03-27').map(({ title }) => title)).toEqual([section]);
});
