/*
 * Reads everything a campaign's screen needs in one go and derives the view type from that result,
 * so the type follows the function.
 */
import type { Load } from '@/components/ui/load/useLoad';
import { getCampaign, listBackers, listUpdates } from '@/queries/commerce/campaigns';
import { ensureWallet } from '@/queries/commerce/coins';
import { getUsersByIds } from '@/queries/people/people';

/** A campaign with all that its screen shows around it; `null` when it is gone or hidden. */
export async function readCampaign(id: string, me: string) {
  // None of these four depends on another, so they run together. If one rejects, the whole read
  // rejects.
  const [campaign, backers, updates, wallet] = await Promise.all([
    getCampaign(id),
    listBackers(id),
    listUpdates(id),
    ensureWallet(me),
  ]);
  if (!campaign) return null;
  // Waits for the first round, because the ids come from the campaign and its backers.
  const people = await getUsersByIds([campaign.organizer_id, ...backers.map((backer) => backer.backer_id)]);
  return {
    campaign,
    me,
    isMine: campaign.organizer_id === me,
    backers,
    updates,
    balance: wallet.balance,
    people,
  };
}

export type CampaignView = NonNullable<Awaited<ReturnType<typeof readCampaign>>>;

export interface CampaignProps {
  view: CampaignView;
  load: Load<CampaignView | null>;
}
