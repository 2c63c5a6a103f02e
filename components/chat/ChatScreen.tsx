/*
 * Puts together the screen of one chat around a store made when the screen mounts. The store
 * starts from cached messages, `openChat` then attaches a session to it, and the list and the
 * composer get that session while the other parts read the store. Being in front and being online
 * are watched here and passed on. The header stays outside the lock, so the way back and the menu
 * are there even while the chat is locked.
 */
import { useIsFocused, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import {
  SuperReactionBurst,
  type SuperReactionBurstHandle,
} from '@/components/message/reactions/SuperReactionBurst';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { useOnline } from '@/lib/backend/connectivity';
import { getOpenChat, inboxChanged, setOpenChat } from '@/lib/chat/chatEvents';
import { registerChatJump } from '@/lib/chat/chatJump';
import { useBlockScreenshots } from '@/lib/device/useBlockScreenshots';
import { useTheme } from '@/lib/look/theme';
import { usePageTips } from '@/lib/tips/pageTips';
import { KeyboardAvoidingView } from '@/platform/keyboard';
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
import {
  type ChatParams,
  ChatProvider,
  createChatStore,
  isProtected,
  useChat,
  useChatStore,
} from './open/chatStore';
import { isStillHere } from './open/expireMessages';
import { type ChatSession, openChat } from './open/openChat';
import { ChatBackground } from './wallpaper/ChatBackground';

/** One conversation of any kind. A screen stays with its chat: another one gets a screen of its own. */
export function ChatScreen(params: ChatParams) {
  const router = useRouter();
  const theme = useTheme();
  const sheet = useActionSheet();
  // Made once, in the initializer: later `params` don't reach the store, so a different chat needs
  // a new mount, such as through a `key`. Cached messages that have expired are left out before
  // the first drawing.
  const [chat] = useState(() =>
    createChatStore(params, (peekChatCache(params.id) ?? []).filter(isStillHere)),
  );
  const title = useStore(chat, (state) => state.title);
  const openMenu = () => sheet.show(chatMenu({ chat, router, show: sheet.show }, peekChatExtras()));
  return (
    <ChatProvider store={chat}>
      <View style={[styles.fill, { backgroundColor: theme.surfaceMuted }]}>
        <ChatHeader onMenu={openMenu} />
        <ChatLock conversationId={params.id} title={title}>
          <ChatBody params={params} />
        </ChatLock>
      </View>
    </ChatProvider>
  );
}

/** Opens the chat, and tells it when it is in front and when the line is back. */
function useChatSession(params: ChatParams, isUnlocked: boolean): ChatSession | null {
  const chat = useChatStore();
  const online = useOnline();
  // A chat behind its lock doesn't count as in front, even when its screen has the focus.
  const isInFront = useIsFocused() && isUnlocked;
  const [session, setSession] = useState<ChatSession | null>(null);
  // The session is null in the first render and is set from here, so whoever receives it has to
  // cope with null. Leaving the screen closes it.
  useEffect(() => {
    const opened = openChat(chat, params);
    setSession(opened);
    return opened.close;
  }, [chat]);

  // Starting with `isInFront: true` keeps the first opening from counting as a return. A chat that
  // starts locked does get a `noteReturn` once unlocked, because the first run has recorded false
  // by then.
  const was = useRef({ online, isInFront: true });
  useEffect(() => {
    chat.setState({ focused: isInFront });
    // Only the step from offline to online catches up. Other runs of this effect, such as when the
    // session arrives, find the same value in `was` and do nothing.
    if (online && !was.current.online) session?.catchUp();
    if (isInFront && !was.current.isInFront) session?.noteReturn();
    was.current = { online, isInFront };
  }, [chat, session, online, isInFront]);

  useEffect(() => {
    if (!isInFront) return;
    setOpenChat(params.id);
    return () => {
      // Another chat may have come to the front and set itself already; clearing without this
      // check would wipe out its mark.
      if (getOpenChat() === params.id) setOpenChat(null);
      inboxChanged();
    };
  }, [params.id, isInFront]);
  return session;
}

/** Everything below the header. */
function ChatBody({ params }: { params: ChatParams }) {
  const chat = useChatStore();
  const router = useRouter();
  // Both sets of handlers are made once, so that their identity never changes and the rows aren't
  // drawn again for a new context value.
  const [handlers] = useState(() => rowHandlers(chat, router));
  const [navigation] = useState(() => bubbleNavigation(chat, router));
  const isUnlocked = useChatLockState(params.id) === 'open';
  const isOutsider = useChat((state) => state.isOutsider);
  const session = useChatSession(params, isUnlocked);
  usePageTips('chat', isUnlocked && !isOutsider);
  useEffect(() => registerChatJump(params.id, navigation.jumpTo), [params.id, navigation]);

  // This return has to come after all the hooks, as `isOutsider` can change while the screen is
  // open.
  if (isOutsider) return <EmptyState icon="lock-closed-outline" title="You are not in this chat." />;
  return (
    <>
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
    </>
  );
}

/** What runs beside the screen for as long as it is there. */
function ChatGuards() {
  const me = useChat((chat) => chat.me);
  const burst = useChat((chat) => chat.burst);
  const effect = useRef<SuperReactionBurstHandle>(null);
  // The effect follows the `burst` object and not its emoji, so the same emoji plays again when
  // the store gets a new object.
  useEffect(() => {
    if (burst) effect.current?.play(burst.emoji);
  }, [burst]);
  // Follows the store, so that blocking changes along with the chat's protection while the screen
  // is open.
  useBlockScreenshots(useChat(isProtected));
  const online = useOnline();
  // Needs both a known person and a connection, and runs again each time the line comes back, so
  // location shares go on after a break.
  useEffect(() => {
    if (me && online) resumeMyShares(me);
  }, [me, online]);
  return <SuperReactionBurst ref={effect} />;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
