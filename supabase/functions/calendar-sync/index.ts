/*
 * Answers a request by refreshing calendars and storing their busy times: the caller's own, or
 * queue batches when the service key is sent. Both ways lead to `sync`, which looks up the link
 * and the time zone, has the calendar fetched and parsed, and hands the windows or an error
 * message to `store_calendar`. Trouble with the calendar itself becomes part of the answer, while
 * a failing database call throws.
 */
import { adminClient, caller } from '../_shared/clients.ts';
import { publicFetch } from '../_shared/publicFetch.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';
import type { BusyWindow } from './busyWindows.ts';
import { readAside, TOO_LARGE } from './readAside.ts';

const MOST_BYTES = 5_000_000;
const AT_ONCE = 5;

async function readCalendar(link: string, zone: string): Promise<BusyWindow[]> {
  const reply = await publicFetch(link.replace(/^webcals?:/i, 'https:'), {
    accept: 'text/calendar, */*',
    mostBytes: MOST_BYTES,
    timeoutMs: 15_000,
  });
  if (reply.status !== 200) throw new Refusal(`The calendar’s server answered with ${reply.status}.`);
  // Half a calendar would make busy hours look free, so a cut one is refused whole.
  if (reply.cut) throw new Refusal(TOO_LARGE);
  return readAside(new TextDecoder().decode(reply.body), zone);
}

async function sync(userId: string): Promise<{ ok: boolean; count: number; error?: string }> {
  const admin = adminClient();
  const [{ data: subscription }, { data: owner }] = await Promise.all([
    admin.from('calendar_subscriptions').select('ics_url').eq('user_id', userId).maybeSingle().throwOnError(),
    admin.from('users').select('timezone').eq('id', userId).maybeSingle().throwOnError(),
  ]);
  if (!subscription) return { ok: false, count: 0, error: 'No calendar is connected.' };
  const { data: mayRead } = await admin.rpc('may_read_calendar', { p_user: userId }).throwOnError();
  let windows: BusyWindow[] = [];
  let error: string | undefined;
  try {
    // Thrown inside the `try`, so that this refusal is stored and returned as `error` like a
    // failed fetch.
    if (!mayRead) throw new Refusal('Synced too often. Try again in a few minutes.');
    windows = await readCalendar(subscription.ics_url, owner?.timezone ?? 'UTC');
  } catch (failure) {
    // The link is a secret, and a failure's own words may hold it.
    error = failure instanceof Refusal ? failure.message : 'The calendar could not be reached.';
  }
  await admin
    .rpc('store_calendar', {
      p_user: userId,
      p_link: subscription.ics_url,
      p_windows: windows,
      p_error: error,
    })
    .throwOnError();
  return { ok: !error, count: windows.length, error };
}

async function syncQueued(): Promise<number> {
  // Ends only when a take comes back empty: with 12 due it takes 5, 5, 2 and then none, and
  // returns 12.
  for (let read = 0; ; ) {
    const { data } = await adminClient().rpc('take_calendar_syncs', { p_limit: AT_ONCE }).throwOnError();
    const due: string[] = data;
    if (!due.length) return read;
    // One person's failing database call doesn't stop the others, and still counts as read.
    await Promise.allSettled(due.map(sync));
    read += due.length;
  }
}

/** Reads the caller's calendar; with the service key, all that are due. */
export default serve(async (request) => {
  const key = setting('SUPABASE_SERVICE_ROLE_KEY');
  if (key && request.headers.get('Authorization') === `Bearer ${key}`)
    return json({ read: await syncQueued() });
  return json(await sync((await caller(request)).id));
});
