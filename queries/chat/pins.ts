import { freshChannel, supabase } from '@/lib/backend/supabase';
import { getLocalPins, type LocalPin, removeLocalPin } from '@/lib/chat/localPins';
import type { Tables } from '@/lib/database.types';
import type { MemberUser } from '@/queries/chat/conversations';

/** A message that is pinned for everybody in its chat. */
interface PinnedMessage {
  id: string;
  content: string | null;
  media_url: string | null;
  media_type: string | null;
  media_name: string | null;
  sender_id: string | null;
  created_at: string;
  users: Omit<MemberUser, 'id'> | null;
  pinned_at: string;
}

/** A pin as a chat shows it; a local one is mine alone and stays on this phone. */
export interface ChatPin extends PinnedMessage {
  local: boolean;
}

/** With my own mark on it, when I deleted it for myself. */
type StoredMessage = Omit<PinnedMessage, 'pinned_at'> & { message_hides: unknown[] };
const unlessHidden = ({ message_hides: hides, ...message }: StoredMessage) => (hides.length ? [] : [message]);

const MESSAGE =
  'id, content, media_url, media_type, media_name, sender_id, created_at, message_hides(message_id)';
const SENDER = 'users!messages_sender_id_fkey(display_name, username, avatar_url)';

export const pinMessage = async (conversationId: string, messageId: string) =>
  supabase.rpc('pin_message', { p_conversation_id: conversationId, p_message_id: messageId });

export const unpinMessage = async (conversationId: string, messageId: string) =>
  supabase.rpc('unpin_message', { p_conversation_id: conversationId, p_message_id: messageId });

export const unpinAllMessages = async (conversationId: string) =>
  supabase.rpc('unpin_all_messages', { p_conversation_id: conversationId });

export async function canPinInConversation(conversationId: string, userId: string): Promise<boolean> {
  const { data } = await supabase.rpc('can_pin_in_conversation', { conv: conversationId, uid: userId });
  return data === true;
}

/** The newest pin first. */
export async function listPinnedMessages(
  conversationId: string,
): Promise<{ data: PinnedMessage[]; error: string | null }> {
  const { data, error } = await supabase
    .from('pinned_messages')
    .select(`pinned_at, messages!pinned_messages_message_id_fkey(${MESSAGE}, ${SENDER})`)
    .eq('conversation_id', conversationId)
    .order('pinned_at', { ascending: false })
    .overrideTypes<{ pinned_at: string; messages: StoredMessage | null }[], { merge: false }>();
  if (error) return { data: [], error: error.message };
  return {
    data: data.flatMap(({ pinned_at, messages }) =>
      (messages ? unlessHidden(messages) : []).map((message) => ({ ...message, pinned_at })),
    ),
    error: null,
  };
}

interface PinState {
  pins_updated_at?: string | null;
  pinned_message_id?: string | null;
}

/** Tells which updates of a conversation changed its pins. The first one seen counts only if there ever was a pin. */
function pinChanges(): (row: PinState) => boolean {
  let known: string | undefined;
  return (row) => {
    const now = `${row.pins_updated_at ?? ''}|${row.pinned_message_id ?? ''}`;
    const changed = known === undefined ? !!row.pins_updated_at : now !== known;
    known = now;
    return changed;
  };
}

/** Runs when the pins of a chat change. The caller removes the channel. */
export function subscribeToPinChanges(conversationId: string, onChange: () => void) {
  const hasChanged = pinChanges();
  return watchConversation(`conv-pins:${conversationId}`, conversationId, (row) => {
    if (hasChanged(row)) onChange();
  });
}

/** The row of a conversation as a live update brings it. */
export type ConversationUpdate = Partial<Tables<'conversations'>>;

/** Runs with every new state of the chat's row. The caller removes the channel. */
export const subscribeToConversationUpdates = (
  conversationId: string,
  onUpdate: (row: ConversationUpdate) => void,
) => watchConversation(`conv-update:${conversationId}`, conversationId, onUpdate);

function watchConversation(
  channel: string,
  conversationId: string,
  onUpdate: (row: ConversationUpdate) => void,
) {
  return freshChannel(channel)
    .on<ConversationUpdate>(
      'postgres_changes',
      { event: 'UPDATE', schema: 'public', table: 'conversations', filter: `id=eq.${conversationId}` },
      ({ new: row }) => onUpdate(row as ConversationUpdate),
    )
    .subscribe();
}

/** Messages pinned for me alone, as far as I can still read them; `null` when the read failed. */
async function readLocalPinned(pins: LocalPin[]): Promise<ChatPin[] | null> {
  const { data } = await supabase
    .from('messages')
    .select(`${MESSAGE}, ${SENDER}`)
    .in(
      'id',
      pins.map(({ id }) => id),
    )
    .overrideTypes<StoredMessage[], { merge: false }>();
  const pinnedAt = new Map(pins.map((pin) => [pin.id, pin.pinned_at]));
  return (
    data
      ?.flatMap(unlessHidden)
      .map((message) => ({ ...message, pinned_at: pinnedAt.get(message.id) ?? '', local: true })) ?? null
  );
}

/** Shared and private pins of a chat together, the newest first; `null` when they could not be read. */
export async function loadChatPins(conversationId: string): Promise<ChatPin[] | null> {
  const [shared, local] = await Promise.all([
    listPinnedMessages(conversationId),
    getLocalPins(conversationId),
  ]);
  if (shared.error) return null;
  const candidates = local.filter((pin) => !shared.data.some(({ id }) => id === pin.id));
  const mine = candidates.length ? await readLocalPinned(candidates) : [];
  const gone = mine ? candidates.filter((pin) => !mine.some(({ id }) => id === pin.id)) : [];
  if (gone.length) await removeLocalPin(conversationId, ...gone.map(({ id }) => id));
  const pins = [...shared.data.map((pin) => ({ ...pin, local: false })), ...(mine ?? [])];
  return pins.sort((a, b) => (a.pinned_at < b.pinned_at ? 1 : a.pinned_at > b.pinned_at ? -1 : 0));
}
