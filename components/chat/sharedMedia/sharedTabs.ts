/*
 * Loads and keeps the lists of shared items for one conversation, one list for each tab, in a
 * small store made by the hook. A first page replaces a tab's list, further pages are added at its
 * end, and deleted messages are taken out of every tab. Each tab numbers its own requests, so a
 * reply that a newer request has overtaken is dropped. The hook returns the actions together with
 * the state of the chosen tab.
 */
import { useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { stopVoicesOf } from '@/components/message/bubbles/heardVoices';
import { latest } from '@/lib/async/latest';
import type { IconName } from '@/lib/look/icons';
import {
  listSharedItems,
  SHARED_PAGE_SIZE,
  type SharedKind,
  type SharedMediaItem,
} from '@/queries/chat/sharedMedia';
import { followMyChats } from '@/queries/inbox/chatFeed';

export const TABS: { key: SharedKind; label: string; icon: IconName; empty: string }[] = [
  {
    key: 'media',
    label: 'Photos & videos',
    icon: 'images-outline',
    empty: 'Photos and videos sent in this chat will show here',
  },
  { key: 'file', label: 'Files', icon: 'document-outline', empty: 'Files sent in this chat will show here' },
  { key: 'link', label: 'Links', icon: 'link-outline', empty: 'Links sent in this chat will show here' },
  {
    key: 'voice',
    label: 'Voice',
    icon: 'mic-outline',
    empty: 'Voice messages sent in this chat will show here',
  },
];

interface SharedTabState {
  /** Newest first; `null` until a first page has come. */
  items: SharedMediaItem[] | null;
  /**
   * The time of the last item fetched. The next page asks for what came before it.
   */
  cursor: string | null;
  /**
   * A full page is taken as a sign that more may follow, a shorter one as the end.
   */
  hasMore: boolean;
  loading: boolean;
  loadingMore: boolean;
  /** The list begins at a chosen month, not at the newest item. */
  jumped: boolean;
  /** The page that was asked for last didn't come. */
  failed: boolean;
}

/**
 * The four tabs start from this same object, so it must not be changed in place; `change` builds a
 * new one for each patch.
 */
const FRESH: SharedTabState = {
  items: null,
  cursor: null,
  hasMore: true,
  loading: false,
  loadingMore: false,
  jumped: false,
  failed: false,
};

/** Each tab's own list, kept while the screen is open. A first page outdates whatever its tab still waits for. */
function createSharedTabs(conversationId: string) {
  const store = createStore(() => ({ media: FRESH, file: FRESH, link: FRESH, voice: FRESH }));
  const requests = { media: latest(), file: latest(), link: latest(), voice: latest() };
  // The store merges only its top level, so the tab's other fields have to be copied in here or a
  // patch would wipe them.
  const change = (kind: SharedKind, patch: Partial<SharedTabState>) =>
    store.setState((tabs) => ({ [kind]: { ...tabs[kind], ...patch } }));

  return {
    store,
    async load(kind: SharedKind, before?: string) {
      const isLatest = requests[kind].start();
      // Clears the old list at once and also resets `loadingMore`. A further page still under way
      // will be dropped when it comes, and wouldn't reset that flag itself.
      change(kind, { ...FRESH, loading: true, jumped: !!before });
      const { data, error } = await listSharedItems(conversationId, kind, { before });
      if (!isLatest()) return;
      change(kind, {
        items: data,
        cursor: data.at(-1)?.created_at ?? null,
        hasMore: data.length === SHARED_PAGE_SIZE,
        loading: false,
        failed: !!error,
      });
    },
    async loadMore(kind: SharedKind) {
      const { items, cursor, hasMore, loading, loadingMore } = store.getState()[kind];
      // A list can call this many times near its end. Only one page is fetched at a time, and none
      // before the first page is there.
      if (!items || !cursor || !hasMore || loading || loadingMore) return;
      const isLatest = requests[kind].start();
      change(kind, { loadingMore: true, failed: false });
      const { data, error } = await listSharedItems(conversationId, kind, { before: cursor });
      if (!isLatest()) return;
      // Read again after the wait, because dropDeleted may have taken items out meanwhile; the
      // list from before the request would bring them back.
      const held = store.getState()[kind].items ?? [];
      const known = new Set(held.map(({ id }) => id));
      // Items already held are left out, so no id stands twice. After an error `hasMore` stays
      // true, which lets the same page be asked for again.
      change(kind, {
        items: [...held, ...data.filter(({ id }) => !known.has(id))],
        cursor: data.at(-1)?.created_at ?? cursor,
        hasMore: !!error || data.length === SHARED_PAGE_SIZE,
        loadingMore: false,
        failed: !!error,
      });
    },
    // Voices are stopped first, then only the tabs that hold one of the ids are changed. The
    // cursor stays: it is a time, not an item, so paging goes on from the same place even if the
    // last item is gone.
    dropDeleted(ids: Set<string>) {
      stopVoicesOf((id) => ids.has(id));
      for (const { key } of TABS) {
        const { items } = store.getState()[key];
        if (items?.some(({ id }) => ids.has(id)))
          change(key, { items: items.filter(({ id }) => !ids.has(id)) });
      }
    },
  };
}

export function useSharedTabs(conversationId: string, kind: SharedKind, me: string) {
  // Made once, on the first render. Another conversation needs a new mount, as a changed
  // `conversationId` alone keeps the old store.
  const [tabs] = useState(() => createSharedTabs(conversationId));
  useEffect(
    () =>
      followMyChats(me, {
        onEvent(event) {
          if (event.kind === 'messages') tabs.dropDeleted(new Set(event.detail.map(({ id }) => id)));
        },
      }),
    [tabs, me],
  );
  // Only the chosen tab is selected, so changes to the others don't render the screen again.
  return { tabs, tab: useStore(tabs.store, (state) => state[kind]) };
}
