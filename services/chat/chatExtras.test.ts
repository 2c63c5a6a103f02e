/*
 * Checks the phone's record of nicknames, labels, PIN locks and priorities against small fakes of
 * the backend, session, app lock and app state. Tests steer these through two shared objects:
 * `fails` decides what the backend answers and when, `phone` plays the app leaving the screen.
 * Before each test the record is filled anew for 'me', so expectations start from the notes mocked
 * here.
 */
import { beforeEach, expect, it, vi } from 'vitest';

/**
 * `vi.mock` factories are lifted above other code, so the state they share comes from
 * `vi.hoisted`. `locks` fails both the notes and the list of locked chats; `silently` delays only
 * that list.
 */
const fails = vi.hoisted(() => ({ labels: false, locks: false, silently: Promise.resolve() }));
const label = (id: string) => ({ id, name: id, color: null, position: 0, created_at: '' });
vi.mock('@/queries/chat/chatExtras', () => ({
  getChatNotes: async () =>
    fails.labels || fails.locks
      ? null
      : {
          aliases: { chat: 'Mum' },
          labels: [label('family'), label('work')],
          links: { chat: ['family', 'work'], office: ['work'] },
          locked: ['secret'],
          priority: [],
        },
}));
vi.mock('@/queries/chat/chatPins', () => ({
  listLockedChatIds: () => fails.silently.then(() => (fails.locks ? null : ['secret'])),
}));
vi.mock('@/lib/user/session', () => ({ myUserId: async () => 'me' }));
/**
 * `leave` does nothing until `watchDeparture` hands over its listener, which happens once per run:
 * resetting it between tests would disconnect it for good.
 */
const phone = vi.hoisted(() => ({ asking: false, leave: (_phase: string) => {} }));
vi.mock('@/lib/user/appLock', () => ({ isAuthenticating: () => phone.asking }));
vi.mock('@/platform/appState', () => ({
  watchAppState: (listener: (phase: string) => void) => {
    phone.leave = listener;
  },
}));

const extras = await import('@/services/chat/chatExtras');
const { setStoreUser } = await import('@/lib/user/userStore');

beforeEach(async () => {
  localStorage.clear();
  fails.labels = false;
  fails.locks = false;
  await setStoreUser(null);
  await setStoreUser('me');
  await extras.refreshChatExtras('me');
});

it('keeps what cannot be read as it was', async () => {
  extras.setLabelsLocal([label('family')]);
  extras.setPriorityLocal('ben', true);
  fails.labels = true;
  await extras.refreshChatExtras('me');
  expect(extras.peekChatExtras()).toMatchObject({
    aliases: { chat: 'Mum' },
    labels: [{ id: 'family' }],
    links: { chat: ['family'] },
    locked: ['secret'],
    priority: ['ben'],
  });
});

it('keeps what was changed while the backend was asked', async () => {
  const refresh = extras.refreshChatExtras('me');
  // Lets the refresh take its `before` snapshot first. A link set earlier than that would count as
  // old, and the backend's ['work'] would replace it.
  await extras.loadChatExtras();
  extras.setLinkLocal('office', 'family', true);
  await refresh;
  expect(extras.peekChatExtras().links.office).toEqual(['work', 'family']);
  await extras.refreshChatExtras('me');
  expect(extras.peekChatExtras().links.office).toEqual(['work']);
});

it('takes a deleted label off every chat', () => {
  // 'chat' keeps ['family'] of its two labels; 'office' had only 'work', so its entry goes
  // altogether instead of staying as an empty list.
  extras.setLabelsLocal([label('family')]);
  expect(extras.peekChatExtras().links).toEqual({ chat: ['family'] });
  extras.setLinkLocal('chat', 'family', true);
  expect(extras.labelsForChat(extras.peekChatExtras(), 'chat')).toHaveLength(1);
  extras.setLinkLocal('chat', 'family', false);
  expect(extras.peekChatExtras().links).toEqual({});
});

it('removes a nickname that is blank', () => {
  extras.setAliasLocal('chat', ' Mother ');
  expect(extras.peekChatExtras().aliases).toEqual({ chat: 'Mother' });
  extras.setAliasLocal('chat', '  ');
  expect(extras.peekChatExtras().aliases).toEqual({});
});

it('shows nothing of it to the next person on this phone', async () => {
  await setStoreUser('somebody else');
  expect(extras.peekChatExtras()).toMatchObject({ userId: '', aliases: {}, locked: [] });
  await extras.loadChatExtras();
  expect(extras.peekChatExtras()).toMatchObject({ userId: '', aliases: {}, locked: [] });
});

it('closes a chat with a PIN again when the app leaves the screen', () => {
  expect(extras.isChatClosed('secret')).toBe(true);
  extras.markChatUnlocked('secret');
  expect(extras.isChatClosed('secret')).toBe(false);
  phone.leave('background');
  expect(extras.isChatClosed('secret')).toBe(true);
  extras.setLockedLocal('chat', true);
  expect(extras.isChatClosed('chat')).toBe(false);
  // The system's own prompt covers the app too.
  phone.asking = true;
  phone.leave('background');
  expect(extras.isChatClosed('chat')).toBe(false);
});

it('keeps every chat closed on a phone that has not read which have a PIN', async () => {
  await setStoreUser(null);
  localStorage.clear();
  await setStoreUser('me');
  fails.locks = true;
  await extras.refreshChatExtras('me');
  expect(await extras.knowChatLocks()).toBe(false);
  // 'chat' has no PIN, yet it is closed too: while `locksUnknown` holds, `lockState` answers
  // "pending", which counts as closed.
  expect(['secret', 'chat'].map(extras.isChatClosed)).toEqual([true, true]);
  fails.locks = false;
  expect(await extras.knowChatLocks()).toBe(true);
  expect(['secret', 'chat'].map(extras.isChatClosed)).toEqual([true, false]);
});

it('asks again after a break, and doesn’t wait for ever for the answer', async () => {
  expect(extras.mayHaveMissedLock()).toBe(false);
  phone.leave('background');
  expect(extras.mayHaveMissedLock()).toBe(true);
  await extras.confirmChatLocks();
  expect(extras.mayHaveMissedLock()).toBe(false);

  // Fake time must be in place before both timers start: the list takes 25 seconds, while
  // `confirmChatLocks` gives up after 2.
  vi.useFakeTimers();
  fails.silently = new Promise((resolve) => setTimeout(resolve, 25_000));
  const isOver = vi.fn();
  extras.confirmChatLocks().then(isOver);
  await vi.advanceTimersByTimeAsync(2000);
  expect(isOver).toHaveBeenCalled();
  // Lets the slow list arrive, so that `askForLocks` drops its shared promise and later calls ask
  // anew.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

it('keeps a PIN that was set here while an older list was on its way', async () => {
  // Before the read, ['secret'] is locked; after it, ['secret', 'chat']. Only 'chat' is new since
  // then and is added to the answer, whereas 'secret' was known before and is missing from the
  // answer, so it goes.
  await extras.takeChatLocks('me', async () => {
    extras.setLockedLocal('chat', true);
    return ['office'];
  });
  expect(extras.peekChatExtras().locked).toEqual(['office', 'chat']);
});
