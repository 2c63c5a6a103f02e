/*
 * Gathers everything the games hub shows for one user under a single load, keeps the catalogue of
 * all games in a load of its own, and filters games by name on the phone.
 */
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { listMyDrels } from '@/queries/games/drels';
import { getGameProfile, listGames, listUserGames } from '@/queries/games/games';
import { listIncomingInvites, listSentInvites } from '@/queries/games/invites';

async function readHub(me: string) {
  // The reads run side by side, and one that rejects fails the whole hub.
  const [profile, myGames, myDrels, incoming, sent] = await Promise.all([
    getGameProfile(me),
    listUserGames(me),
    listMyDrels(me),
    listIncomingInvites(me),
    listSentInvites(me),
  ]);
  return { me, profile, myGames, myDrels, incoming, sent };
}

export type Hub = Awaited<ReturnType<typeof readHub>>;

/** What the tabs and sheets of the hub are given. */
export interface HubProps {
  hub: Hub;
  load: Load<Hub>;
}

/**
 * While `me` is empty the load is not enabled, so nothing is read for an unknown user.
 */
export const useHub = (me: string) => useLoad(['games', 'hub', me], () => readHub(me), { enabled: !!me });

/** All games, to be searched on the phone. */
export const useCatalogue = () => useLoad(['game-catalogue'], listGames);

export const named = <Game extends { name: string }>(games: Game[], text: string) =>
  games.filter(({ name }) => name.toLowerCase().includes(text.toLowerCase()));
