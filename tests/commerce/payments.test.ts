/*
 * Tests topping up a wallet through the backend's functions, with both payment providers replaced
 * by local ones. A test starts a payment, changes what the provider says about it, then lets the
 * news arrive by a signed notice or by a poll, and reads the wallet and the payment's status as
 * the user would. The rule throughout is that the provider's confirmed amount counts, and counts
 * once. Tables are emptied before each test, but the providers' records are not, so payments are
 * looked up by reference.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { paynowHash } from '../../supabase/functions/_shared/paynow.ts';
import { type Person, startBackend } from '../support/backend.ts';
import { startProviders } from './providers.ts';

const backend = await startBackend();
const providers = await startProviders(backend.url);
afterAll(providers.stop);
afterAll(backend.stop);
const { anna, stranger, sql } = backend;

beforeEach(async () => {
  // Given anew each time, because one test takes the keys away.
  providers.giveKeys();
  await sql('truncate top_ups, user_wallets');
});

/**
 * The client library reports a failed call as an error whose context is the response. Reading its
 * body gives refusals the same plain shape as successes, so a test can look at the error field
 * directly.
 */
async function call(name: string, body: object, by: Person = anna) {
  const { data, error } = await by.client.functions.invoke(name, { body });
  return error ? error.context.json() : data;
}
const request = { amount: 12.5, purpose: 'wallet_topup', returnUrl: 'ombrivane://payment-return' };
const byCard = (more = {}) => call('stripe-checkout', { ...request, currency: 'usd', ...more });
/**
 * The extra fields come last and so replace the defaults. The spaces in the phone number are there
 * on purpose: the gateway must receive bare digits.
 */
const byPhone = (more = {}) =>
  call('paynow-initiate', { ...request, currency: 'USD', method: 'ecocash', phone: '077 123 4567', ...more });
/**
 * Read with anna's own rights. Without a row the result is null, which the tests take as "nothing
 * was ever credited".
 */
const wallet = async () =>
  (await anna.client.from('user_wallets').select('balance, currency').maybeSingle()).data;
/**
 * Somebody who may not see the payment gets an empty list, hence undefined and not an error.
 */
const cardStatus = async (reference: string, by: Person = anna) =>
  (await by.client.from('stripe_transactions').select('status').eq('reference', reference)).data?.[0]?.status;
/**
 * In the smallest unit: 1250 stands for the 12.50 requested.
 */
const paid = { payment_status: 'paid', amount_total: 1250, currency: 'usd' };

test('without keys nothing is pretended', async () => {
  // Undoes what the hook before each test has just set.
  vi.unstubAllEnvs();
  for (const answer of [await byCard(), await byPhone()]) expect(answer.error).toMatch(/aren’t set up/);
  // The refusal must come before anything is recorded, or a payment that can't happen would stay
  // behind.
  expect(await sql('select from top_ups')).toEqual([]);
});

// Besides nothing and less than nothing: 0.004 is less than one cent, '5' is text and not a
// number, and the yen isn't among the accepted currencies. Each case goes to both providers.
test.each([{ amount: 0 }, { amount: -5 }, { amount: 0.004 }, { amount: '5' }, { currency: 'JPY' }])(
  'a top-up with %o is refused',
  async (wrong) => {
    for (const answer of [await byCard(wrong), await byPhone(wrong)]) expect(answer.error).toBeTruthy();
    expect(await sql('select from top_ups')).toEqual([]);
  },
);

test('nobody credits themselves', async () => {
  const { reference } = await byCard();
  // The reference belongs to a real open payment, so the refusal can't be put down to an unknown
  // one. 42501 is PostgreSQL's code for a missing privilege.
  const credit = { p_provider: 'stripe', p_reference: reference, p_amount: 9, p_currency: 'USD' };
  expect((await anna.client.rpc('credit_top_up', credit)).error?.code).toBe('42501');
  expect(
    (await anna.client.from('user_wallets').insert({ user_id: anna.id, balance: 9 })).error,
  ).toBeTruthy();
  expect(await wallet()).toBeNull();
});

describe('by card', () => {
  test('the confirmed amount is credited once, however often it is reported', async () => {
    const { reference, url } = await byCard();
    expect(url).toMatch(/\/pay$/);
    // Form fields are text, so 12.5 arrives as '1250' in cents. The app's own address scheme is
    // kept for the way back, with the outcome added.
    expect(providers.checkouts.get(reference)).toMatchObject({
      'line_items[0][price_data][unit_amount]': '1250',
      cancel_url: 'ombrivane://payment-return?status=cancel',
    });
    // A checkout can be completed without being paid; such a notice leaves the payment pending and
    // makes no wallet.
    await providers.reportCard(reference, { ...paid, payment_status: 'unpaid' });
    expect([await cardStatus(reference), await wallet()]).toEqual(['pending', null]);

    // Three equal notices at once must end in one credit. They report 1100 where 1250 was asked,
    // so the wallet shows 11: the confirmed amount wins.
    await Promise.all([1, 2, 3].map(() => providers.reportCard(reference, { ...paid, amount_total: 1100 })));
    // A late expiry must not turn a paid payment back.
    await providers.reportCard(reference, {}, { type: 'expired' });
    expect([await cardStatus(reference), await wallet()]).toEqual(['paid', { balance: 11, currency: 'USD' }]);
    expect(await cardStatus(reference, stranger)).toBeUndefined();
  });

  test('a forged notice counts for nothing, and a page that was left ends the payment', async () => {
    const { reference } = await byCard();
    // Signed with another secret, the notice is refused with 400. The genuine expiry that follows
    // finds the payment still open and cancels it.
    expect((await providers.reportCard(reference, paid, { secret: 'guessed' })).status).toBe(400);
    await providers.reportCard(reference, {}, { type: 'expired' });
    expect([await cardStatus(reference), await wallet()]).toEqual(['cancelled', null]);
  });

  test('a stranger’s return address is not passed on', async () => {
    const { reference } = await byCard({ returnUrl: 'https://evil.example/payment-return' });
    // The foreign address is replaced by the backend's own return page, so a checkout can't be
    // used to send a payer elsewhere.
    expect(providers.checkouts.get(reference)?.success_url).toBe(
      `${backend.url}/payment-return?status=success`,
    );
  });

  test('money that comes after its account has gone stays on record', async () => {
    // A person of their own, since deleting anna would spoil the later tests.
    const leaver = await backend.person('leaver');
    const { reference } = await call('stripe-checkout', { ...request, currency: 'usd' }, leaver);
    await leaver.client.rpc('delete_my_account').throwOnError();
    // The answer is 200 although nobody can be credited: Stripe sends a notice again when it gets
    // a failure, and a repeat would not help here.
    expect((await providers.reportCard(reference, paid)).status).toBe(200);
    expect(await sql('select user_id, problem from top_ups')).toEqual([
      { user_id: null, problem: expect.stringMatching(/deleted/) },
    ]);
  });

  test('two currencies are never added up', async () => {
    // Both checkouts start while there is no wallet, so neither is refused. The first credit fixes
    // the wallet in dollars; the rand payment then ends as an error and leaves the 12.5 untouched.
    const [dollars, rand] = [await byCard(), await byCard({ currency: 'ZAR' })];
    await providers.reportCard(dollars.reference, paid);
    await providers.reportCard(rand.reference, { ...paid, currency: 'zar' });
    expect([await cardStatus(rand.reference), await wallet()]).toEqual([
      'error',
      { balance: 12.5, currency: 'USD' },
    ]);
    // With a wallet in place, the other currency is refused before a payment starts.
    expect(await byCard({ currency: 'ZAR' })).toEqual({ error: 'Your wallet is in USD.' });
  });
});

describe('by mobile money', () => {
  const poll = (reference: string, by?: Person) => call('paynow-status', { reference }, by);
  // Changes the gateway's record only. The backend learns of it through a poll or a notice.
  const set = (reference: string, state: object) => Object.assign(providers.payments.get(reference)!, state);

  test('our hash is the one that the gateway’s own library makes', () => {
    const message =
      'reference=r-1&amount=2.50&pollurl=https://gateway.example/poll?guid=1&status=Awaiting+Delivery';
    expect(paynowHash(new URLSearchParams(message), 'Test-KEY')).toBe(
      '677161FA3C2BA316841D67108F51256141F4156BB81AF825A8201E59071FAB23475D0B18F29FAAAE78B70E866C1DDF40B7082756FA9B744E73A4D715A05A176B',
    );
  });

  test('polls and notices at once credit the confirmed amount once', async () => {
    const { reference, instructions } = await byPhone();
    expect(instructions).toBe('Dial *151# & enter your PIN');
    expect(providers.payments.get(reference)).toMatchObject({ amount: '12.50', phone: '0771234567' });
    expect(await poll(reference)).toEqual({ status: 'pending' });
    // Less than the 12.50 asked for, so a credit of 12 proves which amount is used.
    set(reference, { status: 'Paid', amount: '12.00' });
    // Asked while the gateway already says paid: knowing a reference gives a stranger neither the
    // status nor a hint that the payment exists.
    expect(await poll(reference, stranger)).toEqual({ error: 'There is no such payment.' });
    // Whichever of the three comes first makes the credit. The other poll must still answer "paid"
    // and not fail.
    const [first, second] = await Promise.all([
      poll(reference),
      poll(reference),
      providers.reportMobile(reference),
    ]);
    expect([first.status, second.status, await wallet()]).toEqual([
      'paid',
      'paid',
      { balance: 12, currency: 'USD' },
    ]);
  });

  test('the money arrives though the app was closed', async () => {
    const { reference } = await byPhone();
    // Counts as paid as well: the notice alone, without any poll, brings the full 12.5.
    set(reference, { status: 'Awaiting Delivery' });
    expect((await providers.reportMobile(reference, 'guessed')).status).toBe(400);
    expect(await wallet()).toBeNull();
    await providers.reportMobile(reference);
    expect((await wallet())?.balance).toBe(12.5);
  });

  test('answers with a wrong hash are not believed', async () => {
    const { reference } = await byPhone();
    set(reference, { status: 'Paid' });
    // The gateway still accepts our requests but signs its answers with another key, so both the
    // poll and a new payment must be rejected.
    providers.gateway.key = 'somebody in between';
    const answers = [await poll(reference), await byPhone()];
    // Put back before the checks, because the gateway is shared and a failing check would leave
    // the wrong key to later tests.
    providers.gateway.key = 'stand-in-key';
    for (const { error } of answers) expect(error).toMatch(/could not be verified/);
    expect(await wallet()).toBeNull();
  });

  test('refusals and cancellations are told', async () => {
    expect(await byPhone({ phone: '0770000000' })).toEqual({ error: 'Insufficient balance' });
    const { reference } = await byPhone();
    set(reference, { status: 'Cancelled' });
    expect([await poll(reference), await wallet()]).toEqual([{ status: 'cancelled' }, null]);
  });

  test('a phone can’t be made to ring without end', async () => {
    const answers = await Promise.all(Array.from({ length: 14 }, () => byPhone()));
    // 14 less 4 refused lets 10 through. They are sent together, so the limit must hold even when
    // no request has finished before the next one starts.
    expect(answers.filter(({ error }) => /Too many payments/.test(error))).toHaveLength(4);
  });
});
