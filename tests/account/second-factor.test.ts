/*
 * Takes two-step sign-in through its life with real passwords and computed codes: turning it on,
 * getting in with a backup code, ending weaker sign-ins and slowing down guesses. A client that
 * has verified a code is fully signed in, while one with only the password is refused until a
 * backup code removes the factor. Each test uses another person, since the factors and devices
 * they leave behind would get in the way.
 */
import { createClient } from '@supabase/supabase-js';
import { TOTP } from 'otpauth';
import { afterAll, expect, test } from 'vitest';
import { type Client, startBackend } from '../support/backend.ts';

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben } = backend;

/**
 * A client of its own for each call, signed in by password only, so it stands for a further
 * device.
 */
async function signIn(username: string): Promise<Client> {
  const client: Client = createClient(backend.url, backend.keys.publishable, {
    auth: { persistSession: false, autoRefreshToken: false },
  });
  const { error } = await client.auth.signInWithPassword({
    email: `${username}@example.com`,
    password: 'test-password',
  });
  if (error) throw error;
  return client;
}

/**
 * Reckons the code from the secret as an authenticator app would. Verifying it also lifts this
 * client's session to the second level.
 */
async function turnOn({ auth }: Client) {
  const { data: factor, error } = await auth.mfa.enroll({ factorType: 'totp', friendlyName: 'Phone' });
  if (error) throw error;
  const code = new TOTP({ secret: factor.totp.secret }).generate();
  const proven = await auth.mfa.challengeAndVerify({ factorId: factor.id, code });
  if (proven.error) throw proven.error;
}

async function ask(client: Client, body: { action: string; code?: string }) {
  const { data, error } = await client.functions.invoke('mfa-recovery', { body });
  // On a refusal the function's answer is in `error.context`, and its body holds the words for the
  // person.
  return { codes: data?.codes as string[], error: error && ((await error.context.json()).error as string) };
}

const check = async (client: Client, device: string) =>
  (await client.rpc('check_device_session', { p_device_id: device })).data;

test('a backup code opens the account once, and makes way for a new set-up', async () => {
  await turnOn(anna.client);
  const first = await ask(anna.client, { action: 'generate' });
  const { codes } = await ask(anna.client, { action: 'generate' });
  expect(codes).toHaveLength(10);
  // Ten codes each time and 20 different ones together, so the second set repeats none of the
  // first.
  expect(new Set([...codes, ...first.codes]).size).toBe(20);
  for (const code of codes) expect(code).toMatch(/^[A-Z2-9]{4}-[A-Z2-9]{4}$/);

  // The password alone neither makes codes nor reads what they are kept as.
  const half = await signIn('anna');
  expect((await ask(half, { action: 'generate' })).error).toContain('second factor');
  expect((await anna.client.from('mfa_recovery_codes').select('code_hash' as 'id')).error?.code).toBe(
    '42501',
  );
  // Nothing, a made-up code and one from the replaced set get the same answer.
  for (const code of ['', 'ABCD-2345', first.codes[0]!]) {
    expect((await ask(half, { action: 'use', code })).error).toContain('isn’t right');
  }
  // Codes belong to one account.
  expect((await ask(ben.client, { action: 'use', code: codes[0] })).error).toContain('isn’t right');
  expect((await half.from('my_user').select('id')).error?.code).toBe('MFA01');

  // Typing is forgiven: "AB2C-D3EF" may come as "ab2c d3ef".
  expect(
    (await ask(half, { action: 'use', code: codes[0]!.replace('-', ' ').toLowerCase() })).error,
  ).toBeNull();
  // The used code has removed the factor, so the password is enough again and the same session
  // reads its row.
  expect((await half.auth.refreshSession()).data.user?.factors ?? []).toEqual([]);
  expect((await half.from('my_user').select('id')).data).toHaveLength(1);
  expect((await ask(half, { action: 'use', code: codes[0] })).error).toContain('isn’t right');
  const left = await half
    .from('mfa_recovery_codes')
    .select('id', { count: 'exact', head: true })
    .is('used_at', null);
  // Ten codes less the one used; the others stay valid.
  expect(left.count).toBe(9);
  await turnOn(half);
});

test('turning two-step sign-in on ends the sign-ins that never passed it, and those devices learn it', async () => {
  const [phone, laptop] = await Promise.all([signIn('ben'), signIn('ben')]);
  expect(await check(phone, 'phone')).toBe('ok');
  expect(await check(laptop, 'laptop')).toBe('ok');
  // Only the phone proves the code. The laptop's session stays at password level and is ended,
  // while the phone carries on.
  await turnOn(phone);
  expect((await laptop.from('my_user').select('id')).error).not.toBeNull();
  expect(await check(laptop, 'laptop')).toBe('revoked');
  expect(await check(phone, 'phone')).toBe('ok');
  const listed = await phone.from('user_sessions').select('device_id').is('revoked_at', null);
  expect(listed.data).toEqual([{ device_id: 'phone' }]);
});

test('backup codes can’t be guessed on and on', async () => {
  const carla = await backend.person('carla');
  await turnOn(carla.client);
  const { codes } = await ask(carla.client, { action: 'generate' });
  // Sent all at once, so the count must hold for parallel tries too: ten are answered and exactly
  // one is held back.
  const guesses = Array.from({ length: 11 }, () => ask(carla.client, { action: 'use', code: 'ABCD-2345' }));
  const refusals = (await Promise.all(guesses)).map(({ error }) => error);
  expect(refusals.filter((error) => error?.startsWith('Too many'))).toHaveLength(1);
  // While the limit lasts, even a right code is refused, and it isn't used up by that.
  expect((await ask(carla.client, { action: 'use', code: codes[0] })).error).toMatch(/Too many/);
  // Moves the tries six minutes into the past instead of waiting; by then the limit has ended.
  await backend.sql(`update mfa_recovery_codes set tried_at = tried_at - interval '6 minutes'`);
  expect((await ask(carla.client, { action: 'use', code: codes[0] })).error).toBeNull();
});
