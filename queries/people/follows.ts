/*
 * Reads and changes who follows and who likes a profile. Follows and likes are rows in two tables,
 * written directly, while the counts and flags come from one backend call. The lists take two
 * steps: first the ids from the matching table, then the people behind them through `listUsers`.
 */
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { listUsers, type UserBrief } from '@/queries/people/people';

/** Who follows and likes a profile, and what I have to do with that. */
export interface ProfileSocial {
  followers: number;
  following: number;
  likes: number;
  i_follow: boolean;
  follows_me: boolean;
  i_like: boolean;
}

export const EMPTY_SOCIAL: ProfileSocial = {
  followers: 0,
  following: 0,
  likes: 0,
  i_follow: false,
  follows_me: false,
  i_like: false,
};

export async function getProfileSocial(userId: string): Promise<ProfileSocial> {
  const { data } = await supabase.rpc('profile_social', { p_user: userId });
  // A failed call isn't reported: its `data` is null, which spreads to nothing, so the caller gets
  // zeros and `false`. Fields that the answer lacks keep their defaults too.
  return { ...EMPTY_SOCIAL, ...(data as Partial<ProfileSocial> | null) };
}

/** Following twice is following once. */
export const follow = async (me: string, userId: string) =>
  supabase
    .from('user_follows')
    .upsert(
      { follower_id: me, followee_id: userId },
      { onConflict: 'follower_id,followee_id', ignoreDuplicates: true },
    );

export const unfollow = async (me: string, userId: string) =>
  supabase.from('user_follows').delete().eq('follower_id', me).eq('followee_id', userId);

export const likeProfile = async (me: string, userId: string) =>
  supabase
    .from('profile_likes')
    .upsert({ liker_id: me, user_id: userId }, { onConflict: 'liker_id,user_id', ignoreDuplicates: true });

export const unlikeProfile = async (me: string, userId: string) =>
  supabase.from('profile_likes').delete().eq('liker_id', me).eq('user_id', userId);

export type FollowList = 'followers' | 'following' | 'likes';

/** The people behind one of the numbers, newest first. */
export async function listFollowPeople(userId: string, list: FollowList, most = 100): Promise<UserBrief[]> {
  const newest = { ascending: false };
  const read = async () => {
    if (list === 'likes') {
      // Each of the three queries renames its column to `id`, so that the last step can treat
      // their rows alike.
      const likes = supabase.from('profile_likes').select('id:liker_id').eq('user_id', userId);
      return likes.order('created_at', newest).limit(most);
    }
    const follows =
      list === 'followers'
        ? supabase.from('user_follows').select('id:follower_id').eq('followee_id', userId)
        : supabase.from('user_follows').select('id:followee_id').eq('follower_id', userId);
    return follows.order('created_at', newest).limit(most);
  };
  // `listUsers` keeps the order of the ids, so newest stays first. It drops people who can't be
  // read, so the list may be shorter than `most` or than the number shown.
  return listUsers((await unwrap(read())).map(({ id }) => id));
}
