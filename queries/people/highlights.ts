import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** A picture or video pinned to a profile. */
export interface StoryHighlightRow {
  id: string;
  media_url: string;
  media_type: string;
  title: string | null;
  position: number;
}

export const listHighlights = (userId: string): Promise<StoryHighlightRow[]> =>
  unwrap(
    supabase
      .from('story_highlights')
      .select('id, media_url, media_type, title, position')
      .eq('user_id', userId)
      .order('position')
      .order('id'),
  );

/** A new highlight goes last. */
export async function addHighlight(me: string, url: string, type: 'image' | 'video', title: string) {
  const pinned = await listHighlights(me);
  // An earlier try arrived, and only its answer was lost.
  if (pinned.some(({ media_url }) => media_url === url)) return { error: null };
  const position = (pinned.at(-1)?.position ?? -1) + 1;
  return supabase
    .from('story_highlights')
    .insert({ user_id: me, media_url: url, media_type: type, title: title.trim() || null, position });
}

export const removeHighlight = (id: string) =>
  changed(supabase.from('story_highlights').delete().eq('id', id).select('id'));
