import { getInboxOrNull, INBOX_PAGE_SIZE } from '@/queries/chat/conversations';
import { getChatListState } from '@/queries/inbox/chatState';
import type { InboxArrivals } from './inboxArrivals';
import { countMessage, idOf, isSame, keepSame, type ListStates, withArrivals } from './inboxModel';
import type { InboxRun } from './inboxRun';
import { keepStates } from './inboxSnapshot';
import type { ChatList } from './inboxStore';

/** Reads the rows and their counts. An answer that came too late or failed changes no row. */
export function inboxPages(run: InboxRun, arrivals: InboxArrivals) {
  const { get, set } = run;

  /** Reads one list from its top, as far as it is held. Tells whether the list is new. */
  async function loadList(which: 'main' | 'archive'): Promise<boolean> {
    const isNewest = run.ask(which);
    const since = Date.now();
    const archived = which === 'archive';
    // All of the archive: its row on top of the list counts it.
    const limit = archived ? undefined : Math.max(get().main.rows.length, INBOX_PAGE_SIZE);
    const page = await getInboxOrNull(get().me, archived, { limit }).catch(() => null);
    if (!page) {
      if (get()[which].status === 'waiting') set({ [which]: { ...get()[which], status: 'failed' } });
      return false;
    }
    if (!isNewest()) return false;
    const fresh = withArrivals(page, arrivals.since(since));
    const before = get()[which];
    const rows = keepSame(before.rows, fresh, idOf);
    const next: ChatList = { rows, hasMore: page.length === limit, status: 'loaded' };
    if (!isSame({ ...before, rows: null }, { ...next, rows: null }) || rows !== before.rows)
      set({ [which]: next });
    return true;
  }

  async function loadCounts(): Promise<void> {
    const isNewest = run.ask('states');
    const since = Date.now();
    const answer = await getChatListState().catch(() => null);
    if (!answer || !isNewest()) return;
    const states = arrivals.since(since).reduce<ListStates>(countMessage, answer);
    if (!isSame([...states], [...get().states])) set({ states });
    keepStates(get().me, states);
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

  return { loadList, loadCounts, loadMore };
}
