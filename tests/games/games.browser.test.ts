/*
 * Plays through the games page in the browser: first a game with a result and an invitation, then
 * a drel from founding to deletion. Anna acts first in both tests, and Ben's window, opened later,
 * has to show what she did. Both tests share the people and the backend, and close their windows
 * at the end.
 */
import { afterAll, afterEach, expect, test } from 'vitest';
import { choice, startEverydayJourney, type } from '../everyday/journey.ts';
import { button, shown } from '../support/chatJourney.ts';

const { anna, ben, open, closeWindows, stop } = await startEverydayJourney();
afterAll(stop);
afterEach(async () => expect(await closeWindows()).toEqual([]));

// Opens the direct chat between the two beforehand; the invitation to play also sends a message.
await anna.client.rpc('resolve_dm', { other_user: ben.id });

test('a game is added, a result recorded, and a friend accepts the invitation', async () => {
  const page = await open('/games', anna);
  await shown(page, 'Set your gamertag').click();
  await type(page, 'Gamertag', 'Owl');
  await button(page, 'Save').click();
  await shown(page, 'Owl').waitFor();
  await button(page, 'Add a game').first().click();
  // Typed with two spaces, but offered and saved with one.
  await type(page, 'Search games', 'Moon  Race');
  await button(page, 'Add “Moon Race”').click();
  await type(page, 'Your handle in this game (optional)', 'owl');
  await choice(page, 'PC').click();
  await button(page, 'Add to my games').click();
  await button(page, 'Moon Race, @owl · PC').click();

  await choice(page, 'Win').click();
  // Only the digits of the score count, so "4x2" becomes the 42 shown as best below.
  await type(page, 'Score', '4x2');
  await button(page, 'Save result').click();
  await shown(page, 'You play as @owl on PC · 1W 0L 0D').waitFor();
  await shown(page, 'Best 42').waitFor();
  await button(page, 'Invite a friend to play').last().click();
  await button(page, 'Pick ben').click();
  await shown(page, 'ben got a message and an invite in Games.').waitFor();

  const bens = await open('/games?tab=invites', ben);
  await shown(bens, 'anna wants to play Moon Race').waitFor();
  await button(bens, 'Accept and message').click();
  // The message runs over more than one line, which `\s+` allows for.
  await bens
    .getByText(/I'm owl there\.\s+Answer my invite in Games/)
    .last()
    .waitFor();
});

test('a drel is founded, found, joined and deleted', async () => {
  const page = await open('/games', anna);
  await shown(page, 'Drels').click();
  await button(page, 'Create a drel').first().click();
  await type(page, 'Drel name', 'Knight Owls');
  // The tag is typed in small letters with a space, and Ben finds the drel by "KO".
  await type(page, 'Tag', 'k o');
  await type(page, 'Main game (optional)', 'ches');
  await button(page, 'Chess').click();
  await button(page, 'Create drel').click();
  await shown(page, 'Chess results recorded by members.').waitFor();

  const bens = await open('/games?tab=drels', ben);
  await type(bens, 'Search by name or tag', 'KO');
  // The founder counts as a member from the start, hence 1 before Ben joins.
  await button(bens, 'Knight Owls, Chess · 1 member').click();
  await button(bens, 'Join drel').click();
  await shown(bens, 'ben (you)').waitFor();

  await button(page, 'Delete drel').click();
  await button(page, 'Delete').click();
  await shown(page, "You're not in a drel yet. Join one below or start your own.").waitFor();
  // Ben's window is still on the deleted drel, and the reload asks for it again.
  await bens.reload();
  await shown(bens, 'This drel no longer exists.').waitFor();
});
