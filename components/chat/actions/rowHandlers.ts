/*
 * Turns touches on the rows and bubbles of a chat into changes of the chat's store, navigation or
 * requests. The handlers hold the store rather than a copy of its state and read it when they are
 * called, so they can be made once and still see the current selection and protection. Sheets are
 * opened by setting `sheet` in the store. Both sets of handlers share openMedia for pictures and
 * videos.
 */
import type { ImperativeRouter } from 'expo-router';
import { Animated } from 'react-native';
import { revealViewOnce } from '@/components/chat/attachments/revealViewOnce';
import type { ChatNavHandlers } from '@/components/chat/chatNav';
import { searchHashtag } from '@/components/chat/header/chatSearch';
import type { RowHandlers, SwipeSide } from '@/components/chat/list/rowContext';
import { type ChatMessage, type ChatStore, isProtected } from '@/components/chat/open/chatStore';
import { showAlert } from '@/lib/feedback/alerts';
import { medium } from '@/lib/feedback/haptics';
import { viewerRoute } from '@/lib/media/viewerRoute';
import { getPrefs } from '@/lib/settings/prefs';
import type { MessageRow } from '@/queries/chat/messages';
import { openForward, toggleStar } from './runMessageAction';
import { toggleSelected } from './selection';
import { toggleReaction } from './toggleReaction';

/**
 * Kept to three fields so that a bubble can pass less than a whole loaded message.
 */
type Media = Pick<MessageRow, 'media_url' | 'media_type' | 'sender_id'>;

/**
 * `seconds` is compared with undefined because 0 is a valid start: it still makes the type 'video'
 * and passes t as '0'. Without it the message's own type is used, or 'image' when there is none.
 */
function openMedia(chat: ChatStore, router: ImperativeRouter, message: Media, seconds?: number) {
  const { conversationId, title, me } = chat.getState();
  if (!message.media_url) return;
  const media = {
    chat: conversationId,
    uri: message.media_url,
    type: seconds === undefined ? (message.media_type ?? 'image') : 'video',
    title,
    ...(seconds !== undefined && { t: String(seconds) }),
  };
  // The second argument is true only for someone else's media in a protected chat.
  router.push(viewerRoute(media, isProtected(chat.getState()) && message.sender_id !== me));
}

function swipe(chat: ChatStore, router: ImperativeRouter, message: ChatMessage, side: SwipeSide) {
  const { swipe_left_action, swipe_right_action } = getPrefs();
  // A side that was never set falls back to reply on the left and star on the right.
  const action = side === 'left' ? (swipe_left_action ?? 'reply') : (swipe_right_action ?? 'star');
  // Returns before the haptic, so a side that is switched off stays silent.
  if (action === 'none') return;
  medium();
  const { me, otherUserId } = chat.getState();
  if (action === 'reply') chat.setState({ replyTo: message });
  if (action === 'star') toggleStar(chat, message.id);
  if (action === 'delete') chat.setState({ sheet: { kind: 'delete', messages: [message] } });
  // What follows is for forwarding alone; the other actions are done by now.
  if (action !== 'forward') return;
  if (!isProtected(chat.getState()) || message.sender_id === me) return openForward(router, [message.id]);
  showAlert(
    'Forwarding is off',
    otherUserId
      ? 'Content protection is on in this chat.'
      : 'Admins turned off saving and forwarding in this chat.',
  );
}

/** What the rows of a chat call, made once for its screen. */
export function rowHandlers(chat: ChatStore, router: ImperativeRouter): RowHandlers {
  // The swipe record is created here once, so the rows that get these handlers share one animated
  // offset.
  return {
    swipe: { touched: null, distance: 0, offset: new Animated.Value(0) },
    onSelect: ({ id }) => toggleSelected(chat, id),
    onSwipe: (message, side) => swipe(chat, router, message, side),
    onLongPress: (message) => {
      medium();
      // While selecting, a long press acts like a tap on the selection and opens no sheet.
      if (chat.getState().selecting) toggleSelected(chat, message.id);
      else chat.setState({ sheet: { kind: 'actions', message } });
    },
    onReact: (message, emoji, mine) => toggleReaction(chat, message.id, emoji, mine),
    onReactionDetails: (message) => chat.setState({ sheet: { kind: 'reactions', message } }),
    onViewOnce: (message) => revealViewOnce(chat, router, message),
    onProfile: (id) => router.push({ pathname: '/(app)/user/[id]', params: { id } }),
    onThread: (message) => chat.setState({ sheet: { kind: 'thread', message } }),
    // Only three arguments are passed, so openMedia gets no start time and goes by the message's
    // type.
    onMedia: (message) => (message.view_once ? revealViewOnce : openMedia)(chat, router, message),
  };
}

/** How bubbles reach back into the chat. */
export const bubbleNavigation = (chat: ChatStore, router: ImperativeRouter): ChatNavHandlers => ({
  jumpTo: (messageId) => chat.getState().list?.jumpTo(messageId),
  searchHashtag: (tag) => searchHashtag(chat, tag),
  // 'video' stands first so that a type in the message replaces it; openMedia treats it as a video
  // anyway once seconds are given.
  openVideoAt: (message, seconds) => openMedia(chat, router, { media_type: 'video', ...message }, seconds),
  showEditHistory: (message) => {
    // The loaded message is preferred; one that isn't in the list is shown as the bubble passed
    // it.
    const loaded = chat.getState().messages.find(({ id }) => id === message.id);
    chat.setState({ sheet: { kind: 'history', message: loaded ?? message } });
  },
});
