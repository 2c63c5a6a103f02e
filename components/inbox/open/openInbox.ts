import { isOnline, onConnectivityChange } from '@/lib/backend/connectivity';
import { onInboxChanged } from '@/lib/chat/chatEvents';
import { getCurrentUser } from '@/lib/user/session';
import { watchAppState } from '@/platform/appState';
import { getOrCreateSavedConversation } from '@/queries/chat/conversations';
import { followMyChats } from '@/queries/inbox/chatFeed';
import { resumeMyShares } from '@/queries/interactive/liveLocation';
import type { LiveEvent } from '@/queries/liveEvents';
import { mayShowOnline, watchOnline } from '@/queries/people/presence';
import { onStoriesChanged } from '@/queries/people/stories';
import { refreshChatExtras } from '@/services/chat/chatExtras';
import { cutFromThread } from '@/services/chat/prefetchThreads';
import { knowChats } from '@/services/notifications/noticeFacts';
import { inboxArrivals } from './inboxArrivals';
import { keepBadge, registerDevice } from './inboxDevice';
import { loadDrafts, loadFolders, loadMarks, loadProfile, loadStories, type MyStart } from './inboxFacts';
import { inboxFreshness } from './inboxFreshness';
import { hasArchiveChanged, isBehind } from './inboxModel';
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
  let countsAreDue = false;
  let notesFailed = false;

  /** Nicknames, labels and locks. Until the locks are known no row shows its last message. */
  async function loadNotes() {
    notesFailed = !(await refreshChatExtras(get().me).catch(() => null));
  }

  async function loadInbox(): Promise<void> {
    const me = (await getCurrentUser()).data.user?.id;
    if (!me || !run.isOpen()) return;
    freshness.noteRead();
    set({ me, generation: get().generation + 1 });
    follow(me);
    countsAreDue = true;
    const [loaded, start] = await Promise.all([
      // The counts belong to the rows, but the rows don't wait for them.
      loadList('main').finally(() => void checkCounts()),
      loadProfile(run),
      loadList('archive'),
      loadStories(run),
      loadFolders(run),
    ]);
    if (!run.isOpen()) return;
    registerDevice(me, start?.timezone ?? null);
    if (start) onStart(start);
    const lacksSaved = loaded && !get().main.rows.some(({ conversation }) => conversation.type === 'saved');
    // The list shows without these, and the next load tries again.
    Promise.allSettled([
      loadNotes(),
      resumeMyShares(me),
      loadMarks(run),
      lacksSaved && getOrCreateSavedConversation(me),
    ]);
    if (loaded) keepSnapshot(run);
  }

  async function refreshInbox(): Promise<void> {
    const { me, archived, generation, main } = get();
    if (!me || !run.isOpen()) return;
    freshness.noteRead();
    set({ generation: generation + 1 });
    if (notesFailed) loadNotes();
    const [loaded] = await Promise.all([loadList('main'), archived && loadList('archive'), loadCounts()]);
    if (!loaded) return;
    keepSnapshot(run);
    // Out of sight the archive is read only when its row above the chats would say something else.
    const { archive, states } = get();
    const hasChanged = hasArchiveChanged(archive.rows, { before: main.rows, now: get().main.rows }, states);
    if (!archived && (hasChanged || archive.status === 'failed')) await loadList('archive');
  }

  function onEvent({ kind, audience, detail }: LiveEvent) {
    if (kind === 'marks') arrivals.takeReadMarks(detail);
    if (kind === 'live') after('live', BURST_PAUSE_MS, loadCounts);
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

  /** Reads the counts, which also tell whether a message has slipped past the rows. */
  async function checkCounts() {
    countsAreDue = false;
    await loadCounts();
    const { main, archive, states } = get();
    if (main.status === 'loaded' && isBehind([...main.rows, ...archive.rows], states)) freshness.noteChange();
  }

  /** Just after a load only a message can have been missed; after a break, anything. */
  function onListening() {
    if (countsAreDue) return;
    if (freshness.isFresh() && get().main.status === 'loaded') checkCounts();
    else freshness.noteChange();
  }

  /** Begins to hear what needs to know who I am. */
  function follow(me: string) {
    if (following || !run.isOpen()) return;
    following = true;
    run.untilClosed(
      followMyChats(me, { onMessage: arrivals.take, onEvent, onListening }),
      watchOnline(
        me,
        (online) => set({ online }),
        () => mayShowOnline(me),
      ),
    );
  }

  run.untilClosed(
    keepBadge(inbox),
    inbox.subscribe(({ main, me, archived }, before) => {
      if (archived && !before.archived) loadList('archive');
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
