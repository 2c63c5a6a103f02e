/*
 * Checks how invite tokens are read out of pasted text, and how a link's state and its summary
 * line follow from the row. The link cases run both functions on the same row and the same fixed
 * time, so the two can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import { type InviteLinkRow, inviteLinkState, parseInviteToken } from '@/queries/groups/invites';
import { linkLine } from './linkLine';

const TOKEN = 'AbCdEfGh1234567890ijklmn';

// A token is found bare, in a path or in the middle of a message. After join/, 41 letters are cut
// to 40 and three are too few; ordinary words with hyphens are no token.
test.each([
  ['   ', null],
  [`  ${TOKEN} `, TOKEN],
  [`https://example.com/app/join/${TOKEN}`, TOKEN],
  [`Join "Choir" on Vantiro: https://example.com/app/join/${TOKEN}?from=mail`, TOKEN],
  [`/invite/${TOKEN}/`, TOKEN],
  [`join/${'a'.repeat(41)}`, 'a'.repeat(40)],
  ['join/abc', null],
  ['abcdefg', null],
  ['book-club-2026', null],
])('the token in "%s"', (text, token) => expect(parseInviteToken(text)).toBe(token));

const NOW = Date.parse('2026-06-01T12:00:00Z');
/**
 * The spread comes last, so a case names just the columns it is about.
 */
const link = (values: Partial<InviteLinkRow>): InviteLinkRow => ({
  id: 'l',
  conversation_id: 'g',
  created_by: null,
  token: TOKEN,
  name: null,
  expires_at: null,
  usage_limit: null,
  uses: 0,
  requires_approval: false,
  revoked_at: null,
  created_at: '2026-01-01T00:00:00Z',
  ...values,
});
const PAST = '2026-05-01T00:00:00Z';

// Several reasons can hold at once, and these rows fix their order: revoked beats expired, and
// expired beats used_up.
test.each([
  [{ uses: 3 }, null, '3 joined'],
  [{ uses: 3, usage_limit: 10 }, null, '3 of 10 used'],
  [{ uses: 10, usage_limit: 10 }, 'used_up', '10 of 10 used · Limit reached'],
  [{ uses: 10, usage_limit: 10, expires_at: PAST }, 'expired', '10 of 10 used · Expired'],
  [{ revoked_at: PAST, expires_at: PAST }, 'revoked', 'Revoked'],
  [{ requires_approval: true, uses: 4, pending: 2 }, null, '4 approved · 2 waiting · Needs approval'],
] as const)('a link with %o', (values, state, line) => {
  expect(inviteLinkState(link(values), NOW)).toBe(state);
  expect(linkLine(link(values), NOW)).toBe(line);
});
