/*
 * Searches the messages of one chat in a sheet and opens the chosen one in its chat. Whether the
 * sheet is open stands in the group store as `searching`, while the typed text belongs to the
 * inner component and is gone once the sheet closes. The text passes through three stages: as
 * typed, trimmed, and settled, and only the settled one is sent to the backend. Choosing a hit
 * closes the sheet first and then either returns to the chat underneath or opens it anew.
 */
import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { MessageHit } from '@/components/message/bubbles/MessageHit';
import { EmptyState } from '@/components/ui/EmptyState';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useSettled } from '@/components/ui/load/useSettled';
import { TextField } from '@/components/ui/TextField';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { jumpInOpenChat } from '@/lib/chat/chatJump';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { CONVERSATION_SEARCH_LIMIT, type ConversationHit, searchConversation } from '@/queries/chat/search';
import { isAboveChat } from '@/services/start/navigation';
import { CategorySheet } from './CategorySheet';
import { nameOfGroup, useGroup, useGroupStore } from './groupStore';

/**
 * Counted after trimming, so "a " is still one letter and too short. The limit holds both for
 * asking and for showing.
 */
const SHORTEST = 2;

/** Finds a message of this chat and leads to it. */
export function ChatSearchSheet({ focused }: { focused: boolean }) {
  const store = useGroupStore();
  // Kept in the store because it is set from elsewhere: the header opens the sheet with it, and
  // choosing a hit closes it.
  const visible = useGroup((group) => group.searching);
  const id = useGroup((group) => group.id);
  const kind = useGroup((group) => group.chat.type);
  return (
    <CategorySheet
      visible={visible}
      onClose={() => store.setState({ searching: false })}
      title={`Search this ${kind === 'channel' ? 'channel' : 'group'}`}
      icon="search"
      color={theme.purple}
      scroll={false}
      backActive={focused}
    >
      {/* Made anew each time, so that it opens empty. */}
      {visible && (
        <ChatLock conversationId={id}>
          <ChatSearch />
        </ChatLock>
      )}
    </CategorySheet>
  );
}

/**
 * Field and results in one. It is mounted only while the sheet is visible and inside `ChatLock`,
 * so its query belongs to what the lock guards.
 */
function ChatSearch() {
  const router = useRouter();
  const navigation = useNavigation();
  const colors = useSurfaceColors();
  const store = useGroupStore();
  const { id, me, chat } = useGroup((group) => group);
  const [text, setText] = useState('');
  const query = text.trim();
  const isSearch = query.length >= SHORTEST;
  // Lags behind `query` while someone is typing. It is the settled text that goes into the key and
  // the request, so that they match each other.
  const asked = useSettled(query);
  // The key holds the chat and the text, which keeps the answers for different searches apart.
  // Nothing is asked while the settled text is too short.
  const found = useLoadOnce(['chat-search', id, asked], () => searchConversation(id, asked), {
    enabled: asked.length >= SHORTEST,
    keepShown: true,
  });
  // Goes by the text as it is now, not by the settled one: shortening "ab" to "a" empties the list
  // at once, even if the answer for "ab" is still at hand.
  const hits = (isSearch && found.data) || [];
  // Counts the wait before the request too. Without `asked !== query`, an empty list would say
  // that no messages match before the new text had even been asked for.
  const searching = isSearch && (asked !== query || found.isReading);

  const open = (hit: ConversationHit) => {
    // Comes before the navigation, so that the sheet isn't still open when someone returns to this
    // screen.
    store.setState({ searching: false });
    // The order matters: the jump is tried only if this screen lies above the chat. If the chat
    // takes it, going back is enough and no second copy of the chat is stacked up. In the other
    // cases the chat is pushed with the message in `msg`.
    if (isAboveChat(navigation, id) && jumpInOpenChat(id, hit.id)) return router.back();
    router.push({
      pathname: '/(app)/chat/[id]',
      params: { id, title: nameOfGroup({ chat }), msg: hit.id, convType: chat.type ?? undefined },
    });
  };

  return (
    <View style={styles.fill}>
      <TextField
        icon="search"
        value={text}
        onChangeText={setText}
        placeholder="Search messages"
        returnKeyType="search"
        autoFocus
        clearable
        style={styles.field}
      />
      <FlatList
        data={hits}
        keyExtractor={(hit) => hit.id}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item }) => (
          <MessageHit
            person={item.users}
            called={item.sender_id === me ? 'You' : personName(item.users, 'Member')}
            text={item.content ?? ''}
            lines={2}
            at={item.created_at}
            icon="chevron-forward"
            iconColor={colors.muted}
            hint="Shows it in the chat"
            onPress={() => open(item)}
          />
        )}
        ListEmptyComponent={
          searching ? (
            <ZelkoLoader style={styles.loader} />
          ) : (
            <EmptyState
              icon="search-outline"
              title={
                !isSearch
                  ? 'Type at least two letters.'
                  : found.error
                    ? 'Could not search right now. Try again.'
                    : 'No messages match.'
              }
            />
          )
        }
        ListFooterComponent={
          hits.length >= CONVERSATION_SEARCH_LIMIT ? (
            <Text style={[styles.note, { color: colors.muted }]}>
              Showing the newest {CONVERSATION_SEARCH_LIMIT}. Type more to narrow it down.
            </Text>
          ) : undefined
        }
      />
    </View>
  );
}

/**
 * `field` brings its own side margin, since a sheet with `scroll` off puts no padding around its
 * content.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  field: { marginHorizontal: space.l, marginBottom: space.s },
  loader: { marginTop: space.xxl },
  note: { ...type.small, textAlign: 'center', padding: space.l },
});
