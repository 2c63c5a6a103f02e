/*
 * Builds the inbox tabs, tells which one is in force and stores a new choice. The store keeps the
 * choice in two parts: `base`, one of the inbox filters, and `place`, the key of a folder or
 * label, or null. A tap writes one or both, and `useActiveTab` turns the pair back into a single
 * key. Only a base tab also goes to the user's notes, from where `useStoredFilter` puts it back
 * into the store on mount.
 */
import { type Href, useRouter } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { FolderTabs } from '@/components/inbox/folders/FolderTabs';
import {
  activeTab,
  countTabs,
  type FolderTab,
  INBOX_FILTERS,
  type InboxFilter,
  inboxTabs,
  isSame,
} from '@/components/inbox/open/inboxModel';
import { useInbox, useInboxStore } from '@/components/inbox/open/inboxStore';
import { listAccent } from '@/components/inbox/rows/ChatRow';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { selection } from '@/lib/feedback/haptics';
import { useTheme } from '@/lib/look/theme';
import { userNotes } from '@/lib/user/notes';
import { useChatExtras } from '@/services/chat/chatExtras';

const FILTER_KEY = 'tolvek:inboxFilter';
/**
 * One shared empty map, for callers that need the tabs but not their numbers.
 */
const NO_COUNTS = new Map<string, number>();

/** The tab in force. */
export function useActiveTab(): string {
  const extras = useChatExtras();
  const folders = useInbox((inbox) => inbox.folders);
  const base = useInbox((inbox) => inbox.base);
  const place = useInbox((inbox) => inbox.place);
  // Built without counts, so this hook needs neither the rows nor the chat states and doesn't
  // render again just because one of them changed.
  return activeTab({ base, place }, inboxTabs(folders, extras, NO_COUNTS));
}

/** Brings back the base tab that was chosen last. */
export function useStoredFilter() {
  const inbox = useInboxStore();
  useEffect(() => {
    const restore = (stored: string | null) => {
      // The stored text is checked against the known filters. With nothing stored, or a value that
      // is no filter, `base` stays as it is.
      const known = INBOX_FILTERS.find((filter) => filter === stored);
      if (known) inbox.setState({ base: known });
    };
    userNotes.read(FILTER_KEY).then(restore);
  }, [inbox]);
}

/** Where the chats of a folder or label are sorted out. */
const screenOf = ({ key }: FolderTab): Href | null => {
  // 'label:7' splits into 'label' and '7' and leads to /chat-labels/7. Folders share one screen,
  // so their id is dropped. A base key has no colon, matches neither kind and gets no screen.
  const [kind, id] = key.split(':');
  if (kind === 'folder') return '/folders';
  if (kind === 'label') return `/chat-labels/${id}`;
  return null;
};

const ORGANIZERS: (ActionSheetAction & { to: string })[] = [
  { to: 'folders', label: 'Folders', icon: 'folder-outline' },
  { to: 'chat-labels', label: 'Labels', icon: 'pricetags-outline' },
];

/** The tabs with their counts. `onReselect` runs for a tap on the tab in force. */
export function QuickBar({ tab, onReselect }: { tab: string; onReselect: () => void }) {
  const router = useRouter();
  const sheet = useActionSheet();
  const theme = useTheme();
  const inbox = useInboxStore();
  const extras = useChatExtras();
  const rows = useInbox((state) => state.main.rows);
  const states = useInbox((state) => state.states);
  const folders = useInbox((state) => state.folders);

  // Most messages change no count, and then no tab is drawn again.
  const shown = useRef<FolderTab[]>([]);
  const plain = useMemo(() => {
    const next = inboxTabs(folders, extras, countTabs(rows, states, extras));
    // The memo runs again for each change of rows or states, so it's the old array, handed back
    // when nothing differs, that keeps the next memo from running.
    if (!isSame(next, shown.current)) shown.current = next;
    return shown.current;
  }, [rows, states, folders, extras]);
  // Long presses are added after the comparison, so their new closures appear only when `plain` or
  // `router` changes.
  const tabs = useMemo(
    () =>
      plain.map((entry) => {
        const screen = screenOf(entry);
        return screen ? { ...entry, onLongPress: () => router.push(screen) } : entry;
      }),
    [plain, router],
  );

  const selectTab = useCallback(
    (key: string) => {
      // A tap on the tab in force leaves store and notes alone and gives no haptic tick.
      if (key === tab) return onReselect();
      selection();
      // A colon marks a folder or label. `base` keeps its value beneath it, and the choice isn't
      // written to the notes, so it won't be restored.
      if (key.includes(':')) return inbox.setState({ place: key });
      // Both parts change in one call. Were `place` left set, the folder or label chosen before
      // would still stand beside the new base tab.
      inbox.setState({ place: null, base: key as InboxFilter });
      userNotes.write(FILTER_KEY, key);
    },
    [inbox, tab, onReselect],
  );

  const organiseChats = useCallback(
    () =>
      sheet.show({
        title: 'Organise chats',
        actions: ORGANIZERS.map(({ to, ...entry }) => ({
          ...entry,
          // `to` is taken out of the entry before it reaches the sheet and serves only here:
          // 'folders' becomes '/folders'.
          onPress: () => router.push(`/${to}`),
        })),
      }),
    [sheet, router],
  );

  return (
    <FolderTabs
      tabs={tabs}
      activeKey={tab}
      onSelect={selectTab}
      onAdd={organiseChats}
      {...listAccent(theme)}
    />
  );
}
