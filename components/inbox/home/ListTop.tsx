/*
 * Stacks the parts that scroll away above the first chat: stories, a gap for the tabs, a link to
 * the wider search, the snooze banner, and the archive row with the sponsored pick. The flags and
 * the query in the inbox store, together with the chosen tab, decide which of them appear. Tapping
 * the archive row only sets a flag in that store, and the screen changes its form in answer.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useCallback, useMemo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { summarizeArchive } from '@/components/inbox/open/inboxModel';
import { useInbox, useInboxStore } from '@/components/inbox/open/inboxStore';
import { ArchivedChatsRow } from '@/components/inbox/rows/ArchivedChatsRow';
import { listAccent } from '@/components/inbox/rows/ChatRow';
import { Stories } from '@/components/inbox/stories/Stories';
import { Arrow } from '@/components/ui/Arrow';
import { space, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import type { InboxItem } from '@/queries/chat/conversations';
import { SnoozeBanner } from './SnoozeBanner';
import { useSponsoredPick } from './useSponsoredPick';

/**
 * `hasRail` and `barHeight` come from the screen, which lays the tabs over the list. Without a gap
 * of that height they would cover the first rows.
 */
interface ListTopProps {
  tab: string;
  /** Whether the stories stand above everything else. */
  hasRail: boolean;
  /** The room that the tabs need. */
  barHeight: number;
  onOpenChat: (item: InboxItem) => void;
}

/** What stands above the first chat and scrolls with the list. */
export function ListTop({ tab, hasRail, barHeight, onOpenChat }: ListTopProps) {
  const me = useInbox((inbox) => inbox.me);
  const isMain = useInbox((inbox) => !inbox.searching && !inbox.archived);
  // Called on every tab, as a hook can't depend on a condition; the result is placed only under
  // 'all' on the main list.
  const sponsored = useSponsoredPick(me);
  return (
    <>
      {hasRail && <Stories onOpenChat={onOpenChat} />}
      {isMain && <View style={{ height: barHeight }} />}
      <GlobalSearch />
      <SnoozeBanner me={me} />
      {isMain && tab === 'all' && (
        <>
          <Archive me={me} />
          {sponsored}
        </>
      )}
    </>
  );
}

/**
 * Draws nothing when the summary counts 0, so an empty archive leaves no row behind.
 */
function Archive({ me }: { me: string }) {
  const inbox = useInboxStore();
  const { compact_inbox: compact } = usePrefs();
  // Reads the archive's own rows, which the store keeps apart, while the main list is on show.
  const rows = useInbox((state) => state.archive.rows);
  const states = useInbox((state) => state.states);
  // Worked out again only when rows, user or states change; switching the compact setting reuses
  // the last summary.
  const summary = useMemo(() => summarizeArchive(rows, me, states), [rows, me, states]);
  const open = useCallback(() => inbox.setState({ archived: true }), [inbox]);
  return summary.count ? <ArchivedChatsRow {...summary} compact={compact} onPress={open} /> : null;
}

/** The way from a name that isn't among the chats to everybody and every message. */
function GlobalSearch() {
  const router = useRouter();
  const theme = useTheme();
  // Spaces alone count as no search, and " ana " is passed on as "ana".
  const query = useInbox((inbox) => inbox.query).trim();
  if (!query) return null;
  // `as const` keeps the path a literal type, which the router's typed routes can check; as a
  // plain string it would lose that.
  const target = { pathname: '/(app)/search', params: { q: query } } as const;
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => router.push(target)}
      style={[styles.search, { borderBottomColor: theme.divider }]}
    >
      <Ionicons name="search" size={20} color={listAccent(theme).accentText} />
      <Text numberOfLines={1} style={[styles.text, { color: theme.text }]}>
        Search people and messages for “{query}”
      </Text>
      <Arrow name="chevron-forward" size={18} color={theme.textMuted} />
    </Pressable>
  );
}

/**
 * `flex: 1` on the text keeps the arrow at the end of the row, and a long query is cut off before
 * it.
 */
const styles = StyleSheet.create({
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    minHeight: 52,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  text: { flex: 1, fontSize: 15 },
});
