import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** This phone gets the person's notifications from now on, and nobody else's. */
export const savePushToken = (userId: string, token: string) =>
  supabase.from('push_tokens').upsert({ user_id: userId, token }, { onConflict: 'user_id,token' });

export const deletePushToken = (userId: string, token: string) =>
  supabase.from('push_tokens').delete().eq('user_id', userId).eq('token', token).select('token');

/** My place in a chat, as far as a notification needs it; `null` when I'm no member. */
export async function getMembership(
  conversationId: string,
  me: string,
): Promise<{ mayPost: boolean; since: string | null } | null> {
  const [member, conversation] = await Promise.all([
    supabase
      .from('my_conv_members')
      .select('seen_at, last_read_at, joined_at, role')
      .eq('conversation_id', conversationId)
      .eq('user_id', me)
      .maybeSingle(),
    supabase
      .from('conversations')
      .select('type, admins_only_post, announce_only')
      .eq('id', conversationId)
      .maybeSingle(),
  ]);
  if (!member.data) return null;
  const { role, seen_at, last_read_at, joined_at } = member.data;
  const chat = conversation.data;
  const runsIt = role === 'admin' || role === 'owner';
  const open = !chat || chat.type === 'dm' || chat.type === 'saved';
  const openGroup = chat?.type === 'group' && !chat.admins_only_post && !chat.announce_only;
  return { mayPost: open || runsIt || openGroup, since: seen_at ?? last_read_at ?? joined_at };
}

/** How many messages of others came after that time. */
export async function countNewMessages(
  conversationId: string,
  me: string,
  since: string | null,
): Promise<number> {
  let rows = supabase
    .from('messages')
    .select('id', { count: 'exact', head: true })
    .eq('conversation_id', conversationId)
    .neq('sender_id', me)
    .not('is_system', 'is', true);
  if (since) rows = rows.gt('created_at', since);
  const { count, error } = await rows;
  if (error) throw error;
  return count ?? 0;
}

/** What the backend may notify about by itself, besides messages and calls. */
export interface NotifPrefs {
  nudges: boolean;
  live: boolean;
  marketing: boolean;
  activity: boolean;
}

/** Who never changed them has no row. */
export async function getNotifPrefs(userId: string): Promise<NotifPrefs> {
  const row = await unwrap(
    supabase
      .from('notif_prefs')
      .select('nudges, live, marketing, activity')
      .eq('user_id', userId)
      .maybeSingle(),
  );
  return row ?? { nudges: true, live: true, marketing: true, activity: true };
}

export const updateNotifPrefs = async (userId: string, change: Partial<NotifPrefs>) =>
  supabase
    .from('notif_prefs')
    .upsert({ user_id: userId, ...change, updated_at: new Date().toISOString() }, { onConflict: 'user_id' });
