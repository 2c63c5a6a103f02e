/*
 * Checks the way from a stored profile to the form and back, and two helpers of the public profile
 * page: the rows about a person and the test for recent activity.
 */
import { expect, test } from 'vitest';
import { aboutRows, isActiveNow } from '@/components/people/profile/loadPerson';
import { DEFAULT_EXTENDED_PROFILE, type OwnProfile } from '@/queries/people/users';
import { fromForm, toForm } from './profileForm';

const PROFILE: OwnProfile = {
  ...DEFAULT_EXTENDED_PROFILE,
  username: 'anna',
  display_name: 'Anna',
  bio: null,
  avatar_url: null,
  phone: null,
  cover_url: null,
  status_text: 'Lunch',
  availability_emoji: null,
  availability_message: null,
  birthday: '1990-05-17',
  interests: ['Maps', 'Bread'],
};

test('a profile that nobody touched is stored as it was', () => {
  const { basic, status, more } = fromForm(toForm(PROFILE));
  // A null `bio` comes back as an empty text, because the basic part is trimmed but not turned
  // into null.
  expect(basic).toEqual({ username: 'anna', display_name: 'Anna', bio: '', avatar_url: '', phone: '' });
  expect(status).toEqual({ status_text: 'Lunch', availability_emoji: null, availability_message: null });
  // The profile stands on the left on purpose: it may hold more fields than `more`, but those in
  // `more` must equal its own.
  expect(PROFILE).toMatchObject(more);
});

test('blank is nothing, and lists take what stands between commas', () => {
  // The interests split into ' Maps', '', ' tea ' and ''. Trimming and dropping the blanks leaves
  // 'Maps' and 'tea'.
  const form = { ...toForm(PROFILE), birthday: ' ', availability_message: '  ', interests: ' Maps,, tea ,' };
  const { status, more } = fromForm(form);
  expect(status.availability_message).toBeNull();
  expect(more).toMatchObject({ birthday: null, interests: ['Maps', 'tea'] });
});

// Each case gives the fields that differ from the defaults, the age, and the expected rows. Job
// and company share one row when both are there.
test.each([
  [{ location_country: 'Peru' }, null, [['Lives in', 'Peru']]],
  [
    { occupation: 'Cook', company: 'Noma' },
    49,
    [
      ['Age', '49 years'],
      ['Works as', 'Cook at Noma'],
    ],
  ],
  [{ company: 'Noma' }, null, [['Works at', 'Noma']]],
  [{}, null, []],
])('what a profile with %o tells', (more, age, rows) => {
  expect(aboutRows({ more: { ...DEFAULT_EXTENDED_PROFILE, ...more }, age })).toEqual(rows);
});

test('somebody is active for five minutes', () => {
  const seen = '2026-01-01T12:00:00Z';
  const after = (ms: number) => isActiveNow(seen, Date.parse(seen) + ms);
  // 300,000 ms are exactly five minutes and still count; one more doesn't, nor does a missing
  // time.
  expect([after(300_000), after(300_001), isActiveNow(null)]).toEqual([true, false, false]);
});
