import { adminClient } from '../_shared/clients.ts';
import { type PushMessage, sendPush } from '../_shared/push.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';
import { isAvailable } from '../ai-assist/model.ts';
import { sumUpUnread } from '../ai-assist/unread.ts';

const BATCH = 1000;

type Note = PushMessage & {
  unread?: string;
  /** Its row in the person's history. */
  logId?: string;
};

async function sumUp(unread: string, tokens: string[]): Promise<string> {
  const { data } = await adminClient()
    .from('push_tokens')
    .select('user_id')
    .eq('token', tokens[0])
    .single()
    .throwOnError();
  return sumUpUnread(data.user_id, unread);
}

/** For people who want a summary of what is unread. Without an answer the newest message stays the body. */
async function summedUp({ unread, ...note }: Note, tokens: string[]): Promise<PushMessage> {
  const summary = unread && isAvailable() ? await sumUp(unread, tokens).catch(() => '') : '';
  return summary ? { ...note, body: summary } : note;
}

/** Gives back the tokens that no longer lead anywhere. */
async function deliver({ logId, ...note }: Note, tokens: string[]): Promise<string[]> {
  const { taken, dead } = await sendPush(tokens, await summedUp(note, tokens));
  if (taken && logId)
    await adminClient().from('notification_log').update({ delivered: true }).eq('id', logId);
  return dead;
}

/**
 * Tells phones what they haven't heard yet. Hosted, a database webhook on new rows in `pushes` calls this with the
 * service key; the backend that comes with the app does it by itself.
 */
export default serve(async (request) => {
  const key = setting('SUPABASE_SERVICE_ROLE_KEY');
  if (!key || request.headers.get('Authorization') !== `Bearer ${key}`)
    throw new Refusal('Not for people.', 403);
  const admin = adminClient();
  let sent = 0;
  for (;;) {
    const { data, error } = await admin.rpc('take_pushes', { p_limit: BATCH });
    if (error) throw error;
    const notes = data as { note: Note; tokens: string[] }[];
    const dead = (await Promise.all(notes.map(({ note, tokens }) => deliver(note, tokens)))).flat();
    if (dead.length) await admin.from('push_tokens').delete().in('token', dead);
    sent += notes.length;
    if (!notes.length) return json({ sent });
  }
});
