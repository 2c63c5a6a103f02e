/*
 * Lists the person's starred messages and opens the chat at the one pressed. Each time the screen
 * gains focus the first page is loaded anew and replaces the list; reaching the end adds older
 * pages. A ref holds the paging state, and swapping its object for a new one is what makes a
 * further page still under way outdated. Until the first page has come a loader stands in for the
 * list.
 */
import { FlashList } from '@shopify/flash-list';
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { pinPreview } from '@/components/chat/pins/pinPreview';
import { MessageHit } from '@/components/message/bubbles/MessageHit';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useLatest } from '@/lib/async/latest';
import { space, type, useTheme } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { getStarredMessages, STARRED_PAGE_SIZE, type StarredItem } from '@/queries/chat/stars';

/**
 * A channel counts as a group. A missing kind does not, so such a chat is shown as a direct
 * message.
 */
const isGroup = (kind?: string) => kind === 'group' || kind === 'channel';

/** Every message that I starred, in all chats, the newest star first. */
export function StarredScreen() {
  const router = useRouter();
  const theme = useTheme();
  const requests = useLatest();
  // Null means that the first page hasn't come yet; an empty list shows the hint on how to star.
  const [items, setItems] = useState<StarredItem[] | null>(null);
  const [loadingMore, setLoadingMore] = useState(false);
  // A ref rather than state, because loadMore can be called again before the next render and must
  // see `isLoading` at once.
  const paging = useRef({ me: '', hasMore: true, isLoading: false });

  useFocusEffect(
    useCallback(() => {
      // Taken before the first wait, so that if focus comes twice in quick succession only the
      // later load fills the list.
      const isLatest = requests.start();
      const load = async () => {
        const { data: session } = await getCurrentUser();
        if (!session.user) return;
        const { data } = await getStarredMessages(session.user.id);
        if (!isLatest()) return;
        const hasMore = data?.length === STARRED_PAGE_SIZE;
        // A new object, not a change to the old one: loadMore compares objects to learn whether
        // its list is still the current one.
        paging.current = { me: session.user.id, hasMore, isLoading: false };
        setItems(data ?? []);
      };
      load();
    }, [requests]),
  );

  async function loadMore() {
    const state = paging.current;
    // Pages go by the star's own time, not by the time of the message.
    const before = items?.at(-1)?.created_at;
    if (state.isLoading || !state.hasMore || !state.me || !before) return;
    // Set before the wait, so a second call in the meantime returns early.
    state.isLoading = true;
    setLoadingMore(true);
    const { data } = await getStarredMessages(state.me, { before });
    // The screen was loaded anew while this page was on its way. Adding it now could leave a gap
    // between the new first page and these older stars.
    if (state !== paging.current) return;
    state.isLoading = false;
    state.hasMore = data?.length === STARRED_PAGE_SIZE;
    setLoadingMore(false);
    setItems((held) => {
      // Stars already held are skipped, since the ids serve as list keys and must not repeat.
      const known = new Set(held?.map(({ id }) => id));
      return [...(held ?? []), ...(data ?? []).filter(({ id }) => !known.has(id))];
    });
  }

  // `msg` carries the message's id to the chat. A title that turns out empty or missing becomes
  // "Chat".
  const open = ({ id, conversation_id, conversations: chat, users }: NonNullable<StarredItem['message']>) => {
    const title = isGroup(chat?.type) ? chat?.name : users?.display_name || users?.username;
    router.push({
      pathname: '/(app)/chat/[id]',
      params: { id: conversation_id, msg: id, title: title || 'Chat' },
    } as never);
  };

  if (!items)
    return (
      <Screen style={styles.loading}>
        <ZelkoLoader />
      </Screen>
    );
  // A star whose message is null draws nothing, but it stays in the data and its time still counts
  // for paging.
  return (
    <Screen>
      <FlashList
        data={items}
        keyExtractor={(item) => item.id}
        onEndReached={loadMore}
        onEndReachedThreshold={0.5}
        renderItem={({ item: { message } }) =>
          message && (
            <MessageHit
              person={message.users}
              context={
                isGroup(message.conversations?.type)
                  ? message.conversations?.name || 'Group'
                  : 'Direct message'
              }
              text={pinPreview(message)}
              lines={2}
              at={message.created_at}
              icon="star"
              iconColor="#F59E0B"
              onPress={() => open(message)}
            />
          )
        }
        ListEmptyComponent={
          <EmptyState
            icon="star-outline"
            title="No starred messages"
            body="Long-press any message and tap Star to bookmark it for later"
          />
        }
        ListFooterComponent={
          loadingMore ? <Text style={[styles.more, { color: theme.textMuted }]}>Loading…</Text> : null
        }
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  loading: { justifyContent: 'center' },
  more: { ...type.small, textAlign: 'center', padding: space.l },
});
