import type { Tone } from '@/components/ui/display/tones';
import type { IconName } from '@/lib/look/icons';
import type { AdRow, AdSettings } from '@/queries/commerce/ads';

type Prices = Pick<AdSettings, 'usd_per_1000'>;
type AdState = Pick<AdRow, 'status' | 'starts_at' | 'ends_at' | 'reach_goal'>;

const USUAL_REACHES = [1000, 2500, 5000, 10_000, 25_000];

/** What reaching so many people is worth. Budgets are counted in people; dollars are only shown. */
export const usdFor = (reach: number, { usd_per_1000 }: Prices) =>
  `$${((reach * usd_per_1000) / 1000).toFixed(2)}`;

export const reachChoices = (least: number) => [least, ...USUAL_REACHES.filter((reach) => reach > least)];

export const kindLabel = (ad: Pick<AdRow, 'kind'>) => (ad.kind === 'service' ? 'Service' : 'Product');

export const kindIcon = (kind: string): IconName =>
  kind === 'service' ? 'construct-outline' : 'pricetag-outline';

export const isAdExpired = ({ status, ends_at }: AdState) =>
  status === 'completed' || (!!ends_at && Date.parse(ends_at) <= Date.now());

/** An ad without a `reach_goal` is of the older kind, paid in coins for a number of days. */
export function adStatus(ad: AdState): { label: string; tone: Tone } {
  const { status, starts_at, ends_at } = ad;
  if (status === 'pending') return { label: 'Waiting for review', tone: 'warning' };
  if (status === 'rejected')
    return { label: starts_at ? 'Taken down' : 'Not approved · refunded', tone: 'danger' };
  if (status === 'withdrawn')
    return { label: starts_at ? 'Stopped · unused reach refunded' : 'Withdrawn · refunded', tone: 'muted' };
  if (status === 'completed') return { label: 'Done · reach delivered', tone: 'success' };
  if (isAdExpired(ad)) return { label: 'Ended', tone: 'muted' };
  const end =
    ad.reach_goal === null &&
    ends_at &&
    new Date(ends_at).toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
  if (status === 'paused') return { label: end ? `Paused · ends ${end}` : 'Paused', tone: 'accent' };
  return { label: end ? `Running until ${end}` : 'Running', tone: 'success' };
}

/** A link as people type it, with its scheme; empty for none. */
export function shopLink(typed: string): string {
  const link = typed.trim();
  return !link || /^https?:\/\//i.test(link) ? link : `https://${link}`;
}

/** Whether a browser would open this link on the domain, or below it. */
export function isOnDomain(link: string, domain: string): boolean {
  try {
    return `.${new URL(link).hostname.toLowerCase()}`.endsWith(`.${domain.toLowerCase()}`);
  } catch {
    return false; // no address at all
  }
}
