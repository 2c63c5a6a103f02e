/*
 * Types texts into the app's outbox while the server process is killed and restarted, answers get
 * lost and the app itself is restarted once, then compares the stored messages with what was
 * typed. The database folder, port and keys are made once and outlive each server process, so a
 * new server carries on where the killed one stopped. The app's modules are loaded afresh by
 * `startApp`, and what passes from one app to the next is `localStorage`. The port has to be known
 * and the session stored before the first `startApp`.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { makeKeys, signToken } from '../../server/access.ts';
import { freePort, makeDatabaseFolder } from '../support/backend.ts';

// The app's own outbox against the real backend, which is killed and started again while texts are typed.

const place = mkdtempSync(join(tmpdir(), 'vantiro-outbox-'));
const folder = join(place, 'database');
const keys = makeKeys();
const [me, partner, chat] = [randomUUID(), randomUUID(), randomUUID()];
const seed = `
  insert into auth.users (id, email, raw_user_meta_data) values
    ('${me}', 'me@example.com', '{"username": "me"}'), ('${partner}', 'partner@example.com', '{"username": "partner"}');
  insert into public.conversations (id, type, created_by) values ('${chat}', 'group', '${me}');
  insert into public.conv_members (conversation_id, user_id, role) values
    ('${chat}', '${me}', 'admin'), ('${chat}', '${partner}', 'member');`;

/**
 * Chosen once in `beforeAll` and used again at each restart, because the app keeps the address it
 * was given.
 */
let port = 0;
let server: ChildProcess;

async function startServer() {
  const options = JSON.stringify({ folder, port, keys });
  server = spawn(process.execPath, [join(import.meta.dirname, '../support/backendProcess.ts'), options], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const died = once(server, 'exit').then(() => Promise.reject(new Error('The server did not start.')));
  // The first output of the process counts as the sign that it is up. If it exits before that,
  // `died` wins the race and the start fails at once instead of hanging.
  await Promise.race([once(server.stdout!, 'data'), died]);
  died.catch(() => {});
}

async function killServer() {
  if (server.exitCode !== null) return;
  // SIGKILL can't be caught, so the server gets no chance to finish a request or close its
  // database.
  server.kill('SIGKILL');
  // Waiting for the exit frees the port and the folder before the next server takes them.
  await once(server, 'exit');
}

/** The app as it is right after it was started. */
async function startApp() {
  // Without the reset the imports below would return the modules already loaded, with the old
  // outbox still in memory.
  vi.resetModules();
  const { myUserId } = await import('@/lib/user/session');
  const outbox = await import('@/services/chat/outbox');
  expect(await myUserId()).toBe(me);
  outbox.startOutbox();
  return outbox;
}

beforeAll(async () => {
  port = await freePort();
  // Set before the app's modules are first imported, so that it is there when they load. That is
  // why they are imported inside functions and not at the top.
  process.env.EXPO_PUBLIC_SUPABASE_URL = `http://127.0.0.1:${port}`;
  const { SESSION_KEY } = await import('@/lib/backend/supabase');
  // 36,000 seconds are ten hours, far longer than the three minutes the test may take, so the
  // token doesn't run out on the way.
  const exp = Math.floor(Date.now() / 1000) + 36_000;
  const session = {
    access_token: signToken({ sub: me, role: 'authenticated', aal: 'aal1', exp }, keys.tokenSecret),
    refresh_token: 'unused',
    token_type: 'bearer',
    expires_in: 36_000,
    expires_at: exp,
    user: { id: me, aud: 'authenticated', app_metadata: {}, user_metadata: {}, created_at: '' },
  };
  localStorage.setItem(SESSION_KEY, JSON.stringify(session));
  await makeDatabaseFolder(folder, seed);
  await startServer();
});

afterAll(async () => {
  await killServer();
  rmSync(place, { recursive: true, force: true });
});

/** A line that sometimes breaks after the server has stored a text and before its answer is here. */
function loseAnswers(...which: number[]) {
  const { fetch } = globalThis;
  // Counts only requests that post a text, starting from 1, and repeats count as well. With 3, 8
  // and 13 the third such request loses its answer, whether it is a first try or not.
  let sent = 0;
  vi.stubGlobal('fetch', async (target: string, options?: RequestInit) => {
    const answer = await fetch(target, options);
    const isText = options?.method === 'POST' && String(target).includes('/messages');
    // A TypeError is what `fetch` itself throws when the line breaks, so the outbox can't tell the
    // two apart.
    if (isText && which.includes(++sent)) throw new TypeError('fetch failed');
    return answer;
  });
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('every text arrives once and in order, whatever dies in between', async () => {
  loseAnswers(3, 8, 13);
  const typed: string[] = [];
  let outbox = await startApp();
  const type = async (count: number) => {
    for (let n = 0; n < count; n++) {
      typed.push(`text ${typed.length + 1}`);
      outbox.enqueueText({ conversationId: chat, senderId: me, content: typed.at(-1)! });
      await pause(5);
    }
  };

  // A round types 15 + 5 + 5 = 25 texts. Two rounds make 50, the 5 typed offline and the 3 at the
  // end bring it to 58.
  for (let round = 0; round < 2; round++) {
    // Some are stored, one is on its way, the rest still wait when the server dies.
    await type(15);
    await killServer();
    await type(5);
    await startServer();
    await type(5);
  }

  // The app itself dies offline: what it hadn't sent is found on the phone.
  await killServer();
  await type(5);
  // The outbox may write to storage a little later than it accepts a text, so the copy below has
  // to wait until the last one is in it.
  await vi.waitFor(() => expect(localStorage.getItem('outbox:v1')).toContain(typed.at(-1)));
  const onThePhone = localStorage.getItem('outbox:v1')!;
  // The copy is taken before the reset and put back after it. The old outbox is thus out of the
  // way, yet the new app finds the texts just as a killed one would have left them.
  await outbox.resetOutbox();
  localStorage.setItem('outbox:v1', onThePhone);
  await startServer();
  outbox = await startApp();
  await type(3);

  await vi.waitFor(() => expect(outbox.outboxFor(chat)).toEqual([]), { timeout: 60_000, interval: 100 });
  const admin = createClient(`http://127.0.0.1:${port}`, keys.secret, { auth: { persistSession: false } });
  const { data } = await admin.from('messages').select('content').order('created_at');
  // One comparison covers loss, duplicates and order, since the rows come sorted by their creation
  // time.
  expect(data?.map((message) => message.content)).toEqual(typed);
}, 180_000);
