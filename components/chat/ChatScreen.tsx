import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  SuperReactionBurst,
  type SuperReactionBurstHandle,
} from '@/components/message/reactions/SuperReactionBurst';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { useOnline } from '@/lib/backend/connectivity';
import { getOpenChat, inboxChanged, setOpenChat } from '@/lib/chat/chatEvents';
import { registerChatJump } from '@/lib/chat/chatJump';
import { useBlockScreenshots } from '@/lib/device/useBlockScreenshots';
import { useTheme } from '@/lib/look/theme';
import { usePageTips } from '@/lib/tips/pageTips';
import { watchAppState } from '@/platform/appState';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import { markAsRead } from '@/queries/chat/conversations';
import { resumeMyShares } from '@/queries/interactive/liveLocation';
import { peekChatCache } from '@/services/chat/cache';
import { peekChatExtras, useChatLockState } from '@/services/chat/chatExtras';
import { ReactionPicker } from './actions/ReactionPicker';
import { bubbleNavigation, rowHandlers } from './actions/rowHandlers';
import { SelectionBar } from './actions/SelectionBar';
import { ChatSheets } from './ChatSheets';
import { ChatNavProvider } from './chatNav';
import { Composer } from './composer/Composer';
import { ChatBanners } from './header/ChatBanners';
import { ChatHeader } from './header/ChatHeader';
import { ChatSearchBar } from './header/ChatSearchBar';
import { chatMenu } from './header/chatMenu';
import { MessageList } from './list/MessageList';
import { RowHandlersContext } from './list/rowContext';
import { ChatLock } from './lock/ChatLock';
import { type ChatParams, ChatProvider, createChatStore, isProtected, useChat } from './open/chatStore';
import { expireMessages, isStillHere } from './open/expireMessages';
import { type ChatSession, openChat } from './open/openChat';
import { ChatBackground } from './wallpaper/ChatBackground';

const LOADER_AFTER_MS = 400;
const REFETCH_AFTER_MS = 5000;

/** One conversation of any kind. A screen stays with its chat: another one gets a screen of its own. */
export function ChatScreen(params: ChatParams) {
  const router = useRouter();
  const theme = useTheme();
  const online = useOnline();
  const sheet = useActionSheet();
  const [chat] = useState(() =>
    createChatStore(params, (peekChatCache(params.id) ?? []).filter(isStillHere)),
  );
  const [handlers] = useState(() => rowHandlers(chat, router));
  const [navigation] = useState(() => bubbleNavigation(chat, router));
  const [session, setSession] = useState<ChatSession | null>(null);
  const lock = useChatLockState(params.id);
  const isOpen = lock === 'open';
  usePageTips('chat', isOpen);

  // Behind a PIN nothing is read, and nothing counts as read.
  useEffect(() => {
    if (!isOpen) return;
    const opened = openChat(chat, params);
    setSession(opened);
    const timer = setTimeout(() => chat.setState({ showLoader: true }), LOADER_AFTER_MS);
    const stops = [
      expireMessages(chat),
      registerChatJump(params.id, (messageId) => chat.getState().list?.jumpTo(messageId)),
    ];
    let leftAt = 0;
    const stopWatching = watchAppState((phase) => {
      if (phase !== 'active') {
        leftAt = Date.now();
        return;
      }
      opened.noteReturn();
      if (chat.getState().loadFailed || Date.now() - leftAt > REFETCH_AFTER_MS) opened.refetchLatest();
    });
    return () => {
      clearTimeout(timer);
      stopWatching();
      for (const stop of stops) stop();
      opened.close();
    };
  }, [chat, isOpen, params.otherUserId]);

  const wasOnline = useRef(online);
  useEffect(() => {
    if (online && !wasOnline.current) session?.refetchLatest();
    wasOnline.current = online;
  }, [online, session]);

  useFocusEffect(
    useCallback(() => {
      if (!isOpen) return;
      const { conversationId, me, atBottom, readTracking, readSettings } = chat.getState();
      chat.setState({ focused: true });
      setOpenChat(conversationId);
      // Also what came while a photo or a profile lay over the chat.
      if (me && atBottom && readTracking !== 'pending' && readSettings.onFocus)
        markAsRead(me, conversationId);
      return () => {
        chat.setState({ focused: false });
        if (getOpenChat() === conversationId) setOpenChat(null);
        inboxChanged();
      };
    }, [chat, isOpen]),
  );

  const openMenu = () => sheet.show(chatMenu({ chat, router, show: sheet.show }, peekChatExtras()));

  return (
    <ChatProvider store={chat}>
      <View style={[styles.fill, { backgroundColor: theme.surfaceMuted }]}>
        <ChatHeader onMenu={openMenu} />
        <ChatLock conversationId={params.id} title={params.title}>
          <KeyboardAvoidingView behavior="padding" style={styles.fill}>
            <ChatBackground />
            <ChatBanners />
            <ChatSearchBar />
            <ChatNavProvider handlers={navigation}>
              <RowHandlersContext value={handlers}>
                <MessageList session={session} target={params.msg} />
              </RowHandlersContext>
            </ChatNavProvider>
            <SelectionBar />
            <Composer session={session} />
          </KeyboardAvoidingView>
          <ChatSheets />
          <ReactionPicker />
          <ChatGuards />
        </ChatLock>
      </View>
    </ChatProvider>
  );
}

/** What runs beside the screen for as long as it is there. */
function ChatGuards() {
  const me = useChat((chat) => chat.me);
  const burst = useChat((chat) => chat.burst);
  const effect = useRef<SuperReactionBurstHandle>(null);
  useEffect(() => {
    if (burst) effect.current?.play(burst.emoji);
  }, [burst]);
  useBlockScreenshots(useChat(isProtected));
  useEffect(() => {
    if (me) resumeMyShares(me);
  }, [me]);
  return <SuperReactionBurst ref={effect} />;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
