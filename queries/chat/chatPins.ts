import { supabase } from '@/lib/backend/supabase';

/** A chat can have a PIN of its own. The backend keeps it and counts wrong tries; the phone never holds it. */
export const PIN_RE = /^\d{4,8}$/;

export type PinResult =
  | { ok: true }
  | { ok: false; reason: 'wrong'; left: number }
  /** No tries for so many seconds. */
  | { ok: false; reason: 'locked'; retryAfter: number }
  /** The chat has no PIN any more. */
  | { ok: false; reason: 'none' }
  | { ok: false; reason: 'error'; message: string };

const GENERAL_FAILURE = 'Something went wrong';

interface Reply {
  ok?: boolean;
  reason?: string;
  left?: number;
  retry_after?: number;
}

export function toPinResult({
  data,
  error,
}: {
  data: unknown;
  error: { message: string } | null;
}): PinResult {
  if (error) return { ok: false, reason: 'error', message: error.message || GENERAL_FAILURE };
  const { ok, reason, left = 0, retry_after: retryAfter = 300 } = (data ?? {}) as Reply;
  if (ok) return { ok };
  if (reason === 'wrong') return { ok: false, reason, left };
  if (reason === 'locked') return { ok: false, reason, retryAfter };
  if (reason === 'none') return { ok: false, reason };
  return { ok: false, reason: 'error', message: GENERAL_FAILURE };
}

/** The backend counts a try with one request, and tells how it went only to the next. */
async function tryPin(ask: () => PromiseLike<Parameters<typeof toPinResult>[0]>): Promise<PinResult> {
  let answer = await ask();
  // A try on another phone may come between the two, and then this one is counted anew.
  for (let more = 2; more > 0 && (answer.data as Reply | null)?.reason === 'again'; more--)
    answer = await ask();
  return toPinResult(answer);
}

/**
 * Sets a PIN; a chat that has one wants to hear it first. Where none is known the new one stands in, since an earlier
 * try may have set it. `isRepeat` says that the answer to this very change got lost.
 */
export async function setChatPin(
  conversationId: string,
  pin: string,
  current?: string | null,
  isRepeat = false,
): Promise<PinResult> {
  const result = await tryPin(() =>
    supabase.rpc('set_chat_pin', {
      p_conversation: conversationId,
      p_pin: pin,
      p_current_pin: current ?? pin,
    }),
  );
  const mayBeChanged = isRepeat && !!current && !result.ok && result.reason === 'wrong';
  return mayBeChanged ? verifyChatPin(conversationId, pin) : result;
}

export const verifyChatPin = (conversationId: string, pin: string): Promise<PinResult> =>
  tryPin(() => supabase.rpc('verify_chat_pin', { p_conversation: conversationId, p_pin: pin }));

export const removeChatPin = (conversationId: string, pin: string): Promise<PinResult> =>
  tryPin(() => supabase.rpc('remove_chat_pin', { p_conversation: conversationId, p_pin: pin }));

/** My chats with a PIN, or `null` when they could not be read. */
export async function listLockedChatIds(me: string): Promise<string[] | null> {
  const { data } = await supabase.from('user_pin_codes').select('conversation_id').eq('user_id', me);
  return data?.map((row) => row.conversation_id) ?? null;
}

/** The way out for a forgotten PIN. Call it only after the phone or the account's password has said who it is. */
export const forgetChatPin = async (me: string, conversationId: string) =>
  supabase.from('user_pin_codes').delete().eq('user_id', me).eq('conversation_id', conversationId);

export function pinErrorText(result: PinResult): string {
  if (result.ok) return '';
  switch (result.reason) {
    case 'wrong':
      if (result.left <= 0) return 'Wrong PIN.';
      return `Wrong PIN. ${result.left} ${result.left === 1 ? 'try' : 'tries'} left.`;
    case 'locked': {
      const minutes = Math.max(1, Math.ceil(result.retryAfter / 60));
      return `Too many wrong tries. Try again in ${minutes} minute${minutes === 1 ? '' : 's'}.`;
    }
    case 'none':
      return 'This chat is no longer locked.';
    case 'error':
      return result.message;
  }
}
