import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { showAlert } from '@/lib/alerts';
import { peekChatCache } from '@/lib/cache';
import { getOpenChat, inboxChanged, setOpenChat } from '@/lib/chatEvents';
import { registerChatJump } from '@/lib/chatJump';
import { changeMessage, changeReactions } from '@/lib/chatMessages';
import { useOnline } from '@/lib/connectivity';
import { friendlyError } from '@/lib/friendlyError';
import { medium } from '@/lib/haptics';
import { serverToLocal } from '@/lib/serverClock';
import { useTheme } from '@/lib/theme';
import { watchAppState } from '@/platform/appState';
import { markAsRead } from '@/queries/conversations';
import { addReaction, removeReaction } from '@/queries/reactions';
import { revealViewOnce } from './attachments/revealViewOnce';
import { ChatNavProvider } from './chatNav';
import {
  type ChatMessage,
  type ChatParams,
  ChatProvider,
  type ChatStore,
  useNewChatStore,
} from './chatStore';
import { Composer } from './composer/Composer';
import { ChatHeader } from './header/ChatHeader';
import type { BubbleCallbacks } from './MessageBubble';
import { MessageList, type MessageListHandle } from './MessageList';
import { type ChatSession, openChat } from './openChat';

const LOADER_AFTER_MS = 400;
const REFETCH_AFTER_MS = 5000;
const LONGEST_TIMER = 2_147_483_647;

const endOf = (message: ChatMessage) =>
  message.expiresAtLocal ??
  (message.expires_at ? serverToLocal(message.expires_at) : Number.POSITIVE_INFINITY);

/** Messages whose time is over leave the list, also while it is looked at. */
function expire(chat: ChatStore): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const sweep = () => {
    clearTimeout(timer);
    const { messages } = chat.getState();
    const now = Date.now();
    const left = messages.filter((message) => endOf(message) > now);
    if (left.length < messages.length) return chat.setState({ messages: left });
    const next = Math.min(...messages.map(endOf));
    if (next < Number.POSITIVE_INFINITY) timer = setTimeout(sweep, Math.min(next - now + 30, LONGEST_TIMER));
  };
  const stop = chat.subscribe((now, before) => now.messages !== before.messages && sweep());
  sweep();
  return () => {
    clearTimeout(timer);
    stop();
  };
}

/** One conversation of any kind. */
export function ChatScreen(params: ChatParams) {
  const router = useRouter();
  const theme = useTheme();
  const online = useOnline();
  const list = useRef<MessageListHandle>(null);
  const chat = useNewChatStore(params, () =>
    (peekChatCache(params.id) ?? []).filter((message) => endOf(message) > Date.now()),
  );
  const [session, setSession] = useState<ChatSession | null>(null);

  useEffect(() => {
    const opened = openChat(chat, params);
    setSession(opened);
    const timer = setTimeout(() => chat.setState({ showLoader: true }), LOADER_AFTER_MS);
    const stops = [expire(chat), registerChatJump(params.id, (messageId) => list.current?.jumpTo(messageId))];
    let leftAt = 0;
    const stopWatching = watchAppState((phase) => {
      if (phase !== 'active') leftAt = Date.now();
      else if (chat.getState().loadFailed || Date.now() - leftAt > REFETCH_AFTER_MS) opened.refetchLatest();
    });
    return () => {
      clearTimeout(timer);
      stopWatching();
      for (const stop of stops) stop();
      opened.close();
    };
  }, [chat, params.otherUserId]);

  const wasOnline = useRef(online);
  useEffect(() => {
    if (online && !wasOnline.current) session?.refetchLatest();
    wasOnline.current = online;
  }, [online, session]);

  useFocusEffect(
    useCallback(() => {
      const { conversationId, me, atBottom, readTracking, readSettings } = chat.getState();
      chat.setState({ focused: true });
      setOpenChat(conversationId);
      if (me && atBottom && readTracking === 'off' && readSettings.onFocus) markAsRead(me, conversationId);
      return () => {
        chat.setState({ focused: false });
        if (getOpenChat() === conversationId) setOpenChat(null);
        inboxChanged();
      };
    }, [chat]),
  );

  // A message to jump to waits until the first page is there.
  const jumped = useRef('');
  useEffect(() => {
    const target = params.msg;
    if (!target || jumped.current === target) return;
    const run = () => {
      if (!chat.getState().firstPageIn || !list.current) return false;
      jumped.current = target;
      list.current.jumpTo(target);
      return true;
    };
    if (run()) return;
    const stop = chat.subscribe(() => run() && stop());
    return stop;
  }, [chat, params.msg]);

  const react = useCallback(
    async (message: ChatMessage, emoji: string, mine: boolean) => {
      const { me } = chat.getState();
      const show = (event: 'INSERT' | 'DELETE') =>
        chat.setState(({ messages }) => ({
          messages: changeMessage(messages, message.id, (held) => ({
            ...held,
            reactions: changeReactions(held.reactions, event, { emoji, user_id: me }),
          })),
        }));
      show(mine ? 'DELETE' : 'INSERT');
      const { error } = await (mine ? removeReaction : addReaction)(message.id, me, emoji);
      if (!error) return;
      show(mine ? 'INSERT' : 'DELETE');
      showAlert('Reaction failed', friendlyError(error.message));
    },
    [chat],
  );

  const select = useCallback(
    (id: string) =>
      chat.setState(({ selectedIds }) => {
        const next = new Set(selectedIds);
        if (!next.delete(id)) next.add(id);
        return { selectedIds: next, selecting: next.size > 0 };
      }),
    [chat],
  );

  const [callbacks] = useState<BubbleCallbacks>(() => ({
    onLongPress: (message) => {
      medium();
      if (chat.getState().selecting) select(message.id);
      else chat.setState({ actionsFor: message });
    },
    onReact: react,
    onReactionDetails: () => {},
    onViewOnce: (message) => revealViewOnce(chat, router, message),
    onProfile: (id) => router.push({ pathname: '/(app)/user/[id]', params: { id } } as never),
    onThread: () => {},
    onMedia: () => {},
  }));

  const navigation = {
    jumpTo: (id: string) => list.current?.jumpTo(id),
    searchHashtag: (tag: string) => chat.setState({ searchOpen: true, searchText: tag }),
    openVideoAt: () => {},
    showEditHistory: () => {},
  };

  return (
    <ChatProvider store={chat}>
      <View style={[styles.screen, { backgroundColor: theme.surfaceMuted }]}>
        <ChatHeader />
        <KeyboardAvoidingView behavior="padding" style={styles.body}>
          <ChatNavProvider handlers={navigation}>
            <MessageList ref={list} session={session} callbacks={callbacks} onSelect={select} />
          </ChatNavProvider>
          <Composer session={session} />
        </KeyboardAvoidingView>
      </View>
    </ChatProvider>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 }, body: { flex: 1 } });
