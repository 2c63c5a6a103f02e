import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Covered } from '@/components/ui/Covered';
import { EmptyState } from '@/components/ui/EmptyState';
import { useOnline } from '@/lib/backend/connectivity';
import { useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  confirmChatLocks,
  knowChatLocks,
  mayHaveMissedLock,
  useChatExtras,
  useChatLockState,
} from '@/services/chat/chatExtras';
import { ChatPinGate } from './ChatPinGate';

/**
 * Goes around whatever shows one chat's messages. That isn't made before the chat is open, so it reads nothing. When
 * the chat locks again it stays beneath the gate: picking a photo sends the app to the background too.
 */
export function ChatLock(props: { conversationId: string; title?: string; children: ReactNode }) {
  const { conversationId, title = '', children } = props;
  const theme = useTheme();
  const me = useMyUserId() ?? '';
  const { hide: hideMenu } = useActionSheet();
  const alias = useChatExtras().aliases[conversationId];
  const state = useChatLockState(conversationId);
  const [wasOpen, setWasOpen] = useState(false);
  const [isInDoubt, setInDoubt] = useState(mayHaveMissedLock);
  if (state === 'open' && !isInDoubt && !wasOpen) setWasOpen(true);

  useEffect(() => {
    if (isInDoubt) confirmChatLocks().finally(() => setInDoubt(false));
  }, [isInDoubt]);

  // Menus belong to the whole app, and would stay above the gate.
  useEffect(() => {
    if (state === 'locked') hideMenu();
  }, [state, hideMenu]);

  return (
    <View style={styles.fill}>
      {wasOpen && <Covered when={state !== 'open'}>{children}</Covered>}
      {state !== 'open' && (
        <View style={[StyleSheet.absoluteFill, { backgroundColor: theme.surface }]}>
          {state === 'pending' ? (
            <Asking />
          ) : (
            <ChatPinGate conversationId={conversationId} userId={me} chatName={alias || title} />
          )}
        </View>
      )}
    </View>
  );
}

/** Empty while the backend is asked whether the chat has a PIN. */
function Asking() {
  const online = useOnline();
  const [failed, setFailed] = useState(false);
  const ask = useCallback(async () => {
    setFailed(false);
    setFailed(!(await knowChatLocks()));
  }, []);
  useEffect(() => void ask(), [ask, online]);
  if (!failed) return null;
  return (
    <EmptyState
      icon="cloud-offline-outline"
      title="Could not open this chat"
      body="Check your connection and try again."
      action="Try again"
      onAction={ask}
    />
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
