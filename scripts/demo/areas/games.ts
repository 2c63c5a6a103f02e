/*
 * Gives five people chess profiles with match results, then sets up groups of players and
 * invitations to play. The catalogue of games is read once and turned into a lookup from name to
 * id, which both halves share. People write their own rows through their own clients.
 */
import { ask, type World } from '../world.ts';

/** Handle, then wins, losses and draws at chess. */
const PLAYERS = {
  anna: ['northwind', 4, 2, 1],
  ben: ['ben_on_e4', 6, 3, 0],
  clara: ['rook_and_roll', 4, 1, 2],
  david: ['slowcastle', 2, 4, 1],
  jonas: ['espresso_gambit', 1, 2, 0],
} as const;

export async function fill(world: World) {
  const catalogue = await ask(world.admin.from('games').select('id, name'));
  // A name missing from the catalogue throws here, so the games used below must already be in the
  // table.
  const game = (name: string) => catalogue.find((entry) => entry.name === name)!.id;
  await play(world, game);
  await gather(world, game);
}

async function play({ who }: World, game: (name: string) => string) {
  const game_id = game('Chess');
  const anna = who('anna');
  await ask(
    anna.client.from('user_games').insert([
      { user_id: anna.id, game_id: game('Table tennis'), handle: null, platform: null },
      { user_id: anna.id, game_id: game('Backgammon'), handle: 'doublesix', platform: 'PC' },
    ]),
  );
  // The rest pattern leaves wins, losses and draws in counts, in the same order as the outcomes
  // below.
  for (const [name, [handle, ...counts]] of Object.entries(PLAYERS)) {
    const { id: user_id, client } = who(name);
    const bio = 'Most evenings after eight. Slow games, quick rematches.';
    await ask(client.from('game_profiles').insert({ user_id, gamertag: handle, bio }));
    await ask(client.from('user_games').insert({ user_id, game_id, handle, platform: 'Mobile' }));
    // Builds one row per match, so Anna's 4, 2 and 1 make seven. Only wins have a score: northwind
    // has nine letters, so her first is 1200 + 0 + 81 = 1281, and each later one adds 17.
    // Opponents start again from Hugo for each outcome.
    const results = ['win', 'loss', 'draw'].flatMap((outcome, kind) =>
      Array.from({ length: counts[kind]! }, (_, round) => ({
        user_id,
        game_id,
        outcome,
        score: outcome === 'win' ? 1200 + 17 * round + 9 * handle.length : null,
        opponent: ['Hugo', 'Grace', null][round % 3],
      })),
    );
    await ask(client.from('match_history').insert(results));
  }
}

async function gather({ who }: World, game: (name: string) => string) {
  const drels = [
    ['anna', 'Knight Owls', 'OWLS', 'Chess', 'One game a night, no hurry.', ['ben', 'clara', 'david']],
    ['ben', 'Lunch Break Smash', 'SMASH', 'Table tennis', 'First to eleven buys coffee.', ['anna', 'hugo']],
    ['grace', 'Quizzly Bears', null, 'Pub quiz', 'Thursdays. We need somebody for sport.', ['farid', 'ines']],
    ['luca', 'Anything Goes', 'ANY', null, null, []],
  ] as const;
  for (const [founder, name, tag, played, description, members] of drels) {
    const { id: founder_id, client } = who(founder);
    // A group without a game keeps null here and skips the lookup, which would throw.
    const drel = { founder_id, name, tag, description, game_id: played && game(played) };
    const { id: drel_id } = await ask(client.from('game_drels').insert(drel).select('id').single());
    // The inner client is the member's and hides the founder's, so each member joins in their own
    // name.
    for (const { id: user_id, client } of members.map(who))
      await ask(client.from('drel_members').insert({ drel_id, user_id }));
  }
  for (const [from, to, played] of [
    ['ben', 'anna', 'Chess'],
    ['clara', 'anna', 'Backgammon'],
    ['anna', 'david', 'Table tennis'],
  ] as const) {
    const invite = { from_user: who(from).id, to_user: who(to).id, game_id: game(played) };
    await ask(
      who(from)
        .client.from('game_invites')
        .insert({ ...invite, message: `Want to play ${played}?` }),
    );
  }
}
