import { changed } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** The longest tag, as a text field counts. */
export const MEMBER_TAG_MAX = 16;

/** The words beside the names of a chat's members, by user id. Those given by admins stand out. */
export type MemberTagMap = Record<string, { tag: string; admin: boolean }>;

export async function listMemberTags(conversationId: string): Promise<MemberTagMap> {
  const { data } = await supabase
    .from('conv_member_tags')
    .select('user_id, tag, by_admin')
    .eq('conversation_id', conversationId);
  return Object.fromEntries((data ?? []).map((row) => [row.user_id, { tag: row.tag, admin: row.by_admin }]));
}

/** An empty text removes the tag. */
export async function setMemberTag(
  conversationId: string,
  userId: string,
  tag: string,
): Promise<{ error: { message: string } | null }> {
  const { error } = await supabase.rpc('set_member_tag', {
    p_conv: conversationId,
    p_user: userId,
    p_tag: tag.trim().slice(0, MEMBER_TAG_MAX),
  });
  return { error };
}

/** Lets members choose their own tag, or stops that. */
export const setSelfTagsAllowed = (conversationId: string, allowed: boolean) =>
  changed(
    supabase
      .from('conversations')
      .update({ member_tags_self: allowed })
      .eq('id', conversationId)
      .select('id'),
  );
