/*
 * Drives the accounts API from outside, mostly through the Supabase client, against one backend
 * that is started once for all tests. Accounts, sent messages and used-up limits therefore carry
 * over from test to test, which is why the tests sign up people under names of their own. Codes
 * and links are read from the outbox, where the newest message counts, so they have to be picked
 * up before anything else is sent. Direct SQL stands in for what the API can't do, such as letting
 * time pass.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { createClient } from '@supabase/supabase-js';
import { Secret, TOTP } from 'otpauth';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { startBackend } from '../../tests/support/backend.ts';

const { url, keys, outbox, admin, sql, stop } = await startBackend();
afterAll(stop);
// A stubbed variable reaches the server while it runs, so one left behind would change the tests
// that follow.
afterEach(() => void vi.unstubAllEnvs());

/** A device nobody is signed in on. */
const device = () =>
  createClient(url, keys.publishable, { auth: { persistSession: false, autoRefreshToken: false } });

/**
 * The word boundaries make it take exactly six digits standing alone, so a longer number in the
 * text, such as a phone number, isn't mistaken for the code.
 */
const lastCode = () => outbox.sent.at(-1)!.text.match(/\b\d{6}\b/)![0];

/**
 * Signing up gives a session at once, without a confirmed address, and the returned client stays
 * signed in with it.
 */
async function signedUp(name: string) {
  const client = device();
  const email = `${name}@example.com`;
  const { data, error } = await client.auth.signUp({
    email,
    password: 'first-password',
    options: { data: { username: name } },
  });
  expect(error).toBeNull();
  return { client, email, session: data.session! };
}

test('signs up with details, and in again', async () => {
  const { session } = await signedUp('carla');
  expect(session.user).toMatchObject({ email: 'carla@example.com', user_metadata: { username: 'carla' } });

  // Capitals don't make another address, so this counts as taken although neither spelling nor
  // password is the same.
  const again = await device().auth.signUp({ email: 'Carla@Example.com', password: 'whatever' });
  expect(again.error?.code).toBe('user_already_exists');
  const wrong = await device().auth.signInWithPassword({ email: 'carla@example.com', password: 'wrong' });
  expect(wrong.error?.message).toBe('Invalid login credentials');
  // The leading space and the capital are cleaned off before the account is looked up.
  const right = await device().auth.signInWithPassword({
    email: ' Carla@example.com',
    password: 'first-password',
  });
  expect(right.data.user?.id).toBe(session.user.id);
});

test('refreshes, forgives a lost answer, and ends a session whose old token comes back', async () => {
  const { client, session } = await signedUp('refresher');
  const first = session.refresh_token;
  const second = (await client.auth.refreshSession()).data.session!.refresh_token;
  expect(second).not.toBe(first);
  // The first token was already swapped for the second. Using it again right away gives the second
  // once more, as for a device that never received the answer.
  const retried = await device().auth.refreshSession({ refresh_token: first });
  expect(retried.data.session?.refresh_token).toBe(second);

  // Moves the session on to a third token, so that the first is no longer the one just replaced.
  await client.auth.refreshSession();
  // Ages all refresh tokens by a minute, so that the reuse below falls outside the time in which a
  // retry is forgiven, without the test having to wait.
  await sql(`update auth.refresh_tokens set updated_at = now() - interval '1 minute'`);
  const stolen = await device().auth.refreshSession({ refresh_token: first });
  expect(stolen.error?.code).toBe('refresh_token_already_used');
  // The client held the newest token and did nothing wrong, yet it is signed out too: the reuse
  // ends the whole session, not just the old token.
  expect((await client.auth.refreshSession()).error?.code).toBe('refresh_token_not_found');
});

test('signs out here, elsewhere or everywhere', async () => {
  const { client: phone, email } = await signedUp('roamer');
  const web = device();
  const tablet = device();
  for (const client of [web, tablet]) {
    await client.auth.signInWithPassword({ email, password: 'first-password' });
  }
  // Asks the server through `getUser`, because a session stored in the client says nothing about
  // whether it was ended elsewhere.
  const isIn = async (client: typeof web) => !!(await client.auth.getUser()).data.user;
  await tablet.auth.signOut({ scope: 'local' });
  expect([await isIn(phone), await isIn(web), await isIn(tablet)]).toEqual([true, true, false]);
  await phone.auth.signOut({ scope: 'others' });
  expect([await isIn(phone), await isIn(web)]).toEqual([true, false]);
  // The token has to be taken before the global sign-out, which clears it from the client. Showing
  // it from another device then proves that the server itself refuses it.
  const { data } = await phone.auth.getSession();
  await phone.auth.signOut({ scope: 'global' });
  expect((await device().auth.getUser(data.session!.access_token)).data.user).toBeNull();
});

test('signs in by a code in a mail, once', async () => {
  const { email } = await signedUp('forgetful');
  await device().auth.signInWithOtp({ email, options: { shouldCreateUser: false } });
  const token = lastCode();
  const wrong = await device().auth.verifyOtp({ email, token: '000000', type: 'email' });
  expect(wrong.error?.code).toBe('otp_expired');
  // One wrong try before this doesn't use the code up, but success does, so the same code fails
  // the next time.
  const right = await device().auth.verifyOtp({ email, token, type: 'email' });
  expect(right.data.user?.email).toBe(email);
  const twice = await device().auth.verifyOtp({ email, token, type: 'email' });
  expect(twice.error?.code).toBe('otp_expired');
});

test('signs an existing account in by a text message, and never makes one', async () => {
  const { client, session } = await signedUp('caller');
  // The number is given with spaces and used without them from here on, so both spellings have to
  // lead to the same number.
  await client.auth.updateUser({ phone: '+49 170 1234567' });
  const phone = '+491701234567';
  const token = lastCode();
  // Until its code is entered the number is nobody's.
  expect((await device().auth.signInWithOtp({ phone })).error?.code).toBe('otp_disabled');
  expect((await device().auth.signUp({ phone, password: 'a-password' })).error?.code).toBe(
    'phone_provider_disabled',
  );
  // The code was made for changing the number. It doesn't work for signing in, nor, in the next
  // step, for confirming a different number.
  expect((await device().auth.verifyOtp({ phone, token, type: 'sms' })).error?.code).toBe('otp_expired');
  const another = await client.auth.verifyOtp({ phone: '+491707654321', token, type: 'phone_change' });
  expect(another.error?.code).toBe('otp_expired');
  expect((await client.auth.getUser()).data.user).not.toHaveProperty('phone_confirmed_at');
  // The refused tries above left the code usable for the number and purpose it was made for.
  expect((await client.auth.verifyOtp({ phone, token, type: 'phone_change' })).error).toBeNull();
  expect((await client.auth.getUser()).data.user).toHaveProperty('phone_confirmed_at');

  const sent = await device().auth.signInWithOtp({ phone, options: { shouldCreateUser: false } });
  expect(sent.error).toBeNull();
  const { data } = await device().auth.verifyOtp({ phone, token: lastCode(), type: 'sms' });
  expect(data.user?.id).toBe(session.user.id);

  const unknown = await device().auth.signInWithOtp({
    phone: '+491709999999',
    options: { shouldCreateUser: false },
  });
  expect(unknown.error?.message).toBe('No account has this number.');
});

test('a reset link leads back into the app, and only there', async () => {
  const { client: stale, email } = await signedUp('resetter');
  // Requests a fresh mail each time and returns where its link leads. The redirect isn't followed,
  // since the target may be an app scheme that `fetch` can't open.
  const follow = async (redirectTo: string) => {
    await device().auth.resetPasswordForEmail(email, { redirectTo });
    const link = outbox.sent.at(-1)!.text.match(/http\S+/)![0];
    return (await fetch(link, { redirect: 'manual' })).headers.get('location')!;
  };
  // An address outside the app is replaced by the site's own, so the session after the `#` doesn't
  // go there.
  expect(await follow('https://evil.example/')).toMatch(`${url}/#`);
  const target = await follow('ombrivane://settings/account?reset=1');
  expect(target).toMatch(/^ombrivane:\/\/settings\/account\?reset=1#/);

  // The session travels in the fragment, behind `#`, which browsers don't send to a server.
  const values = new URLSearchParams(target.split('#')[1]);
  expect(values.get('type')).toBe('recovery');
  const client = device();
  await client.auth.setSession({
    access_token: values.get('access_token')!,
    refresh_token: values.get('refresh_token')!,
  });
  // A refused password doesn't end the session from the link, so the three tries can follow one
  // another.
  expect((await client.auth.updateUser({ password: 'first-password' })).error?.code).toBe('same_password');
  expect((await client.auth.updateUser({ password: 'short' })).error?.code).toBe('weak_password');
  expect((await client.auth.updateUser({ password: 'second-password' })).error).toBeNull();
  // This client was signed in before the reset, and the new password ends its session.
  expect((await stale.auth.refreshSession()).error).not.toBeNull();
  const signIn = await device().auth.signInWithPassword({ email, password: 'second-password' });
  expect(signIn.error).toBeNull();
});

// In the first two rows no public address is set and a false host is claimed, so the mail must
// name the backend's own address. In the third the host is true, but `PUBLIC_URL` still wins.
test.each([
  ['evil.example', '', url],
  ['localhost:6666', '', url],
  [new URL(url).host, 'https://chat.example.org/', 'https://chat.example.org'],
])('a mail never links to a name that only the request claims: %s', async (host, publicUrl, site) => {
  vi.stubEnv('PUBLIC_URL', publicUrl);
  // `request` from `node:http` sends the `host` header just as it is given, which this test
  // depends on.
  const ask = request(`${url}/auth/v1/recover`, {
    method: 'POST',
    headers: { apikey: keys.publishable, host },
  });
  ask.end(JSON.stringify({ email: 'anna@example.com' }));
  const [reply] = await once(ask, 'response');
  expect(reply.statusCode).toBe(200);
  expect(outbox.sent.at(-1)!.text).toContain(`${site}/auth/v1/verify?`);
  expect(outbox.sent.at(-1)!.text).toContain(`redirect_to=${encodeURIComponent(site)}`);
});

test('a second factor raises the session, and SQL sees it', async () => {
  const { client, email } = await signedUp('careful');
  const { data: factor } = await client.auth.mfa.enroll({ factorType: 'totp', friendlyName: 'Phone' });
  // A `#` would begin the fragment of the data URL and cut the picture off, so the SVG must not
  // contain one.
  expect(factor!.totp.qr_code).toMatch(/^data:image\/svg\+xml;utf-8,<svg[^#]+$/);
  const app = new TOTP({ secret: Secret.fromBase32(factor!.totp.secret) });
  const factorId = factor!.id;
  const refused = await client.auth.mfa.challengeAndVerify({ factorId, code: '000000' });
  expect(refused.error?.code).toBe('mfa_verification_failed');
  const level = async (of: typeof client) => {
    const { data } = await of.auth.mfa.getAuthenticatorAssuranceLevel();
    return [data?.currentLevel, data?.nextLevel];
  };
  // Enrolling isn't enough: until a right code was entered the factor doesn't count, so the next
  // level stays `aal1`.
  expect(await level(client)).toEqual(['aal1', 'aal1']);
  const code = app.generate();
  const accepted = await client.auth.mfa.challengeAndVerify({ factorId, code });
  expect(accepted.error).toBeNull();
  expect(await level(client)).toEqual(['aal2', 'aal2']);
  // A refresh issues a new token, which has to keep the level that was reached.
  expect((await client.auth.refreshSession()).error).toBeNull();
  expect(await level(client)).toEqual(['aal2', 'aal2']);

  const other = device();
  await other.auth.signInWithPassword({ email, password: 'first-password' });
  // The password alone gives `aal1`, and the verified factor makes `aal2` the next level. Until
  // then this session may not change the account.
  expect(await level(other)).toEqual(['aal1', 'aal2']);
  expect((await other.auth.updateUser({ password: 'thief-password' })).error?.code).toBe('insufficient_aal');
  expect((await other.auth.updateUser({ data: { x: 1 } })).error?.code).toBe('insufficient_aal');
  // The same code was accepted for the other session a moment ago. It is refused here because a
  // code works once, even while its time is still running.
  expect((await other.auth.mfa.challengeAndVerify({ factorId, code })).error?.code).toBe(
    'mfa_verification_failed',
  );
  expect((await other.auth.mfa.unenroll({ factorId })).error?.code).toBe('insufficient_aal');
  // A session that hasn't passed the second factor can't throw out one that has; the next line
  // finds that one still signed in.
  await other.auth.signOut({ scope: 'others' });
  expect((await client.auth.getUser()).error).toBeNull();
  expect((await client.auth.mfa.unenroll({ factorId })).error).toBeNull();
  // The client reads the level from its access token, so the removal only shows after a refresh.
  await client.auth.refreshSession();
  expect(await level(client)).toEqual(['aal1', 'aal1']);
});

type Device = ReturnType<typeof device>;

/**
 * A factor that is merely enrolled doesn't count yet, so it is verified as well. The result of
 * that last call carries the `error` that the test below checks.
 */
async function addFactor({ auth }: Device) {
  const { data } = await auth.mfa.enroll({ factorType: 'totp' });
  return auth.mfa.challengeAndVerify({
    factorId: data!.id,
    code: new TOTP({ secret: data!.totp.secret }).generate(),
  });
}

test.each<[string, (owner: Device) => Promise<{ error: unknown }>]>([
  ['password', ({ auth }) => auth.updateUser({ password: 'second-password' })],
  ['address', ({ auth }) => auth.updateUser({ email: 'moved@example.com' })],
  ['factor', addFactor],
])('a new %s ends the links and backup codes from before', async (what, change) => {
  // The name contains the kind of change, such as `robbed-password`, so each row works on an
  // account of its own.
  const { client, email, session } = await signedUp(`robbed-${what}`);
  await device().auth.resetPasswordForEmail(email);
  // Both this code and the backup codes are made before the change and left unused, so only the
  // change can have ended them.
  const token = lastCode();
  await sql('select public.make_recovery_codes($1)', [session.user.id]);
  expect((await change(client)).error).toBeNull();
  expect((await device().auth.verifyOtp({ email, token, type: 'recovery' })).error?.code).toBe('otp_expired');
  expect(await sql('select from public.mfa_recovery_codes where user_id = $1', [session.user.id])).toEqual(
    [],
  );
});

test('the details of an account stay small enough for a token', async () => {
  const options = { data: { more: 'x'.repeat(3000) } };
  const email = 'bulky@example.com';
  expect((await device().auth.signUp({ email, password: 'a-password', options })).error?.status).toBe(400);
  expect((await device().auth.signInWithOtp({ email, options })).error?.status).toBe(400);
  // Uses the address that was refused twice above, which also shows that neither try left an
  // account behind.
  const { client } = await signedUp('bulky');
  expect((await client.auth.updateUser({ data: { one: 'x'.repeat(1500) } })).error).toBeNull();
  // The limit holds for the details as merged, not for one request: 1500 characters fit, but with
  // another 1500 under a second key the total is too large.
  expect((await client.auth.updateUser({ data: { two: 'x'.repeat(1500) } })).error?.status).toBe(400);
});

const post = async (path: string, body: object, forwardedFor = '') => {
  const headers = { apikey: keys.publishable, 'x-forwarded-for': forwardedFor };
  return (await fetch(`${url}/auth/v1/${path}`, { method: 'POST', headers, body: JSON.stringify(body) }))
    .status;
};
const signIn = (email: string, password: string, from?: string) =>
  post('token?grant_type=password', { email, password }, from);

test('asking for a code doesn’t tell which address has an account, and an endless address is refused unread', async () => {
  // The answer is 200 although no account exists; only the outbox shows that nothing was sent.
  expect(await post('otp', { email: 'nobody@example.com', create_user: false })).toBe(200);
  expect(outbox.sent.at(-1)?.to).not.toBe('nobody@example.com');
  expect(await signIn('x'.repeat(100_000), 'wrong')).toBe(413);
});

test('behind a proxy each caller has one limit of their own, whatever they claim', async () => {
  vi.stubEnv('TRUSTED_PROXIES', '127.0.0.1');
  // The first address is what a caller could claim, the last what the proxy adds. The last ones
  // differ too, but share their first 64 bits, as addresses within one network do.
  const from = (i: number) => `192.0.2.${i}, 2001:db8::${i}`;
  for (let i = 0; i < 10; i++) {
    expect(await signIn('ben@example.com', 'test-password', from(i))).toBe(200);
    expect(await signIn('anna@example.com', 'guess', from(i))).toBe(400);
    expect(await post('recover', { email: `nobody${i}@example.com` }, from(i))).toBe(200);
    expect(await post('verify', { email: `nobody${i}@example.com`, token: '1' }, from(i))).toBe(403);
  }
  // Ten rounds have used up the limit, and claiming new addresses in the same network doesn't
  // bring a fresh one.
  expect(await post('signup', { email: 'late@example.com', password: 'a-password' }, from(11))).toBe(429);
  // `2001:db8:0:1::1` lies in the neighbouring network and has its own limit. The ten wrong
  // guesses at this account from the first network don't lock its owner out here.
  expect(await signIn('anna@example.com', 'test-password', '2001:db8:0:1::1')).toBe(200);
  // Nobody said that this is a proxy.
  vi.stubEnv('TRUSTED_PROXIES', '');
  // With no proxy named, the header is ignored and the connection's own address counts, so the
  // used-up limit doesn't apply.
  expect(await post('recover', { email: 'nobody@example.com' }, from(11))).toBe(200);
});

test('guessing stops after ten tries', async () => {
  const { email } = await signedUp('target');
  const codes = [];
  for (let i = 0; i < 11; i++) {
    codes.push((await device().auth.signInWithPassword({ email, password: `guess ${i}` })).error?.code);
  }
  // Index 9 is the tenth try, still answered as a wrong password; index 10 is the eleventh and no
  // longer gets that far.
  expect(codes.at(9)).toBe('invalid_credentials');
  expect(codes.at(10)).toBe('over_request_rate_limit');
});

test('the secret key manages accounts, nobody else does', async () => {
  const { client, session } = await signedUp('ordinary');
  const created = await admin.auth.admin.createUser({ email: 'made@example.com', password: 'some-password' });
  expect(created.error).toBeNull();
  const id = created.data.user!.id;
  // This client has a valid session but only the publishable key, so the server knows it and still
  // refuses.
  expect((await client.auth.admin.deleteUser(id)).error?.status).toBe(403);
  expect((await admin.auth.admin.deleteUser(session.user.id)).error).toBeNull();
  // The client still holds its token, but the account behind it is gone, so the token no longer
  // leads to anyone.
  expect((await client.auth.getUser()).data.user).toBeNull();
  const link = await admin.auth.admin.generateLink({ type: 'magiclink', email: 'made@example.com' });
  const { hashed_token } = link.data.properties!;
  // The hashed token is enough by itself; no address has to be given with it.
  const { data } = await device().auth.verifyOtp({ token_hash: hashed_token, type: 'email' });
  expect(data.user?.id).toBe(id);
});

test('nonsense gets a plain refusal', async () => {
  const headers = { apikey: keys.publishable };
  const broken = await fetch(`${url}/auth/v1/signup`, { method: 'POST', headers, body: '{"email":' });
  expect([broken.status, await broken.json()]).toMatchObject([400, { code: 'bad_json' }]);
  // A signature of one letter can't be the 32 bytes of an HMAC-SHA256, so the token is refused
  // whatever it claims.
  const forged = await device().auth.getUser('eyJhbGciOiJub25lIn0.eyJzdWIiOiIxIn0.x');
  expect(forged.error?.code).toBe('bad_jwt');
});
