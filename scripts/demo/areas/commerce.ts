/*
 * Fills the parts of the app where money, coins or reach change hands: market listings, creator
 * tiers, campaigns, ads, a wallet and profile boosts. Coins go to the whole cast first, because
 * later steps pledge or spend them. Most actions run through the client of the person who would
 * take them, and the admin client steps in for grants, ad approval and reading categories. Within
 * each area, the id of a new row feeds the steps that follow, so the order of the awaits matters.
 */
import { people } from '../cast.ts';
import { ago, ask, type Thing, type World } from '../world.ts';

const DAY = 24 * 60;

export async function fill(world: World) {
  for (const { name } of people) {
    await ask(
      world.admin.rpc('grant_coins', { p_user: world.who(name).id, p_coins: 2500, p_note: 'Welcome' }),
    );
  }
  await fillMarket(world);
  await fillCreators(world);
  await fillCampaigns(world);
  await fillAds(world);
  // This balance is written straight to the table and is separate from the coins granted above.
  await ask(world.admin.from('user_wallets').insert({ user_id: world.who('anna').id, balance: 12.5 }));
  // Takes the package with the lowest position. At least one must exist already, otherwise day is
  // undefined and reading its id throws.
  const [day] = await ask(world.admin.from('boost_packages').select('id').order('position'));
  for (const name of ['grace', 'luca'])
    await ask(world.who(name).client.rpc('buy_profile_boost', { p_package: day!.id }));
}

async function fillMarket({ who, admin, photo }: World) {
  const categories = await ask(admin.from('product_categories').select('id, name'));
  // Lists one item as its seller and returns the id, which offers, sales and reviews need. Only
  // the first photo shows the given thing; further ones are requested without it. With photos at 0
  // the list of images is empty.
  async function list(
    seller: string,
    title: string,
    price: number,
    category: string,
    description: string,
    photos = 1,
    thing?: Thing,
  ) {
    const { id, client } = who(seller);
    // The price also picks condition and place: the print at 35 is like new in Bulawayo, the tent
    // at 85 is good and in Harare. A category name that matches no row leaves category_id
    // undefined, so the names in the calls below must match the table exactly.
    const row = {
      seller_id: id,
      title,
      price,
      description,
      currency: 'USD',
      condition: price > 50 ? 'good' : 'like_new',
      location: price > 50 ? 'Harare, Avondale' : 'Bulawayo',
      category_id: categories.find(({ name }) => name === category)?.id,
      image_urls: await Promise.all(
        Array.from({ length: photos }, (_, i) => photo(seller, i === 0 ? thing : undefined)),
      ),
    };
    return (await ask(client.from('product_listings').insert(row).select('id').single())).id;
  }
  // The offer is made as the buyer. Without a message, p_message is undefined and drops out of the
  // JSON that is sent.
  const offer = (buyer: string, p_listing: string, p_price: number, p_message?: string) =>
    ask(who(buyer).client.rpc('make_offer', { p_listing, p_price, p_message }));
  // The buyer makes an offer before the seller marks the listing sold to that same person. The
  // price here is the offered one, so the print listed at 35 goes for 30.
  async function sell(seller: string, buyer: string, p_listing: string, price: number) {
    await offer(buyer, p_listing, price);
    await ask(who(seller).client.rpc('mark_listing_sold', { p_listing, p_buyer: who(buyer).id }));
  }

  const print = await list(
    'ben',
    'Framed print: first light',
    35,
    'Home & garden',
    'A3, oak frame, signed on the back.',
    1,
    'framed-picture',
  );
  await sell('ben', 'clara', print, 30);
  // Clara reviews the print only after the sale above has made her its buyer.
  const review = {
    product_id: print,
    reviewer_id: who('clara').id,
    rating: 5,
    body: 'Even better on the wall.',
  };
  await ask(who('clara').client.from('product_reviews').insert(review));
  // The inner call finishes first and hands its new listing id to the sale.
  await sell(
    'hugo',
    'anna',
    await list(
      'hugo',
      'Hiking guide to the Eastern Highlands',
      12.5,
      'Books & music',
      'With all maps.',
      1,
      'world-map',
    ),
    10,
  );
  await list(
    'farid',
    'Maths tutoring, one hour',
    15,
    'Services',
    'Up to A level, at your place or by call.',
    0,
  );
  await list('elif', 'Watercolour of the lake, original', 120, 'Home & garden', '40 × 30 cm, unframed.');
  // The tent stays unsold with two offers waiting, 70 and 80 against a price of 85, so Anna has
  // something to answer as a seller.
  const tent = await list(
    'anna',
    'Two-person tent',
    85,
    'Sports',
    'Used on three trips. Pegs and bag included.',
    2,
    'tent',
  );
  await offer('david', tent, 70, 'I could pick it up on Saturday.');
  await offer('ines', tent, 80);
  const camera = await list(
    'ben',
    'Mirrorless camera with 35 mm lens',
    420,
    'Electronics',
    'Two batteries and a strap. The photos here were taken with it.',
    3,
    'camera',
  );
  // Here Anna is on the other side: she has an offer out on Ben's camera and also keeps it saved
  // for later.
  await offer('anna', camera, 380);
  await ask(
    who('anna')
      .client.from('saved_for_later')
      .insert({ user_id: who('anna').id, product_id: camera }),
  );
}

async function fillCreators({ who, photo }: World) {
  const pages = [
    ['anna', 'Slow travel, and what it costs. A new route every month.', ['clara', 'david', 'kira']],
    ['elif', 'I paint one small landscape a week and show how.', ['jonas']],
    ['ben', 'Sunrises, mostly. Subscribers get them in full size.', ['anna', 'grace']],
  ] as const;
  for (const [name, about, fans] of pages) {
    const { id, client } = who(name);
    await ask(client.from('creator_profiles').insert({ user_id: id, about, hero_url: await photo(name) }));
    const offers = [
      {
        name: 'Supporter',
        monthly_price: 50,
        description: 'Keeps the kettle on.',
        benefits: ['Everything a week early'],
      },
      {
        name: 'Insider',
        monthly_price: 200,
        description: null,
        benefits: ['Everything a week early', 'A vote on what comes next', 'A postcard each season'],
      },
    ];
    // The new ids are used by position below, which relies on them coming back in the order of
    // offers: 0 is Supporter, 1 is Insider.
    const tiers = await ask(
      client
        .from('creator_tiers')
        .insert(offers.map((tier) => ({ ...tier, creator_id: id })))
        .select('id'),
    );
    // Fans alternate between the two tiers. For Anna, Clara and Kira take Supporter and David
    // takes Insider.
    for (const [i, fan] of fans.entries())
      await ask(who(fan).client.rpc('subscribe_to_tier', { p_tier: tiers[i % 2]!.id }));
  }
  // This has to follow the loop, since Kira needs a subscription before she can cancel it.
  await ask(who('kira').client.rpc('cancel_tier_subscription', { p_creator: who('anna').id }));
}

async function fillCampaigns({ who, photo }: World) {
  const campaigns = [
    [
      'anna',
      'Books for the village library',
      'Education',
      2000,
      'The shelves are built. Now they need about two hundred books for young readers.',
      ['ben', 'hugo', 'ines'],
      'books',
    ],
    [
      'grace',
      'Trees along the river path',
      'Community',
      1500,
      'Forty young trees, planted before the rains and watered by the neighbours.',
      ['anna', 'farid', 'jonas', 'luca'],
      'deciduous-tree',
    ],
  ] as const;
  for (const [name, title, category, goal_amount, description, backers, thing] of campaigns) {
    const { id: organizer_id, client } = who(name);
    // A negative argument to ago gives a time ahead, so both campaigns end 12.5 days from now.
    const row = {
      organizer_id,
      title,
      category,
      goal_amount,
      description,
      cover_url: await photo(name, thing),
      ends_at: ago(-12.5 * DAY),
    };
    const { id } = await ask(client.from('campaigns').insert(row).select('id').single());
    for (const [i, backer] of backers.entries()) {
      // Gifts grow by 100 with each backer, the first adds a message and the second is anonymous.
      // Anna's three backers pledge 100 + 200 + 300 = 600 of 2000, Grace's four pledge 1000 of
      // 1500, so neither goal is met.
      const gift = {
        p_coins: 100 * (i + 1),
        p_message: i ? undefined : 'Lovely idea!',
        p_anonymous: i === 1,
      };
      await ask(who(backer).client.rpc('back_campaign', { p_campaign: id, ...gift }));
    }
    await ask(
      client.from('campaign_updates').insert({
        campaign_id: id,
        title: 'A good start',
        body_md: 'Thank you all. The first order goes out on Monday.',
      }),
    );
  }
}

async function fillAds({ who, admin, photo }: World) {
  const ads = [
    ['elif', 'product', 'Hand-painted postcards', 'Sets of six, each one different.', 'From $8', true],
    [
      'anna',
      'service',
      'Guided day hikes',
      'Small groups, every second Sunday. Lunch included.',
      '$20',
      true,
    ],
    ['anna', 'product', 'Printed trail maps', 'Waterproof, folded to pocket size.', '$6', false],
  ] as const;
  for (const [name, p_kind, p_title, p_body, p_price_text, isApproved] of ads) {
    const { id, client } = who(name);
    // Reach is granted before the ad that asks for 500 of it. The grant sits inside the loop, so
    // Anna, with two ads, receives 1250 twice.
    await ask(admin.rpc('grant_ad_reach', { p_user: id, p_reach: 1250 }));
    const p_ad = await ask(
      client.rpc('create_reach_ad', {
        p_kind,
        p_title,
        p_body,
        p_price_text,
        p_reach: 500,
        p_image_url: await photo(name),
      }),
    );
    // The trail maps get no review decision and no views, which leaves one ad still waiting.
    if (!isApproved) continue;
    await ask(admin.rpc('review_ad', { p_ad, p_approve: true }));
    // Each person in the cast counts as one viewer, including the advertiser.
    for (const viewer of people)
      await ask(who(viewer.name).client.rpc('track_ad_event', { p_ad, p_kind: 'impression' }));
  }
}
