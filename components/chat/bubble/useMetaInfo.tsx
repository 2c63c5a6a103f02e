/*
 * Gathers what is shown beside a message's text: its time, edit note, read timer, flags and ticks.
 * The hook computes a plain record from the message and the bubble props and leaves the drawing to
 * others. The chat's navigation handlers are needed just for opening the edit history.
 */
import { Text } from 'react-native';
import { useChatNav } from '@/components/chat/chatNav';
import type { ChatMessage } from '@/components/chat/open/chatStore';
import type { BubbleMetaInfo } from '@/components/message/bubbles/BubbleMeta';
import { serverToLocal } from '@/lib/backend/serverClock';
import { a11yHint } from '@/lib/look/a11y';
import { formatCalendarDate, formatClock, isNewDay } from '@/lib/time/time';
import type { MessageRow } from '@/queries/chat/messages';

import type { BubblePartProps, MessageBubbleProps } from './bubbleProps';

function editedNote({ created_at, edited_at }: MessageRow): string | null {
  if (!edited_at) return null;
  const at = new Date(edited_at);
  // An edit on the day of sending shows the clock time; one on a later day shows the date, since a
  // time alone would mislead.
  return ` · edited ${isNewDay(created_at, edited_at) ? formatCalendarDate(at, false) : formatClock(at)}`;
}

/**
 * The local end time wins; otherwise the server's is converted to this device's clock. Null means
 * that no end is known yet.
 */
const endOf = (message: ChatMessage) =>
  message.expiresAtLocal ?? (message.expires_at ? serverToLocal(message.expires_at) : null);

/** The time of a message and the marks beside it. */
export function useMetaInfo(props: MessageBubbleProps, parts: BubblePartProps['parts']): BubbleMetaInfo {
  const { message, isMine } = props;
  const nav = useChatNav();
  const edited = editedNote(message);
  // The time is left blank only if the caller turned it off, the meta sits inline and there is no
  // edit note; an edited message keeps its time.
  return {
    time:
      props.showTime === false && parts.meta === 'inline' && !edited
        ? ''
        : formatClock(new Date(message.created_at)),
    edited: edited && (
      <Text
        accessibilityHint={nav ? a11yHint('Shows the edit history') : undefined}
        onPress={nav ? () => nav.showEditHistory(message) : undefined}
      >
        {edited}
      </Text>
    ),
    editedText: edited,
    readTimer: message.expire_after_read_seconds
      ? { seconds: message.expire_after_read_seconds, endsAt: endOf(message) }
      : null,
    important: !!message.is_important,
    bookmarked: !!message.bookmarked,
    starred: props.isStarred,
    ticks: isMine && props.showTicks ? (props.isRead ? 'read' : 'sent') : null,
  };
}
