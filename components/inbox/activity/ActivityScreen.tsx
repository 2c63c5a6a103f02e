/*
 * Shows a paged activity list that reloads whenever the screen gains focus. A load finds the
 * signed-in user, then the profile, then the first page of the feed, and replaces what is held;
 * reaching the end of the list asks for items older than the last one and appends them. Both paths
 * draw their tokens from the same `requests`, so an answer overtaken by a newer request is
 * dropped. An item then becomes a row with a badge, a sentence and perhaps a preview, and a tap
 * leads to its story or its chat.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useLatest } from '@/lib/async/latest';
import type { IconName } from '@/lib/look/icons';
import { space, useTheme } from '@/lib/look/theme';
import { hasRoute } from '@/lib/navigation/routeTable';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { getCurrentUser } from '@/lib/user/session';
import { type ActivityItem, getActivityFeed } from '@/queries/inbox/activity';
import { getProfile } from '@/queries/people/users';
import { isChatClosed, loadChatExtras } from '@/services/chat/chatExtras';

/** Reactions, mentions, story views and missed calls in one list. */
export function ActivityScreen() {
  const router = useRouter();
  const theme = useTheme();
  const requests = useLatest();
  // Whose feed is on screen, kept by `load` so that `loadMore` can ask for the next page without
  // looking up session and profile again. It is a ref because nothing drawn depends on it. While
  // it is `null`, paging does nothing.
  const person = useRef<{ id: string; username?: string | null } | null>(null);
  // `null` means no load has finished yet and shows the loader; an empty array means there is
  // nothing to list and shows the empty state.
  const [items, setItems] = useState<ActivityItem[] | null>(null);
  const [hasMore, setHasMore] = useState(true);
  const [paging, setPaging] = useState(false);

  const load = useCallback(async () => {
    const isLatest = requests.start();
    // The chat extras are awaited here, though their result is not used, because the rows ask
    // `isChatClosed` while they render and need that data before the items arrive.
    const [{ data: current }] = await Promise.all([getCurrentUser(), loadChatExtras()]);
    const id = current.user?.id;
    // A failed profile lookup counts as no profile: the feed is still fetched, just without a
    // username.
    const profile = id ? await getProfile(id).catch(() => null) : null;
    const page = id ? await getActivityFeed(id, profile?.data?.username) : { items: [], hasMore: false };
    // Checked after the last await and before the first write, so that the person, the items and
    // the paging state change together or not at all.
    if (!isLatest()) return;
    person.current = id ? { id, username: profile?.data?.username } : null;
    setItems(page.items);
    setHasMore(page.hasMore);
    // A `loadMore` overtaken by this load returns before it clears the flag itself. Without this
    // line `paging` would stay true and block further pages.
    setPaging(false);
  }, [requests]);

  // The inner function has a block body so that the promise of `load` is not returned, since a
  // focus effect may return nothing but a cleanup function.
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const refresh = useRefresh(load);

  const loadMore = async () => {
    const last = items?.at(-1);
    // The list can report its end again while a page is still on its way, and also while it is
    // empty. In both cases there is nothing to ask for: the first is caught by `paging`, the
    // second by the missing last item.
    if (paging || !hasMore || !person.current || !last) return;
    setPaging(true);
    const isLatest = requests.start();
    const { id, username } = person.current;
    const page = await getActivityFeed(id, username, { before: last.timestamp });
    if (!isLatest()) return;
    // Pages may overlap at the boundary timestamp, and the list uses the ids as keys, so known ids
    // are skipped: holding a, b and receiving b, c gives a, b, c. The updater form works on the
    // list as it stands when the page is applied.
    setItems((held) => {
      const known = new Set(held?.map((item) => item.id));
      return [...(held ?? []), ...page.items.filter((item) => !known.has(item.id))];
    });
    // An empty page ends the paging whatever its `hasMore` says, because the last timestamp would
    // not move and the same request would be repeated.
    setHasMore(page.hasMore && page.items.length > 0);
    setPaging(false);
  };

  // The story wins if the item has one and its route exists. Otherwise the item opens its chat,
  // even when it also carries a story id; with neither, a tap does nothing.
  const open = ({ storyId, conversationId }: ActivityItem) => {
    if (storyId && hasRoute('(app)/story-viewers/[storyId]'))
      router.push({ pathname: '/(app)/story-viewers/[storyId]', params: { storyId } } as never);
    else if (conversationId)
      router.push({ pathname: '/(app)/chat/[id]', params: { id: conversationId, title: 'Chat' } } as never);
  };

  return (
    <Screen>
      <FlatList
        data={items ?? []}
        keyExtractor={(item) => item.id}
        contentContainerStyle={{ flexGrow: 1 }}
        onEndReached={loadMore}
        onEndReachedThreshold={0.5}
        refreshControl={refresh}
        ListEmptyComponent={
          items ? (
            <EmptyState
              icon="notifications-outline"
              title="No activity yet"
              body="Reactions, mentions, story views and missed calls will appear here"
            />
          ) : (
            <ZelkoLoader style={{ flex: 1 }} />
          )
        }
        ListFooterComponent={
          paging ? <Text style={[styles.footer, { color: theme.textMuted }]}>Loading…</Text> : undefined
        }
        renderItem={({ item }) => <ActivityRow item={item} onPress={() => open(item)} />}
      />
    </Screen>
  );
}

/**
 * Reactions are left out because their badge shows the emoji itself. The `Record` type makes a new
 * kind of activity fail to compile until it has an icon here.
 */
const BADGES: Record<Exclude<ActivityItem['kind'], 'reaction'>, IconName> = {
  mention: 'at',
  story_view: 'eye',
  missed_call: 'call',
};

/**
 * The last line serves the one kind left after the three tests, a missed call. A `callType` other
 * than `'video'`, a missing one included, reads as a voice call.
 */
function lineOf({ kind, actor, emoji, callType }: ActivityItem): string {
  const name = personName(actor);
  if (kind === 'reaction') return `${name} reacted ${emoji} to your message`;
  if (kind === 'mention') return `${name} mentioned you`;
  if (kind === 'story_view') return `${name} viewed your story`;
  return `Missed ${callType === 'video' ? 'video' : 'voice'} call from ${name}`;
}

/**
 * For a closed chat the preview becomes an empty string, which also removes its line from the
 * layout; the sentence and the time still show. `BADGES[kind]` compiles because the reaction
 * branch has been taken out before it.
 */
function ActivityRow({ item, onPress }: { item: ActivityItem; onPress: () => void }) {
  const theme = useTheme();
  const { kind, actor, emoji, timestamp, conversationId } = item;
  // A chat behind a closed PIN keeps its words to itself.
  const preview = conversationId && isChatClosed(conversationId) ? '' : item.preview;
  return (
    <Pressable
      onPress={onPress}
      accessibilityRole="button"
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: theme.surfaceMuted }]}
    >
      <View>
        <Avatar url={actor?.avatar_url} name={personName(actor)} size={44} />
        <View
          style={[
            styles.badge,
            {
              borderColor: theme.surface,
              backgroundColor: kind === 'missed_call' ? theme.danger : theme.purple,
            },
          ]}
        >
          {kind === 'reaction' ? (
            <Text style={styles.emoji}>{emoji}</Text>
          ) : (
            <Ionicons name={BADGES[kind]} size={11} color="#FFFFFF" />
          )}
        </View>
      </View>
      <View style={styles.texts}>
        <Text style={[styles.line, { color: theme.text }]} numberOfLines={2}>
          {lineOf(item)}
        </Text>
        {!!preview && (
          <Text style={[styles.preview, { color: theme.textMuted }]} numberOfLines={1}>
            {preview}
          </Text>
        )}
        <Text style={[styles.time, { color: theme.textMuted }]}>{formatInboxTime(timestamp)}</Text>
      </View>
    </Pressable>
  );
}

/**
 * The badge is a circle, 22 wide with a radius of 11, and its negative offsets let it hang over
 * the corner of the avatar. Its border takes the surface colour to set it apart from the picture.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.m, paddingHorizontal: space.l, paddingVertical: 10 },
  badge: {
    position: 'absolute',
    right: -4,
    bottom: -3,
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 10 },
  texts: { flex: 1, gap: 1 },
  line: { fontSize: 15, lineHeight: 20 },
  preview: { fontSize: 13.5, fontStyle: 'italic' },
  time: { fontSize: 12.5 },
  footer: { textAlign: 'center', padding: space.l },
});
