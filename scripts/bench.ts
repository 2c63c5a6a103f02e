import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createServer } from 'vite';
import { buildWeb, webFolder } from '../server/build.ts';
import { serveWeb } from '../server/web.ts';
import { type Client, type Person, startBackend } from '../tests/support/backend.ts';
import { openBrowser, openWindow } from '../tests/support/browser.ts';
import { firstSound } from './bench/firstSound.ts';
import { flood } from './flood.ts';

// npm run bench: how the app's own queries do on a lot of data against a little, and live against bare.
// Only ratios and counts are judged, so that the result holds on any machine. Fails when one is over its limit.

type Messages = typeof import('../queries/chat/messages.ts');
type Conversations = typeof import('../queries/chat/conversations.ts');

await buildWeb(console.log);
const backend = await startBackend({ web: serveWeb(webFolder) });
const { anna, ben, sql, database } = backend;

/** The data layer as the app has it, except that its client is whoever is up: several people, one process. */
const phone = { client: anna.client as Client };
Object.assign(globalThis, { benchPhone: phone, localStorage: undefined });
const vite = await createServer({
  configFile: 'vitest.config.ts',
  logLevel: 'error',
  appType: 'custom',
  server: { middlewareMode: true, hmr: false, watch: null },
  optimizeDeps: { noDiscovery: true },
  plugins: [
    {
      name: 'client-of-the-moment',
      enforce: 'pre',
      load: (id) =>
        id.endsWith('/lib/supabase.ts')
          ? `const phone = globalThis.benchPhone;
             export const supabase = new Proxy({}, { get: (_, name) => {
               const value = phone.client[name];
               return typeof value === 'function' ? value.bind(phone.client) : value;
             } });
             export const freshChannel = (name) => phone.client.channel(name);`
          : null,
    },
  ],
});
const messages = (await vite.ssrLoadModule('/queries/messages.ts')) as Messages;
const conversations = (await vite.ssrLoadModule('/queries/conversations.ts')) as Conversations;

/** Runs both in turn, so that a busy moment of the machine meets both, and compares their medians. */
async function compare(one: () => Promise<unknown>, other: () => Promise<unknown>, rounds = 40) {
  const times: [number[], number[]] = [[], []];
  for (let round = -5; round < rounds; round++) {
    for (const [i, run] of [one, other].entries()) {
      const start = performance.now();
      await run();
      if (round >= 0) times[i]!.push(performance.now() - start);
    }
  }
  const [a, b] = times.map((list) => list.sort((x, y) => x - y)[Math.floor(list.length / 2)]!);
  return { ratio: a! / b!, detail: `${a!.toFixed(1)} ms against ${b!.toFixed(1)} ms` };
}

function report(what: string, { ratio, detail }: { ratio: number; detail: string }, limit: number) {
  const good = ratio <= limit;
  if (!good) process.exitCode = 1;
  console.log(`${good ? 'ok  ' : 'SLOW'} ${what}: ${ratio.toFixed(2)} (at most ${limit}; ${detail})`);
}

/** Chats of a person, each with some messages, written past the triggers: this is about reading. */
async function addChats(person: Person, chats: number, each: number): Promise<string[]> {
  await database.exec('set session_replication_role = replica');
  const made = await sql<{ id: string }>(
    `insert into conversations (type, name, created_by, last_message_at)
     select 'group', 'Chat ' || n, $1, now() - n * interval '1 minute' from generate_series(1, $2::int) n returning id`,
    [person.id, chats],
  );
  const ids = made.map(({ id }) => id);
  await sql(
    `insert into conv_members (conversation_id, user_id, role)
     select chat, member, 'member' from unnest($1::uuid[]) chat, unnest($2::uuid[]) member`,
    [ids, [person.id, backend.stranger.id]],
  );
  await sql(
    `insert into messages (conversation_id, sender_id, content, created_at)
     select chat, $2, 'Message number ' || n, now() - n * interval '1 minute'
     from unnest($1::uuid[]) chat, generate_series(1, $3::int) n`,
    [ids, person.id, each],
  );
  await database.exec('set session_replication_role = origin');
  return ids;
}

await addChats(anna, 998, 3);
const [long, short] = [...(await addChats(anna, 1, 10_000)), ...(await addChats(anna, 1, 50))];
await addChats(ben, 20, 3);
await database.exec('analyze');

const open = (chat: string) => async () => {
  const { data, error } = await messages.getMessages(chat);
  if (data?.length !== 50) throw error ?? new Error(`${data?.length} messages instead of 50`);
};
report('opening a chat of 10,000 messages against one of 50', await compare(open(long!), open(short!)), 1.2);

const inbox = (person: Person) => async () => {
  phone.client = person.client;
  const items = await conversations.getInboxOrNull(person.id, false, { limit: 20 });
  if (items?.length !== 20) throw new Error(`${items?.length} chats instead of 20`);
};
report(
  'first page of an inbox of 1,000 chats against one of 20',
  await compare(inbox(anna), inbox(ben)),
  1.5,
);

// A message from one client to the other, against what it is made of at least: an insert, and a socket's echo.
phone.client = anna.client;
const shared = (await conversations.getOrCreateDM(ben.id))?.id ?? '';
phone.client = ben.client;
let arrived = () => {};
await new Promise<void>((resolve) => messages.subscribeToMessages(shared, () => arrived(), resolve));
const echo = ben.client.channel('echo', { config: { broadcast: { self: true } } });
let echoed = () => {};
echo.on('broadcast', { event: 'echo' }, () => echoed());
await new Promise<void>((resolve) => echo.subscribe((status) => status === 'SUBSCRIBED' && resolve()));
phone.client = anna.client;
const send = async () => {
  const arrival = new Promise<void>((resolve) => {
    arrived = resolve;
  });
  const { error } = await messages.sendMessage(shared, anna.id, 'Are you there?');
  if (error) throw error;
  await arrival;
};
const bare = async () => {
  const message = { conversation_id: long!, sender_id: anna.id, content: 'Are you there?' };
  await anna.client.from('messages').insert(message).throwOnError();
  await new Promise<void>((resolve) => {
    echoed = resolve;
    echo.send({ type: 'broadcast', event: 'echo', payload: {} });
  });
};
report('a message from one client to another against an insert and an echo', await compare(send, bare), 2);

// The list of chats shows the last one; the one before it is seen in the chat alone.
for (const text of ['Only inside', 'Good night']) {
  const { error } = await messages.sendMessage(shared, anna.id, text);
  if (error) throw error;
}
// Otherwise the chat opens at the first unread message.
phone.client = ben.client;
await conversations.markAsRead(ben.id, shared);
for (const person of [anna, ben]) await person.client.removeAllChannels();
await vite.close();

// The web app itself: what a tap on a chat asks for, and how much script the first screen takes.
const browser = await openBrowser();
try {
  const { data } = await ben.client.auth.getSession();
  const window = await openWindow(browser, { url: backend.url, session: data.session! });
  const page = await window.newPage();
  let script = 0;
  let sent = 0;
  const scripts: Promise<unknown>[] = [];
  page.on('response', (answer) => {
    if (!answer.url().endsWith('.js')) return;
    scripts.push(answer.body().then((body) => (script += body.length)));
    scripts.push(
      answer
        .request()
        .sizes()
        .then(({ responseBodySize }) => (sent += responseBodySize)),
    );
  });
  await page.goto('/');
  const chat = page.getByText('Good night').first();
  await chat.waitFor();
  await Promise.all(scripts);
  const empty = emptyAppSize();
  const size = (bytes: number) => `${Math.round(bytes / 1024)} KB`;
  console.log(
    `     script of the first screen against an empty app: ${(script / empty).toFixed(1)} (${size(script)} against ${size(empty)}; ${size(sent)} on the way)`,
  );

  // The list reads ahead for a while after it shows; that isn't the chat's doing.
  let lastRequest = Date.now();
  page.on('request', () => {
    lastRequest = Date.now();
  });
  while (Date.now() - lastRequest < 3000) await page.waitForTimeout(100);
  // By the page's own clock: what is asked for in the same moment as the messages show doesn't hold them up.
  const shownAt = page.evaluate(() => {
    performance.clearResourceTimings();
    return new Promise<number>((shown) => {
      new MutationObserver((_changes, observer) => {
        if (!document.body.textContent?.includes('Only inside')) return;
        observer.disconnect();
        shown(performance.now());
      }).observe(document.body, { childList: true, subtree: true, characterData: true });
    });
  });
  await chat.click();
  const before = await shownAt;
  await page.waitForTimeout(1000);
  const requests = await page.evaluate(
    (end) =>
      performance
        .getEntriesByType('resource')
        .filter(({ name, startTime }) => startTime < end && /\/(rest|auth|functions)\/v1\//.test(name))
        .map(({ name }) => new URL(name).pathname.replace(/.*\/v1\//, '')),
    before,
  );
  const ratio = requests.length;
  report('requests before the messages of a chat show', { ratio, detail: requests.join(', ') }, 6);
  await window.close();

  const reader = await backend.person('reader');
  const [busy] = await addChats(reader, 200, 3);
  await sql('update conv_members set seen_at = now() where user_id = $1', [reader.id]);
  report(
    'frames of a quiet list of 200 chats against one with ten messages a second',
    await flood(browser, backend.url, reader, backend.stranger, busy!),
    1.5,
  );
  report('from "Answer" to the first sound against a bare connection', await firstSound(browser, backend), 2);
} finally {
  await browser.close();
}
await backend.stop();
process.exit();

/** Builds an app that only says hello, with the same Expo, and measures its script. */
function emptyAppSize(): number {
  const modules = join(import.meta.dirname, '../node_modules');
  const folder = join(tmpdir(), `empty-app-${process.pid}`);
  mkdirSync(folder);
  try {
    symlinkSync(modules, join(folder, 'node_modules'));
    writeFileSync(join(folder, 'package.json'), '{"name":"empty","version":"1.0.0","main":"index.js"}');
    writeFileSync(join(folder, 'app.json'), '{"expo":{"name":"empty","slug":"empty","platforms":["web"]}}');
    writeFileSync(
      join(folder, 'index.js'),
      `import { registerRootComponent } from 'expo';
       import { Text } from 'react-native';
       registerRootComponent(() => <Text>Hello</Text>);`,
    );
    const { status, stderr } = spawnSync(
      process.execPath,
      [join(modules, 'expo/bin/cli'), 'export', '-p', 'web'],
      { cwd: folder, env: { ...process.env, CI: '1', EXPO_OFFLINE: '1' }, encoding: 'utf8' },
    );
    const output = join(folder, 'dist/_expo/static/js/web');
    if (status !== 0 || !existsSync(output)) throw new Error(`The empty app could not be built.\n${stderr}`);
    return readdirSync(output).reduce((sum, file) => sum + statSync(join(output, file)).size, 0);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
