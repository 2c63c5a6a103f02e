/*
 * Runs the marketplace: listings, saved items, offers, orders and reviews. Listing reads share one
 * query, newest first, and differ in the filters they add. Whether a listing is on sale rests on
 * two fields, `is_active` and `sold_at`, which hiding, selling and relisting change. Sellers edit
 * their listings directly in the table, while marking as sold, making an offer and answering one
 * go through database functions. Who bought something is read from the orders, not from the
 * listing.
 */
import { changed, created, unwrap } from '@/lib/backend/result';
import { searchFilter } from '@/lib/backend/searchFilter';
import { supabase } from '@/lib/backend/supabase';

export interface ListingFields {
  title: string;
  description: string | null;
  /** 0 is free. */
  price: number;
  currency: string;
  category_id: string | null;
  condition: string | null;
  location: string | null;
  /** The first is the cover. */
  image_urls: string[];
}

export interface ListingRow extends ListingFields {
  id: string;
  seller_id: string;
  is_active: boolean;
  /** Set when it is sold, whatever `is_active` says. */
  sold_at: string | null;
  created_at: string;
  updated_at: string;
}

export interface ProductCategoryRow {
  id: string;
  name: string;
  position: number;
}

export interface MarketOfferRow {
  id: string;
  product_id: string;
  buyer_id: string;
  offer_price: number;
  message: string | null;
  /** "pending", "accepted", "declined" or "withdrawn". */
  status: string;
  created_at: string;
  responded_at: string | null;
}

export interface ProductReviewRow {
  id: string;
  product_id: string;
  reviewer_id: string;
  rating: number;
  body: string | null;
  created_at: string;
}

/**
 * `total` is that of the whole order, not of one item in it.
 */
export interface Sale {
  buyer_id: string;
  total: number;
  currency: string;
}

export interface MarketPurchase {
  order_id: string;
  total: number;
  currency: string;
  placed_at: string;
  listing: ListingRow;
}

export interface SellerStats {
  rating_avg: number | null;
  rating_count: number;
  sold_count: number;
  active_count: number;
}

/**
 * A page with fewer rows than this is the last one.
 */
export const LISTINGS_PAGE_SIZE = 30;

const LISTING =
  'id, seller_id, category_id, title, description, price, currency, condition, location, image_urls, is_active, sold_at, created_at, updated_at';
const NEWEST = { ascending: false };

/**
 * Makes a new query each time, so that one caller's filters never end up in another's.
 */
const listings = () => supabase.from('product_listings').select(LISTING).order('created_at', NEWEST);

export const listCategories = (): Promise<ProductCategoryRow[]> =>
  unwrap(supabase.from('product_categories').select('id, name, position').order('position'));

/** A page of the market, newest first. The words of `search` are found as one phrase. */
export function listActiveProducts(
  options: { before?: string; categoryId?: string | null; search?: string } = {},
): Promise<ListingRow[]> {
  const { before, categoryId, search = '' } = options;
  // These characters mean something in a search pattern or in the text of an `or` filter, so they
  // become spaces first: `red,blue` is searched as `red blue`. Without this, a comma typed by the
  // user could split the filter in two.
  const filter = searchFilter(search.replace(/[%_,()]/g, ' '), ['title', 'description']);
  let query = listings().eq('is_active', true).limit(LISTINGS_PAGE_SIZE);
  // `before` is the `created_at` of the last listing already shown. Paging by time rather than by
  // row number keeps the pages from shifting when new listings arrive in between. The comparison
  // is strict, so that last listing doesn't come again.
  if (before) query = query.lt('created_at', before);
  if (categoryId) query = query.eq('category_id', categoryId);
  // The `or` holds only between title and description. The other conditions must still be met as
  // well.
  if (filter) query = query.or(filter);
  return unwrap(query);
}

export const listSellerActive = (sellerId: string, limit = 12): Promise<ListingRow[]> =>
  unwrap(listings().eq('seller_id', sellerId).eq('is_active', true).limit(limit));

/** Hidden and sold ones too. */
export const listMyListings = (sellerId: string): Promise<ListingRow[]> =>
  unwrap(listings().eq('seller_id', sellerId));

export const getListing = (id: string): Promise<ListingRow | null> =>
  unwrap(listings().eq('id', id).maybeSingle());

export async function listSavedIds(userId: string): Promise<Set<string>> {
  const rows = await unwrap(supabase.from('saved_for_later').select('product_id').eq('user_id', userId));
  return new Set(rows.map((row) => row.product_id));
}

/**
 * Ordered by when each was saved, not by when it was listed.
 */
export async function listSavedListings(userId: string): Promise<ListingRow[]> {
  const rows = await unwrap(
    supabase
      .from('saved_for_later')
      .select(`saved_at, product_listings(${LISTING})`)
      .eq('user_id', userId)
      .order('saved_at', NEWEST),
  );
  // A saved entry whose listing doesn't come back with it is left out, so this list can be shorter
  // than the set from `listSavedIds`.
  return rows.flatMap((row) => row.product_listings ?? []);
}

/** All of them for the seller, their own for everybody else. Newest first. */
export const listOffers = (listingId: string): Promise<MarketOfferRow[]> =>
  unwrap(
    supabase
      .from('marketplace_offers')
      .select('id, product_id, buyer_id, offer_price, message, status, created_at, responded_at')
      .eq('product_id', listingId)
      .order('created_at', NEWEST),
  );

export async function listMyPurchases(buyerId: string): Promise<MarketPurchase[]> {
  const orders = await unwrap(
    supabase
      .from('orders')
      .select(`id, total, currency, placed_at, order_items(product_listings(${LISTING}))`)
      .eq('buyer_id', buyerId)
      .neq('status', 'cancelled')
      .order('placed_at', NEWEST),
  );
  // Gives one entry for each item, not for each order. An order of 30 with two items becomes two
  // entries that both say 30, so adding up `total` over the entries would count it twice. Items
  // whose listing can't be read are left out.
  return orders.flatMap(({ id, order_items, ...order }) =>
    order_items.flatMap(({ product_listings: listing }) =>
      listing ? { order_id: id, ...order, listing } : [],
    ),
  );
}

/**
 * The latest order for a listing that wasn't cancelled. `!inner` is needed so that the filter on
 * the item also drops orders without it. The limit of 1 lets callers use `maybeSingle` even when
 * there were several sales. Conditions that callers add after it still count before the limit,
 * since the whole query is sent at once.
 */
const salesOf = (listingId: string) =>
  supabase
    .from('orders')
    .select('buyer_id, total, currency, order_items!inner(product_id)')
    .eq('order_items.product_id', listingId)
    .neq('status', 'cancelled')
    .order('placed_at', NEWEST)
    .limit(1);

/**
 * Finds the buyer's latest order even if the listing has been put back on sale since.
 */
export const getMyPurchaseOf = (listingId: string, buyerId: string): Promise<Sale | null> =>
  unwrap(salesOf(listingId).eq('buyer_id', buyerId).maybeSingle());

/** To whom it is sold now: what was put back on sale has had other buyers before. */
export const getSaleOf = async ({ id, sold_at }: ListingRow): Promise<Sale | null> =>
  sold_at ? unwrap(salesOf(id).gte('placed_at', sold_at).maybeSingle()) : null;

export const listProductReviews = (listingId: string): Promise<ProductReviewRow[]> =>
  unwrap(
    supabase
      .from('product_reviews')
      .select('id, product_id, reviewer_id, rating, body, created_at')
      .eq('product_id', listingId)
      .order('created_at', NEWEST),
  );

/**
 * `single` expects exactly one row from the function and fails on none.
 */
export const getSellerStats = (sellerId: string): Promise<SellerStats> =>
  unwrap(supabase.rpc('market_seller_stats', { p_seller: sellerId }).single());

/**
 * A new listing is on the market at once, as `is_active` starts as true.
 */
export const createListing = (sellerId: string, fields: ListingFields, id: string) =>
  created(
    id,
    supabase.from('product_listings').insert({ id, seller_id: sellerId, is_active: true, ...fields }),
  );

export const updateListing = (
  id: string,
  fields: Partial<ListingFields & Pick<ListingRow, 'is_active' | 'sold_at'>>,
) => changed(supabase.from('product_listings').update(fields).eq('id', id).select('id'));

/**
 * Touches only `is_active`. A sold listing that is hidden and shown again keeps its `sold_at`.
 */
export const setListingHidden = (id: string, hidden: boolean) => updateListing(id, { is_active: !hidden });

/**
 * Clearing `sold_at` also makes `getSaleOf` answer `null`, so the earlier buyer no longer counts
 * as the present one. Their order stays.
 */
export const relistListing = (id: string) => updateListing(id, { is_active: true, sold_at: null });

export const deleteListing = (id: string) =>
  changed(supabase.from('product_listings').delete().eq('id', id).select('id'));

/**
 * Without a buyer, `undefined` drops the parameter from the request, and the function's own
 * default applies.
 */
export const markListingSold = (id: string, buyerId: string | null) =>
  supabase.rpc('mark_listing_sold', { p_listing: id, p_buyer: buyerId ?? undefined });

/**
 * Saving again changes nothing: the row that is there stays, with its first `saved_at`, so the
 * listing keeps its place among the saved ones.
 */
export const saveListing = (userId: string, id: string) =>
  supabase
    .from('saved_for_later')
    .upsert(
      { user_id: userId, product_id: id },
      { onConflict: 'user_id,product_id', ignoreDuplicates: true },
    );

/**
 * Doesn't ask for the deleted row back, so removing something that wasn't saved passes as success.
 */
export const unsaveListing = (userId: string, id: string) =>
  supabase.from('saved_for_later').delete().eq('user_id', userId).eq('product_id', id);

export const makeOffer = (id: string, price: number, message: string | null) =>
  supabase.rpc('make_offer', { p_listing: id, p_price: price, p_message: message ?? undefined });

/**
 * "pending" isn't among the choices: an offer that was answered can't be put back to open from
 * here.
 */
export const setOfferStatus = (offerId: string, status: 'accepted' | 'declined' | 'withdrawn') =>
  supabase.rpc('set_offer_status', { p_offer: offerId, p_status: status });

/** Writing again replaces the earlier review. */
export const reviewProduct = (id: string, reviewerId: string, rating: number, body: string | null) =>
  supabase
    .from('product_reviews')
    .upsert(
      { product_id: id, reviewer_id: reviewerId, rating, body },
      { onConflict: 'product_id,reviewer_id' },
    );

export const deleteReview = (reviewId: string) =>
  changed(supabase.from('product_reviews').delete().eq('id', reviewId).select('id'));
