import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { forgetProfileDetails } from '@/queries/people/people';

/** A picture of somebody's profile; the one at place 0 is the main one. */
export interface UserPhotoRow {
  id: string;
  user_id: string;
  url: string;
  position: number;
}

/** As far as I may see them, in their order. */
export const listUserPhotos = (userId: string): Promise<UserPhotoRow[]> =>
  unwrap(
    supabase
      .from('user_photos')
      .select('id, user_id, url, position')
      .eq('user_id', userId)
      .order('position')
      .order('created_at'),
  );

/** A new photo goes last. */
export async function addUserPhoto(userId: string, url: string) {
  const { data } = await supabase
    .from('user_photos')
    .select('position')
    .eq('user_id', userId)
    .order('position', { ascending: false })
    .limit(1)
    .maybeSingle();
  return supabase.from('user_photos').insert({ user_id: userId, url, position: (data?.position ?? -1) + 1 });
}

export const removeUserPhoto = (photoId: string) =>
  changed(supabase.from('user_photos').delete().eq('id', photoId).select('id'));

/** Puts a photo first and makes it the picture that lists and chats show. */
export async function setMainPhoto(
  userId: string,
  photos: UserPhotoRow[],
  photoId: string,
): Promise<{ error: { message: string } | null }> {
  const main = photos.find(({ id }) => id === photoId);
  if (!main) return { error: { message: 'Photo not found' } };
  const order = [main, ...photos.filter((photo) => photo !== main)];
  for (const [position, photo] of order.entries()) {
    if (photo.position === position) continue;
    const { error } = await supabase.from('user_photos').update({ position }).eq('id', photo.id);
    if (error) return { error };
  }
  const saved = await supabase.from('users').update({ avatar_url: main.url }).eq('id', userId);
  forgetProfileDetails(userId);
  return saved;
}
