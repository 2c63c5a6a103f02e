/*
 * Builds the short texts about games and drels: a summary of how somebody plays, badges, lines for
 * lists and messages that invite others. These are pure functions that leave out the piece for a
 * handle, platform, tag or game that is missing.
 */
import { countOf } from '@/lib/text/amounts';
import { dotted } from '@/lib/text/words';
import type { GameDrel } from '@/queries/games/drels';
import type { UserGame } from '@/queries/games/games';
import type { MatchRow } from '@/queries/games/matches';

type Drel = Pick<GameDrel, 'name' | 'tag' | 'game'>;

/** "3W 1L 0D". */
export const recordOf = ({ wins, losses, draws }: { wins: number; losses: number; draws: number }) =>
  `${wins}W ${losses}L ${draws}D`;

/** How I play a game, and how that went. */
export function playSummary(
  entry: Pick<UserGame, 'handle' | 'platform'>,
  results: Pick<MatchRow, 'outcome'>[],
) {
  // An outcome other than win, loss or draw is counted nowhere. Two wins and a loss give "2W 1L
  // 0D".
  const count = (outcome: string) => results.filter((result) => result.outcome === outcome).length;
  const who = entry.handle ? `You play as @${entry.handle}` : 'In your games';
  return dotted(
    entry.platform ? `${who} on ${entry.platform}` : who,
    recordOf({ wins: count('win'), losses: count('loss'), draws: count('draw') }),
  );
}

/**
 * Spreading splits by code point, so an emoji made of a surrogate pair isn't cut in half. Without
 * a tag, "night owls" becomes "NI".
 */
export const drelBadge = ({ name, tag }: Drel) => tag || [...name].slice(0, 2).join('').toUpperCase();

export const drelLine = ({ game }: Drel, members: number) => dotted(game?.name, countOf(members, 'member'));

export const gameInvitation = (game: string, handle?: string | null) =>
  `Want to play ${game}?${handle ? ` I'm ${handle} there.` : ''}`;

export const drelInvitation = ({ name, tag, game }: Drel) =>
  `Join my drel ${name}${tag ? ` [${tag}]` : ''} on Vantiro.${game ? ` We play ${game.name}.` : ''}`;
