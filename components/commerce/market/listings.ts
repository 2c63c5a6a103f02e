/*
 * Holds the market's shared rules for prices, conditions, badges, links and offers, as functions
 * without state that the screens call. Prices go both ways: from a stored value to text, and from
 * a typed field to a number or null.
 */
import { appLink } from '@/lib/navigation/links';
import { countOf } from '@/lib/text/amounts';
import type { ListingRow, MarketOfferRow, SellerStats } from '@/queries/commerce/market';

export const CURRENCIES = ['USD', 'ZWG', 'ZAR'];

export const CONDITIONS = [
  { value: 'new', label: 'New' },
  { value: 'like_new', label: 'Like new' },
  { value: 'good', label: 'Good' },
  { value: 'fair', label: 'Fair' },
];

/**
 * The bound is inclusive, and the same number holds for every currency.
 */
const HIGHEST_PRICE = 100_000_000;

/**
 * Gives null for a missing key and for one that is not in the list.
 */
export const conditionLabel = (key: string | null) =>
  CONDITIONS.find(({ value }) => value === key)?.label ?? null;

/** "USD 1,250", "ZAR 12.50". */
export function formatPrice(value: number | string | null | undefined, currency: string): string {
  // Null, undefined and text that is no number all become 0.
  const amount = Number(value) || 0;
  // Decided before rounding: 1250 shows no decimals, 12.5 shows "12.50", and 9.999 shows "10.00".
  const digits = Number.isInteger(amount) ? 0 : 2;
  return `${currency} ${amount.toLocaleString(undefined, { minimumFractionDigits: digits, maximumFractionDigits: digits })}`;
}

/**
 * Drops everything but digits, points and commas, so a minus sign goes too: "-5" becomes "5".
 */
export const priceCharacters = (text: string) => text.replace(/[^\d.,]/g, '');

/** The number in a price field, where commas only group digits; `null` when there is none. */
export function readPrice(text: string): number | null {
  const plain = text.replaceAll(',', '').trim();
  // The check for empty text is needed because Number('') is 0, which would turn a blank field
  // into a price of 0.
  return plain && Number.isFinite(Number(plain)) ? Number(plain) : null;
}

/** The same for what a seller asks: in whole cents, and within bounds. */
export function readAskingPrice(text: string): number | null {
  const price = readPrice(text);
  // The bounds are checked before rounding, so 100000000.01 is refused. 12.346 becomes 1234.6,
  // then 1235, then 12.35.
  return price === null || price < 0 || price > HIGHEST_PRICE ? null : Math.round(price * 100) / 100;
}

/**
 * Sold wins over hidden, and a listing that is on sale gets null, meaning no badge.
 */
export const listingBadge = ({ sold_at, is_active }: Pick<ListingRow, 'sold_at' | 'is_active'>) =>
  sold_at ? 'sold' : is_active ? null : 'hidden';

export const listingLink = (listing: ListingRow) => appLink(`/market/${listing.id}`);

/** Of offers that come newest first, each buyer's newest that still stands. */
export function buyerOptions<Offer extends Pick<MarketOfferRow, 'buyer_id' | 'status'>>(
  offers: Offer[],
): Offer[] {
  // Must come before the search for each buyer's newest, or a newer withdrawn offer would hide an
  // older one that still stands.
  const standing = offers.filter(({ status }) => status === 'pending' || status === 'accepted');
  // Keeps an offer only if it is the first one found for its buyer, which is the newest as long as
  // the input is newest first.
  return standing.filter((offer) => offer === standing.find(({ buyer_id }) => buyer_id === offer.buyer_id));
}

export function sellerLine({ rating_avg, rating_count, sold_count }: SellerStats): string {
  // The average is used only when there are reviews, since it can be null without them; 4 is
  // written as "4.0".
  const rating = rating_count
    ? `★ ${Number(rating_avg).toFixed(1)} (${countOf(rating_count, 'review')})`
    : 'No reviews yet';
  return sold_count ? `${rating} · ${sold_count} sold` : rating;
}
