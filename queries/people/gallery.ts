import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { storiesChanged } from '@/queries/people/stories';

export const GALLERY_PAGE_SIZE = 60;

/** A story that stays on its author's profile. */
export interface GalleryStoryRow {
  id: string;
  media_url: string;
  media_type: string;
  created_at: string;
  audience: string;
  gallery_hidden: boolean;
  allow_download: boolean;
}

/** A page of them as far as I may see it, newest first. `before` is the `created_at` of the last one shown. */
export const listStoryGallery = (userId: string, before?: string): Promise<GalleryStoryRow[]> =>
  unwrap(supabase.rpc('story_gallery', { p_user: userId, p_limit: GALLERY_PAGE_SIZE, p_before: before }));

/** The stories of one long video hide and go together. */
export const setGalleryHidden = async (storyId: string, hidden: boolean) =>
  supabase.rpc('set_story_gallery_hidden', { p_story: storyId, p_hidden: hidden });

export const deleteGalleryStory = async (storyId: string) =>
  supabase.rpc('delete_gallery_story', { p_story: storyId }).then(storiesChanged);

/** Whether others see this person's gallery at all. */
export async function getShowStoryGallery(userId: string): Promise<boolean> {
  const row = await unwrap(
    supabase.from('users').select('show_story_gallery').eq('id', userId).maybeSingle(),
  );
  return row?.show_story_gallery !== false;
}

export const setShowStoryGallery = async (me: string, show: boolean) =>
  supabase.from('users').update({ show_story_gallery: show }).eq('id', me);
