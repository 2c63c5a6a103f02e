/*
 * Puts the chat list together with its header, tabs, menus and round buttons. A store made for
 * this screen holds the data and the view's mode, and a session opened on mount does the loading.
 * User actions either change the store, which redraws the parts that read it, or call the session
 * through a ref. Search and archive are modes of this same screen: both hide the tabs and the
 * compose button, and the back action leaves them one at a time.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type Href, Stack, useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { toast } from '@/components/ui/Toast';
import { useBackLayer } from '@/lib/backLayers';
import { useChatExtras } from '@/lib/chatExtras';
import { friendlyError } from '@/lib/friendlyError';
import { selection } from '@/lib/haptics';
import {
  activeTab,
  chatParams,
  countTabs,
  countUnread,
  INBOX_FILTERS,
  type InboxFilter,
  inboxTabs,
  summarizeArchive,
} from '@/lib/inboxModel';
import { usePageTips } from '@/lib/pageTips';
import { usePrefs } from '@/lib/prefs';
import { hasRoute } from '@/lib/routeTable';
import { radius, space, textOn, useTheme } from '@/lib/theme';
import { userKv } from '@/lib/userStore';
import { getOrCreateSavedConversation, type InboxItem, markAllAsRead } from '@/queries/conversations';
import { ArchivedChatsRow } from './ArchivedChatsRow';
import { listAccent } from './ChatRow';
import { FolderTabs } from './FolderTabs';
import { InboxHeader } from './InboxHeader';
import { InboxList } from './InboxList';
import { createInboxStore, InboxContext, listInView, useInbox, useInboxStore } from './inboxStore';
import { type InboxSession, openInbox } from './openInbox';
import { SnoozeBanner } from './SnoozeBanner';
import { useChatActions } from './useChatActions';
import { useInboxScroll } from './useInboxScroll';
import { useSetupSteps } from './useSetupSteps';

/**
 * Holds the last plain filter only; folders and labels are not remembered under it.
 */
const FILTER_KEY = 'tolvek:inboxFilter';

/** The home list of chats. */
export function InboxScreen() {
  // The function is passed without calling it, so React makes one store per mounted screen and
  // keeps it between renders. Inbox is a component of its own because it reads the store from the
  // context provided below.
  const [inbox] = useState(createInboxStore);
  return (
    <InboxContext value={inbox}>
      <Stack.Screen options={{ headerShown: false }} />
      <Inbox />
    </InboxContext>
  );
}

function Inbox() {
  const router = useRouter();
  const theme = useTheme();
  const sheet = useActionSheet();
  const inbox = useInboxStore();
  // A ref, not state: callbacks reach the present session without being rebuilt, and opening one
  // causes no extra render. It is null before the first effect and after cleanup, hence the
  // optional calls.
  const session = useRef<InboxSession>(null);
  const onStart = useSetupSteps();
  const [focused, setFocused] = useState(false);
  usePageTips('inbox');

  // Opens one session per store and closes it on unmount. If onStart changed its identity, the
  // session would be closed and opened again.
  useEffect(() => {
    const opened = openInbox(inbox, onStart);
    session.current = opened;
    return () => {
      // Emptied before closing, so no callback can reach a session that is shutting down.
      session.current = null;
      opened.close();
    };
  }, [inbox, onStart]);

  // Stands after the effect that opens the session. Effects run in order, so on mount the session
  // is already there to be told of the focus.
  useFocusEffect(
    useCallback(() => {
      // Focus is kept twice: as state for the back handling below, and in the session for its own
      // use.
      setFocused(true);
      session.current?.setFocused(true);
      return () => {
        setFocused(false);
        session.current?.setFocused(false);
      };
    }, []),
  );

  // ------------------------------------------------------------------------------------ tabs

  const extras = useChatExtras();
  const { compact_inbox: compact } = usePrefs();
  const me = useInbox((state) => state.me);
  const rows = useInbox((state) => state.main.rows);
  const archive = useInbox((state) => state.archive.rows);
  const states = useInbox((state) => state.states);
  const folders = useInbox((state) => state.folders);
  const base = useInbox((state) => state.base);
  const place = useInbox((state) => state.place);
  const searching = useInbox((state) => state.searching);
  const archived = useInbox((state) => state.archived);
  // Trimmed for the search row in the header, while the store keeps the text as typed.
  const query = useInbox((state) => state.query).trim();
  // The plain list, with neither search nor archive. Tabs, the compose button and the archive row
  // depend on it.
  const isMain = !searching && !archived;

  // Adds a long press to tabs that have a screen to manage them. Keys with a colon are folders or
  // labels; plain filters such as "all" pass through unchanged.
  const tabs = useMemo(
    () =>
      inboxTabs(folders, extras, countTabs(rows, states, extras)).map((tab) => {
        // Folders share one screen, while a label has its own. A key "folder:7" leads to
        // "folders"; another prefix with 7, on a tab without a dot, leads to "chat-labels/7".
        const path = tab.dot || tab.key.startsWith('folder:') ? 'folders' : 'chat-labels/[id]';
        // The route is checked in its pattern form, with "[id]" still in it, so the id is filled
        // in only afterwards.
        if (!tab.key.includes(':') || !hasRoute(`(app)/${path}`)) return tab;
        const target = path.replace('[id]', tab.key.split(':')[1] ?? '');
        return { ...tab, onLongPress: () => router.push(`/${target}` as Href) };
      }),
    [rows, states, folders, extras, router],
  );
  // Worked out from the tabs that exist now, not just from the stored choice, so it needs the
  // finished list.
  const tab = activeTab({ base, place }, tabs);

  const scroll = useInboxScroll(0);
  const { toTop } = scroll;
  // Tapping the tab in force scrolls to the top and changes nothing else.
  const selectTab = useCallback(
    (key: string) => {
      if (key === tab) return toTop();
      selection();
      // A folder or label is laid over the base filter, which stays as it was and isn't saved.
      if (key.includes(':')) return inbox.setState({ place: key });
      // A plain filter must also clear the place, or the folder chosen before would still be set.
      inbox.setState({ place: null, base: key as InboxFilter });
      // Saving is a convenience: if it fails, the tab has still changed, and only the memory of it
      // is lost.
      userKv.setItem(FILTER_KEY, key).catch(() => {});
    },
    [inbox, tab, toTop],
  );
  // Brings back the saved filter after mounting. Until it has been read, or if reading fails, the
  // store's own base stays in force.
  useEffect(() => {
    userKv.getItem(FILTER_KEY).then(
      (stored) => {
        // The stored text is matched against the known filters, so an absent value or a filter
        // that no longer exists is ignored.
        const known = INBOX_FILTERS.find((filter) => filter === stored);
        if (known) inbox.setState({ base: known });
      },
      () => {},
    );
  }, [inbox]);

  // ------------------------------------------------------------------------------------ what can be done

  const open = (item: InboxItem) => {
    const { id } = item.conversation;
    const state = states.get(id);
    // Read at the moment of the tap, so the lists written back below are the latest ones, not
    // those of the last render.
    const lists = inbox.getState();
    // Returns other rows as they are and copies only the opened one. It runs over both the main
    // list and the archive, as the chat may be in either.
    const seen = (row: InboxItem) => (row.conversation.id === id ? { ...row, isUnread: false } : row);
    // The badges go at once. Coming back, the list reads what the visit really has marked as read.
    inbox.setState({
      ...(state && {
        states: new Map(states).set(id, { ...state, unread: 0, reactions: 0, reactionEmoji: null }),
      }),
      ...(item.isUnread && {
        main: { ...lists.main, rows: lists.main.rows.map(seen) },
        archive: { ...lists.archive, rows: lists.archive.rows.map(seen) },
      }),
    });
    router.push({ pathname: '/(app)/chat/[id]', params: chatParams(item, me) } as unknown as Href);
  };
  // The session is passed as a function, because the ref may be empty now and filled by the time
  // an action runs.
  const { actions, dialogs } = useChatActions(() => session.current, open);

  // Clears the query too; otherwise the list would stay narrowed with no search field in view.
  const closeSearch = () => inbox.setState({ searching: false, query: '' });
  const leaveArchive = () => inbox.setState({ archived: false });
  const openArchive = useCallback(() => inbox.setState({ archived: true }), [inbox]);
  // Needs the focus as well, so that going back on a screen opened from here doesn't close the
  // search underneath.
  useBackLayer(searching && focused, closeSearch);
  // Left out while searching, so the two layers are never active together. In a searched archive,
  // the first step back ends the search and the second leaves the archive.
  useBackLayer(archived && !searching && focused, leaveArchive);

  // The flag drives the spinner of the pull gesture, so it stays set until the load is done.
  const refresh = async () => {
    inbox.setState({ refreshing: true });
    await session.current?.loadInbox();
    inbox.setState({ refreshing: false });
  };

  const markAll = async () => {
    const { error } = await markAllAsRead(me);
    if (error) toast(friendlyError(error.message), 'error');
    // Loads after a failure as well, so the list shows what really is marked as read.
    await session.current?.loadInbox();
  };

  const showInboxMenu = () => {
    // Read when the menu opens, so the label and the action behind it rest on the same value.
    const { hideMuted } = inbox.getState();
    // Counts over the list in view before tab, search and muted chats narrow it. At zero the entry
    // is left out.
    const unread = countUnread(listInView(inbox.getState()).rows);
    sheet.show({
      title: 'Inbox',
      actions: [
        {
          label: hideMuted ? 'Show muted chats' : 'Hide muted chats',
          icon: hideMuted ? 'volume-high-outline' : 'volume-mute-outline',
          onPress: () => inbox.setState({ hideMuted: !hideMuted }),
        },
        { label: 'Archived', icon: 'archive-outline', onPress: openArchive },
        ...(unread
          ? [
              {
                label: `Mark all as read (${unread})`,
                icon: 'checkmark-done-outline',
                onPress: markAll,
              } as const,
            ]
          : []),
      ],
    });
  };

  /** Entries that lead to a screen, as far as it is there. */
  const screens = (entries: (ActionSheetAction & { to: string })[]): ActionSheetAction[] =>
    entries
      .filter(({ to }) => hasRoute(`(app)/${to}`))
      .map(({ to, ...entry }) => ({ ...entry, onPress: () => router.push(`/${to}` as Href) }));

  // Empty if neither screen exists, and then the tab bar gets no add button.
  const organizers = screens([
    { to: 'folders', label: 'Folders', icon: 'folder-outline' },
    { to: 'chat-labels', label: 'Labels', icon: 'pricetags-outline' },
  ]);
  const organiseChats = useCallback(
    () => sheet.show({ title: 'Organise chats', actions: organizers }),
    [sheet],
  );

  // The chat for saved messages is created on first use. Without an id nothing opens.
  const openSaved = async () => {
    const id = await getOrCreateSavedConversation(me);
    const params = { id, title: 'Saved Messages', convType: 'saved' };
    if (id) router.push({ pathname: '/(app)/chat/[id]', params } as unknown as Href);
  };
  // The first three entries depend on their screens being there. Saved Messages is listed
  // regardless, as it opens an ordinary chat.
  const compose = () =>
    sheet.show({
      title: 'New',
      actions: [
        ...screens([
          { to: 'new-dm', label: 'New chat', icon: 'create-outline' },
          { to: 'new-group', label: 'New group', icon: 'people-outline' },
          { to: 'new-channel', label: 'New channel', icon: 'megaphone-outline' },
        ]),
        { label: 'Saved Messages', icon: 'bookmark-outline', onPress: openSaved },
      ],
    });

  // ------------------------------------------------------------------------------------ what shows

  const { accent, accentText } = listAccent(theme);
  // Kept between renders, so the archive is summed up again only when its rows or the user change.
  const summary = useMemo(() => summarizeArchive(archive, me), [archive, me]);
  // Starts with a gap as high as the tab bar, which lies over the list and would otherwise hide
  // the first chat. The search row hands the trimmed query on to the wider search, and the archive
  // row appears only in the "all" tab, with something archived.
  const header = (
    <>
      {isMain && <View style={{ height: scroll.barHeight }} />}
      {query !== '' && hasRoute('(app)/search') && (
        <Pressable
          accessibilityRole="button"
          onPress={() => router.push({ pathname: '/(app)/search', params: { q: query } } as unknown as Href)}
          style={[styles.search, { borderBottomColor: theme.divider }]}
        >
          <Ionicons name="search" size={20} color={accentText} />
          <Text numberOfLines={1} style={[styles.searchText, { color: theme.text }]}>
            Search people and messages for “{query}”
          </Text>
          <Ionicons name="chevron-forward" size={18} color={theme.textMuted} />
        </Pressable>
      )}
      <SnoozeBanner me={me} />
      {isMain && tab === 'all' && summary.count > 0 && (
        <ArchivedChatsRow {...summary} compact={compact} onPress={openArchive} />
      )}
    </>
  );

  // The tabs and round buttons come after the list, so they lie on top of it. The tab bar reports
  // its measured height, which sets the gap in the list's header. The button to the top sits at
  // 92, 12 above the compose button, and drops to 24 when that one is hidden.
  return (
    <View style={[styles.fill, { backgroundColor: theme.surface }]}>
      <InboxHeader
        onMenu={showInboxMenu}
        onSearch={() => inbox.setState({ searching: true })}
        onCloseSearch={closeSearch}
        onLeaveArchive={leaveArchive}
        onScan={() => router.push('/scan-qr' as Href)}
      />
      <View style={styles.area}>
        <InboxList
          tab={tab}
          header={header}
          scroll={scroll}
          actions={actions}
          onLoadMore={() => session.current?.loadMore()}
          onRefresh={refresh}
        />
        {isMain && (
          <Animated.View
            onLayout={({ nativeEvent }) => scroll.measureBar(nativeEvent.layout.height)}
            style={[styles.tabs, scroll.barStyle]}
          >
            <FolderTabs
              tabs={tabs}
              activeKey={tab}
              onSelect={selectTab}
              onAdd={organizers.length ? organiseChats : undefined}
              accent={accent}
              accentText={accentText}
            />
          </Animated.View>
        )}
        {scroll.isFarDown && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Back to the top"
            onPress={toTop}
            style={[
              styles.round,
              styles.toTop,
              {
                bottom: isMain ? 92 : 24,
                backgroundColor: theme.surfaceElevated,
                borderColor: theme.divider,
              },
            ]}
          >
            <Ionicons name="arrow-up" size={22} color={theme.text} />
          </Pressable>
        )}
        {isMain && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="New chat, group or channel"
            onPress={compose}
            style={({ pressed }) => [
              styles.round,
              styles.compose,
              { backgroundColor: accent, opacity: pressed ? 0.85 : 1 },
            ]}
          >
            <Ionicons name="add" size={30} color={textOn(accent)} />
          </Pressable>
        )}
      </View>
      {dialogs}
    </View>
  );
}

/**
 * The two round buttons share a centre line: 16 plus half of 56 and 22 plus half of 44 both put it
 * 44 from the right edge. Changing a width means changing its right offset too.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  // What slides out of it at the top goes under the header.
  area: { flex: 1, overflow: 'hidden' },
  tabs: { position: 'absolute', top: 0, left: 0, right: 0 },
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    minHeight: 52,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  searchText: { flex: 1, fontSize: 15 },
  round: {
    position: 'absolute',
    right: 16,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  toTop: {
    right: 22,
    width: 44,
    height: 44,
    borderWidth: StyleSheet.hairlineWidth,
    boxShadow: '0 2px 8px rgba(0, 0, 0, 0.18)',
  },
  compose: { bottom: 24, width: 56, height: 56, boxShadow: '0 4px 14px rgba(0, 0, 0, 0.28)' },
});
