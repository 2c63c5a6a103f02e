import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import {
  type ConvFeatures,
  DEFAULT_CONV_FEATURES,
  DEFAULT_GROUP_SETTINGS,
  type GroupSettings,
} from '@/queries/chat/convFeatures';
import { getGroupMembers, getMemberCount } from './members';
import { listMemberTags } from './memberTags';

/** The columns of a group or channel, by their names in the database. */
export interface GroupChat extends GroupSettings, ConvFeatures {
  /** `null` until it is read. */
  type: 'group' | 'channel' | null;
  name: string | null;
  avatar_url: string | null;
  /** The owner, who may have left. */
  created_by: string | null;
  max_members: number | null;
  invite_slug: string | null;
  disappearing_after_seconds: number | null;
  member_tags_self: boolean;
}

export const BLANK_GROUP: GroupChat = {
  ...DEFAULT_CONV_FEATURES,
  ...DEFAULT_GROUP_SETTINGS,
  type: null,
  name: null,
  avatar_url: null,
  created_by: null,
  max_members: null,
  invite_slug: null,
  disappearing_after_seconds: null,
  member_tags_self: false,
};

/** All that the information of a group or channel shows; `null` for who isn't in it. */
export async function getGroupInfo(id: string) {
  const [row, mine, invite, members, memberCount, tags] = await Promise.all([
    unwrap(
      supabase
        .from('conversations')
        .select(Object.keys(BLANK_GROUP).join(', '))
        .eq('id', id)
        .in('type', ['group', 'channel'])
        .maybeSingle<Partial<GroupChat>>(),
    ),
    unwrap(
      supabase.from('my_conv_members').select('role, muted_until').eq('conversation_id', id).maybeSingle(),
    ),
    // Only admins get a row.
    unwrap(
      supabase.from('conversation_invites').select('invite_token').eq('conversation_id', id).maybeSingle(),
    ),
    unwrap(getGroupMembers(id)),
    getMemberCount(id),
    listMemberTags(id),
  ]);
  if (!row || !mine) return null;
  const set = Object.entries(row).filter(([, value]) => value !== null);
  const chat: GroupChat = { ...BLANK_GROUP, ...Object.fromEntries(set) };
  return {
    chat,
    myRole: mine.role,
    mutedUntil: mine.muted_until,
    inviteToken: invite?.invite_token ?? null,
    members,
    memberCount,
    tags,
  };
}
