/*
 * Fills the larger circles: a group with its admin settings, three channels, four communities with
 * votes, and three organisations. The hikers' group must already be in the shared chats map, and
 * each new channel is added to that map. The id of the news channel is also handed on, so that it
 * can be linked to a community. People act through their own clients, in an order that matters:
 * rows exist before others join, and people join before they vote or get a role.
 */
import { ago, ask, type World } from '../world.ts';

const DAY = 1440;

export async function fill(world: World) {
  await administerHikers(world);
  const news = await addChannel(
    world,
    'anna',
    'Lakeside News',
    'Road works, markets and lost cats, once a week.',
  );
  await addChannel(
    world,
    'farid',
    'One Recipe a Day',
    'Dinner in thirty minutes, from what you have at home.',
  );
  await addChannel(world, 'luca', 'Night Trains', 'New routes, cheap berths and the odd timetable poem.');
  await addCommunities(world, news);
  await addOrganisations(world);
}

/** Links, requests, tags and settings, which also fill the group's recent actions. */
async function administerHikers({ who, chats }: World) {
  const id = chats.get('Sunday hikers')!;
  const { client } = who('anna');
  // Creates an invite link and returns the whole row, because later steps need its token to join
  // or its id to revoke it.
  const link = (values: {
    name: string;
    usage_limit?: number;
    requires_approval?: boolean;
    expires_at?: string;
  }) =>
    ask(
      client
        .from('conv_invite_links')
        .insert({ conversation_id: id, ...values })
        .select()
        .single(),
    );
  const use = (name: string, p_token: string) => ask(who(name).client.rpc('join_by_invite', { p_token }));

  // Seven days counted backwards from ago means this link runs out a week from now.
  const flyer = await link({ name: 'Flyer at the bakery', usage_limit: 10, expires_at: ago(-7 * DAY) });
  const site = await link({ name: 'Club website', requires_approval: true });
  // Created only to be revoked at once, so the list of links also has one that no longer works.
  const old = await link({ name: 'Last summer' });
  await ask(
    client
      .from('conv_invite_links')
      .update({ revoked_at: ago(0) })
      .eq('id', old.id),
  );
  await use('farid', flyer.token);
  // Farid came in through the flyer a moment ago and now leaves by deleting his own membership,
  // which only works after he has joined.
  await ask(
    who('farid')
      .client.from('conv_members')
      .delete()
      .match({ conversation_id: id, user_id: who('farid').id }),
  );
  // This link asks for approval and nothing here grants it, so Elif and Luca are left as open
  // requests.
  for (const name of ['elif', 'luca']) await use(name, site.token);
  await ask(
    client
      .from('conv_members')
      .update({ role: 'admin' })
      .match({ conversation_id: id, user_id: who('ben').id }),
  );
  await ask(client.rpc('set_member_tag', { p_conv: id, p_user: who('hugo').id, p_tag: 'Has the map' }));
  // Approval for the whole group is switched on last, after Farid has joined through a link
  // without it.
  await ask(client.from('conversations').update({ join_requires_approval: true }).eq('id', id));
}

/**
 * Creates a public channel, makes its owner an admin member, lets three readers join and posts a
 * welcome. Owners should not be among the readers, or they would join a second time.
 */
async function addChannel({ who, chats }: World, by: string, name: string, description: string) {
  const { id: owner, client } = who(by);
  const { id } = await ask(
    client
      .from('conversations')
      .insert({ type: 'channel', name, description, is_public: true })
      .select('id')
      .single(),
  );
  await ask(client.from('conv_members').insert({ conversation_id: id, user_id: owner, role: 'admin' }));
  for (const reader of ['ben', 'elif', 'ines'])
    await ask(who(reader).client.rpc('join_public_chat', { conv: id }));
  await ask(
    client
      .from('messages')
      .insert({ conversation_id: id, sender_id: owner, content: `Welcome! ${description}` }),
  );
  // Registers the channel by name, so a later channel of the same name would replace it in the
  // map.
  chats.set(name, id);
  return id;
}

/**
 * The first name founds the community and the rest join it. The founder is not inserted as a
 * member here.
 */
async function addCommunity({ who }: World, [by, ...members]: string[], name: string, description: string) {
  const { id } = await ask(
    who(by!).client.from('communities').insert({ name, description }).select('id').single(),
  );
  // No user is named in the row; it is inserted through the member's own client.
  for (const member of members)
    await ask(who(member).client.from('community_members').insert({ community_id: id }));
  return id;
}

async function addCommunities(world: World, news: string) {
  const { who, admin, chats, photo } = world;
  const { client } = who('anna');
  // Anna comes first and so founds the community. Ben has to be in this list, because he is made
  // admin below, and so do all who vote on the proposals.
  const neighbours = ['anna', 'ben', 'clara', 'david', 'elif', 'farid', 'grace', 'hugo', 'ines', 'jonas'];
  const id = await addCommunity(
    world,
    neighbours,
    'Lakeside Neighbours',
    'Everybody between the station and the water.',
  );
  await addCommunity(
    world,
    ['grace', 'anna', 'kira'],
    'Urban Gardeners',
    'Balconies, allotments and one very brave roof.',
  );
  await addCommunity(
    world,
    ['jonas', 'luca'],
    'Board Game Night',
    'Thursdays at eight. Bring snacks, lose gracefully.',
  );
  await addCommunity(
    world,
    ['clara', 'david', 'ines'],
    'Type & Letters',
    'For people who notice the kerning on menus.',
  );

  // The verified mark and the banner are set with the admin client, not by Anna.
  await ask(
    admin
      .from('communities')
      .update({ is_verified: true, banner_url: await photo('anna') })
      .eq('id', id),
  );
  await ask(
    client
      .from('community_members')
      .update({ role: 'admin' })
      .match({ community_id: id, user_id: who('ben').id }),
  );
  // The order sets the position: news at 0, the hikers at 1.
  const linked = [news, chats.get('Sunday hikers')!];
  await ask(
    client
      .from('community_channels')
      .insert(linked.map((conversation_id, position) => ({ community_id: id, conversation_id, position }))),
  );
  await ask(
    client.from('community_announcements').insert({
      community_id: id,
      title: 'The footbridge is open again',
      body_md: 'Two weeks early, too. Thanks to everybody who wrote to the council.',
    }),
  );
  await addProposals(world, id);
}

async function addProposals({ who }: World, community_id: string) {
  // Opens a proposal as one person and lets others vote as themselves. A vote is the index of an
  // option, so reordering the options changes what the votes mean.
  async function propose(
    by: string,
    asked: { title: string; options: string[]; body?: string; closes_at?: string },
    votes: Record<string, number>,
  ) {
    const { id } = await ask(
      who(by)
        .client.from('governance_proposals')
        .insert({ community_id, ...asked })
        .select('id')
        .single(),
    );
    for (const [name, option_index] of Object.entries(votes))
      await ask(who(name).client.from('governance_votes').insert({ proposal_id: id, option_index }));
    return id;
  }

  // The votes come to four for Yes, one for No and two for Two benches.
  const bench = await propose(
    'ben',
    { title: 'A bench by the boathouse?', options: ['Yes', 'No', 'Two benches'] },
    { anna: 0, ben: 0, clara: 2, david: 1, elif: 0, grace: 0, hugo: 2 },
  );
  // Closing comes after the votes, and is done by Anna, who founded the community, though Ben made
  // the proposal.
  await ask(who('anna').client.rpc('close_governance_proposal', { p_proposal: bench }));
  // This one stays open for three more days, with the meadow ahead by three votes to one.
  const party = await propose(
    'clara',
    {
      title: 'Where do we hold the street party?',
      body: 'The square needs a permit, the meadow needs luck with the weather.',
      options: ['Market square', 'The meadow', 'School yard'],
      closes_at: ago(-3 * DAY),
    },
    { clara: 1, david: 0, hugo: 1, ines: 1 },
  );
  for (const [name, body] of [
    ['hugo', 'The meadow! I can bring two big tents.'],
    ['david', 'Only the square has power for the band.'],
  ] as const)
    await ask(who(name).client.from('governance_proposal_comments').insert({ proposal_id: party, body }));
}

async function addOrganisations({ who }: World) {
  // Founds an organisation and invites members and waiting alike, but only the members accept.
  // Those waiting are left with an open invitation.
  async function found(by: string, name: string, description: string, members: string[], waiting: string[]) {
    const { id: owner, client } = who(by);
    const { id } = await ask(
      client.from('organizations').insert({ name, description }).select('id').single(),
    );
    const invitations = [...members, ...waiting].map((one) => ({
      org_id: id,
      user_id: who(one).id,
      invited_by: owner,
    }));
    await ask(client.from('org_members').insert(invitations));
    for (const one of members)
      await ask(who(one).client.rpc('respond_org_invite', { p_org: id, p_accept: true }));
    return id;
  }

  const club = await found(
    'anna',
    'Lakeside Rowing Club',
    'Six boats, one trailer, no excuses.',
    ['ben', 'hugo', 'kira'],
    ['luca'],
  );
  // Ben gets his role after found has returned, when he has already accepted.
  await ask(
    who('anna').client.rpc('set_org_member_role', { p_org: club, p_user: who('ben').id, p_role: 'admin' }),
  );
  await found(
    'clara',
    'Studio Moreau',
    'Books, posters and the occasional wine label.',
    ['anna', 'david'],
    [],
  );
  // Here Anna is the one still waiting, so she has an invitation to answer.
  await found(
    'farid',
    'Repair Café',
    'We mend things on the first Saturday of the month.',
    ['jonas'],
    ['anna'],
  );
}
