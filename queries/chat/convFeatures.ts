/*
 * Changes the settings kept on a conversation's row and works out the wait that slow mode imposes.
 * The setters turn their argument into a column change and pass it to one shared update, which
 * finds the row by id. Texts are trimmed on the way and blank ones stored as `null`. The cooldown
 * is the one reader: it takes my newest message in the chat, moves its time to this device's clock
 * and counts down from there.
 */
import { changed } from '@/lib/backend/result';
import { serverToLocal } from '@/lib/backend/serverClock';
import { supabase } from '@/lib/backend/supabase';
import type { TablesUpdate } from '@/lib/database.types';

/** The switches of a group or channel, which are columns of its row. */
export interface ConvFeatures {
  welcome_message: string | null;
  rules: string | null;
  /** Least time between two posts of one member; 0 is off. */
  slow_mode_seconds: number;
  announce_only: boolean;
  join_requires_approval: boolean;
  channel_pinned_post_id: string | null;
  subscribers_visible: boolean;
  disable_member_invites: boolean;
  /** `null` lets the app find out. */
  preferred_language: string | null;
  /** Days with nobody in the group until it is archived; 0 is off. */
  archive_when_empty_days: number;
  background_image_url: string | null;
  theme_color: string | null;
  font_family: string | null;
  bubble_radius: number;
  group_visibility: 'public' | 'private' | 'secret';
  auto_translate_to: string | null;
  require_email_verified: boolean;
  require_phone_verified: boolean;
  min_account_age_days: number;
  mod_required_for_first_post: boolean;
  captcha_on_join: boolean;
  show_join_messages: boolean;
  show_leave_messages: boolean;
  allow_member_to_pin: boolean;
  allow_member_to_set_topic: boolean;
  member_list_visibility: 'everyone' | 'admins_only' | 'hidden';
  /** Content protection: nobody but admins saves or forwards what others wrote. */
  restrict_saving: boolean;
}

/**
 * The type is not partial, so a switch added to `ConvFeatures` does not compile until it has a
 * default here.
 */
export const DEFAULT_CONV_FEATURES: ConvFeatures = {
  welcome_message: null,
  rules: null,
  slow_mode_seconds: 0,
  announce_only: false,
  join_requires_approval: false,
  channel_pinned_post_id: null,
  subscribers_visible: true,
  disable_member_invites: false,
  preferred_language: null,
  archive_when_empty_days: 0,
  background_image_url: null,
  theme_color: null,
  font_family: null,
  bubble_radius: 16,
  group_visibility: 'public',
  auto_translate_to: null,
  require_email_verified: false,
  require_phone_verified: false,
  min_account_age_days: 0,
  mod_required_for_first_post: false,
  captcha_on_join: false,
  show_join_messages: true,
  show_leave_messages: true,
  allow_member_to_pin: false,
  allow_member_to_set_topic: false,
  member_list_visibility: 'everyone',
  restrict_saving: false,
};

/**
 * Columns of the same row as `ConvFeatures`. `admins_only_post` and `announce_only` are separate
 * columns, and setting one leaves the other as it was.
 */
export interface GroupSettings {
  description: string | null;
  admins_only_post: boolean;
  can_add_members: 'all' | 'admins';
  can_edit_info: 'all' | 'admins';
  can_pin_messages: 'all' | 'admins';
  invite_token_expires_at: string | null;
}

export const DEFAULT_GROUP_SETTINGS: GroupSettings = {
  description: null,
  admins_only_post: false,
  can_add_members: 'all',
  can_edit_info: 'admins',
  can_pin_messages: 'admins',
  invite_token_expires_at: null,
};

/**
 * An update that matches no row is no error to the backend. The ids of the changed rows are
 * therefore asked for, so that `changed` has something to tell the two cases apart by.
 */
const updateConversation = (conversationId: string, change: TablesUpdate<'conversations'>) =>
  changed(
    supabase.from('conversations').update(change).eq('id', conversationId).select('id'),
    'You are not in this chat.',
  );

/**
 * A key that is left out or `undefined` never reaches the request, and its column keeps its value.
 * `null` is sent and clears the column.
 */
export const updateConvFeatures = (conversationId: string, patch: Partial<ConvFeatures>) =>
  updateConversation(conversationId, patch);

/**
 * A computed key widens to any string, so the union on `column` is what keeps other column names
 * out.
 */
export const setGroupPermission = (
  conversationId: string,
  column: 'can_add_members' | 'can_edit_info' | 'can_pin_messages',
  value: 'all' | 'admins',
) => updateConversation(conversationId, { [column]: value });

/**
 * The date is sent as UTC text. An invalid `Date` throws here, before any request is made.
 */
export const setInviteExpiration = (conversationId: string, date: Date | null) =>
  updateConversation(conversationId, { invite_token_expires_at: date?.toISOString() ?? null });

export const setMaxMembers = (conversationId: string, most: number | null) =>
  updateConversation(conversationId, { max_members: most });

export async function setInviteSlug(conversationId: string, slug: string | null | undefined) {
  // ' club ' is stored as 'club'; '   ' trims to '' and so becomes `null`, which takes the handle
  // away.
  const { error } = await updateConversation(conversationId, { invite_slug: slug?.trim() || null });
  // 23505 is the Postgres code for a broken unique constraint. Other errors pass through
  // unchanged.
  return { error: error?.code === '23505' ? { message: 'This handle is taken.' } : error };
}

export const setGroupDescription = (conversationId: string, text: string | null | undefined) =>
  updateConversation(conversationId, { description: text?.trim() || null });

export const setAdminsOnlyPost = (conversationId: string, on: boolean) =>
  updateConversation(conversationId, { admins_only_post: on });

export const updateConversationAvatar = (conversationId: string, url: string | null) =>
  updateConversation(conversationId, { avatar_url: url });

/** Under an hour the time runs from when a message is read, else from when it is sent. `null` is off. */
export const setDisappearingTimer = (conversationId: string, seconds: number | null) =>
  updateConversation(conversationId, { disappearing_after_seconds: seconds });

/** Whole seconds until I may post again. */
export async function getSlowModeCooldown(
  conversationId: string,
  me: string,
  slowModeSeconds: number | null | undefined,
): Promise<number> {
  if (!slowModeSeconds || slowModeSeconds < 0) return 0;
  // `limit(1)` matters: `maybeSingle` reports an error when several rows come back.
  const { data } = await supabase
    .from('messages')
    .select('created_at')
    .eq('conversation_id', conversationId)
    .eq('sender_id', me)
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle();
  // `created_at` is server time, so it is converted before it meets `Date.now()`. Without a
  // message of mine, or after a failed read, there is no wait.
  return data ? secondsLeft(slowModeSeconds, serverToLocal(data.created_at), Date.now()) : 0;
}

/**
 * Times are in milliseconds, `wait` in seconds. With a wait of 30 and 12.4 s gone, 17.6 is rounded
 * up to 18, so 0 is not reached early; after 31 s, -1 becomes 0.
 */
const secondsLeft = (wait: number, since: number, now: number): number =>
  Math.max(0, Math.ceil(wait - (now - since) / 1000));
