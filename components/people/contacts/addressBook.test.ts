/*
 * Covers the way from raw contacts to invitations: reading numbers with and without a home
 * country, choosing that country, and collecting people without repeats. Numbers that can't be
 * read must give null and not a guess.
 */
import { expect, test } from 'vitest';
import { homeCountry, normalizePhone, notYetMembers, readAddressBook } from './addressBook';

test.each([
  ['+1 (555) 123-4567', undefined, '+15551234567'],
  ['0612 345 678', 'NL', '+31612345678'],
  ['0612 345 678', undefined, null],
  ['0044 7911 123456', undefined, '+447911123456'],
  ['0044 7911 123456', 'US', '+447911123456'],
  ['0011 44 7911 123456', 'AU', '+447911123456'],
  ['06 6988 3145', 'IT', '+390669883145'],
  ['555-1234', 'US', null],
  ['+12 34', undefined, null],
  ['', 'DE', null],
] as const)('%s dialled in %s is %s', (raw, home, number) => expect(normalizePhone(raw, home)).toBe(number));

test('home is where my own number is from, else where the phone is', () => {
  // "?" is no number and "ZZ" no supported country, so the third case has nothing left to go by.
  expect([homeCountry('+49 171 5550001', 'GB'), homeCountry(null, 'GB'), homeCountry('?', 'ZZ')]).toEqual([
    'DE',
    'GB',
    undefined,
  ]);
});

test('every number is asked about; who has a name and is no member is invited once', () => {
  const { numbers, candidates } = readAddressBook(
    [
      { name: ' Ida ', phones: ['nothing', '0171 5550001', '0171 5550002'] },
      { name: 'Ida again', phones: ['+49 171 5550001'] },
      { name: null, phones: ['0171 5550003'] },
      { name: 'Jo', phones: ['0171 5550004'] },
    ],
    'DE',
  );
  // Five numbers can be read, but one is in the book twice, once in national and once in
  // international form.
  expect(new Set(numbers).size).toBe(4);
  const jo = { id: '1', username: 'jo', display_name: null, avatar_url: null, phone: '+491715550004' };
  // Ida keeps her first readable number and her first entry, the nameless contact is dropped, and
  // Jo is a member.
  expect(notYetMembers(candidates, [jo])).toEqual([{ name: 'Ida', phone: '+491715550001' }]);
});
