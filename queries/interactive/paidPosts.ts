import { made, type Refusal } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** Every paid post begins with this; the teaser follows. */
const PAID_POST_PREFIX = '🔒 ';
export const PAID_POST_MAX_PRICE = 10_000;

/** A post as I may see it. */
export interface PaidPostView {
  /** False for a text that only begins like one. */
  paid: boolean;
  price: number;
  unlocks: number;
  mine: boolean;
  unlocked: boolean;
  has_media: boolean;
  media_type: string | null;
  /** The locked part; empty until I may see it. */
  body: string | null;
  media_url: string | null;
  media_name: string | null;
}

const failure = (error: { message: string } | null): Refusal | null =>
  error && { message: error.message || 'Something went wrong' };

export const looksLikePaidPost = (message: { media_type: string | null; content: string | null }): boolean =>
  !message.media_type && !!message.content?.startsWith(PAID_POST_PREFIX);

export const paidPostTeaser = (content: string | null | undefined): string =>
  (content ?? '').slice(PAID_POST_PREFIX.length).trim();

/** `null` when there is no answer; throws when it can't be read. */
export async function getPaidPost(messageId: string): Promise<PaidPostView | null> {
  const { data, error } = await supabase.rpc('get_paid_post', { p_message: messageId });
  if (error) throw error;
  const view = data as Partial<PaidPostView> | null;
  return (
    view && {
      paid: !!view.paid,
      price: view.price ?? 0,
      unlocks: view.unlocks ?? 0,
      mine: !!view.mine,
      unlocked: !!view.unlocked,
      has_media: !!view.has_media,
      media_type: view.media_type ?? null,
      body: view.body ?? null,
      media_url: view.media_url ?? null,
      media_name: view.media_name ?? null,
    }
  );
}

/** A second try under the same `messageId` makes no second post. */
export async function createPaidPost(post: {
  messageId: string;
  conversationId: string;
  teaser: string;
  body: string;
  mediaUrl?: string | null;
  mediaType?: string | null;
  mediaName?: string | null;
  price: number;
}): Promise<{ error: Refusal | null }> {
  const { mediaUrl, mediaType, mediaName } = post;
  const { error } = await made(
    supabase.rpc('create_paid_post', {
      p_message_id: post.messageId,
      p_conversation: post.conversationId,
      p_teaser: post.teaser,
      p_body: post.body,
      p_price: Math.floor(post.price),
      ...(mediaUrl && {
        p_media_url: mediaUrl,
        p_media_type: mediaType || 'image',
        ...(mediaName && { p_media_name: mediaName }),
      }),
    }),
  );
  return { error: failure(error) };
}

/** Pays the price that was confirmed; another one is refused. */
export async function unlockPost(
  messageId: string,
  expectedPrice: number,
): Promise<{ error: Refusal | null }> {
  if (expectedPrice <= 0) return { error: { message: 'This post is free' } };
  const { error } = await supabase.rpc('unlock_post', {
    p_message: messageId,
    p_expected_price: expectedPrice,
  });
  return { error: failure(error) };
}
