/*
 * Sets up the home screen around one inbox store that lives as long as the screen. InboxScreen
 * creates the store and provides it, Inbox lays out header, list, tabs, buttons and drawer over
 * it, and useSession opens a session on it and closes it again. Two flags in the store,
 * `searching` and `archived`, decide which form the screen takes. Handlers reach the session
 * through a ref at the moment they are called, since it doesn't exist yet during the first render.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createInboxStore, InboxContext, useInbox, useInboxStore } from '@/components/inbox/open/inboxStore';
import { type InboxSession, openInbox } from '@/components/inbox/open/openInbox';
import { useChatActions } from '@/components/inbox/rows/useChatActions';
import { HeaderStories } from '@/components/inbox/stories/Stories';
import { STORY_RAIL_HEIGHT } from '@/components/inbox/stories/StoryRail';
import { radius, textOn, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { MovingView } from '@/platform/motion';
import { HamburgerDrawer } from './HamburgerDrawer';
import { InboxHeader } from './InboxHeader';
import { InboxList } from './InboxList';
import { QuickBar, useActiveTab, useStoredFilter } from './QuickBar';
import { useInboxActions } from './useInboxActions';
import { useInboxScroll } from './useInboxScroll';
import { useSetupSteps } from './useSetupSteps';

/** The home list of chats. */
export function InboxScreen() {
  // Passes the function itself, so React calls it for the first render and keeps the store for
  // later ones. Calling it here would build a new store on each render.
  const [inbox] = useState(createInboxStore);
  return (
    <InboxContext value={inbox}>
      <Stack.Screen options={{ headerShown: false }} />
      <Inbox />
    </InboxContext>
  );
}

// Follows neither rows nor counts: a new message redraws what shows them, not the whole screen.
function Inbox() {
  const router = useRouter();
  const theme = useTheme();
  const inbox = useInboxStore();
  // useSession depends on the identity of this function: a different one closes the session and
  // opens another.
  const onStart = useSetupSteps();
  const [drawerOpen, setDrawerOpen] = useState(false);
  const profile = useInbox((state) => state.profile);
  const tab = useActiveTab();
  const searching = useInbox((state) => state.searching);
  const archived = useInbox((state) => state.archived);
  // Stories, tabs and the compose button appear only when this is true; a search hides them even
  // when it covers the main list.
  const isMain = !searching && !archived;
  // The string tells the four states of the flags apart: "false true" is the archive, "true true"
  // a search within it. Outside the main list there is no rail, hence a height of 0.
  const scroll = useInboxScroll(isMain ? STORY_RAIL_HEIGHT : 0, `${searching} ${archived}`);
  useStoredFilter();
  const { session, focused } = useSession(onStart);

  // Clears the text together with the flag, because the list filters by `query` whether or not the
  // search is open. `archived` stays as it is, so a search begun in the archive leads back there.
  const closeSearch = () => inbox.setState({ searching: false, query: '' });
  const leaveArchive = () => inbox.setState({ archived: false });
  // At most one of these two layers is active. In a search within the archive, the first step back
  // closes the search and the next one leaves the archive. Neither is active while another screen
  // has the focus.
  useBackLayer(searching && focused, closeSearch);
  useBackLayer(archived && !searching && focused, leaveArchive);

  // Gets a function instead of `session.current`, whose value at render time would be null at
  // first and could be out of date later.
  const { open, showInboxMenu, openSaved, compose } = useInboxActions(() => session.current);
  const { actions, dialogs } = useChatActions(() => session.current, open);

  // Both callbacks keep their identity, because the list uses them in memos and in the effect that
  // loads more. Without a session they do nothing.
  const refresh = useCallback(async () => session.current?.loadInbox(), []);
  const loadMore = useCallback(() => void session.current?.loadMore(), []);

  return (
    <View style={[styles.fill, { backgroundColor: theme.surface }]}>
      <InboxHeader
        onMenu={() => setDrawerOpen(true)}
        onMenuHold={showInboxMenu}
        onSearch={() => inbox.setState({ searching: true })}
        onCloseSearch={closeSearch}
        onLeaveArchive={leaveArchive}
        onScan={() => router.push('/scan-qr')}
        stack={
          isMain && scroll.railIsAway && <HeaderStories offset={scroll.offset} onPress={scroll.showRail} />
        }
      />
      <View style={styles.area}>
        <InboxList
          tab={tab}
          hasRail={isMain}
          scroll={scroll}
          actions={actions}
          onLoadMore={loadMore}
          onRefresh={refresh}
        />
        {isMain && (
          <MovingView
            onLayout={({ nativeEvent }) => scroll.measureBar(nativeEvent.layout.height)}
            style={[styles.tabs, scroll.barStyle]}
          >
            <QuickBar tab={tab} onReselect={scroll.toTop} />
          </MovingView>
        )}
        {scroll.isFarDown && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Back to the top"
            onPress={scroll.toTop}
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
              { backgroundColor: theme.purple, opacity: pressed ? 0.85 : 1 },
            ]}
          >
            <Ionicons name="add" size={30} color={textOn(theme.purple)} />
          </Pressable>
        )}
      </View>
      {dialogs}
      <HamburgerDrawer
        visible={drawerOpen}
        onClose={() => setDrawerOpen(false)}
        onSaved={openSaved}
        profile={profile}
      />
    </View>
  );
}

/** Keeps the list current for as long as the screen exists, and tells it when it is in view. */
function useSession(onStart: Parameters<typeof openInbox>[1]) {
  // Comes from the context, so this hook works only below InboxScreen's provider.
  const inbox = useInboxStore();
  // A ref, so that opening or closing a session causes no redraw. It is null before the effect
  // below has run and after its cleanup.
  const session = useRef<InboxSession>(null);
  // State and not a ref, because the back layers must be worked out again when the focus changes.
  const [focused, setFocused] = useState(false);

  // Stands before the focus effect on purpose: effects run in order, so on mount the session is
  // there when the focus is first reported to it.
  useEffect(() => {
    const opened = openInbox(inbox, onStart);
    session.current = opened;
    return () => {
      // Emptied before closing, so a late tap or scroll finds no session instead of a closed one.
      session.current = null;
      opened.close();
    };
  }, [inbox, onStart]);

  // The empty dependency list matters: useFocusEffect runs again for each new callback, and the
  // state set inside would then cause one redraw after another.
  useFocusEffect(
    useCallback(() => {
      setFocused(true);
      session.current?.setFocused(true);
      return () => {
        setFocused(false);
        // When the screen unmounts, the cleanup above has already emptied the ref, and `?.` skips
        // the call.
        session.current?.setFocused(false);
      };
    }, []),
  );

  return { session, focused };
}

/**
 * The two round buttons share a centre line: 22 + 44 / 2 and 16 + 56 / 2 both give 44 from the
 * right edge. On the main list the upper one stands at 92, which is 24 + 56 plus a gap of 12.
 * `toTop` must follow `round` in the style list for its `right` to win.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  // What slides out of it at the top goes under the header.
  area: { flex: 1, overflow: 'hidden' },
  tabs: { position: 'absolute', top: 0, left: 0, right: 0 },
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
