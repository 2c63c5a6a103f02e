import { slices } from '@/lib/backend/pages';
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface BoostPackageRow {
  id: string;
  name: string;
  duration_hours: number;
  coin_price: number;
  position: number;
}

export interface ActiveBoostRow {
  user_id: string;
  ends_at: string;
}

const boosts = () => supabase.from('active_profile_boosts').select('user_id, ends_at');

export const listBoostPackages = (): Promise<BoostPackageRow[]> =>
  unwrap(
    supabase
      .from('boost_packages')
      .select('id, name, duration_hours, coin_price, position')
      .eq('active', true)
      .order('position'),
  );

/** `null` for somebody who isn't boosted now. */
export const getMyBoostEnd = async (userId: string): Promise<string | null> =>
  (await unwrap(boosts().eq('user_id', userId).maybeSingle()))?.ends_at ?? null;

/** Its data is the boost's new end. A second request with the same `purchaseId` buys nothing more. */
export const buyBoost = (packageId: string, purchaseId: string) =>
  supabase.rpc('buy_profile_boost', { p_package: packageId, p_id: purchaseId });

// Boosts decorate other people's screens, which do without them when they can't be read.

/** Who is boosted now, the latest end first. */
export async function listActiveBoosts(limit = 30): Promise<ActiveBoostRow[]> {
  const { data } = await boosts().order('ends_at', { ascending: false }).limit(limit);
  return (data ?? []).flatMap(({ user_id, ends_at }) => (user_id && ends_at ? { user_id, ends_at } : []));
}

export async function boostedAmong(userIds: readonly string[]): Promise<Set<string>> {
  const answers = await Promise.all(slices(userIds).map((ids) => boosts().in('user_id', ids)));
  return new Set(answers.flatMap(({ data }) => data ?? []).flatMap((boost) => boost.user_id ?? []));
}
