/*
 * Draws one message of the list and connects it to the chat's state, the user's preferences and
 * the gesture handlers shared through context. Narrow selectors pick out what concerns this
 * message, and the result goes to `MessageBubble` as props. Touches are noted on the shared swipe
 * object, whose offset then moves the row that the store names as swiped. While messages are being
 * selected, a layer over the row takes the presses instead of the bubble.
 */
import { memo, useContext } from 'react';
import { Animated, Pressable, StyleSheet, View } from 'react-native';
import { useShallow } from 'zustand/react/shallow';
import { MessageBubble } from '@/components/chat/bubble/MessageBubble';
import { searchHit } from '@/components/chat/header/chatSearch';
import {
  type ChatMessage,
  type ChatState,
  isGroupLike,
  isProtected,
  useChat,
} from '@/components/chat/open/chatStore';
import { useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { RowHandlersContext } from './rowContext';
import { SwipeHints } from './SwipeArea';

/** All that the chat says about one message besides the message itself. */
const aboutMessage = (chat: ChatState, { id, sender_id, created_at }: ChatMessage) => {
  const isMine = sender_id === chat.me;
  // `useShallow` compares this object field by field, so each field should be a plain value or a
  // reference kept in the store. An array or object built here would differ on every call and
  // redraw the row with every change of the chat.
  return {
    me: chat.me,
    isMine,
    showName: isGroupLike(chat),
    tag: chat.memberTags[sender_id ?? ''],
    showTicks: !!chat.otherUserId,
    isRead: !!chat.partnerLastRead && created_at <= chat.partnerLastRead,
    isHighlighted: chat.highlightedId === id || searchHit(chat) === id,
    isStarred: chat.starredIds.has(id),
    hideOwnForwardCount: chat.hideForwardCount,
    protectedMedia: !isMine && isProtected(chat),
    accentColor: chat.visuals.theme_color,
    bubbleRadius: chat.visuals.bubble_radius,
  };
};

/**
 * A message with its gestures. It reads by itself what can change about it, so that a new star or a read mark draws
 * the rows that it is about and no others.
 */
export const ChatMessageRow = memo(function ChatMessageRow(props: {
  message: ChatMessage;
  first: boolean;
  last: boolean;
}) {
  const { message, first, last } = props;
  const handlers = useContext(RowHandlersContext)!;
  const theme = useTheme();
  const prefs = usePrefs();
  const about = useChat(useShallow((chat) => aboutMessage(chat, message)));
  const selecting = useChat((chat) => chat.selecting);
  // The selector gives a boolean rather than the whole set, so selecting another message doesn't
  // redraw this row.
  const isSelected = useChat((chat) => chat.selectedIds.has(message.id));
  const isSwiped = useChat((chat) => chat.swipedId === message.id);
  const isNote = !!message.is_system || message.media_type === 'call';
  const touch = {
    onTouchStart: () => {
      // System messages and calls put null here, which also clears the message that an earlier
      // touch left behind.
      handlers.swipe.touched = isNote ? null : message;
    },
    // The right button of a mouse, which a phone doesn't have.
    onContextMenu: (event: Event) => {
      // Keeps the browser's own menu from opening over the one for the message.
      event.preventDefault();
      handlers.onLongPress(message);
    },
  };

  // The offset is a single animated value shared by the rows, so it is bound only while this row
  // is the swiped one; otherwise they would all move together.
  return (
    <View {...touch} style={isSelected && { backgroundColor: `${theme.purple}22` }}>
      <Animated.View style={isSwiped && { transform: [{ translateX: handlers.swipe.offset }] }}>
        <MessageBubble
          {...about}
          message={message}
          first={first}
          last={last}
          showAvatar={about.showName && prefs.show_member_avatars_inline !== false}
          showTime={last || prefs.show_timestamps_always}
          formatMarkdown={prefs.format_markdown}
          textSize={prefs.text_size}
          bubbleStyle={prefs.bubble_style}
          density={prefs.chat_density}
          doubleTapEmoji={prefs.double_tap_emoji}
          callbacks={handlers}
        />
        {isSwiped && <SwipeHints />}
      </Animated.View>
      {selecting && (
        <Pressable
          style={StyleSheet.absoluteFill}
          onPress={() => handlers.onSelect(message)}
          onLongPress={() => handlers.onSelect(message)}
          accessibilityRole="checkbox"
          accessibilityLabel={message.content || 'Message'}
          aria-checked={isSelected}
        />
      )}
    </View>
  );
});
