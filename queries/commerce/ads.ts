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
