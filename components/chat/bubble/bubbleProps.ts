import type { ChatMessage } from '@/components/chat/open/chatStore';
import { bubbleParts } from '@/components/message/bubbles/bubbleLayout';
import { emojiOnlyCount } from '@/lib/text/emoji';
import { canStyleText, readTextStyle } from '@/lib/text/textStyles';
import type { MessageRow } from '@/queries/chat/messages';
import type { MemberTagMap } from '@/queries/groups/memberTags';

export interface BubbleCallbacks {
  onLongPress: (message: ChatMessage) => void;
  onReact: (message: ChatMessage, emoji: string, mine: boolean) => void;
  onReactionDetails: (message: ChatMessage) => void;
  onViewOnce: (message: ChatMessage) => void;
  onProfile: (userId: string) => void;
  onThread: (message: ChatMessage) => void;
  onMedia: (message: ChatMessage) => void;
}

export interface MessageBubbleProps {
  message: ChatMessage;
  isMine: boolean;
  me: string;
  first: boolean;
  last: boolean;
  showName?: boolean;
  /** The sender's tag in this group. */
  tag?: MemberTagMap[string];
  showAvatar?: boolean;
  /** False leaves the time of a plain text to the last message of its run. */
  showTime?: boolean;
  showTicks?: boolean;
  isRead?: boolean;
  isHighlighted?: boolean;
  isStarred?: boolean;
  hideOwnForwardCount?: boolean;
  protectedMedia?: boolean;
  formatMarkdown?: boolean;
  textSize?: string;
  bubbleStyle?: string;
  density?: string;
  doubleTapEmoji?: string;
  accentColor?: string | null;
  bubbleRadius?: number | null;
  callbacks: BubbleCallbacks;
}

/** What the parts of a bubble get, beside its own props. */
export interface BubblePartProps extends MessageBubbleProps {
  parts: ReturnType<typeof bubbleParts>;
  /** Holding any part opens the message's actions. */
  hold: { onLongPress: () => void; delayLongPress: number };
}

/** The one poll that a message can have. */
export const pollOf = ({ polls }: MessageRow) => (Array.isArray(polls) ? polls[0] : polls) ?? null;

export const showsForwardCount = ({ message, isMine, hideOwnForwardCount }: MessageBubbleProps) =>
  !message.is_forwarded && !!message.forward_count && !(isMine && hideOwnForwardCount);

export const isPhotoOrVideo = (media: BubblePartProps['parts']['media']) =>
  media === 'photo' || media === 'video';

/** What a message is drawn with. */
export function partsOf(props: MessageBubbleProps) {
  const { message, isMine } = props;
  const content = message.content ?? '';
  return bubbleParts({
    mediaType: message.media_type,
    mediaUrl: message.media_url,
    content,
    isMine,
    viewOnce: !!message.view_once,
    viewed: !!message.viewed_at,
    hasPoll: !!pollOf(message),
    hasReply: !!message.reply_to,
    isForwarded: message.is_forwarded,
    showsForwardCount: showsForwardCount(props),
    hasThread: !!message.thread_count,
    hasLook: !!readTextStyle(message.client_metadata) && canStyleText(content),
    emojiCount: emojiOnlyCount(content),
  });
}
