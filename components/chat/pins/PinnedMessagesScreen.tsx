import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { MessageHit } from '@/components/message/bubbles/MessageHit';
import { Button } from '@/components/ui/Button';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { orFail } from '@/lib/backend/result';
import { jumpInOpenChat } from '@/lib/chat/chatJump';
import { clearLocalPins, removeLocalPin } from '@/lib/chat/localPins';
import { messageLine } from '@/lib/chat/messageLine';
import { type AlertButton, showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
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
  const me = useMyUserId();
  const load = useLoad(['chatPins', id], () => orFail(loadChatPins(id)));
  const { data: mayManage } = useLoad(['mayPin', id], () => canPinInConversation(id, me!), { enabled: !!me });
  const { write } = useWrite();
  const pins = load.data;

  const show = (pin: ChatPin) => {
    if (from === 'chat' && jumpInOpenChat(id, pin.id)) return router.back();
    router.push({
      pathname: '/chat/[id]',
      params: { id, title: title || 'Chat', msg: pin.id },
    });
  };

  const unpin = async (pin: ChatPin) => {
    const remove = async () => (pin.local ? removeLocalPin : unpinMessage)(id, pin.id);
    if (await write('Could not unpin', remove, { key: pin.id }))
      load.change((held) => held.filter((other) => other.id !== pin.id));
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
    const note = hasShared ? 'They will be unpinned for everyone in this chat.' : undefined;
    if (!(await confirmDestructive(`Unpin all ${count} messages?`, note, 'Unpin all'))) return;
    if (hasShared && !(await write('Could not unpin', () => unpinAllMessages(id)))) return;
    await clearLocalPins(id);
    load.change(() => []);
  };

  return (
    <Screen>
      <Stack.Screen options={{ title: `Pinned in ${title || 'chat'}` }} />
      <LoadedList
        load={load}
        failure="Could not load the pinned messages"
        row={(pin: ChatPin, index) => (
          <MessageHit
            person={pin.users}
            text={messageLine(pin, { detail: true })}
            lines={3}
            at={pin.created_at}
            note={`${count > 1 ? `${count - index} of ${count}` : 'Pinned'}${pin.local ? ' · only you' : ''}`}
            icon="pin"
            iconColor={theme.ink}
            hint="Shows it in the chat. Hold to unpin"
            onPress={() => show(pin)}
            onLongPress={() => openMenu(pin)}
          />
        )}
        empty={{
          icon: 'pin-outline',
          title: 'Nothing pinned',
          body: 'Long-press a message and choose Pin to keep it at the top.',
        }}
        footer={
          count > 1 && (mayManage || !hasShared) ? (
            <Button
              kind="destructive"
              label="Unpin all messages"
              onPress={unpinAll}
              style={{ margin: space.l, marginBottom: insets.bottom + space.l }}
            />
          ) : undefined
        }
      />
    </Screen>
  );
}
