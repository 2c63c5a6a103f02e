/*
 * Lists unsent drafts together with the name and picture of their chats, and lets a draft be
 * opened or discarded. On focus the rows are built afresh by joining the stored drafts with the
 * inbox, after the chat extras are there to tell which chats are closed. A discard takes the row
 * off the screen first, clears the stored draft and then loads again, so the list ends up matching
 * the store.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { ChatAvatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useLatest } from '@/lib/async/latest';
import { space, useTheme } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { getConvDisplayName, getInbox } from '@/queries/chat/conversations';
import { isChatClosed, loadChatExtras, peekChatExtras, refreshChatExtras } from '@/services/chat/chatExtras';
import { clearDraft, getAllDrafts } from '@/services/chat/drafts';

/**
 * One draft with what its row needs for drawing and for opening the chat, so that rendering needs
 * no further lookups.
 */
interface DraftRow {
  conversationId: string;
  text: string;
  name: string;
  type: string;
  avatarUrl: string | null;
}

/** The chats that hold something unsent. A chat behind a closed PIN keeps its draft to itself. */
async function loadRows(me: string): Promise<DraftRow[]> {
  // Only they tell which chats are closed.
  await loadChatExtras();
  // If the loaded extras carry no user id, they are refreshed for this user. This has to finish
  // before `isChatClosed` is asked below, or the filter would decide without that data.
  if (!peekChatExtras().userId) await refreshChatExtras(me);
  const drafts = await getAllDrafts();
  // Without drafts the inbox is not fetched at all.
  if (!drafts.size) return [];
  const chats = new Map((await getInbox(me)).map(({ conversation }) => [conversation.id, conversation]));
  // `flatMap` filters and converts in one pass: an empty array drops the draft, a single object
  // keeps it.
  return [...drafts]
    .flatMap(([conversationId, text]) => {
      const chat = chats.get(conversationId);
      // A draft is left out when its chat is not in the inbox, as there would be no name to show,
      // and when the chat is closed. It is merely hidden; the stored text stays.
      if (!chat || isChatClosed(conversationId)) return [];
      // In a direct chat the picture is that of the first member who is not me. Other types have
      // no partner and use the chat's own picture.
      const partner = chat.type !== 'dm' ? null : chat.conv_members.find(({ user_id }) => user_id !== me);
      // With `||` an empty picture address falls through to the chat's own, which `??` would not
      // do.
      const avatarUrl = partner?.users?.avatar_url || chat.avatar_url;
      return { conversationId, text, name: getConvDisplayName(chat, me), type: chat.type, avatarUrl };
    })
    .sort((a, b) => a.name.localeCompare(b.name));
}

export function DraftsScreen() {
  const router = useRouter();
  const theme = useTheme();
  const requests = useLatest();
  // `null` until the first load is done, which shows the loader; an empty array shows the empty
  // state.
  const [rows, setRows] = useState<DraftRow[] | null>(null);

  const load = useCallback(async () => {
    const isLatest = requests.start();
    const { data } = await getCurrentUser();
    // Without a user the rows stay as they are, so a screen that has loaded nothing keeps its
    // loader.
    if (!data.user) return;
    const found = await loadRows(data.user.id);
    if (isLatest()) setRows(found);
  }, [requests]);

  // Loading on focus rather than on mount picks up drafts that were written, sent or emptied in a
  // chat opened from here.
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const discardDraft = async (conversationId: string) => {
    // The row goes at once, without waiting for the store. If nothing has loaded yet, `?? null`
    // keeps the state at `null` instead of `undefined`.
    setRows((held) => held?.filter((row) => row.conversationId !== conversationId) ?? null);
    await clearDraft(conversationId);
    // Must follow the awaited `clearDraft`; started earlier, the load could read the draft again
    // and bring the row back.
    load();
  };

  return (
    <Screen>
      <FlatList
        data={rows ?? []}
        keyExtractor={(row) => row.conversationId}
        contentContainerStyle={styles.list}
        ListEmptyComponent={
          rows ? (
            <EmptyState
              icon="document-text-outline"
              title="No drafts"
              body="Anything you type in a chat without sending shows up here."
            />
          ) : (
            <ZelkoLoader style={{ flex: 1 }} />
          )
        }
        renderItem={({ item }) => (
          <Pressable
            style={({ pressed }) => [styles.row, pressed && { backgroundColor: theme.surfaceMuted }]}
            accessibilityRole="button"
            onPress={() =>
              router.push({
                pathname: '/(app)/chat/[id]',
                params: { id: item.conversationId, title: item.name },
              } as never)
            }
          >
            <ChatAvatar type={item.type} url={item.avatarUrl} name={item.name} size={46} />
            <View style={styles.texts}>
              <Text style={[styles.name, { color: theme.text }]} numberOfLines={1}>
                {item.name}
              </Text>
              <Text style={[styles.text, { color: theme.textMuted }]} numberOfLines={2}>
                <Text style={[styles.label, { color: theme.purple }]}>Draft: </Text>
                {item.text}
              </Text>
            </View>
            <IconButton
              icon="close-circle"
              label={`Discard the draft in ${item.name}`}
              onPress={() => discardDraft(item.conversationId)}
            />
          </Pressable>
        )}
      />
    </Screen>
  );
}

/**
 * `flexGrow` on the list's content lets the loader and the empty state fill the screen although
 * there are no rows.
 */
const styles = StyleSheet.create({
  list: { flexGrow: 1, paddingVertical: space.s },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.m,
    paddingHorizontal: space.l,
  },
  texts: { flex: 1 },
  name: { fontSize: 16, fontWeight: '600' },
  text: { fontSize: 14, lineHeight: 19 },
  label: { fontWeight: '700' },
});
