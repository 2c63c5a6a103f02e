/*
 * Checks the age calculation, the order and wording of the sign-up refusals, and the birthday's
 * format.
 */
import { expect, test } from 'vitest';
import { ageFromDob } from './age';
import { birthdayOf, type SignUpForm, signUpProblem } from './signUp';

/**
 * Months count from 0, so this is noon on 15 May 2024. Passing it in keeps the ages the same
 * whenever the tests run.
 */
const now = new Date(2024, 4, 15, 12);

// The first two rows lie on either side of the limit: born on 15 May 2006 is 18 today, a day later
// still 17.
test.each([
  ['2006', '5', '15', 18],
  ['2006', '05', '16', 17],
  ['2004', '2', '29', 20],
  ['2023', '2', '29', null],
  ['2000', '4', '31', null],
  ['2000', '0', '1', null],
  ['2000', '13', '1', null],
  ['1899', '1', '1', null],
  ['2024', '5', '16', null],
  ['', '', '', null],
])('born %s-%s-%s: %s years old', (year, month, day, age) => {
  expect(ageFromDob(year, month, day, now)).toBe(age);
});

test('a birthday on 29 February comes on 1 March in other years', () => {
  // 28 is less than 29 in the same month, so the birthday is still to come: 2022 - 2004 - 1 = 17.
  expect(ageFromDob('2004', '2', '29', new Date(2022, 1, 28))).toBe(17);
  expect(ageFromDob('2004', '2', '29', new Date(2022, 2, 1))).toBe(18);
});

/**
 * Passes every check as it stands, so each case below fails through its own change.
 */
const form: SignUpForm = {
  username: '',
  email: 'a@b.example',
  password: 'secret',
  confirmation: 'secret',
  day: '1',
  month: '2',
  year: '2000',
  agreed: true,
};

// The row for 2010 breaks three rules at once and expects the age to be named, which fixes that
// check ahead of the password and the consent.
test.each<[Partial<SignUpForm>, string | undefined]>([
  [{}, undefined],
  [{ username: '   ' }, undefined],
  [{ username: 'ann.b-c_1' }, undefined],
  [{ username: 'a'.repeat(30) }, undefined],
  [{ username: 'a'.repeat(31) }, 'Invalid username'],
  [{ username: 'a' }, 'Invalid username'],
  [{ username: 'ann b' }, 'Invalid username'],
  [{ username: 'änn' }, 'Invalid username'],
  [{ email: '' }, 'Missing fields'],
  [{ confirmation: '' }, 'Missing fields'],
  [{ day: '' }, 'Date of birth'],
  [{ year: '2010', confirmation: 'other', agreed: false }, 'You must be 18 or older'],
  [{ confirmation: 'other' }, 'Password mismatch'],
  [{ password: 'short', confirmation: 'short' }, 'Weak password'],
  [{ agreed: false }, 'Terms and policies'],
])('with %j: %s', (change, title) => {
  expect(signUpProblem({ ...form, ...change }, now)?.title).toBe(title);
});

test('the birthday is sent with two digits for day and month', () => {
  expect(birthdayOf(form)).toBe('2000-02-01');
});
