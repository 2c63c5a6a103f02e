import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NO_STATE } from '@/components/inbox/open/inboxModel';
import { setOpenChat } from '@/lib/chat/chatEvents';
import { setStoreUser } from '@/lib/user/userStore';
import type { InboxItem } from '@/queries/chat/conversations';
import type { ChatListener, FeedMessage } from '@/queries/inbox/chatFeed';
import type { ChatListState } from '@/queries/inbox/chatState';
import { createInboxStore } from './inboxStore';
import { type InboxSession, openInbox } from './openInbox';

// The backend, as far as the list asks it. Tests change the answers.
const { backend, nothing } = vi.hoisted(() => ({
  nothing: () => vi.fn(async () => null),
  backend: {
    user: 'me',
    chats: vi.fn(),
    states: vi.fn(),
    cache: new Map<string, unknown>(),
    registered: vi.fn(),
    badge: vi.fn(),
    prefs: {},
    onPrefs: () => {},
    notes: vi.fn(),
    live: {} as Required<ChatListener>,
  },
}));

vi.mock('@/lib/user/session', () => ({
  peekMyUserId: () => null,
  getCurrentUser: async () => ({ data: { user: { id: backend.user } } }),
}));
vi.mock('@/services/notifications/noticeFacts', () => ({ knowChats: () => () => {} }));
vi.mock('@/services/chat/cache', () => ({
  readCache: async (key: string) => backend.cache.get(key) ?? null,
  writeCache: (key: string, value: unknown) => backend.cache.set(key, structuredClone(value)),
  warmChatThreads: async () => {},
}));
vi.mock('@/services/notifications/notifications', () => ({
  registerPushToken: async (user: string) => backend.registered(user),
  setBadgeCount: backend.badge,
}));
vi.mock('@/lib/settings/prefs', () => ({
  getPrefs: () => backend.prefs,
  prefsRecord: {
    subscribe(listener: () => void) {
      backend.onPrefs = listener;
      return () => {};
    },
  },
}));
vi.mock('@/services/chat/drafts', () => ({ getAllDrafts: async () => new Map() }));
vi.mock('@/services/chat/chatExtras', () => ({ refreshChatExtras: backend.notes }));
vi.mock('@/services/chat/prefetchThreads', () => ({ prefetchThreads: () => {}, extendThread: () => {} }));
vi.mock('@/services/message/translation', () => ({ warmTranslations: nothing() }));
vi.mock('@/queries/inbox/chatState', () => ({ getChatListState: backend.states }));
vi.mock('@/queries/chat/conversations', () => ({
  INBOX_PAGE_SIZE: 50,
  getInboxOrNull: backend.chats,
  getOrCreateSavedConversation: nothing(),
  getConvDisplayName: () => '',
}));
vi.mock('@/queries/inbox/folders', () => ({ getMyFoldersOrNull: async () => [] }));
vi.mock('@/queries/inbox/inbox', () => ({ getMyStart: async () => ({ username: 'anna' }) }));
vi.mock('@/queries/inbox/chatFeed', () => ({
  followMyChats: (_me: string, events: typeof backend.live) => {
    backend.live = events;
    return () => {};
  },
}));
vi.mock('@/queries/message/linkPreviews', () => ({ warmLinkPreviews: nothing() }));
vi.mock('@/queries/interactive/liveLocation', () => ({ resumeMyShares: nothing() }));
vi.mock('@/queries/people/presence', () => ({
  mayShowOnline: nothing(),
  getPersonMarks: nothing(),
  saveDeviceTimezone: nothing(),
  watchOnline: () => () => {},
}));
vi.mock('@/queries/people/stories', () => ({
  getActiveStories: nothing(),
  onStoriesChanged: () => () => {},
}));

const chat = (id: string, at = '10', more: Partial<InboxItem> = {}) =>
  ({
    conversation: { id, type: 'group', last_message_at: at, last_message_preview: '', conv_members: [] },
    pinned_at: null,
    isUnread: false,
    marked_unread: false,
    ...more,
  }) as unknown as InboxItem;
const message = (conversation_id: string, created_at: string) =>
  ({ id: conversation_id + created_at, conversation_id, created_at, sender_id: 'ben' }) as FeedMessage;
const counted = (unread: number, countedTo: string) =>
  new Map([['a', { ...NO_STATE, unread, countedTo }]]) as Map<string, ChatListState>;
/** An answer that the test gives when it wants to. */
const held = <T>() => {
  let answer!: (value: T) => void;
  const promise = new Promise<T>((resolve) => (answer = resolve));
  return { promise, answer };
};

let inbox: ReturnType<typeof createInboxStore>;
let session: InboxSession;
const open = async () => {
  inbox = createInboxStore();
  session = openInbox(inbox, () => {});
  await vi.advanceTimersByTimeAsync(10);
};
const shown = () => inbox.getState().main.rows.map((row) => row.conversation.id);

beforeEach(async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  backend.cache.clear();
  backend.chats.mockReset().mockImplementation(async (_me, archived) => (archived ? [] : [chat('a')]));
  backend.states.mockReset().mockResolvedValue(new Map());
  backend.registered.mockReset();
  backend.notes.mockReset().mockResolvedValue({});
  backend.prefs = {};
  setOpenChat(null);
  // Somebody new each time.
  await setStoreUser(null);
  await setStoreUser(backend.user);
});
afterEach(() => {
  session.close();
  vi.useRealTimers();
});

test('a start without an answer shows the last list, and keeps it for the next start', async () => {
  await open();
  session.close();
  backend.chats.mockResolvedValue(null);
  await open();
  expect(shown()).toEqual(['a']);
  expect(inbox.getState().main.status).toBe('failed');
  expect(backend.cache.get('inbox:me')).toMatchObject({ items: [{ conversation: { id: 'a' } }] });
});

test('archived chats stay in their own list, however late they come', async () => {
  const archive = held<InboxItem[]>();
  backend.chats.mockImplementation(async (_me, archived) => (archived ? archive.promise : [chat('a')]));
  await open();
  inbox.setState({ archived: true });
  inbox.setState({ archived: false });
  archive.answer([chat('old', '01', { isArchived: true })]);
  await vi.advanceTimersByTimeAsync(10);
  expect(shown()).toEqual(['a']);
  expect(inbox.getState().archive.rows).toHaveLength(1);
});

const old = chat('old', '01', { isArchived: true });
test.each([
  ['nothing happened', ['a'], { a: '10', old: '01' }, 0],
  ['a chat was archived elsewhere', [], { a: '10', old: '01' }, 1],
  ['a chat was brought back elsewhere', ['a', 'old'], { a: '10', old: '01' }, 1],
  ['an archived chat was left', ['a'], { a: '10' }, 1],
  ['a message in it was missed', ['a'], { a: '10', old: '02' }, 1],
])('a refresh reads the archive only for a reason: %s', async (_what, main, newest, reads) => {
  backend.chats.mockImplementation(async (_me, archived) => (archived ? [old] : [chat('a')]));
  await open();
  backend.chats
    .mockClear()
    .mockImplementation(async (_me, archived) => (archived ? [] : main.map((id) => chat(id))));
  backend.states.mockResolvedValue(
    new Map(Object.entries(newest).map(([id, countedTo]) => [id, { ...NO_STATE, countedTo }])),
  );
  await session.refreshInbox();
  expect(backend.chats.mock.calls.filter(([, archived]) => archived)).toHaveLength(reads);
});

test('nicknames and locks that could not be read are asked for until they come', async () => {
  backend.notes.mockResolvedValueOnce(null);
  await open();
  await session.refreshInbox();
  await session.refreshInbox();
  expect(backend.notes).toHaveBeenCalledTimes(2);
});

test('the number on the icon goes as soon as it is switched off', async () => {
  backend.chats.mockResolvedValue([chat('a', '10', { isUnread: true })]);
  await open();
  expect(backend.badge).toHaveBeenLastCalledWith(1);
  backend.prefs = { show_unread_count_badge: false };
  backend.onPrefs();
  expect(backend.badge).toHaveBeenLastCalledWith(0);
});

test('an answer that is overtaken by a newer one changes nothing', async () => {
  await open();
  const [slow, quick] = [held<InboxItem[]>(), held<InboxItem[]>()];
  backend.chats.mockReturnValueOnce(slow.promise).mockReturnValueOnce(quick.promise);
  session.refreshInbox();
  session.refreshInbox();
  quick.answer([chat('b'), chat('a')]);
  await vi.advanceTimersByTimeAsync(10);
  slow.answer([chat('a')]);
  await vi.advanceTimersByTimeAsync(10);
  expect(shown()).toEqual(['b', 'a']);
});

test('a message that comes while the list is read is neither lost nor counted twice', async () => {
  await open();
  const [page, states] = [held<InboxItem[]>(), held<Map<string, ChatListState>>()];
  backend.chats.mockReturnValueOnce(page.promise);
  backend.states.mockReturnValueOnce(states.promise);
  session.refreshInbox();
  backend.live.onMessage(message('a', '11'));
  backend.live.onMessage(message('a', '12'));
  backend.live.onMessage(message('a', '12'));
  expect(inbox.getState().states.get('a')?.unread).toBe(1);
  await vi.advanceTimersByTimeAsync(250);
  expect(inbox.getState().states.get('a')?.unread).toBe(2);
  backend.live.onMessage(message('a', '13'));
  // The backend had seen the first one only.
  page.answer([chat('b', '11'), chat('a', '11', { isUnread: true })]);
  states.answer(counted(1, '11'));
  await vi.advanceTimersByTimeAsync(10);
  expect(inbox.getState().states.get('a')?.unread).toBe(3);
  expect(shown()).toEqual(['a', 'b']);
  expect(backend.badge).toHaveBeenLastCalledWith(1);
});

test('a message in the chat on screen is not unread', async () => {
  await open();
  setOpenChat('a');
  backend.live.onMessage(message('a', '11'));
  expect(inbox.getState().main.rows[0]).toMatchObject({
    isUnread: false,
    conversation: { last_message_at: '11' },
  });
  expect(inbox.getState().states.get('a')).toBeUndefined();
});

test('a chat that isn’t listed appears with its message, soon even when messages never pause', async () => {
  await open();
  backend.chats.mockResolvedValue([chat('far', '20'), chat('a')]);
  for (let second = 0; second < 30; second++) {
    backend.live.onMessage(message('far', `2${second}`));
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(shown()).toEqual(['far', 'a']);
});

test('behind another screen nothing is read; coming back shows what changed', async () => {
  await open();
  await vi.advanceTimersByTimeAsync(5000);
  session.setFocused(false);
  backend.chats.mockClear();
  backend.live.onListening();
  await vi.advanceTimersByTimeAsync(5000);
  expect(backend.chats).not.toHaveBeenCalled();
  session.setFocused(true);
  expect(backend.chats).toHaveBeenCalled();
});

test.each([
  ['10', 0],
  ['11', 1],
])(
  'when the line stands just after a load, and the newest message is of %s, the rows are read %i times more',
  async (newest, reads) => {
    await open();
    backend.chats.mockClear();
    backend.states.mockResolvedValue(counted(1, newest));
    backend.live.onListening();
    await vi.advanceTimersByTimeAsync(1000);
    expect(backend.chats).toHaveBeenCalledTimes(reads);
  },
);

test('a further page comes once and repeats no chat', async () => {
  const first = Array.from({ length: 50 }, (_, index) => chat(`c${index}`, String(99 - index)));
  backend.chats.mockImplementation(async (_me, archived) => (archived ? [] : first));
  await open();
  backend.chats.mockClear().mockResolvedValue([chat('c49', '50'), chat('c50', '49')]);
  await Promise.all([session.loadMore(), session.loadMore()]);
  expect(backend.chats).toHaveBeenCalledExactlyOnceWith('me', false, { limit: 50, offset: 50 });
  expect(shown()).toHaveLength(51);
  expect(inbox.getState().main.hasMore).toBe(false);
});

test('this phone is registered for pushes once for each person who signs in', async () => {
  await open();
  session.close();
  await open();
  expect(backend.registered).toHaveBeenCalledTimes(1);
  session.close();
  await setStoreUser(null);
  await setStoreUser(backend.user);
  await open();
  expect(backend.registered).toHaveBeenCalledTimes(2);
});
