import { changed, made } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { MemberUser } from '@/queries/chat/conversations';

// What somebody notes about their chats for themselves: nicknames, labels and the people who always get through.

/** The longest nickname and label name, in UTF-16 units. */
export const ALIAS_MAX = 60;
export const LABEL_NAME_MAX = 30;

/** New labels take these in turn. */
export const LABEL_COLORS = [
  '#9333EA',
  '#EC4899',
  '#3B82F6',
  '#10B981',
  '#F59E0B',
  '#EF4444',
  '#06B6D4',
  '#6366F1',
] as const;

export interface CustomLabel {
  id: string;
  name: string;
  color: string | null;
  position: number;
}

export interface PrioritySender {
  sender_id: string;
  created_at: string;
  user: MemberUser | null;
}

/** Cuts a text to so many UTF-16 units without leaving half an emoji at its end. */
const cut = (text: string, most: number) =>
  text
    .trim()
    .slice(0, most)
    .replace(/[\uD800-\uDBFF]$/, '');

export interface ChatNotes {
  /** Chat → my nickname for it. */
  aliases: Record<string, string>;
  labels: CustomLabel[];
  /** Chat → ids of its labels; chats without labels have no entry. */
  links: Record<string, string[]>;
  /** Chats with a PIN of their own. */
  locked: string[];
  /** People whose messages pass quiet hours, snoozes and mutes. */
  priority: string[];
}

/** `null` when they could not be read. */
export const getChatNotes = async () => (await supabase.rpc('my_chat_notes')).data as ChatNotes | null;

export const setChatAlias = async (me: string, conversationId: string, alias: string | null | undefined) =>
  supabase.from('conv_user_state').upsert(
    {
      conversation_id: conversationId,
      user_id: me,
      alias: cut(alias ?? '', ALIAS_MAX) || null,
      updated_at: new Date().toISOString(),
    },
    { onConflict: 'conversation_id,user_id' },
  );

export const createCustomLabel = (me: string, label: CustomLabel) =>
  made(
    supabase
      .from('user_custom_labels')
      .insert({ ...label, user_id: me, name: cut(label.name, LABEL_NAME_MAX) }),
  );

export const renameCustomLabel = async (labelId: string, name: string) =>
  changed(
    supabase
      .from('user_custom_labels')
      .update({ name: cut(name, LABEL_NAME_MAX) })
      .eq('id', labelId)
      .select('id'),
  );

export const recolorCustomLabel = async (labelId: string, color: string) =>
  changed(supabase.from('user_custom_labels').update({ color }).eq('id', labelId).select('id'));

export const deleteCustomLabel = async (labelId: string) =>
  supabase.from('user_custom_labels').delete().eq('id', labelId);

export const addLabelToChat = async (me: string, labelId: string, conversationId: string) =>
  supabase
    .from('chat_label_links')
    .upsert(
      { user_id: me, label_id: labelId, conversation_id: conversationId },
      { onConflict: 'label_id,conversation_id', ignoreDuplicates: true },
    );

export const removeLabelFromChat = async (labelId: string, conversationId: string) =>
  supabase.from('chat_label_links').delete().eq('label_id', labelId).eq('conversation_id', conversationId);

/** My priority people, the latest first. Throws when they could not be read. */
export async function listPrioritySenders(me: string): Promise<PrioritySender[]> {
  const { data, error } = await supabase
    .from('user_priority_senders')
    .select(
      'sender_id, created_at, user:users!user_priority_senders_sender_id_fkey(id, display_name, username, avatar_url)',
    )
    .eq('user_id', me)
    .order('created_at', { ascending: false })
    .overrideTypes<PrioritySender[], { merge: false }>();
  if (error) throw error;
  return data;
}

export const addPrioritySender = async (me: string, senderId: string) =>
  supabase
    .from('user_priority_senders')
    .upsert(
      { user_id: me, sender_id: senderId },
      { onConflict: 'user_id,sender_id', ignoreDuplicates: true },
    );

export const removePrioritySender = async (me: string, senderId: string) =>
  supabase.from('user_priority_senders').delete().eq('user_id', me).eq('sender_id', senderId);
