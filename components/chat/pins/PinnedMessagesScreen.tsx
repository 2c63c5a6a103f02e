import { Stack, useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { MessageHit } from '@/components/message/bubbles/MessageHit';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { friendlyError } from '@/lib/backend/friendlyError';
import { jumpInOpenChat } from '@/lib/chat/chatJump';
import { clearLocalPins, removeLocalPin } from '@/lib/chat/localPins';
import { messageLine } from '@/lib/chat/messageLine';
import { type AlertButton, showAlert } from '@/lib/feedback/alerts';
import { space, useTheme } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import {
  type ChatPin,
  canPinInConversation,
  loadChatPins,
  unpinAllMessages,
  unpinMessage,
} from '@/queries/chat/pins';

/** All pins of a chat, the newest first. */
export function PinnedMessagesScreen() {
  const { id, title, from } = useLocalSearchParams<{ id: string; title?: string; from?: string }>();
  const router = useRouter();
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const [pins, setPins] = useState<ChatPin[] | null>(null);
  const [mayManage, setMayManage] = useState(false);

  useFocusEffect(
    useCallback(() => {
      let gone = false;
      const load = async () => {
        const [found, { data }] = await Promise.all([loadChatPins(id), getCurrentUser()]);
        if (gone) return;
        setPins((held) => found ?? held ?? []);
        if (!data.user) return;
        const mayPin = await canPinInConversation(id, data.user.id).catch(() => false);
        if (!gone) setMayManage(mayPin);
      };
      load();
      return () => {
        gone = true;
      };
    }, [id]),
  );

  const show = (pin: ChatPin) => {
    if (from === 'chat' && jumpInOpenChat(id, pin.id)) return router.back();
    router.push({
      pathname: '/(app)/chat/[id]',
      params: { id, title: title || 'Chat', msg: pin.id },
    } as never);
  };

  const unpin = async (pin: ChatPin) => {
    const { error } = pin.local
      ? await removeLocalPin(id, pin.id).then(() => ({ error: null }))
      : await unpinMessage(id, pin.id);
    if (error) return showAlert('Could not unpin', friendlyError(error.message));
    setPins((held) => held?.filter((other) => other.id !== pin.id) ?? null);
  };

  const openMenu = (pin: ChatPin) => {
    const remove: AlertButton = { text: 'Unpin', style: 'destructive', onPress: () => unpin(pin) };
    showAlert('Pinned message', undefined, [
      { text: 'Show in chat', onPress: () => show(pin) },
      ...(pin.local || mayManage ? [remove] : []),
      { text: 'Cancel', style: 'cancel' },
    ]);
  };

  const count = pins?.length ?? 0;
  const hasShared = !!pins?.some((pin) => !pin.local);
  const unpinAll = async () => {
    const { error } = hasShared ? await unpinAllMessages(id) : { error: null };
    if (error) return showAlert('Could not unpin', friendlyError(error.message));
    await clearLocalPins(id);
    setPins([]);
  };
  const confirmUnpinAll = () =>
    showAlert(
      `Unpin all ${count} messages?`,
      hasShared ? 'They will be unpinned for everyone in this chat.' : undefined,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Unpin all', style: 'destructive', onPress: unpinAll },
      ],
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: `Pinned in ${title || 'chat'}` }} />
      <FlatList
        data={pins ?? []}
        keyExtractor={(pin) => pin.id}
        contentContainerStyle={styles.list}
        renderItem={({ item: pin, index }) => (
          <MessageHit
            person={pin.users}
            text={messageLine(pin, { detail: true })}
            lines={3}
            at={pin.created_at}
            note={`${count > 1 ? `${count - index} of ${count}` : 'Pinned'}${pin.local ? ' · only you' : ''}`}
            icon="pin"
            iconColor={theme.purple}
            hint="Shows it in the chat. Hold to unpin"
            onPress={() => show(pin)}
            onLongPress={() => openMenu(pin)}
          />
        )}
        ListEmptyComponent={
          pins ? (
            <EmptyState
              icon="pin-outline"
              title="Nothing pinned"
              body="Long-press a message and choose Pin to keep it at the top."
            />
          ) : (
            <View style={styles.loading}>
              <ZelkoLoader />
            </View>
          )
        }
        ListFooterComponent={
          count > 1 && (mayManage || !hasShared) ? (
            <Button
              kind="destructive"
              label="Unpin all messages"
              onPress={confirmUnpinAll}
              style={{ margin: space.l, marginBottom: insets.bottom + space.l }}
            />
          ) : undefined
        }
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  list: { flexGrow: 1 },
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xxl },
});
