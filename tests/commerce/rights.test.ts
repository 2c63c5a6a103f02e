/*
 * Checks what each person may do with coins, sales, creator pages, campaigns, boosts and ads by
 * sending requests straight to the backend, past any screen. Each action is tried by those who may
 * and by those who may not, and the rows and balances are then read back through the eyes of
 * different people. Several requests are sent at the same moment, to show that money moves once
 * even then. Coins, blocks and bans are emptied before each test, while listings and campaigns
 * stay, so tests find their own by id.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// Anna sells, creates, organizes and advertises. Ben buys. The stranger tries everything.

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, admin, sql } = backend;

/**
 * Read with the person's own rights. Somebody who never had coins has no wallet row, which counts
 * as 0.
 */
const balance = async ({ client }: Person) =>
  (await client.from('coin_wallets').select('balance').maybeSingle()).data?.balance ?? 0;
const grant = (to: Person, coins: number) => admin.rpc('grant_coins', { p_user: to.id, p_coins: coins });
/**
 * Gives the error's message, or undefined when the request went through. Hence
 * "not.toContain(undefined)" below means that every request in the list was refused.
 */
const refusal = async (request: PromiseLike<{ error: { message: string } | null }>) =>
  (await request).error?.message;
/**
 * Counts the rows that come back. An update or delete of rows one may not touch is no error: it
 * simply matches nothing, so 0 is the sign that the rights held.
 */
const count = async (request: PromiseLike<{ data: unknown[] | null }>) => (await request).data?.length;

beforeEach(() => sql('truncate coin_wallets, coin_transactions, blocks, user_bans'));

test('coins, reach and approvals come from the operator only', async () => {
  const me = { p_user: ben.id };
  // These requests are sent only when awaited, so the loop makes them one after another.
  for (const request of [
    ben.client.rpc('grant_coins', { ...me, p_coins: 5 }),
    ben.client.rpc('move_coins', { ...me, p_kind: 'refund', p_delta: 5 }),
    ben.client.rpc('grant_ad_reach', { ...me, p_reach: 5 }),
    ben.client.rpc('review_ad', { p_ad: ben.id, p_approve: true }),
    ben.client.rpc('refund_ad', { p_ad: ben.id }),
    ben.client.rpc('pay_creator', { p_subscriber: anna.id, p_creator: ben.id, p_coins: 1, p_tier_name: '' }),
    ben.client.from('coin_wallets').insert({ user_id: ben.id, balance: 5 }),
  ]) {
    // PostgreSQL's code for a missing privilege. It shows that the call was stopped at the door,
    // and not because an argument such as the ad's id made no sense.
    expect((await request).error?.code).toBe('42501');
  }
  await grant(ben, 70);
  expect((await ben.client.from('coin_wallets').select()).data).toMatchObject([
    { balance: 70, lifetime_earned: 70 },
  ]);
  expect(await count(stranger.client.from('coin_transactions').select())).toBe(0);
});

describe('the market', () => {
  const item = { seller_id: anna.id, title: 'Bicycle', price: 80, currency: 'USD' };
  const list = async () =>
    (await anna.client.from('product_listings').insert(item).select('id').single()).data!.id;
  // A price is always given, and the caller decides whose rights are used; the same helper serves
  // the buyer, the stranger and the seller.
  const offer = (by: Person, id: string, price: number) =>
    by.client.rpc('make_offer', { p_listing: id, p_price: price });
  // Oldest first, so the tests can tell offers apart by position. What comes back depends on who
  // asks.
  const offers = async (by: Person, id: string) =>
    (await by.client.from('marketplace_offers').select().eq('product_id', id).order('created_at')).data!;
  // One review per person and item: a second one replaces the first instead of adding to it.
  const review = (by: Person, id: string, rating: number) =>
    by.client
      .from('product_reviews')
      .upsert({ product_id: id, reviewer_id: by.id, rating }, { onConflict: 'product_id,reviewer_id' });

  test('a listing is its seller’s, with pictures of our own storage only', async () => {
    const id = await list();
    const theirs = () => stranger.client.from('product_listings');
    // The item names anna as its seller, so a stranger who sends it would be selling in her name.
    expect(await refusal(theirs().insert(item))).toBeTruthy();
    expect(await count(theirs().update({ price: 1 }).eq('id', id).select())).toBe(0);
    expect(await count(theirs().delete().eq('id', id).select())).toBe(0);
    const mine = () => anna.client.from('product_listings');
    expect(
      await refusal(
        mine()
          .update({ image_urls: ['https://spy.example/a.png'] })
          .eq('id', id),
      ),
    ).toBeTruthy();
    // A listing taken offline vanishes for others, and the offer on it is refused with the same
    // words whether or not its id is known.
    await mine().update({ is_active: false }).eq('id', id);
    expect(await count(theirs().select().eq('id', id))).toBe(0);
    expect(await refusal(offer(stranger, id, 5))).toBe('This item isn’t available.');
  });

  test('an offer is between buyer and seller, and each has their own moves', async () => {
    const id = await list();
    await offer(ben, id, 50);
    // The higher offer replaces the first, which becomes withdrawn. The identical third adds no
    // row, so the list ends after two. The third decimal has to survive.
    await offer(ben, id, 60.125);
    // As after an answer that was lost.
    await offer(ben, id, 60.125);
    const [first, second, ...more] = await offers(anna, id);
    expect(more).toEqual([]);
    expect([first?.status, second?.offer_price, await offers(stranger, id)]).toEqual([
      'withdrawn',
      60.125,
      [],
    ]);
    const move = (by: Person, status: string) =>
      refusal(by.client.rpc('set_offer_status', { p_offer: second!.id, p_status: status }));
    // Each tries a move that belongs to somebody else: the buyer accepts, the stranger declines,
    // the seller withdraws.
    expect([
      await move(ben, 'accepted'),
      await move(stranger, 'declined'),
      await move(anna, 'withdrawn'),
    ]).not.toContain(undefined);
    // Accepting twice is fine, as after a lost answer, but an accepted offer can be neither
    // declined nor withdrawn.
    expect([await move(anna, 'accepted'), await move(anna, 'accepted')]).toEqual([undefined, undefined]);
    expect(await move(anna, 'declined')).toBeTruthy();
    expect(await move(ben, 'withdrawn')).toBeTruthy();
    await anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: ben.id });
    // A block stops further offers from ben, and the seller can't bid on her own item either.
    expect([await refusal(offer(ben, id, 5)), await refusal(offer(anna, id, 5))]).not.toContain(undefined);
  });

  test('a flood of offers leaves one waiting, and that one not in another currency', async () => {
    const id = await list();
    // The prices run from 500 to 524, all different, so none passes for a repeat. Of the 25 offers
    // 20 are kept, and only one of those is still pending.
    await Promise.all(Array.from({ length: 25 }, (_, index) => offer(ben, id, 500 + index)));
    const waiting = async () => (await offers(anna, id)).filter(({ status }) => status === 'pending').length;
    expect([(await offers(anna, id)).length, await waiting()]).toEqual([20, 1]);
    // Naming the same currency again with a new price leaves the offer standing; a real change of
    // currency ends it, as 500 in one isn't 500 in the other.
    await anna.client.from('product_listings').update({ currency: 'USD', price: 70 }).eq('id', id);
    expect(await waiting()).toBe(1);
    await anna.client.from('product_listings').update({ currency: 'ZAR' }).eq('id', id);
    expect(await waiting()).toBe(0);
  });

  test('a sale is recorded once, and only its buyer reviews', async () => {
    // The second item is never sold. It serves only as the place to which a review must not be
    // moved.
    const [id, other] = [await list(), await list()];
    const sell = (by: Person, to: Person) =>
      refusal(by.client.rpc('mark_listing_sold', { p_listing: id, p_buyer: to.id }));
    // Before any offer from ben, the sale can't be put in his name.
    expect(await sell(anna, ben)).toMatch(/offer doesn’t stand/);
    await offer(ben, id, 70);
    await offer(stranger, id, 10);
    // The buyer can't declare the sale himself, and a review has to wait until there is one.
    expect([await sell(ben, ben), await refusal(review(ben, id, 1))]).not.toContain(undefined);
    // Two sales at once must give exactly one refusal, hence one order.
    expect((await Promise.all([sell(anna, ben), sell(anna, ben)])).filter(Boolean)).toHaveLength(1);
    expect((await offers(anna, id)).map((row) => row.status)).toEqual(['accepted', 'declined']);
    // The order takes the offered 70, not the listed 80.
    expect((await ben.client.from('orders').select('total')).data).toEqual([{ total: 70 }]);
    expect(await count(stranger.client.from('orders').select())).toBe(0);

    // Unlike a stranger, the buyer goes on seeing the item after it has been taken offline.
    await anna.client.from('product_listings').update({ is_active: false }).eq('id', id);
    expect(await count(ben.client.from('product_listings').select().eq('id', id))).toBe(1);
    await review(ben, id, 2);
    // The second rating replaces the 2, so the average is 4 from one review, not 3 from two.
    await review(ben, id, 4);
    expect(await refusal(review(stranger, id, 1))).toBeTruthy();
    expect(
      await refusal(ben.client.from('product_reviews').update({ product_id: other }).eq('product_id', id)),
    ).toBeTruthy();
    // A seller can't remove a review that she dislikes, though she may still delete the listing
    // itself.
    expect(await count(anna.client.from('product_reviews').delete().eq('product_id', id).select())).toBe(0);
    const stats = await stranger.client.rpc('market_seller_stats', { p_seller: anna.id }).single();
    expect(stats.data).toMatchObject({ rating_avg: 4, rating_count: 1, sold_count: 1 });
    expect(await count(anna.client.from('product_listings').delete().eq('id', id).select())).toBe(1);
  });
});

describe('creator pages', () => {
  // The page is upserted, so several tiers can be added to the same creator.
  async function tier(price: number, creator = anna) {
    await creator.client.from('creator_profiles').upsert({ user_id: creator.id, about: 'Songs' });
    const row = { creator_id: creator.id, name: `For ${price}`, monthly_price: price };
    return (await creator.client.from('creator_tiers').insert(row).select('id').single()).data!.id;
  }
  // Without a price the field is left out of the request and no comparison is made. A price of 0
  // says that only a free resumption is acceptable.
  const subscribe = (id: string, price?: number, by = ben) =>
    refusal(by.client.rpc('subscribe_to_tier', { p_tier: id, p_expected_price: price }));
  const cancel = () => ben.client.rpc('cancel_tier_subscription', { p_creator: anna.id });
  // Moves the end of each subscription into the past and runs the scheduled jobs, which renew or
  // end it. Returns how many subscribers the creator has afterwards.
  async function monthPasses() {
    await sql(`update tier_subscriptions set expires_at = now() - interval '1 second'`);
    await admin.rpc('run_scheduled_jobs').throwOnError();
    return (await anna.client.rpc('creator_public_stats', { p_creator: anna.id })).data![0]!.subscriber_count;
  }
  // The cascade also empties the tables that refer to the pages, so no tier or subscription is
  // left over.
  beforeEach(() => sql('truncate creator_profiles cascade'));

  test('subscribing twice pays once, resuming pays nothing, switching pays anew', async () => {
    const [small, big] = [await tier(10), await tier(50)];
    expect(await subscribe(small)).toBe('insufficient coins');
    await grant(ben, 100);
    // The buyer agreed to 9 while the tier costs 10, so nothing may be charged.
    expect(await subscribe(small, 9)).toMatch(/price has changed/);
    await Promise.all([subscribe(small, 10), subscribe(small, 10)]);
    await cancel();
    // After cancelling, the paid month is still running, so the subscription can be taken up again
    // at no cost: 100 less one payment of 10 is 90.
    expect(await subscribe(small, 0)).toBeUndefined();
    expect(await balance(ben)).toBe(90);
    await subscribe(big);
    // Switching pays the new tier in full and returns nothing of the old: 90 - 50 leaves 40, and
    // the creator has 10 + 50 = 60.
    expect([await balance(ben), await balance(anna)]).toEqual([40, 60]);
    expect((await anna.client.from('creator_profiles').select()).data).toMatchObject([
      { total_received: 60 },
    ]);
    expect(await subscribe(small, 10, anna)).toMatch(/your own page/);
    expect(await count(stranger.client.from('tier_subscriptions').select())).toBe(0);
    expect(
      await count(ben.client.from('creator_tiers').update({ monthly_price: 1 }).eq('id', big).select()),
    ).toBe(0);
    // The total is a record of payments, which even the page's owner can't write.
    expect(
      await refusal(
        anna.client.from('creator_profiles').update({ total_received: 9 }).eq('user_id', anna.id),
      ),
    ).toBeTruthy();
    expect(await refusal(anna.client.from('creator_tiers').delete().eq('id', big))).toBeTruthy();
  });

  test('it renews at the price of joining, and ends for good when the coins run out', async () => {
    const id = await tier(10);
    // Enough for two payments of 10 but not three. Joining leaves 15, and the first renewal leaves
    // 5 because it still costs 10 and not the new 12.
    await grant(ben, 25);
    await subscribe(id);
    await anna.client.from('creator_tiers').update({ monthly_price: 12 }).eq('id', id);
    expect([await monthPasses(), await balance(ben)]).toEqual([1, 5]);
    // With 5 coins the renewal fails: the subscription ends and the coins stay.
    expect([await monthPasses(), await balance(ben)]).toEqual([0, 5]);
    await grant(ben, 100);
    // New coins don't bring it back: 5 + 100 stays 105 through another month, and taking it up
    // again for nothing is refused.
    expect([await monthPasses(), await balance(ben)]).toEqual([0, 105]);
    expect(await subscribe(id, 0)).toMatch(/has ended/);
  });

  test.each([
    ['cancelled', cancel],
    ['closed', () => sql('update creator_tiers set archived_at = now()')],
    ['blocked', () => ben.client.from('blocks').insert({ blocker_id: ben.id, blocked_id: anna.id })],
    ['suspended', () => admin.rpc('ban_user', { p_user: ben.id, p_reason: 'Spam' })],
  ])('%s, it does not renew', async (_, end) => {
    await grant(ben, 100);
    await subscribe(await tier(10));
    await end();
    // The creator keeps the 10 from joining and gets no second payment, whichever of the four
    // reasons applies.
    expect([await monthPasses(), await balance(anna)]).toEqual([0, 10]);
  });

  test('a page can’t be filled with tiers', async () => {
    await tier(1);
    const more = Array.from({ length: 50 }, () => ({ creator_id: anna.id, name: 'Fan', monthly_price: 1 }));
    // One tier exists, so 50 more would make 51 and the whole batch is refused. With 49 the page
    // holds exactly 50, which also shows that the refused batch left no rows behind.
    expect(await refusal(anna.client.from('creator_tiers').insert(more))).toMatch(/up to 50 tiers/);
    expect(await refusal(anna.client.from('creator_tiers').insert(more.slice(1)))).toBeUndefined();
  });

  test('a creator with subscribers can delete their account', async () => {
    const leaver = await backend.person('leaver');
    await grant(ben, 10);
    expect(await subscribe(await tier(10, leaver))).toBeUndefined();
    // Deleted directly in the database: the running subscription must not hold the account back,
    // and goes with it.
    await sql('delete from auth.users where id = $1', [leaver.id]);
    expect(await sql('select from tier_subscriptions')).toEqual([]);
  });
});

test('a campaign takes coins while it runs, and keeps anonymous backers so', async () => {
  const mine = () => anna.client.from('campaigns');
  const { id } = (
    await mine().insert({ organizer_id: anna.id, title: 'A well', goal_amount: 100 }).select('id').single()
  ).data!;
  const back = (coins: number, anonymous = false, by = ben) =>
    refusal(by.client.rpc('back_campaign', { p_campaign: id, p_coins: coins, p_anonymous: anonymous }));
  await grant(ben, 50);
  // A negative gift, one coin more than the 50 ben owns, and a gift by the organizer herself.
  expect([await back(-5), await back(51), await back(1, false, anna)]).not.toContain(undefined);
  await back(20);
  await back(10, true);
  // 20 + 10 makes 30 raised, but both gifts come from one person, so there is one backer.
  expect((await mine().select()).data).toMatchObject([{ raised_amount: 30, backer_count: 1 }]);
  const seen = (by: Person) => count(by.client.from('campaign_backers').select());
  // The organizer and the giver see both gifts, a stranger only the one with a name. The last
  // number is anna's balance: the coins have reached her while the campaign still runs.
  expect([await seen(anna), await seen(ben), await seen(stranger), await balance(anna)]).toEqual([
    2, 2, 1, 30,
  ]);

  const news = { campaign_id: id, title: 'Digging' };
  expect(await refusal(ben.client.from('campaign_updates').insert(news))).toBeTruthy();
  expect(await refusal(anna.client.from('campaign_updates').insert(news))).toBeUndefined();
  // Even the organizer can't change the amount raised, and below she can't delete the campaign.
  expect(await refusal(mine().update({ raised_amount: 0 }).eq('id', id))).toBeTruthy();
  expect(await count(ben.client.from('campaigns').update({ title: 'Mine' }).eq('id', id).select())).toBe(0);
  expect(await count(mine().delete().eq('id', id).select())).toBe(0);
  await mine().update({ ends_at: new Date().toISOString() }).eq('id', id);
  expect(await back(1)).toBe('This campaign has ended.');
  // The end date is cleared again, so the new refusal comes from the campaign being unpublished
  // and not from its having ended.
  await mine().update({ ends_at: null, is_published: false }).eq('id', id);
  expect(await back(1)).toBe('This campaign isn’t available.');
  // The gift that the stranger could see before disappears together with the campaign.
  expect([await seen(stranger), await count(stranger.client.from('campaign_updates').select())]).toEqual([
    0, 0,
  ]);
});

test('a second boost begins where the first ends', async () => {
  const day = (await ben.client.from('boost_packages').select().eq('duration_hours', 24).single()).data!;
  const buy = () => ben.client.rpc('buy_profile_boost', { p_package: day.id });
  // Coins for exactly two boosts, so the third purchase fails for lack of them.
  await grant(ben, day.coin_price * 2);
  const [first, second] = [await buy(), await buy()];
  // Each purchase answers with its end. The ends lie 24 hours apart, that is 86,400,000
  // milliseconds, so the second boost was added on and didn't start at once.
  expect(Date.parse(second.data!) - Date.parse(first.data!)).toBe(86_400_000);
  expect(await refusal(buy())).toBe('insufficient coins');
  // Two boosts that follow each other show as one active row.
  expect(await count(stranger.client.from('active_profile_boosts').select())).toBe(1);
  await sql('update profile_boosts set ends_at = now()');
  expect(await count(stranger.client.from('active_profile_boosts').select())).toBe(0);
});

test('a request that is repeated, or comes twice at once, pays once', async () => {
  // Somebody new, so that the reach and the coins counted at the end come from this test alone.
  const buyer = await backend.person('hasty');
  await grant(buyer, 1000);
  await admin.rpc('grant_ad_reach', { p_user: buyer.id, p_reach: 2000 });
  const campaign = { organizer_id: anna.id, title: 'A roof', goal_amount: 100 };
  const p_campaign = (await anna.client.from('campaigns').insert(campaign).select().single()).data!.id;
  const day = (await buyer.client.from('boost_packages').select().eq('duration_hours', 24).single()).data!;
  // Made once and sent with each try; it is what lets the database recognize a repeat.
  const p_id = crypto.randomUUID();
  for (const send of [
    () => buyer.client.rpc('back_campaign', { p_id, p_campaign, p_coins: 30 }),
    () => buyer.client.rpc('buy_profile_boost', { p_id, p_package: day.id }),
    () => buyer.client.rpc('create_reach_ad', { p_id, p_kind: 'product', p_title: 'Hats', p_reach: 500 }),
  ]) {
    // Two tries at once and a third after they have finished. None may report an error: a repeat
    // has to look like a success to the sender.
    const answers = [...(await Promise.all([refusal(send()), refusal(send())])), await refusal(send())];
    expect(answers.filter(Boolean)).toEqual([]);
  }
  // Each price is taken once, and below 2000 - 500 leaves a reach of 1500.
  expect(await balance(buyer)).toBe(1000 - 30 - day.coin_price);
  expect((await buyer.client.from('ad_credit_wallets').select()).data).toMatchObject([
    { reach_balance: 1500 },
  ]);
});

test('a suspended account collects nothing', async () => {
  const fraud = await backend.person('fraud');
  const { client, id } = fraud;
  // Ben can pay for everything he tries below, so a refusal isn't due to missing coins.
  await grant(ben, 100);
  await admin.rpc('grant_ad_reach', { p_user: id, p_reach: 500 });
  // The page is there before the tier is added to it.
  await client.from('creator_profiles').insert({ user_id: id });
  const [campaign, tier, listing, ad] = await Promise.all([
    client.from('campaigns').insert({ organizer_id: id, title: 'A cure', goal_amount: 10 }).select().single(),
    client.from('creator_tiers').insert({ creator_id: id, name: 'Fan', monthly_price: 5 }).select().single(),
    client
      .from('product_listings')
      .insert({ seller_id: id, title: 'Gold', price: 1, currency: 'USD' })
      .select()
      .single(),
    client.rpc('create_reach_ad', { p_kind: 'product', p_title: 'Gold', p_reach: 500 }),
  ]);
  // The ad is approved first, so that it would be shown if it weren't for the ban.
  await admin.rpc('review_ad', { p_ad: ad.data!, p_approve: true }).throwOnError();
  await admin.rpc('ban_user', { p_user: id, p_reason: 'Fraud' }).throwOnError();
  // The buyer reads the same words as for anything closed or withdrawn, without a hint of the
  // suspension, and the ad isn't listed at all.
  expect([
    await refusal(ben.client.rpc('back_campaign', { p_campaign: campaign.data!.id, p_coins: 5 })),
    await refusal(ben.client.rpc('subscribe_to_tier', { p_tier: tier.data!.id })),
    await refusal(ben.client.rpc('make_offer', { p_listing: listing.data!.id, p_price: 1 })),
    await count(ben.client.from('ads').select().eq('owner_id', id)),
  ]).toEqual(['This campaign isn’t available.', 'This tier is closed.', 'This item isn’t available.', 0]);
});

describe('ads', () => {
  const create = (reach: number, link?: string) =>
    anna.client.rpc('create_reach_ad', {
      p_kind: 'product',
      p_title: 'Sandals',
      p_reach: reach,
      p_cta_url: link,
    });
  const review = (id: string, approve: boolean) =>
    refusal(admin.rpc('review_ad', { p_ad: id, p_approve: approve }));
  const budget = async () =>
    (await anna.client.from('ad_credit_wallets').select().single()).data?.reach_balance;
  const see = (by: Person, id: string) => by.client.rpc('track_ad_event', { p_ad: id, p_kind: 'impression' });
  const withdraw = (by: Person, id: string) => refusal(by.client.rpc('withdraw_ad', { p_ad: id }));
  beforeEach(async () => {
    // The small minimum and a budget of 10 keep the sums short. Setting the rules each time also
    // undoes what the test of shop links changes.
    await sql('truncate ads, ad_credit_wallets cascade');
    await sql('update ad_settings set min_reach = 2, require_shop_domain = false');
    await admin.rpc('grant_ad_reach', { p_user: anna.id, p_reach: 10 });
  });

  test('an ad runs once approved, until enough different people have seen it', async () => {
    // One person is below the minimum of 2, and 11 are more than the budget of 10.
    expect([await refusal(create(1)), await refusal(create(11))]).toEqual([
      'Reach at least 2 people.',
      'Not enough ad budget',
    ]);
    const id = (await create(2)).data!;
    // Unpausing must not be a way round the approval.
    expect(await refusal(anna.client.rpc('set_ad_paused', { p_ad: id, p_paused: false }))).toBeTruthy();
    expect(await count(ben.client.from('ads').select())).toBe(0);
    await review(id, true);
    // The owner's own view isn't counted. Ben's two views make two impressions but one person
    // reached.
    for (const viewer of [anna, ben, ben]) await see(viewer, id);
    expect((await ben.client.from('ads').select()).data).toMatchObject([
      { reach_delivered: 1, impressions: 2 },
    ]);
    // The second person completes the reach of 2. A finished ad has nothing left to return, so the
    // budget stays at 10 - 2 = 8.
    await see(stranger, id);
    expect((await anna.client.from('ads').select()).data).toMatchObject([{ status: 'completed' }]);
    expect([await withdraw(anna, id), await budget()]).toEqual([expect.any(String), 8]);
  });

  test('unused reach comes back once; nothing does from an ad that was taken down', async () => {
    // Three ads of 3 use up 9 of the 10 and leave 1.
    const [refused, stopped, takenDown] = [
      (await create(3)).data!,
      (await create(3)).data!,
      (await create(3)).data!,
    ];
    // The same refusal twice at once must return the 3 only once.
    await Promise.all([
      review(refused, false),
      review(refused, false),
      review(stopped, true),
      review(takenDown, true),
    ]);
    await see(ben, stopped);
    expect(await withdraw(stranger, stopped)).toBeTruthy();
    // One person has seen the stopped ad, so 2 come back, and once only. The ad refused after its
    // approval returns nothing.
    await Promise.all([withdraw(anna, stopped), withdraw(anna, stopped), review(takenDown, false)]);
    // What was left, the refused ad's 3 and the stopped ad's 2 make 6.
    expect(await budget()).toBe(1 + 3 + 2);
  });

  // The host alone decides: it must be the shop's domain or end in a dot and that domain, whatever
  // the capitals, port or path. In "myshop.example" the dot is missing. With an @ sign the host is
  // what follows it, and browsers read a backslash as a slash, which ends the host before it. The
  // last case has the right host but isn't a web address.
  test.each([
    ['https://shop.example', true],
    ['HTTPS://Anna.Shop.Example:8443/a?b=@c', true],
    ['https://myshop.example', false],
    ['https://shop.example.evil.example', false],
    ['https://shop.example:x@evil.example', false],
    ['https://evil.example\\@shop.example', false],
    ['https://evil.example/.shop.example', false],
    ['javascript://shop.example', false],
  ])('with the rule for shops, %s passes: %s', async (link, passes) => {
    // The domain is stored with a capital letter on purpose, so capitals must not matter on this
    // side either.
    await sql(`update ad_settings set shop_domain = 'Shop.example', require_shop_domain = true`);
    // A reach of 2 fits both the minimum and the budget, which leaves the link as the one thing
    // that can be refused.
    expect(!(await create(2, link)).error).toBe(passes);
  });
});
