/*
 * Turns the parameters of a chat's address into a `ChatScreen`, first finding out the kind of chat
 * if the address doesn't tell it. The search tries the kept look of the chat, then the server, and
 * gives up after a short wait; until then only the title is shown. Whatever the outcome, the chat
 * screen opens.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ChatScreen } from '@/components/chat/ChatScreen';
import type { ChatParams } from '@/components/chat/open/chatStore';
import { space, type, useTheme } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { getChatKind } from '@/queries/chat/chatFacts';
import { loadChatLook, peekChatLook } from '@/services/chat/chatLook';

const PATIENCE_MS = 2000;

/** Finds out what kind of chat it is, unless whoever opened it knew. */
export function AddressedChat() {
  const params = useLocalSearchParams<ChatParams>();
  const theme = useTheme();
  // Either parameter is enough: a partner means a direct chat, and a type names the kind.
  const isKnown = !!params.otherUserId || !!params.convType;
  // The answer carries the id of its chat, so that one found for an earlier chat is not taken for
  // the present one.
  const [found, setFound] = useState<Partial<ChatParams> & { id?: string }>({});

  useEffect(() => {
    if (isKnown) return;
    let gone = false;
    const find = async () => {
      // What was kept on an earlier visit saves both requests below.
      const kept = (await loadChatLook(params.id))?.kind;
      if (kept) return kept;
      const { data } = await getCurrentUser();
      const kind = await getChatKind(params.id, data.user?.id ?? null);
      // With no kind found, the chat is treated as a group without a partner.
      return { convType: kind?.type ?? 'group', otherUserId: kind?.partner ?? undefined };
    };
    // The screen has a way back and says what is wrong; its own facts tell the kind too.
    Promise.race([find(), new Promise<object>((resolve) => setTimeout(resolve, PATIENCE_MS, {}))])
      .catch(() => ({}))
      .then((kind) => !gone && setFound({ id: params.id, ...kind }));
    // The search itself can't be stopped, so a late answer is dropped here once the chat has
    // changed or the screen is gone.
    return () => {
      gone = true;
    };
  }, [params.id, isKnown]);

  // A timeout or an error also sets `found`, with nothing but the id, so this becomes true in
  // those cases too.
  const isReady = isKnown || found.id === params.id;
  return (
    <View style={[styles.fill, { backgroundColor: theme.surface }]}>
      <Stack.Screen options={{ headerShown: false }} />
      {isReady ? (
        <ChatScreen key={params.id} {...params} {...(isKnown ? {} : found)} id={params.id} />
      ) : (
        <Title text={peekChatLook(params.id)?.title ?? ''} />
      )}
    </View>
  );
}

/** The chat's name at its place, until there is more to show. */
function Title({ text }: { text: string }) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  return (
    <View style={[styles.header, { marginTop: insets.top, borderBottomColor: theme.divider }]}>
      <Text numberOfLines={1} style={[styles.title, { color: theme.text }]}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  header: {
    minHeight: 56,
    justifyContent: 'center',
    paddingHorizontal: space.xxl + space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  title: { ...type.row, fontWeight: '700' },
});
