/*
 * Draws the bar at the top of a chat: back, the chat's name and picture, and the buttons for
 * calling, searching and the menu. `ChatHeader` works out once whether the chat is open to the
 * user, meaning unlocked and not seen from outside, and both the buttons and the title depend on
 * that answer. The parts read what they show from the chat store by themselves, so a change in one
 * of them need not redraw the whole bar. Handlers take the store itself and read or write it when
 * tapped.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { kindOf, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { LiveChatHeaderButton } from '@/components/rooms/liveChats/LiveChatHeaderButton';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { a11yHint } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { theme as palette, radius, space, type, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { usePrefs } from '@/lib/settings/prefs';
import type { CallType } from '@/queries/calls/calls';
import { startCall } from '@/services/calls/startCall';
import { useChatExtras, useChatLockState } from '@/services/chat/chatExtras';
import { ChatSubtitle } from './ChatSubtitle';
import { closeSearch } from './chatSearch';
import { openGroupLiveChat } from './openGroupLiveChat';

/** Title, picture and what is known about the chat right now. */
export function ChatHeader({ onMenu }: { onMenu: () => void }) {
  const chat = useChatStore();
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const id = useChat((state) => state.conversationId);
  const searchOpen = useChat((state) => state.searchOpen);
  const isOutsider = useChat((state) => state.isOutsider);
  // The hook stands on the left of `&&` so that it runs on every render; behind `!isOutsider` it
  // would be skipped for outsiders and break the order of hooks.
  const isOpen = useChatLockState(id) === 'open' && !isOutsider;

  // The back button stays whatever the state, so a locked chat can still be left from here. The
  // top padding adds the safe area's inset, which keeps the bar clear of the status bar or notch.
  return (
    <View
      style={[
        styles.bar,
        { paddingTop: insets.top + 6, backgroundColor: theme.surface, borderBottomColor: theme.divider },
      ]}
    >
      <HeaderButton icon="chevron-back" label="Back" onPress={() => leave('/')} />
      <ChatTitle isOpen={isOpen} />
      {isOpen && (
        <>
          <TalkButtons />
          <HeaderButton
            icon="search"
            label="Search this chat"
            onPress={() => (searchOpen ? closeSearch(chat) : chat.setState({ searchOpen: true }))}
          />
          <HeaderButton icon="ellipsis-vertical" label="More options" onPress={onMenu} />
        </>
      )}
    </View>
  );
}

/** Calls in a direct chat; the live chat for those who may start one. */
function TalkButtons() {
  const chat = useChatStore();
  const { text } = useTheme();
  const id = useChat((state) => state.conversationId);
  const partner = useChat((state) => state.otherUserId);
  const takesCalls = useChat((state) => state.partnerAllows.calls);
  // The saved chat is left out even where `isAdmin` holds, as `chatMenu` does for scheduling a
  // live chat.
  const isHost = useChat((state) => state.isAdmin && kindOf(state) !== 'saved');
  if (!partner) {
    return (
      isHost && (
        <LiveChatHeaderButton
          conversationId={id}
          onPress={() => openGroupLiveChat(chat)}
          color={text}
          style={styles.button}
        />
      )
    );
  }
  // Both call buttons go together when the partner takes no calls. The return comes after the
  // hooks, which have to run in the same order each time.
  if (!takesCalls) return null;
  // The parameter `type` hides the text styles imported under the same name, so those can't be
  // used inside this function.
  const call = (type: CallType) => {
    // Name and picture are read at the tap instead of through `useChat`: the call gets the current
    // ones, and the buttons don't redraw when they change.
    const { title, partnerAvatar } = chat.getState();
    return startCall(
      { conversationId: id, otherUserId: partner, otherName: title, otherAvatar: partnerAvatar },
      type,
    );
  };
  return (
    <>
      <HeaderButton icon="call-outline" label="Voice call" onPress={() => call('voice')} />
      <HeaderButton icon="videocam-outline" label="Video call" onPress={() => call('video')} />
    </>
  );
}

/**
 * The back arrow is drawn at 26 and the other icons at 22, but all share the same 40 by 44 touch
 * area, so the row stays even.
 */
function HeaderButton({ icon, label, onPress }: { icon: IconName; label: string; onPress: () => void }) {
  const { text } = useTheme();
  return (
    <IconButton
      icon={icon}
      label={label}
      size={icon === 'chevron-back' ? 26 : 22}
      color={text}
      onPress={onPress}
      style={styles.button}
    />
  );
}

/** The chat's name and state; a tap tells more about whoever is in it. */
function ChatTitle({ isOpen }: { isOpen: boolean }) {
  const router = useRouter();
  const theme = useTheme();
  const prefs = usePrefs();
  const extras = useChatExtras();
  const id = useChat((chat) => chat.conversationId);
  const title = useChat((chat) => chat.title);
  const partner = useChat((chat) => chat.otherUserId);
  // In a direct chat this is the partner's picture, otherwise the chat's own.
  const picture = useChat((chat) => (chat.otherUserId ? chat.partnerAvatar : chat.chatAvatar));
  // An explicit `false` in the user's own settings hides the dot; a setting that was never made
  // counts as yes. The hook comes first here too, so the setting can't skip it.
  const isOnline = useChat((chat) => chat.partnerOnline) && prefs.show_others_online !== false;
  const hasTimer = useChat((chat) => !!chat.disappearingSeconds);
  // Nothing is left to show of a partner whose account is gone.
  const hasInfo = useChat((chat) => isOpen && (!!partner || chat.convType !== 'dm'));
  // Joined with `||`, so an empty nickname or title falls through to the next choice and the
  // header is not left blank.
  const name = extras.aliases[id] || title || 'Chat';
  const info = partner ? 'user/[id]' : 'group-info/[id]';
  // The two screens take different ids under the same parameter name: the person's id for
  // `user/[id]`, the conversation's id for `group-info/[id]`. The route and the parameters must
  // therefore be picked by the same condition.
  const params = partner ? { id: partner } : { id, title };
  // Without info to show, the title is disabled and also loses its button role and hint, so a
  // screen reader doesn't offer a tap that does nothing. A partner gets an avatar even without a
  // picture; a group without one gets none.
  return (
    <Pressable
      disabled={!hasInfo}
      onPress={() => router.push({ pathname: `/(app)/${info}`, params })}
      accessibilityRole={hasInfo ? 'button' : undefined}
      accessibilityHint={hasInfo ? a11yHint('Shows more about this chat') : undefined}
      style={styles.title}
    >
      {(partner || picture) && (
        <View>
          <Avatar url={picture} name={title} size={36} />
          {!!partner && isOnline && <View style={[styles.online, { borderColor: theme.surface }]} />}
        </View>
      )}
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text style={[styles.name, { color: theme.text }]} numberOfLines={1} accessibilityRole="header">
            {name}
          </Text>
          {isOpen && extras.locked.includes(id) && (
            <Ionicons name="lock-closed" size={13} color={theme.textMuted} accessibilityLabel="Locked" />
          )}
          {hasTimer && (
            <Ionicons
              name="timer-outline"
              size={14}
              color={theme.textMuted}
              accessibilityLabel="Disappearing messages"
            />
          )}
        </View>
        {isOpen && <ChatSubtitle />}
      </View>
    </Pressable>
  );
}

/**
 * The online dot is 12 wide with a border of 2 in the bar's colour, which leaves 8 of green that
 * looks cut out of the avatar. Its colour comes from the static palette because hooks can't run
 * out here. `name` may shrink, so a long name is shortened before the lock and timer icons are
 * pushed out.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.xs,
    paddingBottom: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  button: {
    width: 40,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.full,
  },
  title: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  online: {
    position: 'absolute',
    right: -1,
    bottom: -1,
    width: 12,
    height: 12,
    borderRadius: 6,
    borderWidth: 2,
    backgroundColor: palette.online,
  },
  texts: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  name: { ...type.row, fontWeight: '700', flexShrink: 1 },
});
