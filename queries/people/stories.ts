import { slices } from '@/lib/backend/pages';
import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

interface Story {
  id: string;
  user_id: string;
  media_url: string;
  media_type: string;
  caption: string | null;
  created_at: string;
  expires_at: string;
  clip_start_ms: number | null;
  clip_end_ms: number | null;
}

/** The stories of one person that can be seen now, oldest first. */
export interface StoryGroup {
  user: MemberUser;
  stories: Story[];
  hasUnviewed: boolean;
}

const STORY =
  'id, user_id, media_url, media_type, caption, created_at, expires_at, clip_start_ms, clip_end_ms, users!stories_user_id_fkey(id, display_name, username, avatar_url)';

/** My own stories first, then people with something new; `null` when they could not be read. */
export async function getActiveStoriesOrNull(me: string): Promise<StoryGroup[] | null> {
  const { data } = await supabase
    .from('stories')
    .select(STORY)
    .gt('expires_at', new Date().toISOString())
    .order('created_at')
    .overrideTypes<(Story & { users: MemberUser | null })[], { merge: false }>();
  if (!data) return null;
  const viewed = new Set<string>();
  for (const ids of slices(data.map((story) => story.id))) {
    const views = await supabase.from('story_views').select('story_id').eq('user_id', me).in('story_id', ids);
    for (const view of views.data ?? []) viewed.add(view.story_id);
  }
  const groups = new Map<string, StoryGroup>();
  for (const { users: user, ...story } of data) {
    if (!user) continue;
    const group = groups.get(user.id) ?? { user, stories: [], hasUnviewed: false };
    group.stories.push(story);
    group.hasUnviewed ||= !viewed.has(story.id);
    groups.set(user.id, group);
  }
  const rank = (group: StoryGroup) => (group.user.id === me ? 0 : group.hasUnviewed ? 1 : 2);
  return [...groups.values()].sort((a, b) => rank(a) - rank(b));
}

/** The same; none when they could not be read. */
export const getActiveStories = async (me: string): Promise<StoryGroup[]> =>
  (await getActiveStoriesOrNull(me)) ?? [];
