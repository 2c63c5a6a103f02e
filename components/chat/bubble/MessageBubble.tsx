import { memo, useRef } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { senderColor } from '@/components/chat/bubble/senderColor';
import { useChatNav } from '@/components/chat/chatNav';
import type { ChatMessage } from '@/components/chat/open/chatStore';
import { ChecklistBubble } from '@/components/interactive/checklists/ChecklistBubble';
import { PaidPostBubble } from '@/components/interactive/paidposts/PaidPostBubble';
import { PollBubble } from '@/components/interactive/polls/PollBubble';
import { BubbleMeta, type BubbleMetaInfo, MetaSpacer } from '@/components/message/bubbles/BubbleMeta';
import { BubbleTail } from '@/components/message/bubbles/BubbleTail';
import { bubbleCorners, bubbleGap, bubbleParts, TEXT_SIZES } from '@/components/message/bubbles/bubbleLayout';
import { HoldContext } from '@/components/message/bubbles/CardRow';
import { LinkPreview } from '@/components/message/bubbles/LinkPreview';
import { JumboEmoji } from '@/components/message/emoji/JumboEmoji';
import { ReactionBar } from '@/components/message/reactions/ReactionBar';
import { StyledText } from '@/components/message/styledText/StyledText';
import { IncomingTranslation } from '@/components/message/text/IncomingTranslation';
import { MessageText } from '@/components/message/text/MessageText';
import { Avatar } from '@/components/ui/Avatar';
import { MemberTag } from '@/components/ui/MemberTag';
import { serverToLocal } from '@/lib/backend/serverClock';
import { a11yHint } from '@/lib/look/a11y';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { useRightToLeft } from '@/lib/look/useRightToLeft';
import { emojiOnlyCount } from '@/lib/text/emoji';
import { canStyleText, readTextLook, readTextStyle } from '@/lib/text/textStyles';
import { formatCalendarDate, formatClock, isNewDay } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import type { MessageRow } from '@/queries/chat/messages';
import type { MemberTagMap } from '@/queries/groups/memberTags';
import { BubbleCard } from './BubbleCard';
import { BubbleVisual, visualWidth } from './BubbleMedia';
import { ForwardNote } from './ForwardNote';
import { Quote } from './Quote';
import { SystemPill } from './SystemPill';
import { ThreadChip } from './ThreadChip';
import { ViewOncePill } from './ViewOncePill';

export interface BubbleCallbacks {
  onLongPress: (message: ChatMessage) => void;
  onReact: (message: ChatMessage, emoji: string, mine: boolean) => void;
  onReactionDetails: (message: ChatMessage) => void;
  onViewOnce: (message: ChatMessage) => void;
  onProfile: (userId: string) => void;
  onThread: (message: ChatMessage) => void;
  onMedia: (message: ChatMessage) => void;
}

interface MessageBubbleProps {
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

const HOLD_MS = 350;
const DOUBLE_TAP_MS = 280;

function editedNote({ created_at, edited_at }: MessageRow): string | null {
  if (!edited_at) return null;
  const at = new Date(edited_at);
  return ` · edited ${isNewDay(created_at, edited_at) ? formatCalendarDate(at, false) : formatClock(at)}`;
}

const endOf = (message: ChatMessage) =>
  message.expiresAtLocal ?? (message.expires_at ? serverToLocal(message.expires_at) : null);

/** The one poll that a message can have. */
const pollOf = ({ polls }: MessageRow) => (Array.isArray(polls) ? polls[0] : polls) ?? null;

/** One message of a chat. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const isMirrored = useRightToLeft();
  const { message, isMine, me, first, last, callbacks } = props;
  const theme = useTheme();
  const nav = useChatNav();
  const lastTap = useRef(0);
  const dark = theme.scheme === 'dark';
  const hold = { onLongPress: () => callbacks.onLongPress(message), delayLongPress: HOLD_MS };

  const reactions = (
    <ReactionBar
      reactions={message.reactions}
      currentUserId={me}
      onToggle={(emoji, mine) => callbacks.onReact(message, emoji, mine)}
      onLongPress={() => callbacks.onReactionDetails(message)}
      alignment={isMine ? 'right' : 'left'}
    />
  );

  if (message.is_system || message.media_type === 'call')
    return (
      <View style={styles.note}>
        <SystemPill text={message.content ?? ''} isCall={!message.is_system} {...hold} />
        {reactions}
      </View>
    );

  const content = message.content ?? '';
  const poll = pollOf(message);
  const textStyle = readTextStyle(message.client_metadata);
  const showsForwardCount =
    !message.is_forwarded && !!message.forward_count && !(isMine && props.hideOwnForwardCount);
  const parts = bubbleParts({
    mediaType: message.media_type,
    mediaUrl: message.media_url,
    content,
    isMine,
    viewOnce: !!message.view_once,
    viewed: !!message.viewed_at,
    hasPoll: !!poll,
    hasReply: !!message.reply_to,
    isForwarded: message.is_forwarded,
    showsForwardCount,
    hasThread: !!message.thread_count,
    hasLook: !!textStyle && canStyleText(content),
    emojiCount: emojiOnlyCount(content),
  });
  const { media } = parts;
  // A last line that runs against the layout leaves its room on the wrong side, so the time gets a line of its own.
  const meta = isMirrored && parts.meta === 'inline' ? 'card' : parts.meta;
  const isVisual = media === 'photo' || media === 'video';
  const isOpen = meta !== 'bare' && meta !== 'overlay';

  const edited = editedNote(message);
  const info: BubbleMetaInfo = {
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

  const name = message.users ? personName(message.users, '') : 'Member';
  const sender = props.showName && !isMine && first ? name : '';
  const openProfile = () => message.sender_id && callbacks.onProfile(message.sender_id);
  const size = TEXT_SIZES[props.textSize ?? ''] ?? TEXT_SIZES.medium!;
  const fill = isMine ? (props.accentColor ?? palette.purple) : dark ? theme.surfaceElevated : palette.white;
  const hasTail = last && isOpen;
  const corners = bubbleCorners({
    isMine,
    first,
    last,
    hasTail,
    style: props.bubbleStyle,
    radius: props.bubbleRadius,
  });
  // A time in the text seeks the video that is talked about.
  const video = message.reply_to?.media_type === 'video' ? message.reply_to : media === 'video' && message;

  const baseStyle = [
    styles.text,
    size,
    { color: isMine ? palette.white : theme.text },
    isVisual && { paddingTop: 6 },
    !!sender && { paddingTop: 2 },
  ];
  const drawText = () => {
    if (parts.look) {
      return (
        <StyledText
          text={content}
          styleId={textStyle ?? ''}
          messageId={message.id}
          isMine={isMine}
          baseStyle={baseStyle}
          {...readTextLook(message.client_metadata)}
        />
      );
    }
    if (parts.jumbo) {
      return (
        <View style={meta !== 'bare' && styles.text}>
          <JumboEmoji text={content} count={parts.jumbo} messageId={message.id} />
        </View>
      );
    }
    return (
      <MessageText
        content={content}
        isMine={isMine}
        formatMarkdown={props.formatMarkdown}
        onHashtag={nav?.searchHashtag}
        onTimestamp={nav && video ? (seconds) => nav.openVideoAt(video, seconds) : undefined}
        dates={
          nav
            ? { base: message.created_at, messageId: message.id, noExport: props.protectedMedia }
            : undefined
        }
        baseStyle={baseStyle}
        trailing={meta === 'inline' ? <MetaSpacer info={info} /> : undefined}
      />
    );
  };
  const text = parts.text && drawText();
  const footer = (
    <BubbleMeta
      info={info}
      tone={!isOpen ? 'overlay' : isMine ? 'mine' : 'theirs'}
      mutedColor={theme.textMuted}
      style={META_PLACE[meta]}
    />
  );

  const emoji = props.doubleTapEmoji ?? '❤️';
  const onTap = () => {
    const now = Date.now();
    const isSecond = now - lastTap.current < DOUBLE_TAP_MS;
    lastTap.current = isSecond ? 0 : now;
    if (!isSecond) return;
    const mine = (message.reactions ?? []).some((row) => row.emoji === emoji && row.user_id === me);
    callbacks.onReact(message, emoji, mine);
  };

  return (
    <View
      style={[
        styles.line,
        isMine ? styles.mine : styles.theirs,
        { marginBottom: bubbleGap(props.density, last) },
        props.showAvatar && !isMine && styles.besideAvatar,
      ]}
    >
      <View style={[styles.column, { alignItems: isMine ? 'flex-end' : 'flex-start' }]}>
        {props.isHighlighted && <View style={styles.highlight} />}
        <View style={styles.widest}>
          {props.showAvatar && !isMine && last && (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={name ? `${name}'s profile` : 'Profile'}
              onPress={openProfile}
              style={styles.avatar}
            >
              <Avatar url={message.users?.avatar_url} name={name} size={28} />
            </Pressable>
          )}
          <Pressable
            {...hold}
            onPress={onTap}
            accessibilityHint={a11yHint(
              `Double tap twice quickly to react ${emoji}. Hold for reply, copy and more`,
            )}
            style={[
              meta !== 'bare' && { backgroundColor: fill },
              meta !== 'bare' && !dark && styles.shadow,
              corners,
              isVisual && { width: visualWidth() },
            ]}
          >
            {!!sender && (
              <Pressable onPress={openProfile} accessibilityRole="button" style={styles.senderLine}>
                <Text
                  style={[styles.sender, { color: senderColor(message.sender_id, dark) }]}
                  numberOfLines={1}
                >
                  {sender}
                </Text>
                <MemberTag {...props.tag} />
              </Pressable>
            )}
            {message.is_forwarded && (
              <ForwardNote
                text={message.forwarded_from ? 'Forwarded from ' : 'Forwarded'}
                name={message.forwarded_from}
                isMine={isMine}
              />
            )}
            {showsForwardCount && (
              <ForwardNote text={`Forwarded ${message.forward_count}×`} isMine={isMine} />
            )}
            {message.reply_to && (
              <Quote
                target={message.reply_to}
                isMine={isMine}
                onPress={nav ? () => nav.jumpTo(message.reply_to!.id) : undefined}
                {...hold}
              />
            )}
            {parts.closedMedia && (
              <ViewOncePill
                message={message}
                isMine={isMine}
                countsOpenings={isMine && !props.showTicks}
                onPress={() => callbacks.onViewOnce(message)}
                {...hold}
              />
            )}
            {isVisual && (
              <BubbleVisual
                message={message}
                kind={media}
                radius={isMine ? corners.borderTopLeftRadius : corners.borderTopRightRadius}
                isProtected={props.protectedMedia}
                onOpen={() => callbacks.onMedia(message)}
                {...hold}
              />
            )}
            <HoldContext value={hold}>
              <BubbleCard message={message} kind={media} isMine={isMine} isProtected={props.protectedMedia} />
              {poll && <PollBubble poll={poll} currentUserId={me} isMine={isMine} />}
              {media === 'checklist' && (
                <ChecklistBubble
                  messageId={message.id}
                  content={content}
                  isMine={isMine}
                  currentUserId={me}
                />
              )}
              {parts.paid ? (
                <PaidPostBubble
                  conversationId={message.conversation_id}
                  isProtected={props.protectedMedia}
                  messageId={message.id}
                  content={content}
                  isMine={isMine}
                  fallback={text}
                />
              ) : meta === 'inline' ? (
                // The time belongs to the last line of the text, whatever follows below.
                <View>
                  {text}
                  {footer}
                </View>
              ) : (
                text
              )}
              {parts.text && !parts.paid && (
                <View style={styles.extras}>
                  {!isVisual && <LinkPreview text={content} isMine={isMine} />}
                  {!isMine && (
                    <IncomingTranslation messageId={message.id} text={content} fontSize={size.fontSize} />
                  )}
                </View>
              )}
            </HoldContext>
            {meta !== 'inline' && footer}
            {!!message.thread_count && (
              <ThreadChip
                count={message.thread_count}
                isMine={isMine}
                onPress={() => callbacks.onThread(message)}
              />
            )}
            {hasTail && <BubbleTail side={isMine ? 'right' : 'left'} color={fill} />}
          </Pressable>
        </View>
        {reactions}
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  line: { flexDirection: 'row', paddingHorizontal: 6 },
  mine: { justifyContent: 'flex-end' },
  theirs: { justifyContent: 'flex-start' },
  besideAvatar: { paddingLeft: 40 },
  avatar: { position: 'absolute', left: -34, bottom: 0 },
  note: { alignItems: 'center' },
  column: { maxWidth: '78%' },
  // A long line that is cut off, as in a quote, would push it out of its column.
  widest: { maxWidth: '100%' },
  highlight: {
    position: 'absolute',
    top: -4,
    left: -4,
    right: -4,
    bottom: -4,
    borderRadius: 18,
    backgroundColor: 'rgba(253,224,71,0.45)',
  },
  shadow: { boxShadow: '0 1px 2px rgba(17,24,39,0.08)' },
  senderLine: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingTop: 7,
  },
  sender: { fontSize: 13, lineHeight: 18, fontWeight: '700', flexShrink: 1 },
  text: { paddingHorizontal: 12, paddingTop: 7, paddingBottom: 8 },
  extras: { paddingHorizontal: 6 },
});

const META_PLACE = StyleSheet.create({
  inline: { position: 'absolute', right: 9, bottom: 5 },
  card: { alignSelf: 'flex-end', paddingRight: 9, paddingBottom: 5 },
  bare: { alignSelf: 'flex-end', marginTop: 2 },
  overlay: { position: 'absolute', right: 9, bottom: 9 },
});
