import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export const PUBLIC_CHANNELS_PAGE_SIZE = 50;

export interface PublicChannel {
  id: string;
  name: string | null;
  description: string | null;
  avatar_url: string | null;
  created_at: string;
  /** `null` for a channel that keeps it to itself. */
  subscriberCount: number | null;
  isSubscribed: boolean;
}

/** A page of the directory, newest first. `before` is the `created_at` of the last one shown. */
export async function getPublicChannels(before?: string): Promise<PublicChannel[]> {
  const channels = await unwrap(supabase.rpc('public_channels', { lim: PUBLIC_CHANNELS_PAGE_SIZE, before }));
  return channels.map(({ subscriber_count, is_subscribed, ...channel }) => ({
    ...channel,
    subscriberCount: subscriber_count,
    isSubscribed: is_subscribed,
  }));
}
