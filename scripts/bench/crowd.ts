import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type Person, startBackend } from '../../tests/support/backend.ts';
import type { Heard, Orders } from './crowdPhones.ts';
import { addChat, type Backend, sessionOf } from './fixtures.ts';
import { against, counted, report } from './measure.ts';

// Everybody is in a group of twenty and a direct chat, and a quarter have one of the two open. This process is the
// server; the phones run the app's own modules in others.

const GROUP = 20;
const PROCESSES = 4;
const MINUTE_MS = 60_000;
const LOST_AFTER_MS = 30_000;

/** Messages on their way: how many have yet to hear each, and how long the slowest so far took. */
const awaited = new Map<string, { left: number; slowest: number; done(ms: number): void }>();

function onHeard({ message, afterMs }: Heard) {
  const one = awaited.get(message);
  if (!one) return;
  one.slowest = Math.max(one.slowest, afterMs);
  if (--one.left === 0) one.done(one.slowest);
}

async function startPhones(url: string) {
  const child = fork(join(import.meta.dirname, 'crowdPhones.ts'), [url]);
  await once(child, 'message');
  type Answer = { id: number; answer: never; error?: string };
  const asked = new Map<number, (answer: Answer) => void>();
  child.on('message', (news: Heard | Answer) => ('id' in news ? asked.get(news.id)?.(news) : onHeard(news)));
  return {
    order: <Name extends keyof Orders>(name: Name, ...values: Parameters<Orders[Name]>) =>
      new Promise<Awaited<ReturnType<Orders[Name]>>>((resolve, reject) => {
        const id = asked.size + 1;
        asked.set(id, ({ answer, error }) => (error ? reject(new Error(error)) : resolve(answer)));
        child.send({ id, name, values });
      }),
    stop: () => child.kill(),
  };
}
type Phones = Awaited<ReturnType<typeof startPhones>>;

/** Milliseconds until the last of the others has a message; Infinity when somebody never gets it. */
function deliver(phones: Phones, sender: Person, chat: string, members: number): Promise<number> {
  const message = `Message ${awaited.size}`;
  return new Promise((done) => {
    awaited.set(message, { left: members - 1, slowest: 0, done });
    setTimeout(done, LOST_AFTER_MS, Number.POSITIVE_INFINITY);
    phones.order('send', sender.id, chat, message).catch(() => done(Number.POSITIVE_INFINITY));
  });
}

/** One after the other, each on a server that has finished with the one before. */
async function series(rounds: number, pauseMs: number, send: () => Promise<number>) {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    times.push(await send());
    await pause(pauseMs);
  }
  return times;
}

const tell = (step: string) => console.log(`        ${Math.round(process.uptime())} s: ${step}`);

async function gather(backend: Backend, size: number) {
  const people: Person[] = [];
  while (people.length < size) people.push(await backend.person(`person${people.length}`));
  const chatsOf = async (members: number) => {
    const chats: string[] = [];
    for (let first = 0; first < size; first += members)
      chats.push(await addChat(backend, people.slice(first, first + members)));
    return (index: number) => chats[Math.floor(index / members)]!;
  };
  const [groupOf, directOf] = [await chatsOf(GROUP), await chatsOf(2)];
  const hall = await addChat(backend, people.slice(0, size / 2));
  await backend.database.exec('analyze');
  return { people, groupOf, directOf, hall };
}

export async function crowd(small: boolean) {
  const size = small ? 120 : 1000;
  const backend = await startBackend();
  const { anna, ben } = backend;
  const theirs = await addChat(backend, [anna, ben]);
  const { people, groupOf, directOf, hall } = await gather(backend, size);

  tell('two people alone');
  const two = await startPhones(backend.url);
  for (const person of [anna, ben]) await two.order('comeOnline', await sessionOf(person), null);
  await two.order('takeRequests');
  const direct = () => series(60, 50, () => deliver(two, anna, theirs, 2));
  // The first ones warm the server up.
  await direct();
  const before = await direct();

  tell(`${size} come online`);
  const shares = await Promise.all(Array.from({ length: PROCESSES }, () => startPhones(backend.url)));
  const phonesOf = (index: number) => shares[index % PROCESSES]!;
  const takeRequests = async () => (await Promise.all(shares.map((one) => one.order('takeRequests')))).flat();
  await Promise.all(
    shares.map(async (phones, share) => {
      for (let index = share; index < size; index += PROCESSES) {
        const chat =
          index % 2 ? { id: directOf(index), otherUserId: people[index ^ 1]!.id } : { id: groupOf(index) };
        await phones.order('comeOnline', await sessionOf(people[index]!), index % 8 < 2 ? chat : null);
      }
    }),
  );
  await takeRequests();

  tell('they stand by');
  const amongBystanders = await direct();

  await deliver(phonesOf(2), people[2]!, groupOf(2), GROUP);
  const requests = await takeRequests();

  tell('half of them are written to');
  const inHall = await series(15, 1000, () => deliver(phonesOf(2), people[2]!, hall, size / 2));
  await takeRequests();

  tell('all write');
  const writing = await Promise.all(
    people.map(async (person, index) => {
      // A step that shares no factor with the size, so that neighbours don't write in a row.
      await pause((((index * 389) % size) * MINUTE_MS) / size);
      const toGroup = index % 4 < 2;
      return deliver(
        phonesOf(index),
        person,
        toGroup ? groupOf(index) : directOf(index),
        toGroup ? GROUP : 2,
      );
    }),
  );
  const peakGb = process.resourceUsage().maxRSS / 1024 ** 2;

  // Alone again: a machine that got busier or calmer meanwhile shows in both halves.
  for (const phones of shares) phones.stop();
  await pause(5000);
  const alone = [...before, ...(await direct())];
  two.stop();
  await backend.stop();

  const lost = [...alone, ...amongBystanders, ...inHall, ...writing].filter(
    (ms) => !Number.isFinite(ms),
  ).length;
  report(`a direct message with ${size} bystanders against none`, against(amongBystanders, alone), 1.5);
  report(`requests that a message causes in a group of ${GROUP}`, counted(requests), 5);
  report(`a message to the last of ${size / 2} against a direct one`, against(inHall, alone), 50);
  report(`${size} people writing once a minute against two alone`, against(writing, alone), 3);
  report('messages lost', { ratio: lost, detail: `of ${awaited.size}` }, 0);
  report('gigabytes of the server', { ratio: peakGb, detail: 'at its peak, the database included' }, 1.5);
}
