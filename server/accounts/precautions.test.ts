import { hash } from 'bcryptjs';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { startBackend } from '../../tests/support/backend.ts';

vi.mock('bcryptjs', async (original) => {
  const real = await original<typeof import('bcryptjs')>();
  return { ...real, hash: vi.fn(real.hash) };
});

const { url, keys, visitor, anna, sql, stop } = await startBackend();
afterAll(stop);

test('a sign-up hashes its password once', async () => {
  const account = { email: 'new@example.com', password: 'a long password' };
  expect((await visitor.auth.signUp(account)).error).toBeNull();
  expect(hash).toHaveBeenCalledTimes(1);
  expect((await visitor.auth.signInWithPassword(account)).error).toBeNull();
});

test('the operator is told once that a web server in front turns the limit by caller off', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => {
    warn.mockRestore();
    vi.unstubAllEnvs();
  });
  const ask = (headers = {}) =>
    fetch(`${url}/auth/v1/recover`, {
      method: 'POST',
      headers: { apikey: keys.publishable, ...headers },
      body: '{"email": "nobody@example.com"}',
    });
  const passedOn = { 'x-forwarded-for': '203.0.113.7' };
  await ask();
  vi.stubEnv('TRUSTED_PROXIES', '127.0.0.1');
  await ask(passedOn);
  expect(warn).not.toHaveBeenCalled();
  vi.stubEnv('TRUSTED_PROXIES', '');
  await ask(passedOn);
  await ask(passedOn);
  expect(warn.mock.calls).toEqual([[expect.stringContaining('TRUSTED_PROXIES=127.0.0.1')]]);
});

// In SQL, as the account service of a hosted project would make the change.
test.each([
  ['password', `update auth.users set encrypted_password = 'other' where id = $1`, 0],
  ['address', `update auth.users set email = 'moved@example.com' where id = $1`, 0],
  ['number', `update auth.users set phone = '491715550100' where id = $1`, 0],
  ['second factor', `update auth.mfa_factors set status = 'verified' where user_id = $1`, 0],
  ['sign-in', 'update auth.users set last_sign_in_at = now(), email = email where id = $1', 1],
])('open links after a new %s', async (_, change, left) => {
  await sql(
    `with factor as (insert into auth.mfa_factors (user_id, factor_type, status) values ($1, 'totp', 'unverified')),
      copy as (update auth.users set recovery_token = 'open' where id = $1)
    insert into auth.one_time_tokens (user_id, token_type, token_hash, relates_to) values ($1, 'recovery', 'open', '')`,
    [anna.id],
  );
  await sql(change, [anna.id]);
  expect(await sql(`select from auth.one_time_tokens where token_hash = 'open'`)).toHaveLength(left);
  expect(await sql(`select from auth.users where recovery_token = 'open'`)).toHaveLength(left);
});
