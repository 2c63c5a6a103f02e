/*
 * Checks `owesSecondFactor` against hand-made sessions: the token's `aal` claim says how far the
 * sign-in got, the factor statuses whether the account asks for more.
 */
import type { Session } from '@supabase/supabase-js';
import { expect, it } from 'vitest';
import { owesSecondFactor } from '@/lib/user/mfaGate';

/**
 * The payload is unpadded base64url with a non-ASCII name, as `claimsOf` must cope with. `atob`
 * garbles that name, but `aal` is plain ASCII and survives.
 */
const token = (claims: object) =>
  `e30.${Buffer.from(JSON.stringify({ name: 'Zoë ☕', ...claims })).toString('base64url')}.x`;
const session = (access_token: string, ...factors: string[]) =>
  ({
    access_token,
    user: { id: 'ann', factors: factors.map((status) => ({ status })) },
  }) as unknown as Session;

it.each([
  ['nobody', null, false],
  ['an account without a factor', session(token({ aal: 'aal1' })), false],
  ['a set-up that was never finished', session(token({ aal: 'aal1' }), 'unverified'), false],
  ['only the password', session(token({ aal: 'aal1' }), 'unverified', 'verified'), true],
  ['password and code', session(token({ aal: 'aal2' }), 'verified'), false],
  ['a token that says nothing', session(token({}), 'verified'), true],
  ['a token that can’t be read', session('nonsense', 'verified'), true],
])('%s: owes the second factor: %s', (_, given, owes) => {
  expect(owesSecondFactor(given)).toBe(owes);
});
