import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

// The backend chooses, ranks and filters all of these lists.

/** A public channel, community or event. */
export interface DiscoveredItem {
  kind: string;
  id: string;
  title: string;
  avatar_url: string | null;
  starts_at: string | null;
  /** Whether I am in it. What is picked for me never is. */
  joined?: boolean;
}

export interface TrendingItem extends DiscoveredItem {
  /** New members, or new RSVPs for an event. */
  recent_joins: number;
  recent_posts: number;
}

export interface ForYouItem extends DiscoveredItem {
  /** "interest", "history", or anything else for what is merely popular. */
  reason: string;
  matched: string[] | null;
  /** `null` for a channel that keeps it to itself. */
  members: number | null;
}

export interface PeopleSuggestion extends UserBrief {
  mutual_groups: number;
  mutual_contacts: number;
  has_number: boolean;
  shared_interests: string[] | null;
}

export interface NearbyPerson extends UserBrief {
  distance_m: number;
}

export const getTrending = (): Promise<TrendingItem[]> =>
  unwrap(supabase.rpc('discover_trending', { p_days: 3, p_limit: 10 }));

export const getForYou = (): Promise<ForYouItem[]> =>
  unwrap(supabase.rpc('discover_for_you', { p_limit: 10 }));

export const getPeopleYouMayKnow = (): Promise<PeopleSuggestion[]> =>
  unwrap(supabase.rpc('people_you_may_know', { p_limit: 20 }));

/** Around the area that I shared last. */
export const getPeopleNearby = (): Promise<NearbyPerson[]> =>
  unwrap(supabase.rpc('people_nearby', { p_radius_km: 25, p_limit: 30 }));

/** Two decimals are about a kilometre: the exact place never leaves the phone. */
const rough = (degrees: number) => Math.round(degrees * 100) / 100;

export const shareNearbyLocation = async (lat: number, lng: number) =>
  supabase.rpc('update_nearby_location', { p_lat: rough(lat), p_lng: rough(lng) });
