import { getSession, myUserId } from '@/lib/user/session';
import { onUserChange, userKv } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import { watchNetwork } from '@/platform/network';
import { uuid } from '@/platform/random';
import { insertText, type QueuedText } from '@/queries/chat/messages';

// Texts on their way out. Each is stored on the phone before it is sent, and its id is made here: a text
// whose answer got lost is sent again under the same id, and the backend keeps one.

const KEY = 'outbox:v1';
const REQUEST_TIMEOUT_MS = 15_000;
const FIRST_DELAY_MS = 5000;
const LONGEST_DELAY_MS = 60_000;

export interface OutboxItem {
  /** Becomes the id of the message. */
  id: string;
  conversationId: string;
  senderId: string;
  content: string;
  replyToId: string | null;
  createdAt: string;
  /** A failed text was refused for good and waits for its author. */
  status: 'queued' | 'failed';
  error?: string;
  silent?: true;
  textStyle?: string;
  textWeight?: string;
  textIntensity?: string;
}

export type DeliveredItem = OutboxItem & { serverCreatedAt: string };

interface NewText {
  conversationId: string;
  senderId: string;
  content: string;
  replyToId?: string | null;
  silent?: boolean;
  textStyle?: string | null;
  textWeight?: string | null;
  textIntensity?: string | null;
}

let items: OutboxItem[] = [];
/** Ids this run has had in hand. Another tab of the same browser may have stored more. */
const seen = new Set<string>();
let loading: Promise<void> | undefined;
let saving: Promise<void> = Promise.resolve();
/** Grows when the person changes, so that work for the former one ends without a trace. */
let era = 0;
let sending = false;
/** Somebody asked for a flush while one was running: what stopped that one may be over. */
let askedAgain = false;
let started = false;
let retryTimer: ReturnType<typeof setTimeout> | undefined;
let delay = FIRST_DELAY_MS;
const changeListeners = new Set<() => void>();
const deliveryListeners = new Set<(item: DeliveredItem) => void>();

onUserChange((userId) => {
  empty();
  if (started && userId) flushOutbox();
});

function empty() {
  era++;
  items = [];
  seen.clear();
  loading = undefined;
  sending = false;
  askedAgain = false;
  clearTimeout(retryTimer);
  delay = FIRST_DELAY_MS;
  tell();
}

function tell() {
  for (const listener of [...changeListeners]) listener();
}

// ---------------------------------------------------------------------------------------------- the phone's copy

async function readStored(): Promise<OutboxItem[]> {
  try {
    const stored = JSON.parse((await userKv.getItem(KEY)) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

function load(): Promise<void> {
  loading ??= (async () => {
    const mine = era;
    const stored = await readStored();
    if (mine !== era) return;
    items = [...stored.filter((item) => !seen.has(item.id)), ...items];
    for (const item of items) seen.add(item.id);
    tell();
  })();
  return loading;
}

/** One write at a time, in order. Texts that only the phone knows stay where they are. */
function save(): Promise<void> {
  const mine = era;
  saving = saving
    .then(async () => {
      const others = (await readStored()).filter((item) => !seen.has(item.id));
      if (mine === era) await userKv.setItem(KEY, JSON.stringify([...others, ...items]));
    })
    // Texts that cannot be stored are still sent from memory, and the next change stores them all again.
    .catch(() => {});
  return saving;
}

function change(next: OutboxItem[]): Promise<void> {
  items = next;
  const saved = save();
  tell();
  return saved;
}

// ---------------------------------------------------------------------------------------------- what screens use

/** Takes a text over. From here on it arrives once, whatever happens to the connection or the app. */
export async function enqueueText(text: NewText): Promise<OutboxItem> {
  // Right after a cold start the phone's copy can't be opened before its owner is known.
  await myUserId();
  await load();
  const item: OutboxItem = {
    id: uuid(),
    conversationId: text.conversationId,
    senderId: text.senderId,
    content: text.content,
    replyToId: text.replyToId ?? null,
    createdAt: new Date().toISOString(),
    status: 'queued',
    ...(text.silent && { silent: true }),
    ...(text.textStyle && {
      textStyle: text.textStyle,
      ...(text.textWeight && { textWeight: text.textWeight }),
      ...(text.textIntensity && { textIntensity: text.textIntensity }),
    }),
  };
  seen.add(item.id);
  const saved = change([...items, item]);
  flushOutbox();
  await saved;
  return item;
}

/** Sends a refused text once more. */
export async function retryOutbox(itemId: string): Promise<void> {
  change(items.map((item) => (item.id === itemId ? { ...item, status: 'queued', error: undefined } : item)));
  await flushOutbox();
}

/** Gives a text up. */
export const discardOutbox = (itemId: string): Promise<void> =>
  change(items.filter((item) => item.id !== itemId));

export const outboxFor = (conversationId: string): OutboxItem[] =>
  items.filter((item) => item.conversationId === conversationId);

export function subscribeOutbox(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

export function onOutboxDelivered(listener: (item: DeliveredItem) => void): () => void {
  deliveryListeners.add(listener);
  return () => deliveryListeners.delete(listener);
}

/** Drops every text, for a sign-out. */
export async function resetOutbox(): Promise<void> {
  empty();
  // The sign-out goes on to remove all personal keys, this one among them.
  await userKv.removeItem(KEY).catch(() => {});
}

/** Sends what waits, now and whenever the connection or the app comes back. */
export function startOutbox(): void {
  if (started) return;
  started = true;
  flushOutbox();
  watchNetwork(({ connected, reachable }) => {
    if (connected && reachable !== false) flushOutbox();
  });
  watchAppState((phase) => {
    if (phase === 'active') flushOutbox();
  });
}

// ---------------------------------------------------------------------------------------------- sending

/** One pass over the queue, in order. Resolves at once when a pass is already running. */
export async function flushOutbox(): Promise<void> {
  await load();
  if (sending) {
    askedAgain = true;
    return;
  }
  const mine = era;
  sending = true;
  let mustRetry: boolean;
  do {
    askedAgain = false;
    mustRetry = await sendAll(mine);
    if (mine !== era) return;
  } while (mustRetry && askedAgain);
  sending = false;

  clearTimeout(retryTimer);
  if (!mustRetry) {
    delay = FIRST_DELAY_MS;
    return;
  }
  retryTimer = setTimeout(flushOutbox, delay);
  delay = Math.min(delay * 2, LONGEST_DELAY_MS);
}

/**
 * Sends one text after the other, those queued meanwhile too. The first that doesn't get through stops the rest,
 * or they would overtake it; then the answer is `true`.
 */
async function sendAll(mine: number): Promise<boolean> {
  for (;;) {
    const item = items.find((candidate) => candidate.status === 'queued');
    if (!item) return false;
    const { outcome, error, createdAt } = await send(item);
    if (mine !== era) return false;
    if (outcome === 'retry') return true;
    if (outcome === 'refused') {
      change(items.map((other) => (other.id === item.id ? { ...other, status: 'failed', error } : other)));
      continue;
    }
    const delivered = { ...item, serverCreatedAt: createdAt ?? item.createdAt };
    for (const listener of [...deliveryListeners]) {
      try {
        listener(delivered);
      } catch {
        // It was sent: a listener's fault must not keep it in the queue.
      }
    }
    change(items.filter((other) => other.id !== item.id));
  }
}

interface Attempt {
  outcome: 'delivered' | 'retry' | 'refused';
  error?: string;
  createdAt?: string;
}

async function send(item: OutboxItem): Promise<Attempt> {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    // While a session can't be renewed the client would send as nobody, and be refused for good.
    const { data } = await getSession();
    if (data.session?.user.id !== item.senderId) return { outcome: 'retry' };
    timer = setTimeout(() => stop.abort(), REQUEST_TIMEOUT_MS);
    const { data: stored, error, status } = await insertText(toRow(item), stop.signal);
    return { outcome: outcomeOf(error, status), error: error?.message, createdAt: stored?.created_at };
  } catch (thrown) {
    const message = (thrown as Error | null)?.message || 'Network request failed';
    return { outcome: outcomeOf({ message }, 0), error: message };
  } finally {
    clearTimeout(timer);
  }
}

function toRow(item: OutboxItem): QueuedText {
  const metadata = {
    ...(item.silent && { silent: true }),
    ...(item.textStyle && {
      text_style: item.textStyle,
      ...(item.textWeight && { text_weight: item.textWeight }),
      ...(item.textIntensity && { text_intensity: item.textIntensity }),
    }),
  };
  return {
    id: item.id,
    conversation_id: item.conversationId,
    sender_id: item.senderId,
    content: item.content,
    reply_to_id: item.replyToId,
    ...(Object.keys(metadata).length && { client_metadata: metadata }),
  };
}

/** What an answer means for a text. A duplicate is one that had arrived, though its answer got lost. */
export function outcomeOf(
  error: { message: string; code?: string } | null,
  status: number,
): Attempt['outcome'] {
  if (!error || error.code === '23505' || /duplicate key/i.test(error.message)) return 'delivered';
  const passing = status === 0 || status >= 500 || status === 408 || status === 429;
  return passing || isNetworkError(error.message) ? 'retry' : 'refused';
}

const isNetworkError = (message: string): boolean =>
  /network request failed|failed to fetch|fetch failed|unknownhost|unable to resolve host|network|timed? ?out|abort|econn|enetunreach/i.test(
    message,
  );
