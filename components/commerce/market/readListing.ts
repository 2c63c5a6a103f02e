import type { Load } from '@/components/ui/load/useLoad';
import {
  getListing,
  getMyPurchaseOf,
  getSaleOf,
  getSellerStats,
  listCategories,
  listOffers,
  listProductReviews,
  listSavedIds,
} from '@/queries/commerce/market';
import { getUsersByIds } from '@/queries/people/people';

/** A listing with all that its screen shows around it; `null` when it is gone or hidden. */
export async function readListing(id: string, me: string) {
  const listing = await getListing(id);
  if (!listing) return null;
  const isMine = listing.seller_id === me;
  const [stats, savedIds, offers, reviews, categories, sale] = await Promise.all([
    getSellerStats(listing.seller_id),
    listSavedIds(me),
    listOffers(id),
    listProductReviews(id),
    listing.category_id ? listCategories() : [],
    isMine ? getSaleOf(listing) : getMyPurchaseOf(id, me),
  ]);
  const people = await getUsersByIds([
    listing.seller_id,
    ...offers.map((offer) => offer.buyer_id),
    ...reviews.map((review) => review.reviewer_id),
    ...(sale ? [sale.buyer_id] : []),
  ]);
  return {
    listing,
    me,
    isMine,
    stats,
    isSaved: savedIds.has(id),
    offers,
    reviews,
    category: categories.find((category) => category.id === listing.category_id)?.name,
    /** For the seller: to whom it went. For everybody else: their own purchase. */
    sale,
    people,
  };
}

export type ListingView = NonNullable<Awaited<ReturnType<typeof readListing>>>;

/** What each piece of the screen gets: all that was read, and the way to read it again. */
export interface ListingProps {
  view: ListingView;
  load: Load<ListingView | null>;
}
