import { messageOf, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface AdRow {
  id: string;
  owner_id: string;
  /** "service", or else a product. */
  kind: string;
  title: string;
  body: string | null;
  image_url: string | null;
  /** As its owner wrote it. */
  price_text: string | null;
  cta_url: string | null;
  duration_days: number | null;
  coins_spent: number;
  reach_goal: number | null;
  reach_delivered: number;
  status: string;
  reject_reason: string | null;
  starts_at: string | null;
  ends_at: string | null;
  impressions: number;
  clicks: number;
  created_at: string;
}

export interface AdSettings {
  /** The price of reaching a thousand people. */
  usd_per_1000: number;
  min_reach: number;
  shop_signup_url: string | null;
  shop_domain: string | null;
  /** A link, where an ad has one, must lead to `shop_domain`. */
  require_shop_domain: boolean;
}

export interface ReachAdInput {
  /** A second request with it makes no second ad. */
  id: string;
  kind: 'product' | 'service';
  title: string;
  reach: number;
  body?: string;
  imageUrl?: string;
  priceText?: string;
  ctaUrl?: string;
}

const DEFAULT_SETTINGS: AdSettings = {
  usd_per_1000: 2,
  min_reach: 500,
  shop_signup_url: null,
  shop_domain: null,
  require_shop_domain: false,
};

const AD =
  'id, owner_id, kind, title, body, image_url, price_text, cta_url, duration_days, coins_spent, reach_goal, reach_delivered, status, reject_reason, starts_at, ends_at, impressions, clicks, created_at';

/** The ads that run now, the latest first, my own among them. None when they could not be read. */
export async function listLiveAds(limit = 20): Promise<AdRow[]> {
  const { data } = await supabase
    .from('ads')
    .select(AD)
    .eq('status', 'active')
    .or(`ends_at.is.null,ends_at.gt.${new Date().toISOString()}`)
    .order('starts_at', { ascending: false })
    .limit(limit);
  return data ?? [];
}

/** Counts a view or a tap. Nobody waits for it. */
export function trackAdEvent(adId: string, kind: 'impression' | 'click'): void {
  supabase.rpc('track_ad_event', { p_ad: adId, p_kind: kind }).then(undefined, () => {});
}

export const listMyAds = (ownerId: string): Promise<AdRow[]> =>
  unwrap(supabase.from('ads').select(AD).eq('owner_id', ownerId).order('created_at', { ascending: false }));

export async function getAdSettings(): Promise<AdSettings> {
  const row = await unwrap(
    supabase
      .from('ad_settings')
      .select('usd_per_1000, min_reach, shop_signup_url, shop_domain, require_shop_domain')
      .maybeSingle(),
  );
  return row ? { ...row, usd_per_1000: Number(row.usd_per_1000) } : DEFAULT_SETTINGS;
}

/** The ad budget, in people. */
export async function getAdReachBalance(userId: string): Promise<number> {
  const row = await unwrap(
    supabase.from('ad_credit_wallets').select('reach_balance').eq('user_id', userId).maybeSingle(),
  );
  return row?.reach_balance ?? 0;
}

export const createReachAd = (input: ReachAdInput) =>
  supabase.rpc('create_reach_ad', {
    p_id: input.id,
    p_kind: input.kind,
    p_title: input.title,
    p_reach: input.reach,
    p_body: input.body,
    p_image_url: input.imageUrl,
    p_price_text: input.priceText,
    p_cta_url: input.ctaUrl,
  });

export const isNotEnoughBudget = (error: unknown): boolean => /not enough ad budget/i.test(messageOf(error));

export const withdrawAd = (adId: string) => supabase.rpc('withdraw_ad', { p_ad: adId });

export const setAdPaused = (adId: string, paused: boolean) =>
  supabase.rpc('set_ad_paused', { p_ad: adId, p_paused: paused });
