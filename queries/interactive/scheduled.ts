import { BackendError, changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Repeat } from '@/lib/time/schedule';
import { deviceTimeZone } from '@/queries/interactive/reminders';

/** A message that waits for its time. */
export interface ScheduledMessageRow {
  id: string;
  conversation_id: string;
  sender_id: string;
  content: string | null;
  media_url: string | null;
  media_type: string | null;
  media_name: string | null;
  reply_to_id: string | null;
  scheduled_for: string;
  repeat: Repeat | null;
  repeat_tz: string | null;
  repeat_anchor: string | null;
  /** Why the backend didn't send it; empty while it waits. */
  hold_reason: 'paused' | 'cannot_post' | 'failed' | 'suspended' | null;
}

const GONE = 'It has been sent already, or was cancelled.';

/** A second try under the same `id` moves the first one to its time. */
export async function scheduleMessage(message: {
  id: string;
  conversationId: string;
  senderId: string;
  content?: string | null;
  mediaUrl?: string | null;
  mediaType?: string | null;
  mediaName?: string | null;
  replyToId?: string | null;
  scheduledFor: Date;
  repeat?: Repeat | null;
}): Promise<{ error: { message: string } | null }> {
  const { error } = await supabase.from('scheduled_messages').insert({
    id: message.id,
    conversation_id: message.conversationId,
    sender_id: message.senderId,
    content: message.content ?? null,
    media_url: message.mediaUrl ?? null,
    media_type: message.mediaType ?? null,
    media_name: message.mediaName ?? null,
    reply_to_id: message.replyToId ?? null,
    scheduled_for: message.scheduledFor.toISOString(),
    ...(message.repeat && { repeat: message.repeat, repeat_tz: deviceTimeZone() }),
  });
  return error?.code === '23505' ? rescheduleMessage(message.id, message.scheduledFor) : { error };
}

const update = async (id: string, change: Partial<ScheduledMessageRow>) =>
  changed(supabase.from('scheduled_messages').update(change).eq('id', id).select('id'), GONE);

export const setScheduledRepeat = (id: string, repeat: Repeat | null) =>
  update(id, { repeat, repeat_tz: repeat && deviceTimeZone() });

export const listScheduledForConversation = async (me: string, conversationId: string) =>
  supabase
    .from('scheduled_messages')
    .select('*')
    .eq('sender_id', me)
    .eq('conversation_id', conversationId)
    .order('scheduled_for')
    .overrideTypes<ScheduledMessageRow[], { merge: false }>();

const count = (me: string) =>
  supabase.from('scheduled_messages').select('id', { count: 'exact', head: true }).eq('sender_id', me);

/** `null` when they could not be counted. */
export const countScheduledForConversation = async (me: string, conversationId: string) =>
  (await count(me).eq('conversation_id', conversationId)).count;

/** All of mine, and how many of them the backend holds back. */
export async function countMyScheduled(me: string): Promise<{ waiting: number; held: number }> {
  const [waiting, held] = await Promise.all([count(me), count(me).not('hold_reason', 'is', null)]);
  const error = waiting.error ?? held.error;
  if (error) throw new BackendError(error);
  return { waiting: waiting.count ?? 0, held: held.count ?? 0 };
}

export const cancelScheduledMessage = async (id: string) =>
  changed(supabase.from('scheduled_messages').delete().eq('id', id).select('id'), GONE);

const rescheduleMessage = (id: string, date: Date) => update(id, { scheduled_for: date.toISOString() });

const rescheduleHeld = (id: string, date: Date) =>
  update(id, { hold_reason: null, scheduled_for: date.toISOString() });

/** Answers how many messages went out. */
export async function sendHeldNow(id: string, me: string): Promise<number> {
  await unwrap(rescheduleHeld(id, new Date()));
  return dispatchDueScheduled(me);
}

/** Sends those that waited for automatic sending to be on again. */
export async function releaseAllHeld(me: string): Promise<number> {
  const { error } = await supabase
    .from('scheduled_messages')
    .update({ hold_reason: null, scheduled_for: new Date().toISOString() })
    .eq('sender_id', me)
    .eq('hold_reason', 'paused');
  if (error) throw new BackendError(error);
  return dispatchDueScheduled(me);
}

const dispatching = new Map<string, Promise<number>>();

/** Has my due messages sent, and answers how many went out. */
export function dispatchDueScheduled(me: string): Promise<number> {
  const run = dispatching.get(me) ?? dispatch().finally(() => dispatching.delete(me));
  dispatching.set(me, run);
  return run;
}

async function dispatch(): Promise<number> {
  // What didn't go out stays due, for the next time or for the backend's own job.
  const { data } = await supabase.rpc('dispatch_my_scheduled_messages');
  return data ?? 0;
}
