/*
 * Lets eight people pay each other in five ways at the same time, then checks the wallets against
 * the ledger and against the totals kept elsewhere. First the whole crowd is created, then a shop
 * is opened for each of them, and only then are the payments drawn and sent together. Which
 * payments are drawn is the same at each run, but the order in which the backend handles them is
 * not. The checks therefore compare sums with each other and expect no fixed result per person.
 */
import { afterAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// A crowd spends on each other in every way at once. Afterwards the books must be right.

const backend = await startBackend();
afterAll(backend.stop);
const { admin, sql } = backend;

const START = 600;
const REQUESTS = 300;

/** The same numbers at each run, so that a failure comes again. */
let seed = 7;
/**
 * Each number is made from the one before, so an added or moved call changes all that follow. From
 * 7 the first state is 337,897, and `below(8)` gives 1, which makes spender1 the first payer. The
 * products stay below 2 to the power of 53, so they are exact, and the state never becomes 0.
 */
function below(limit: number) {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed % limit;
}
const oneOf = <Item>(items: readonly Item[]) => items[below(items.length)]!;

const crowd: Person[] = [];
for (let i = 0; i < 8; i++) crowd.push(await backend.person(`spender${i}`));

/** Gives somebody coins, and one of everything that can be paid for. */
async function openShop(owner: Person) {
  const { id, client } = owner;
  // A failed request has null as its data, so reading the rows throws here and the shop doesn't
  // open half-made.
  const made = async (request: PromiseLike<{ data: { id: string }[] | null }>) =>
    (await request).data!.map((row) => row.id);
  await admin.rpc('grant_coins', { p_user: id, p_coins: START }).throwOnError();
  await client.from('creator_profiles').insert({ user_id: id }).throwOnError();
  const tiers = await made(
    client
      .from('creator_tiers')
      .insert([30, 90].map((monthly_price) => ({ creator_id: id, name: 'Fan', monthly_price })))
      .select('id'),
  );
  const [campaign] = await made(
    client.from('campaigns').insert({ organizer_id: id, title: 'A well', goal_amount: 100 }).select('id'),
  );
  const [channel] = await made(
    client.from('conversations').insert({ type: 'channel', name: 'News', is_public: true }).select('id'),
  );
  await client
    .from('conv_members')
    .insert({ conversation_id: channel!, user_id: id, role: 'admin' })
    .throwOnError();
  // The other seven join the channel, which needs the crowd to be complete before the first shop
  // opens.
  for (const reader of crowd.filter((other) => other !== owner))
    await reader.client.rpc('join_public_chat', { conv: channel! }).throwOnError();
  const post = { p_conversation: channel!, p_teaser: 'Soup', p_body: 'Leeks', p_price: 70 };
  return {
    id,
    tiers,
    campaign: campaign!,
    channel: channel!,
    post: (await client.rpc('create_paid_post', post).throwOnError()).data,
  };
}

const shops: Awaited<ReturnType<typeof openShop>>[] = [];
for (const owner of crowd) shops.push(await openShop(owner));
const boost = (await admin.from('boost_packages').select('id').order('position').limit(1).single()).data!.id;

/**
 * `PromiseLike` is enough because a Supabase request is sent only once it is awaited, which
 * happens in the test.
 */
type Way = (
  payer: Person,
  shop: (typeof shops)[number],
  coins: number,
) => PromiseLike<{ error: { message: string } | null }>;
const WAYS: Record<string, Way> = {
  backing: ({ client }, shop, coins) =>
    client.rpc('back_campaign', { p_campaign: shop.campaign, p_coins: coins }),
  // The price comes from the tier, and `coins` merely picks one: an even number takes the first
  // id, an odd one the second.
  subscription: ({ client }, shop, coins) =>
    client.rpc('subscribe_to_tier', { p_tier: shop.tiers[coins % 2]! }),
  unlock: ({ client }, shop) => client.rpc('unlock_post', { p_message: shop.post, p_expected_price: 70 }),
  // The id is made at each call, so a wish that is sent twice makes two separate tips and not one
  // repeated.
  tip: ({ client }, shop, coins) =>
    client.rpc('send_tip', {
      p_id: crypto.randomUUID(),
      p_recipient: shop.id,
      p_amount: coins,
      p_conversation: shop.channel,
    }),
  boost: ({ client }) => client.rpc('buy_profile_boost', { p_package: boost }),
};

/**
 * Sums may arrive as text, hence the conversion. A sum over no rows is null and becomes 0.
 */
const total = async (query: string) => Number((await sql<{ sum: string }>(query))[0]?.sum);

test('no coin is made, lost or spent twice', async () => {
  // Nobody pays into their own shop, and the coins run from 1 to 300. With 600 to start with, a
  // few payments are enough to empty a wallet.
  const wishes = Array.from({ length: REQUESTS }, () => {
    const payer = oneOf(crowd);
    return {
      way: oneOf(Object.keys(WAYS)),
      payer,
      shop: oneOf(shops.filter(({ id }) => id !== payer.id)),
      coins: 1 + below(300),
    };
  });
  // Every third one comes twice, as from a second device.
  const sent = wishes.flatMap((wish, i) => (i % 3 ? [wish] : [wish, wish]));
  // Of the 300 wishes 100 are doubled, so 400 requests run at once. Each answers with its error
  // message or, if it went through, with the name of its way, which lets the boosts be counted
  // further down.
  const answers = await Promise.all(
    sent.map(
      async ({ way, payer, shop, coins }) => (await WAYS[way]!(payer, shop, coins)).error?.message ?? way,
    ),
  );
  // Each way has worked, wallets have run dry, and nothing else went wrong: no deadlock either.
  expect(new Set(answers)).toEqual(new Set([...Object.keys(WAYS), 'insufficient coins']));

  // Returns only wallets that don't add up. The balance must equal the sum of all entries and also
  // what was earned less what was spent, and it may not be negative; what was earned is the sum of
  // the positive entries.
  const wrong = await sql(`
    select from coin_wallets w, lateral (
      select sum(delta) as net, sum(greatest(delta, 0)) as earned from coin_transactions t where t.user_id = w.user_id
    ) book
    where balance < 0 or balance <> net or lifetime_earned <> earned or lifetime_earned - lifetime_spent <> balance`);
  expect(wrong).toEqual([]);

  // Boosts are the only thing that is paid to nobody.
  const boosts = answers.filter((answer) => answer === 'boost').length;
  // Other payments only move coins around within the crowd. Of the 8 * 600 = 4800 coins each boost
  // removes 100, so after 3 boosts 4500 would be left.
  expect(await total('select sum(balance) from coin_wallets')).toBe(crowd.length * START - boosts * 100);
  // A boost is worth one day, so the days left add up to the number of boosts, also when one
  // person has bought several. Rounding makes up for the seconds that have passed since.
  expect(
    await total('select sum(round(extract(epoch from ends_at - now()) / 86400)) from profile_boosts'),
  ).toBe(boosts);

  // A payment between two people has an entry on each side, and only the positive one of the
  // receiver is summed here.
  const received = (kind: string) =>
    total(`select sum(delta) from coin_transactions where delta > 0 and kind = '${kind}'`);
  // The campaigns' running total and, below, the list of backers are held against the same ledger
  // sum. If two payments had overwritten each other's total, it would fall short.
  expect(await total('select sum(raised_amount) from campaigns')).toBe(await received('gift_received'));
  expect(await total('select sum(amount) from campaign_backers')).toBe(await received('gift_received'));
  expect(await total('select sum(total_received) from creator_profiles')).toBe(
    await received('subscription_received'),
  );
  expect(await total('select sum(paid_coins) from post_unlocks')).toBe(await received('unlock'));
  expect(await total('select sum(coins) from gift_sends')).toBe(await received('tip_received'));
}, 120_000);
