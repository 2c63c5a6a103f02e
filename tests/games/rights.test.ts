import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import * as drels from '@/queries/games/drels';
import * as games from '@/queries/games/games';
import * as invites from '@/queries/games/invites';
import * as matches from '@/queries/games/matches';
import { allowed, refused } from '../everyday/answers.ts';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const { anna, ben, stranger, sql, stop } = await startBackend();
afterAll(stop);
beforeEach(() => as(anna));

const gameNamed = async (name: string) => (await games.addCustomGame(anna.id, name)).id;
const found = async (name: string, tag = '') =>
  (await drels.createDrel(anna.id, { name, tag, description: ' ', gameId: null })).data!.id;

test('a game is in the catalogue once, whatever signs its name has, and nobody makes it official', async () => {
  await gameNamed('100 x Fun');
  const id = await gameNamed(' 100%  _ Fun ');
  expect(await gameNamed('100% _ FUN')).toBe(id);
  expect((await games.listGames()).at(-1)).toMatchObject({ is_official: false });
  await refused(anna.client.from('games').insert({ name: 'Mine', created_by: anna.id, is_official: true }));
});

test('a gamertag is one person’s, and any number have none', async () => {
  await allowed(games.saveGameProfile(anna.id, { gamertag: 'Owl', bio: null }));
  await refused(games.saveGameProfile(ben.id, { gamertag: 'Fool', bio: null }));
  as(ben);
  expect(games.isTaken((await games.saveGameProfile(ben.id, { gamertag: 'owl', bio: null })).error)).toBe(
    true,
  );
  await allowed(games.saveGameProfile(ben.id, { gamertag: null, bio: 'Hi' }));
});

test('the board ranks by wins, then score; single results stay with their player', async () => {
  const game = await gameNamed('Chess');
  const record = (player: Person, outcome: matches.Outcome, score: number | null) => {
    as(player);
    return allowed(matches.recordMatch(player.id, game, { outcome, score, opponent: ' ' }));
  };
  await record(stranger, 'win', null);
  await record(ben, 'win', 5);
  await record(ben, 'loss', 9);
  await record(anna, 'win', null);
  await record(anna, 'win', 1);
  await games.saveUserGame(anna.id, game, { handle: 'owl', platform: 'PC' });
  expect(await matches.getLeaderboard(game)).toMatchObject([
    { username: 'anna', handle: 'owl', wins: 2, best_score: 1 },
    { username: 'ben', handle: null, wins: 1, losses: 1, draws: 0, best_score: 9 },
    { username: 'stranger', best_score: null },
  ]);
  expect(await matches.getLeaderboard(game, await found('Only Anna'))).toMatchObject([{ username: 'anna' }]);

  const [result] = await matches.listMyMatches(anna.id, game);
  as(ben);
  expect(await matches.listMyMatches(anna.id, game)).toEqual([]);
  await refused(matches.deleteMatch(result!.id));
  await refused(matches.recordMatch(anna.id, game, { outcome: 'loss', score: null, opponent: '' }));
});

test('anybody joins a drel; only its founder removes others or ends it', async () => {
  const id = await found('Knight Owls');
  await refused(drels.joinDrel(id, ben.id));
  as(ben);
  await refused(ben.client.from('drel_members').insert({ drel_id: id, user_id: ben.id, role: 'leader' }));
  for (const _try of [1, 2]) await allowed(drels.joinDrel(id, ben.id));
  expect(await drels.listMyDrels(ben.id)).toMatchObject([{ id, member_count: 2, description: null }]);
  await refused(drels.removeDrelMember(id, anna.id));
  await refused(drels.deleteDrel(id));
  as(stranger);
  await refused(drels.removeDrelMember(id, ben.id));
  await allowed(drels.joinDrel(id, stranger.id));
  await allowed(drels.removeDrelMember(id, stranger.id));
  as(anna);
  await refused(drels.removeDrelMember(id, anna.id));
  await allowed(drels.removeDrelMember(id, ben.id));
  expect(await drels.listDrelMembers(id)).toMatchObject([{ user_id: anna.id, role: 'leader' }]);
  await allowed(drels.deleteDrel(id));
  expect(await drels.getDrel(id)).toBeNull();
});

test('the search takes signs as they are typed', async () => {
  await found('a_b (50%), "x" \\', 'zed');
  await found('aXb 50 more');
  for (const text of ['a_b', '50%', '(50%),', '"x" \\', 'ZED'])
    expect(await drels.listDrels(text), text).toMatchObject([{ tag: 'ZED' }]);
});

test('an invite is answered once, by whom it is for, and passes no block', async () => {
  const game = await gameNamed('Go');
  await allowed(invites.createGameInvite(anna.id, ben.id, game, 'Play?'));
  const { id } = (await invites.listSentInvites(anna.id))[0]!;
  await refused(invites.respondToInvite(id, true));
  as(stranger);
  expect(await invites.listIncomingInvites(ben.id)).toEqual([]);
  await refused(invites.respondToInvite(id, true));
  await refused(invites.cancelInvite(id));
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [ben.id, stranger.id]);
  await refused(invites.createGameInvite(stranger.id, ben.id, game, 'Play?'));
  as(ben);
  expect(await invites.listIncomingInvites(ben.id)).toMatchObject([{ sender: { username: 'anna' } }]);
  await allowed(invites.respondToInvite(id, false));
  await refused(invites.respondToInvite(id, true));
  expect(await invites.listIncomingInvites(ben.id)).toEqual([]);
});

test('one person floods neither the lists that everybody sees nor somebody’s invites', async () => {
  const many = (count: number) => Array.from({ length: count }, (_, n) => `Aaa ${n}`);
  const { id, client } = stranger;
  await refused(client.from('games').insert(many(51).map((name) => ({ name, created_by: id }))));
  await refused(client.from('game_drels').insert(many(21).map((name) => ({ name, founder_id: id }))));
  const invite = (message: string) => ({ from_user: id, to_user: anna.id, message });
  await allowed(client.from('game_invites').insert(many(10).map(invite)));
  await refused(client.from('game_invites').insert(invite('One more')));

  expect(await invites.listIncomingInvites(anna.id)).toHaveLength(10);
  await allowed(anna.client.from('blocks').insert({ blocker_id: anna.id, blocked_id: id }));
  expect(await invites.listIncomingInvites(anna.id)).toEqual([]);
});
