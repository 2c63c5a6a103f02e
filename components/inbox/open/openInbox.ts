import {
  type Arrival,
  countMessage,
  countUnread,
  isSame,
  keepSame,
  type ListStates,
  partnerOf,
  takeMessage,
  withArrivals,
} from '@/components/inbox/open/inboxModel';
import { noteMessages } from '@/components/inbox/open/lastMessages';
import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { realtimeReady } from '@/lib/backend/supabase';
import { getOpenChat, onInboxChanged } from '@/lib/chat/chatEvents';
import { getPrefs } from '@/lib/settings/prefs';
import { getCurrentUser } from '@/lib/user/session';
import { onUserChange } from '@/lib/user/userStore';
import { watchAppState } from '@/platform/appState';
import {
  getInboxOrNull,
  getOrCreateSavedConversation,
  INBOX_PAGE_SIZE,
  type InboxItem,
} from '@/queries/chat/conversations';
import type { ChatListState } from '@/queries/inbox/chatState';
import { getChatListState } from '@/queries/inbox/chatState';
import { getMyFoldersOrNull } from '@/queries/inbox/folders';
import { getMyStart, type LiveMessage, subscribeToInbox } from '@/queries/inbox/inbox';
import { resumeMyShares } from '@/queries/interactive/liveLocation';
import {
  getPersonMarks,
  mayShowOnline,
  saveDeviceTimezone,
  updateLastSeen,
  watchOnline,
} from '@/queries/people/presence';
import { getActiveStories, onStoriesChanged } from '@/queries/people/stories';
import { getProfile } from '@/queries/people/users';
import { listLiveConversations, subscribeToLiveConversations } from '@/queries/rooms/liveChats';
import { readCache, writeCache } from '@/services/chat/cache';
import { refreshChatExtras } from '@/services/chat/chatExtras';
import { getAllDrafts } from '@/services/chat/drafts';
import { registerPushToken, setBadgeCount } from '@/services/notifications/notifications';
import { loadPrefs } from '@/services/settings/prefsSync';
import type { ChatList, InboxState, InboxStore, MyProfile } from './inboxStore';
import { prewarmChats, readSnapshot, writeSnapshot } from './warmChats';

const CHANGE_PAUSE_MS = 500;
const CHANGE_LATEST_MS = 2000;
const FRESH_FOR_MS = 1500;
const LIVE_PAUSE_MS = 300;
const SHOW_EVERY_MS = 250;
const WARM_PAUSE_MS = 1000;
/** Longer than any request takes. */
const ARRIVALS_KEPT_MS = 30_000;

export type MyStart = NonNullable<Awaited<ReturnType<typeof getMyStart>>>;

export interface InboxSession {
  /** Reads everything anew. */
  loadInbox(): Promise<void>;
  /** Reads the chats and their counts anew. */
  refreshInbox(): Promise<void>;
  loadMore(): Promise<void>;
  setFocused(focused: boolean): void;
  close(): void;
}

/** For whom this run of the app has sent the phone's address for pushes and its time zone. */
let registered = '';
onUserChange(() => {
  registered = '';
  setBadgeCount(0);
});

function register(me: string) {
  if (registered === me) return;
  registered = me;
  registerPushToken(me).catch(() => {});
  saveDeviceTimezone(me);
}

/** Fills the list of chats and keeps it live until it is closed. Nothing that comes later changes it. */
export function openInbox(inbox: InboxStore, onStart: (start: MyStart) => void): InboxSession {
  const name = Math.random().toString(36).slice(2, 10);
  const stops: (() => void)[] = [];
  const timers: Partial<Record<string, ReturnType<typeof setTimeout>>> = {};
  /** The latest live messages by id, in the order they came. */
  const arrivals = new Map<string, Arrival & { at: number }>();
  /** Those of them that the list doesn't show yet. */
  const pending: Arrival[] = [];
  let shownAt = 0;
  let open = true;
  let focused = true;
  let startedAt = 0;
  let signalledAt = 0;
  let waitingSince = 0;
  let following = false;
  let badge = -1;
  let asked = 0;
  /** The newest question whose answer each part of the screen shows. */
  const answered = { main: 0, archive: 0, states: 0, stories: 0 };

  const get = inbox.getState;
  const set = (patch: Partial<InboxState>) => open && inbox.setState(patch);
  const after = (key: string, wait: number, work: () => void) => {
    clearTimeout(timers[key]);
    timers[key] = setTimeout(work, wait);
  };
  const arrivedSince = (time: number) => [...arrivals.values()].filter(({ at }) => at >= time);
  /** Numbers a question; the result tells whether its answer is the newest one so far. */
  const ask = (part: keyof typeof answered) => {
    const mine = ++asked;
    return () => {
      if (!open || mine < answered[part]) return false;
      answered[part] = mine;
      return true;
    };
  };

  // ------------------------------------------------------------------------------------ reading the lists

  /** Reads one list from its top, as far as it is held. An answer that came too late or failed changes no row. */
  async function loadList(which: 'main' | 'archive', me: string): Promise<boolean> {
    const isNewest = ask(which);
    const since = Date.now();
    const archived = which === 'archive';
    // All of the archive: its row on top of the list counts it.
    const limit = archived ? undefined : Math.max(get().main.rows.length, INBOX_PAGE_SIZE);
    const page = await getInboxOrNull(me, archived, { limit }).catch(() => null);
    if (!page) {
      if (open && get()[which].status === 'waiting') set({ [which]: { ...get()[which], status: 'failed' } });
      return false;
    }
    if (!isNewest()) return false;
    showPending();
    const before = get()[which];
    const rows = keepSame(before.rows, withArrivals(page, arrivedSince(since)), idOf);
    const next: ChatList = { rows, hasMore: page.length === limit, status: 'loaded' };
    if (!isSame({ ...before, rows: null }, { ...next, rows: null }) || rows !== before.rows)
      set({ [which]: next });
    return true;
  }

  async function loadListState(): Promise<void> {
    const isNewest = ask('states');
    const since = Date.now();
    const answer = await getChatListState().catch(() => null);
    if (!answer || !isNewest()) return;
    showPending();
    const states = arrivedSince(since).reduce<ListStates>(countMessage, answer);
    if (!isSame([...states], [...get().states])) set({ states });
    writeCache(`inbox-state:${get().me}`, [...states]);
  }

  async function refreshInbox(): Promise<void> {
    const { me, archived, generation } = get();
    if (!me || !open) return;
    startedAt = Date.now();
    set({ generation: generation + 1 });
    const [loaded] = await Promise.all([
      loadList('main', me),
      archived && loadList('archive', me),
      loadListState(),
    ]);
    if (loaded) keepSnapshot();
    follow();
  }

  async function loadMore(): Promise<void> {
    const { me, main, archived, loadingMore } = get();
    if (loadingMore || archived || !main.hasMore || !me) return;
    set({ loadingMore: true });
    const page = await getInboxOrNull(me, false, {
      limit: INBOX_PAGE_SIZE,
      offset: main.rows.length,
    }).catch(() => null);
    set({ loadingMore: false });
    if (!page) return;
    const { rows } = get().main;
    const known = new Set(rows.map(idOf));
    set({
      main: {
        rows: [...rows, ...page.filter((row) => !known.has(idOf(row)))],
        hasMore: page.length === INBOX_PAGE_SIZE,
        status: 'loaded',
      },
    });
  }

  // ------------------------------------------------------------------------------------ everything around them

  async function loadInbox(): Promise<void> {
    const { data } = await getCurrentUser();
    const me = data.user?.id;
    if (!me || !open) return;
    startedAt = Date.now();
    set({ me, generation: get().generation + 1 });
    updateLastSeen(me).then(undefined, () => {});
    register(me);
    const quietly = (work: Promise<unknown>) => work.catch(() => {});
    const [loaded] = await Promise.all([
      loadList('main', me).then((isNew) => {
        // The counts belong to the rows, but the rows don't wait for them.
        loadListState();
        return isNew;
      }),
      loadList('archive', me),
      quietly(getOrCreateSavedConversation(me)),
      loadStories(),
      quietly(loadProfile(me)),
      quietly(loadFolders(me)),
    ]);
    if (!open) return;
    quietly(refreshChatExtras(me));
    quietly(resumeMyShares(me));
    quietly(loadPrefs());
    quietly(loadMarks(me));
    if (loaded) keepSnapshot();
    follow();
  }

  /** After a failed read the rail stays as it is. */
  async function loadStories() {
    const isNewest = ask('stories');
    const stories = await getActiveStories(get().me).catch(() => null);
    if (stories && isNewest() && !isSame(stories, get().stories)) set({ stories });
  }

  async function loadFolders(me: string) {
    const folders = await getMyFoldersOrNull(me);
    if (folders && !isSame(folders, get().folders)) set({ folders });
  }

  async function loadProfile(me: string) {
    const [{ data: profile }, start] = await Promise.all([getProfile(me), getMyStart(me)]);
    const { avatar_url, display_name, username, phone } = profile ?? get().profile ?? NOBODY;
    const cover_url = start ? start.cover_url : get().profile?.cover_url;
    if (profile || start) set({ profile: { avatar_url, display_name, username, phone, cover_url } });
    if (start && open) onStart(start);
  }

  async function loadMarks(me: string) {
    const partners = get().main.rows.flatMap((row) => partnerOf(row, me)?.user_id ?? []);
    const marks = partners.length ? await getPersonMarks(partners) : new Map();
    if (marks && !isSame([...marks], [...get().marks])) set({ marks });
  }

  async function paintFromCache(): Promise<void> {
    const { data } = await getCurrentUser();
    const me = data.user?.id;
    if (!me) return;
    const [cache, states] = await Promise.all([
      readSnapshot(me),
      readCache<[string, ChatListState][]>(`inbox-state:${me}`),
    ]);
    // Whatever the backend has brought meanwhile is newer.
    const now = get();
    if (states?.length && !answered.states) set({ states: new Map(states) });
    if (!cache) return;
    const { items, stories, folders, profile } = cache;
    const isWaiting = now.main.status !== 'loaded' && !now.main.rows.length && items.length > 0;
    set({
      me: now.me || me,
      ...(isWaiting && {
        main: { ...now.main, rows: items, hasMore: items.length === INBOX_PAGE_SIZE },
      }),
      stories: now.stories.length ? now.stories : stories,
      folders: now.folders.length ? now.folders : folders,
      profile: now.profile ?? profile,
    });
  }

  function keepSnapshot() {
    const { me, main, stories, folders, profile } = get();
    if (open && profile) writeSnapshot(me, { items: main.rows, stories, folders, profile });
  }

  // ------------------------------------------------------------------------------------ live

  function onMessage(message: LiveMessage) {
    if (!open || arrivals.has(message.id)) return;
    const now = Date.now();
    for (const [id, { at }] of arrivals) {
      if (at > now - ARRIVALS_KEPT_MS) break;
      arrivals.delete(id);
    }
    const counts = message.sender_id !== get().me && getOpenChat() !== message.conversation_id;
    const arrival = { message, counts, at: now };
    arrivals.set(message.id, arrival);
    pending.push(arrival);
    // One message shows at once. When many come, each would be gone before anybody had read it.
    const wait = shownAt + SHOW_EVERY_MS - now;
    if (wait <= 0) showPending();
    else timers.show ??= setTimeout(showPending, wait);
  }

  function showPending() {
    clearTimeout(timers.show);
    delete timers.show;
    const fresh = pending.splice(0);
    if (!open || !fresh.length) return;
    shownAt = Date.now();
    noteMessages(fresh.map(({ message }) => message));
    const { main, archive, states } = get();
    set({
      main: withRows(main, fresh.reduce(takeMessage, main.rows)),
      archive: withRows(archive, fresh.reduce(takeMessage, archive.rows)),
      states: fresh.reduce(countMessage, states),
    });
    const listed = new Set([...main.rows, ...archive.rows].map(idOf));
    if (fresh.some(({ message }) => !listed.has(message.conversation_id))) onChange();
  }

  /**
   * Something changed that only a read can tell: once it is quiet, but not much later while it never is. Nobody
   * sees the list behind another screen, and it reads anew when it comes back.
   */
  function onChange() {
    const now = Date.now();
    signalledAt = now;
    if (!focused) return;
    waitingSince ||= now;
    const wait = Math.min(CHANGE_PAUSE_MS, Math.max(0, waitingSince + CHANGE_LATEST_MS - now));
    after('change', wait, () => {
      waitingSince = 0;
      if (startedAt <= signalledAt) refreshInbox();
    });
  }

  async function loadLive() {
    const live = await listLiveConversations().catch(() => null);
    if (live && !isSame(live, get().live)) set({ live });
  }

  /** Opens the channels that need to know who I am. */
  async function follow() {
    const { me } = get();
    if (following || !me || !open) return;
    following = true;
    await realtimeReady();
    if (!open) return;
    stops.push(
      subscribeToInbox(name, me, { onMessage, onChange }),
      watchOnline(
        me,
        (online) => set({ online }),
        () => mayShowOnline(me),
      ),
    );
  }

  function onRows(now: InboxState, before: InboxState) {
    if (now.main.rows === before.main.rows) return;
    after('warm', WARM_PAUSE_MS, () => prewarmChats(get().main.rows, get().me));
    const count = getPrefs().show_unread_count_badge === false ? 0 : countUnread(now.main.rows);
    if (count === badge) return;
    badge = count;
    setBadgeCount(count);
  }

  async function loadDrafts() {
    const drafts = await getAllDrafts().catch(() => null);
    if (drafts && !isSame([...drafts], [...get().drafts])) set({ drafts });
  }

  stops.push(
    inbox.subscribe(onRows),
    onInboxChanged(onChange),
    onStoriesChanged(() => after('stories', LIVE_PAUSE_MS, loadStories)),
    watchAppState((phase) => phase === 'active' && onChange()),
    onConnectivityChange(() => {
      if (isOnline()) get().main.status === 'loaded' ? refreshInbox() : loadInbox();
    }),
    subscribeToLiveConversations(name, () => after('live', LIVE_PAUSE_MS, loadLive)),
  );
  after('live', LIVE_PAUSE_MS, loadLive);
  paintFromCache();
  loadInbox();
  loadDrafts();

  return {
    loadInbox,
    refreshInbox,
    loadMore,
    setFocused(next) {
      const isBack = next && !focused;
      focused = next;
      if (!isBack) return;
      loadDrafts();
      // They may come from the screen where they are made.
      loadFolders(get().me).catch(() => {});
      if (signalledAt >= startedAt || Date.now() - startedAt > FRESH_FOR_MS) refreshInbox();
    },
    close() {
      open = false;
      for (const stop of stops) stop();
      for (const timer of Object.values(timers)) clearTimeout(timer);
    },
  };
}

const NOBODY: MyProfile = { avatar_url: null, display_name: null, username: null };

const idOf = (row: InboxItem) => row.conversation.id;

const withRows = (list: ChatList, rows: InboxItem[]): ChatList =>
  rows === list.rows ? list : { ...list, rows };
