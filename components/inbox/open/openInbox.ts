import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { onInboxChanged } from '@/lib/chat/chatEvents';
import { getCurrentUser } from '@/lib/user/session';
import { watchAppState } from '@/platform/appState';
import { getOrCreateSavedConversation } from '@/queries/chat/conversations';
import { followMyChats } from '@/queries/inbox/chatFeed';
import { resumeMyShares } from '@/queries/interactive/liveLocation';
import type { LiveEvent } from '@/queries/liveEvents';
import { mayShowOnline, updateLastSeen, watchOnline } from '@/queries/people/presence';
import { onStoriesChanged } from '@/queries/people/stories';
import { refreshChatExtras } from '@/services/chat/chatExtras';
import { cutFromThread } from '@/services/chat/prefetchThreads';
import { knowChats } from '@/services/notifications/noticeFacts';
import { loadPrefs } from '@/services/settings/prefsSync';
import { inboxArrivals } from './inboxArrivals';
import { keepBadge, registerDevice } from './inboxDevice';
import {
  loadDrafts,
  loadFolders,
  loadLive,
  loadMarks,
  loadProfile,
  loadStories,
  type MyStart,
} from './inboxFacts';
import { inboxFreshness } from './inboxFreshness';
import { inboxPages } from './inboxPages';
import { startRun } from './inboxRun';
import { keepSnapshot, paintFromSnapshot } from './inboxSnapshot';
import type { InboxStore } from './inboxStore';
import { prewarmChats } from './warmChats';

const BURST_PAUSE_MS = 300;
const WARM_PAUSE_MS = 1000;

export interface InboxSession {
  /** Reads everything anew. */
  loadInbox(): Promise<void>;
  /** Reads the chats and their counts anew. */
  refreshInbox(): Promise<void>;
  loadMore(): Promise<void>;
  setFocused(focused: boolean): void;
  close(): void;
}

/** Fills the list of chats and keeps it live until it is closed. Nothing that comes later changes it. */
export function openInbox(inbox: InboxStore, onStart: (start: MyStart) => void): InboxSession {
  const run = startRun(inbox);
  const { get, set, after } = run;
  const freshness = inboxFreshness(run, refreshInbox);
  const arrivals = inboxArrivals(run, freshness.noteChange);
  const { loadList, loadCounts, loadMore } = inboxPages(run, arrivals);
  let following = false;

  async function loadInbox(): Promise<void> {
    const me = (await getCurrentUser()).data.user?.id;
    if (!me || !run.isOpen()) return;
    freshness.noteRead();
    set({ me, generation: get().generation + 1 });
    registerDevice(me);
    const [loaded] = await Promise.all([
      // The counts belong to the rows, but the rows don't wait for them.
      loadList('main').finally(() => void loadCounts()),
      loadList('archive'),
      loadStories(run),
      loadFolders(run),
      loadProfile(run).then((start) => start && run.isOpen() && onStart(start)),
      // The list shows without these two, and the next load tries again.
      Promise.allSettled([updateLastSeen(me), getOrCreateSavedConversation(me)]),
    ]);
    if (!run.isOpen()) return;
    Promise.allSettled([refreshChatExtras(me), resumeMyShares(me), loadPrefs(), loadMarks(run)]);
    if (loaded) keepSnapshot(run);
    follow(me);
  }

  async function refreshInbox(): Promise<void> {
    const { me, archived, generation } = get();
    if (!me || !run.isOpen()) return;
    freshness.noteRead();
    set({ generation: generation + 1 });
    const [loaded] = await Promise.all([loadList('main'), archived && loadList('archive'), loadCounts()]);
    if (loaded) keepSnapshot(run);
    follow(me);
  }

  function onEvent({ kind, audience, detail }: LiveEvent) {
    if (kind === 'marks') arrivals.takeReadMarks(detail);
    if (kind === 'live') loadLiveSoon();
    if (kind === 'joined' || kind === 'membership' || kind === 'summary') freshness.noteChange();
    if (kind === 'messages') {
      cutFromThread(
        audience,
        detail.map(({ id }) => id),
      );
      // They may have been counted.
      if (get().states.get(audience)?.unread) freshness.noteChange();
    }
  }

  /** Begins to hear what needs to know who I am. */
  function follow(me: string) {
    if (following || !run.isOpen()) return;
    following = true;
    run.untilClosed(
      followMyChats(me, { onMessage: arrivals.take, onEvent, onListening: freshness.noteChange }),
      watchOnline(
        me,
        (online) => set({ online }),
        () => mayShowOnline(me),
      ),
    );
  }

  const loadLiveSoon = () => after('live', BURST_PAUSE_MS, () => loadLive(run));
  run.untilClosed(
    keepBadge(inbox),
    inbox.subscribe(({ main, me }, before) => {
      if (main.rows !== before.main.rows) after('warm', WARM_PAUSE_MS, () => prewarmChats(main.rows, me));
    }),
    onInboxChanged(freshness.noteChange),
    onStoriesChanged(() => after('stories', BURST_PAUSE_MS, () => loadStories(run))),
    watchAppState((phase) => phase === 'active' && freshness.noteChange()),
    onConnectivityChange(() => {
      if (isOnline()) get().main.status === 'loaded' ? refreshInbox() : loadInbox();
    }),
    knowChats(() => [...get().main.rows, ...get().archive.rows]),
  );
  loadLiveSoon();
  paintFromSnapshot(run);
  loadInbox();
  loadDrafts(run);

  return {
    loadInbox,
    refreshInbox,
    loadMore,
    setFocused(focused) {
      if (!freshness.setFocused(focused)) return;
      // They may come from the screen where they are made.
      loadDrafts(run);
      loadFolders(run);
    },
    close: run.close,
  };
}
