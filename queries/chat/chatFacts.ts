import { isMissingColumn } from '@/lib/backend/isMissingColumn';
import { supabase } from '@/lib/backend/supabase';
import { getConvDisplayName, type MemberUser } from '@/queries/chat/conversations';

/** What a chat's screen asks about its conversation and its partner. */

const PERSON = 'users!conv_members_user_id_fkey(id, display_name, username, avatar_url)';

/** The kind of a chat and, for a direct one, my partner in it. */
export async function getChatKind(conversationId: string, me: string | null) {
  const { data } = await supabase
    .from('conversations')
    .select('type, conv_members(user_id)')
    .eq('id', conversationId)
    .maybeSingle();
  if (!data) return null;
  const partner =
    data.type === 'dm' ? data.conv_members.find(({ user_id }) => user_id !== me)?.user_id : null;
  return { type: data.type, partner: partner ?? null };
}

export async function getChatTitle(conversationId: string, me: string): Promise<string | null> {
  const { data } = await supabase
    .from('conversations')
    .select(`name, type, conv_members(user_id, ${PERSON})`)
    .eq('id', conversationId)
    .maybeSingle()
    .overrideTypes<
      { name: string | null; type: string; conv_members: { user_id: string; users: MemberUser | null }[] },
      { merge: false }
    >();
  if (!data) return null;
  if (data.type !== 'dm') return getConvDisplayName(data as never, me);
  const partner = data.conv_members.find(({ user_id }) => user_id !== me)?.users;
  return partner?.display_name || partner?.username || null;
}

/** Who may write here, and how the chat presents itself. */
export async function getChatRole(conversationId: string, me: string) {
  const read = (columns: 'type, avatar_url, admins_only_post, announce_only, description') =>
    supabase.from('conversations').select(columns).eq('id', conversationId).single();
  const [chat, membership] = await Promise.all([
    read('type, avatar_url, admins_only_post, announce_only, description'),
    supabase
      .from('conv_members')
      .select('role')
      .eq('conversation_id', conversationId)
      .eq('user_id', me)
      .maybeSingle(),
  ]);
  if (!chat.data) return null;
  return {
    type: chat.data.type,
    avatarUrl: chat.data.avatar_url,
    description: chat.data.description,
    adminsOnlyPost: !!chat.data.admins_only_post || !!chat.data.announce_only,
    isAdmin: membership.data?.role === 'admin',
  };
}

/** Colours, rules and rights of a chat. */
export async function getChatPolicy(conversationId: string) {
  const { data, error } = await supabase
    .from('conversations')
    .select(
      'theme_color, background_image_url, bubble_radius, welcome_message, rules, allow_member_to_pin, can_pin_messages, subscribers_visible, mod_required_for_first_post, slow_mode_seconds, restrict_saving, created_by',
    )
    .eq('id', conversationId)
    .maybeSingle();
  return isMissingColumn(error) ? null : data;
}

/** What my partner lets others send. */
export async function getPartnerPermissions(partner: string) {
  const { data } = await supabase
    .from('users')
    .select('who_can_message, allow_polls_in_dms, allow_tips, allow_gift_messages')
    .eq('id', partner)
    .maybeSingle();
  return data;
}
