import { readPages, slices } from '@/lib/backend/pages';
import { BackendError, changed, isGone, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

export type StoryAudience = 'everyone' | 'close_friends';

export interface StoryRow {
  id: string;
  user_id: string;
  media_url: string;
  media_type: string;
  caption: string | null;
  created_at: string;
  expires_at: string;
  /** The stretch of a video that this story plays; `null` for all of it. */
  clip_start_ms: number | null;
  clip_end_ms: number | null;
}

/** The stories of one person that can be seen now, oldest first. */
export interface StoryGroup {
  user: UserBrief;
  stories: StoryRow[];
  hasUnviewed: boolean;
}

const listeners = new Set<() => void>();

/** Hears of every story that this phone posts, sees or deletes. */
export function onStoriesChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Hands on the answer of a write, and tells of it. */
export function storiesChanged<Answer>(answer: Answer): Answer {
  for (const listener of [...listeners]) listener();
  return answer;
}

const STORY =
  'id, user_id, media_url, media_type, caption, created_at, expires_at, clip_start_ms, clip_end_ms, users!stories_user_id_fkey(id, display_name, username, avatar_url)';

async function readActive(author?: string) {
  const now = new Date().toISOString();
  const { data, error } = await readPages((from, to) => {
    const active = supabase.from('stories').select(STORY).gt('expires_at', now);
    return (author ? active.eq('user_id', author) : active).order('created_at').range(from, to);
  });
  if (error) throw new BackendError(error);
  return data;
}

/** My own stories first, then people with something new. With `author`, that person's only. */
export async function getActiveStories(me: string, author?: string): Promise<StoryGroup[]> {
  const stories = await readActive(author);
  const viewed = new Set<string>();
  for (const ids of slices(stories.map((story) => story.id))) {
    // Without an answer they count as new, which costs a coloured ring.
    const views = await supabase.from('story_views').select('story_id').eq('user_id', me).in('story_id', ids);
    for (const view of views.data ?? []) viewed.add(view.story_id);
  }
  const groups = new Map<string, StoryGroup>();
  for (const { users: user, ...story } of stories) {
    if (!user) continue;
    const group: StoryGroup = groups.get(user.id) ?? { user, stories: [], hasUnviewed: false };
    group.stories.push(story);
    group.hasUnviewed ||= !viewed.has(story.id);
    groups.set(user.id, group);
  }
  const rank = (group: StoryGroup) => (group.user.id === me ? 0 : group.hasUnviewed ? 1 : 2);
  return [...groups.values()].sort((a, b) => rank(a) - rank(b));
}

/** Seeing a story twice is seeing it once. */
export const viewStory = async (me: string, storyId: string) =>
  supabase
    .from('story_views')
    .upsert({ story_id: storyId, user_id: me }, { onConflict: 'story_id,user_id', ignoreDuplicates: true })
    .then(storiesChanged);

export const STORY_VIEWERS_PAGE_SIZE = 50;

export interface StoryViewerRow {
  user_id: string;
  viewed_at: string;
  users: UserBrief | null;
}

/** A page of who saw my story, the latest first. `before` is the `viewed_at` of the last one shown. */
export function getStoryViewers(storyId: string, before?: string): Promise<StoryViewerRow[]> {
  const views = supabase
    .from('story_views')
    .select('user_id, viewed_at, users(id, display_name, username, avatar_url)')
    .eq('story_id', storyId);
  return unwrap(
    (before ? views.lt('viewed_at', before) : views)
      .order('viewed_at', { ascending: false })
      .limit(STORY_VIEWERS_PAGE_SIZE),
  );
}

export const isStoryOf = async (storyId: string, userId: string) =>
  !!(await unwrap(
    supabase.from('stories').select('id').eq('id', storyId).eq('user_id', userId).maybeSingle(),
  ));

export const deleteStory = (storyId: string) =>
  changed(supabase.from('stories').delete().eq('id', storyId).select('id')).then(storiesChanged);

/** For my own story, where one that isn't there is fine: it never arrived, or an earlier try has deleted it. */
export async function withdrawStory(storyId: string) {
  const { data, error } = await deleteStory(storyId);
  return { data, error: isGone(error) ? null : error };
}
