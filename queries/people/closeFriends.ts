import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

export interface CloseFriendRow {
  friend_id: string;
  /** `null` for somebody who hides from me. */
  user: UserBrief | null;
}

/** Who sees my stories for close friends, the latest first. */
export const listCloseFriends = (me: string): Promise<CloseFriendRow[]> =>
  unwrap(
    supabase
      .from('user_close_friends')
      .select(
        'friend_id, user:users!user_close_friends_friend_id_fkey(id, display_name, username, avatar_url)',
      )
      .eq('user_id', me)
      .order('created_at', { ascending: false }),
  );

/** Who is on the list already stays there once. */
export const addCloseFriends = async (me: string, ids: string[]) =>
  supabase.from('user_close_friends').upsert(
    ids.filter((id) => id !== me).map((id) => ({ user_id: me, friend_id: id })),
    { onConflict: 'user_id,friend_id', ignoreDuplicates: true },
  );

export const removeCloseFriend = async (me: string, friendId: string) =>
  supabase.from('user_close_friends').delete().eq('user_id', me).eq('friend_id', friendId);
