import { confirmAction } from '@/lib/feedback/dialogs';
import { coins, countOf } from '@/lib/text/amounts';
import { formatCalendarDate } from '@/lib/time/time';
import type { CreatorTierRow, TierSubscriptionRow } from '@/queries/commerce/creators';

type Period = Pick<TierSubscriptionRow, 'expires_at' | 'cancelled_at'>;

/** A cancelled subscription runs until its paid month is over. */
export const subActive = (sub: Period) => Date.parse(sub.expires_at) > Date.now();

export const subEnd = (sub: Period) => formatCalendarDate(new Date(sub.expires_at), false);

export function subStatus(sub: Period): string {
  if (!subActive(sub)) return `Ended ${subEnd(sub)}`;
  return `${sub.cancelled_at ? 'Ends' : 'Renews'} ${subEnd(sub)}`;
}

/** Of tiers that come cheapest first. */
export const tierSummary = (tiers: CreatorTierRow[]) =>
  `${countOf(tiers.length, 'tier')} · from ${coins(tiers[0]?.monthly_price)} / month`;

/** One benefit a line, ten at most, and none longer than the backend takes. */
export const readBenefits = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim().slice(0, 1000))
    .filter(Boolean)
    .slice(0, 10);

export const confirmCancel = (sub: Period) =>
  confirmAction({
    title: 'Cancel subscription?',
    message: `You keep access until ${subEnd(sub)}, then it won’t renew. No coins are refunded.`,
    action: 'Cancel subscription',
    cancel: 'Keep it',
    destructive: true,
  });
