import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface Gift {
  id: string;
  name: string;
  icon: string;
  price_coins: number;
}

/** A gift that somebody has got. `id` is that of its sending; only they see its note. */
export type ProfileGift = {
  id: string;
  name: string;
  icon: string;
  note: string | null;
  pinned: boolean;
};

export type ProfileGifts = {
  total: number;
  gifts: ProfileGift[];
};

export const MAX_PINNED_GIFTS = 6;
export const MAX_TIP = 100_000;

interface Sending {
  /** The same for each try, so that a lost answer doesn't cost twice. */
  id: string;
  recipientId: string;
  note: string;
  /** Where the two have met: one of these. */
  conversationId?: string;
  streamId?: string;
}

const argumentsOf = ({ id, recipientId, note, conversationId, streamId }: Sending) => ({
  p_id: id,
  p_recipient: recipientId,
  p_note: note,
  p_conversation: conversationId,
  p_stream: streamId,
});

/** The catalogue, the cheapest first. */
export const listGifts = (): Promise<Gift[]> =>
  unwrap(supabase.from('gifts').select('id, name, icon, price_coins').order('price_coins'));

export const sendTip = async (sending: Sending, amount: number) =>
  supabase.rpc('send_tip', { ...argumentsOf(sending), p_amount: amount });

export const sendGift = async (sending: Sending, giftId: string) =>
  supabase.rpc('send_gift', { ...argumentsOf(sending), p_gift: giftId });

/** What a person has got, the pinned ones first. */
export const listProfileGifts = async (userId: string, limit = 24) =>
  (await unwrap(supabase.rpc('profile_gifts', { p_user: userId, p_limit: limit }))) as ProfileGifts;

export const pinProfileGift = async (sendId: string, pin: boolean) =>
  supabase.rpc('pin_profile_gift', { p_send: sendId, p_pin: pin });
