/*
 * Draws one message of a chat with its swipe, its mouse menu and, while messages are being
 * selected, a layer that takes every press. Facts about the message come from the chat store
 * through narrow selectors, personal taste comes from the preferences, and actions go out through
 * the handlers in `RowHandlersContext`. The bubble below gets all of this as plain props.
 */
import { createContext, memo, useContext } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { IconName } from '@/lib/icons';
import { usePrefs } from '@/lib/prefs';
import { useTheme } from '@/lib/theme';
import { type ChatMessage, isGroupLike, isProtected, useChat } from './chatStore';
import { searchHit } from './header/chatSearch';
import { type BubbleCallbacks, MessageBubble } from './MessageBubble';
import { SwipeRow, type SwipeSide } from './SwipeRow';

/** What rows ask of the chat around them. One object for the life of the screen, so that no row is drawn for it. */
export interface RowHandlers extends BubbleCallbacks {
  onSelect: (message: ChatMessage) => void;
  onSwipe: (message: ChatMessage, side: SwipeSide) => void;
}

/**
 * The default is null, so a row needs a provider above it. The value given has to stay the same
 * object: context passes by `memo`, and a new one would draw all rows again.
 */
export const RowHandlersContext = createContext<RowHandlers | null>(null);

/**
 * Keyed by the action's name as stored in the preferences. An unset preference falls back to reply
 * on the left and star on the right; a name that isn't listed here gives null instead of an icon.
 */
const SWIPE_ICONS: Record<string, IconName> = {
  reply: 'arrow-undo-outline',
  star: 'star-outline',
  forward: 'arrow-redo-outline',
  delete: 'trash-outline',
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
  const { id, created_at: at } = message;
  const handlers = useContext(RowHandlersContext)!;
  const theme = useTheme();
  const prefs = usePrefs();
  const me = useChat((chat) => chat.me);
  const isGroup = useChat(isGroupLike);
  const isDirect = useChat((chat) => !!chat.otherUserId);
  const selecting = useChat((chat) => chat.selecting);
  // Each selector returns a boolean and not the set itself, so a row is drawn again only when its
  // own answer changes. Selecting one message among a hundred changes `isSelected` for that row
  // alone.
  const isSelected = useChat((chat) => chat.selectedIds.has(id));
  const isStarred = useChat((chat) => chat.starredIds.has(id));
  // A message is lit up for two reasons: it was jumped to, or it is the present hit of a search.
  const isHighlighted = useChat((chat) => chat.highlightedId === id || searchHit(chat) === id);
  // Read means sent no later than the moment the partner last read. With a mark at 10:05, a
  // message of 10:04 is read and one of 10:06 is not; with no mark, none is.
  const isRead = useChat((chat) => !!chat.partnerLastRead && at <= chat.partnerLastRead);
  const hideOwnForwardCount = useChat((chat) => chat.hideForwardCount);
  const isLocked = useChat(isProtected);
  const accentColor = useChat((chat) => chat.visuals.theme_color);
  const bubbleRadius = useChat((chat) => chat.visuals.bubble_radius);
  // Protected media concerns only what others sent: in a locked chat, my own messages are left out
  // of it.
  const isMine = message.sender_id === me;

  return (
    <View
      style={isSelected && { backgroundColor: `${theme.purple}22` }}
      // The right button of a mouse, which a phone doesn't have.
      {...({
        onContextMenu: (event: Event) => openMenu(event, () => handlers.onLongPress(message)),
      } as object)}
    >
      <SwipeRow
        left={SWIPE_ICONS[prefs.swipe_left_action ?? 'reply'] ?? null}
        right={SWIPE_ICONS[prefs.swipe_right_action ?? 'star'] ?? null}
        disabled={selecting || !!message.is_system || message.media_type === 'call'}
        onSwipe={(side) => handlers.onSwipe(message, side)}
      >
        <MessageBubble
          message={message}
          isMine={isMine}
          me={me}
          first={first}
          last={last}
          showName={isGroup}
          showAvatar={isGroup && prefs.show_member_avatars_inline !== false}
          showTicks={isDirect}
          isRead={isRead}
          isHighlighted={isHighlighted}
          isStarred={isStarred}
          hideOwnForwardCount={hideOwnForwardCount}
          protectedMedia={isLocked && !isMine}
          formatMarkdown={prefs.format_markdown}
          textSize={prefs.text_size}
          bubbleStyle={prefs.bubble_style}
          density={prefs.chat_density}
          doubleTapEmoji={prefs.double_tap_emoji}
          accentColor={accentColor}
          bubbleRadius={bubbleRadius}
          callbacks={handlers}
        />
      </SwipeRow>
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

/**
 * Without `preventDefault`, the browser would open its own menu over ours.
 */
function openMenu(event: Event, open: () => void) {
  event.preventDefault();
  open();
}
