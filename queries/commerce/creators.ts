/*
 * Handles creator pages, the paid tiers on them and the subscriptions to those tiers. Tier and
 * subscription reads each start from a shared query with a fixed order. Creators edit pages and
 * tiers directly in the tables, but subscribing, resuming and cancelling go through database
 * functions. A tier has two ways to go: it is deleted, or it is closed by setting `archived_at`,
 * which can be undone.
 */
import { readPages, slices } from '@/lib/backend/pages';
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface CreatorProfileRow {
  user_id: string;
  hero_url: string | null;
  about: string | null;
  total_received: number;
  created_at: string;
}

export interface TierFields {
  name: string;
  description: string | null;
  monthly_price: number;
  benefits: string[];
}

export interface CreatorTierRow extends TierFields {
  id: string;
  creator_id: string;
  position: number;
  /** Set when it is closed to new subscribers. */
  archived_at: string | null;
}

export interface TierSubscriptionRow {
  id: string;
  creator_id: string;
  subscriber_id: string;
  tier_id: string;
  /** The tier's price when they joined it. */
  price_coins: number;
  started_at: string;
  expires_at: string;
  cancelled_at: string | null;
}

export interface CreatorWithTiers {
  profile: CreatorProfileRow;
  /** The open ones, cheapest first. Never empty. */
  tiers: CreatorTierRow[];
}

const PAGE = 'user_id, hero_url, about, total_received, created_at';
const TIER = 'id, creator_id, name, description, monthly_price, benefits, position, archived_at';

/**
 * The name settles the order between tiers of equal price, so that it doesn't change from one read
 * to the next.
 */
const tiers = () => supabase.from('creator_tiers').select(TIER).order('monthly_price').order('name');
/**
 * The order by `id` matters for reading in pages: many subscriptions can end at the same moment,
 * and without a fixed order among them a row could come twice or be left out between two pages.
 */
const subscriptions = () =>
  supabase
    .from('tier_subscriptions')
    .select('id, creator_id, subscriber_id, tier_id, price_coins, started_at, expires_at, cancelled_at')
    .order('expires_at', { ascending: false })
    .order('id');

export const getCreatorProfile = (userId: string): Promise<CreatorProfileRow | null> =>
  unwrap(supabase.from('creator_profiles').select(PAGE).eq('user_id', userId).maybeSingle());

/**
 * The first save makes the row and later ones update it. Only these two fields are sent, so
 * `total_received` isn't touched.
 */
export const saveCreatorProfile = (userId: string, fields: Pick<CreatorProfileRow, 'about' | 'hero_url'>) =>
  supabase.from('creator_profiles').upsert({ user_id: userId, ...fields }, { onConflict: 'user_id' });

/** The newest pages that have something to subscribe to. */
export async function listCreators(limit = 60): Promise<CreatorWithTiers[]> {
  // `!inner` makes the filter on tiers also drop creators who have no open tier. Without it they
  // would come back with an empty list. The limit counts creators, not tiers.
  const rows = await unwrap(
    supabase
      .from('creator_profiles')
      .select(`${PAGE}, creator_tiers!inner(${TIER})`)
      .is('creator_tiers.archived_at', null)
      .order('created_at', { ascending: false })
      .limit(limit),
  );
  // The query orders only the creators, so each one's tiers are sorted here.
  return rows.map(({ creator_tiers, ...profile }) => ({
    profile,
    tiers: creator_tiers.sort((a, b) => a.monthly_price - b.monthly_price),
  }));
}

/**
 * The function answers with a list of rows, of which the first counts. No row means 0.
 */
export const getSubscriberCount = async (creatorId: string): Promise<number> =>
  (await unwrap(supabase.rpc('creator_public_stats', { p_creator: creatorId })))[0]?.subscriber_count ?? 0;

/** Cheapest first. */
export function listTiers(creatorId: string, includeClosed = false): Promise<CreatorTierRow[]> {
  const all = tiers().eq('creator_id', creatorId);
  return unwrap(includeClosed ? all : all.is('archived_at', null));
}

/**
 * The ids are split over several queries that run side by side. Their order doesn't matter, since
 * the result is looked up by id. An id without a readable row is missing from the record, although
 * the type doesn't show it.
 */
export async function getTiersByIds(ids: string[]): Promise<Record<string, CreatorTierRow>> {
  const rows = await Promise.all(slices(ids).map((part) => unwrap(tiers().in('id', part))));
  return Object.fromEntries(rows.flat().map((tier) => [tier.id, tier]));
}

export const createTier = (creatorId: string, fields: TierFields, id: string) =>
  made(supabase.from('creator_tiers').insert({ id, creator_id: creatorId, ...fields }));

/**
 * Also closes and reopens a tier: a time in `archived_at` closes it and `null` opens it again.
 */
export const updateTier = (id: string, fields: Partial<TierFields & Pick<CreatorTierRow, 'archived_at'>>) =>
  changed(supabase.from('creator_tiers').update(fields).eq('id', id).select('id'));

export const reopenTier = (id: string) => updateTier(id, { archived_at: null });

/** Deletes a tier. The backend keeps one that a subscription names, running or not: that one is closed. */
export async function removeTier(id: string) {
  // The delete must come first, as its error is what leads to closing the tier instead. The caller
  // then gets the result of that update, not the failed delete.
  const deleted = await changed(supabase.from('creator_tiers').delete().eq('id', id).select('id'));
  return deleted.error ? updateTier(id, { archived_at: new Date().toISOString() }) : deleted;
}

/** Subscribes or switches. It is refused when the price is no longer the one that was shown. */
export const subscribeToTier = (tier: CreatorTierRow) =>
  supabase.rpc('subscribe_to_tier', { p_tier: tier.id, p_expected_price: tier.monthly_price });

/** Lifts a cancellation. It never charges, also when the month has run out meanwhile. */
export const resumeSubscription = (tierId: string) =>
  supabase.rpc('subscribe_to_tier', { p_tier: tierId, p_expected_price: 0 });

export const cancelSubscription = (creatorId: string) =>
  supabase.rpc('cancel_tier_subscription', { p_creator: creatorId });

/**
 * Cancelled and ended subscriptions are found too, so look at `expires_at` before treating one as
 * running. `maybeSingle` fails on two rows, so this counts on one row at most for each pair.
 */
export const getMySubscriptionTo = (creatorId: string, me: string): Promise<TierSubscriptionRow | null> =>
  unwrap(subscriptions().eq('creator_id', creatorId).eq('subscriber_id', me).maybeSingle());

/** Ended ones too, the latest end first. */
export const listMySubscriptions = (me: string): Promise<TierSubscriptionRow[]> =>
  unwrap(subscriptions().eq('subscriber_id', me));

/**
 * Reads page after page, because a single request may be cut off at the backend's row limit. Each
 * page needs its own new query. Ended subscriptions are included.
 */
export const listMySubscribers = (me: string): Promise<TierSubscriptionRow[]> =>
  unwrap(readPages((from, to) => subscriptions().eq('creator_id', me).range(from, to)));
