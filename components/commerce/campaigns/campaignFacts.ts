/*
 * Derives what is shown about a campaign's funding and end from its stored row. The functions take
 * just the fields they need, and those about time compare with the current clock at each call.
 */
import { countOf } from '@/lib/text/amounts';
import type { CampaignRow } from '@/queries/commerce/campaigns';

const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;

export const CAMPAIGN_CATEGORIES = [
  'Community',
  'Medical',
  'Education',
  'Creative',
  'Events',
  'Emergency',
  'Other',
];

type Funding = Pick<CampaignRow, 'goal_amount' | 'raised_amount'>;
type Ending = Pick<CampaignRow, 'ends_at'>;

/** From 0 to 1, also when more than the goal has come. */
export const campaignProgress = ({ goal_amount, raised_amount }: Funding) =>
  goal_amount > 0 ? Math.min(raised_amount / goal_amount, 1) : 0;

export const percentFunded = (campaign: Funding) => Math.round(campaignProgress(campaign) * 100);

/**
 * A campaign without an end date never counts as ended. The exact end moment already does, in step
 * with 'Ended' below.
 */
export const campaignEnded = ({ ends_at }: Ending) => !!ends_at && Date.parse(ends_at) <= Date.now();

/** `null` for one without an end. */
export function campaignTimeLeft({ ends_at }: Ending): string | null {
  if (!ends_at) return null;
  const left = Date.parse(ends_at) - Date.now();
  if (left <= 0) return 'Ended';
  // Rounds down: one millisecond short of two days still reads as 1 day.
  if (left >= DAY_MS) return `${countOf(Math.floor(left / DAY_MS), 'day')} left`;
  // Under an hour the floor is 0, so the minimum of 1 keeps it from reading "0 hours left".
  return `${countOf(Math.max(1, Math.floor(left / HOUR_MS)), 'hour')} left`;
}
