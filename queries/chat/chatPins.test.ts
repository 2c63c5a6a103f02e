/*
 * Checks the PIN pattern, the wording of failures and the repeated asking in `verifyChatPin`. The
 * Supabase client is replaced by a mock, so the tests feed in replies and send nothing.
 */
import { expect, it, vi } from 'vitest';
import { PIN_RE, pinErrorText, toPinResult, verifyChatPin } from '@/queries/chat/chatPins';

/**
 * Vitest moves `vi.mock` above the imports, so `rpc` has to be hoisted with it to exist when the
 * factory runs.
 */
const rpc = vi.hoisted(() => vi.fn());
vi.mock('@/lib/backend/supabase', () => ({ supabase: { rpc } }));

it.each([
  ['1234', true],
  ['12345678', true],
  ['123', false],
  ['123456789', false],
  ['12a4', false],
  [' 1234', false],
  ['+1234', false],
  ['1234\n', false],
])('%j is a PIN: %s', (text, expected) => expect(PIN_RE.test(text)).toBe(expected));

// Missing fields take the defaults of `toPinResult`: no `left` counts as 0 and hides the number,
// no `retry_after` as 300 seconds. Minutes round up from 61 to 2 and never fall below 1.
it.each([
  [{ ok: true }, ''],
  [{ ok: false, reason: 'wrong', left: 2 }, 'Wrong PIN. 2 tries left.'],
  [{ ok: false, reason: 'wrong', left: 1 }, 'Wrong PIN. 1 try left.'],
  [{ ok: false, reason: 'wrong' }, 'Wrong PIN.'],
  [{ ok: false, reason: 'locked', retry_after: 0 }, 'Too many wrong tries. Try again in 1 minute.'],
  [{ ok: false, reason: 'locked', retry_after: 60 }, 'Too many wrong tries. Try again in 1 minute.'],
  [{ ok: false, reason: 'locked', retry_after: 61 }, 'Too many wrong tries. Try again in 2 minutes.'],
  [{ ok: false, reason: 'locked' }, 'Too many wrong tries. Try again in 5 minutes.'],
  [{ ok: false, reason: 'none' }, 'This chat is no longer locked.'],
  [{ reason: 'news' }, 'Something went wrong'],
  [null, 'Something went wrong'],
])('%o reads "%s"', (data, text) => expect(pinErrorText(toPinResult({ data, error: null }))).toBe(text));

it('the right PIN opens also when a try on another phone came between its two requests', async () => {
  // `tryPin` asks once and repeats at most twice, so two "again" replies are the most that can
  // still end well.
  for (const data of [{ reason: 'again' }, { reason: 'again' }, { ok: true }])
    rpc.mockResolvedValueOnce({ data, error: null });
  expect(await verifyChatPin('chat', '1234')).toEqual({ ok: true });
});
