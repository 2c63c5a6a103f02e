/*
 * Draws one chat message, either as a centred pill for system notes and calls or as a bubble with
 * its quote, photo, contact, text and meta line. bubbleParts decides from the message's fields
 * which pieces appear and where the meta line goes, and the rest of the render follows that
 * answer. Position in a run of messages matters too: the first bubble carries the sender's name,
 * the last one the tail and avatar. Touches go out through the callbacks with the message
 * attached, while jumps within the chat use the navigation from useChatNav and are left out when
 * there is none.
 */
import { Ionicons } from '@expo/vector-icons';
import { Image } from 'expo-image';
import { memo, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { BubbleMeta, type BubbleMetaInfo, MetaSpacer } from '@/components/message/BubbleMeta';
import { BubbleTail } from '@/components/message/BubbleTail';
import { ContactBubble } from '@/components/message/ContactBubble';
import { IncomingTranslation } from '@/components/message/IncomingTranslation';
import { LinkPreview } from '@/components/message/LinkPreview';
import { MessageText } from '@/components/message/MessageText';
import { Avatar } from '@/components/ui/Avatar';
import { a11yHint } from '@/lib/a11y';
import { bubbleCorners, bubbleGap, bubbleParts, TEXT_SIZES } from '@/lib/bubbleLayout';
import { mediaWidth } from '@/lib/mediaWidth';
import { shouldAutoLoadMedia } from '@/lib/networkType';
import { senderColor } from '@/lib/senderColor';
import { serverToLocal } from '@/lib/serverClock';
import { decodeSharedContact } from '@/lib/sharedContent';
import { theme as palette, useTheme } from '@/lib/theme';
import { formatCalendarDate, formatClock, isNewDay } from '@/lib/time';
import type { MessageRow, ReplyTarget } from '@/queries/messages';
import { useChatNav } from './chatNav';
import type { ChatMessage } from './chatStore';

/**
 * The handlers take the message as an argument, so one object can serve a whole list. Keep that
 * object's identity stable: a new one defeats the memo around the bubble.
 */
export interface BubbleCallbacks {
  onLongPress: (message: ChatMessage) => void;
  onReact: (message: ChatMessage, emoji: string, mine: boolean) => void;
  onReactionDetails: (message: ChatMessage) => void;
  onViewOnce: (message: ChatMessage) => void;
  onProfile: (userId: string) => void;
  onThread: (message: ChatMessage) => void;
  onMedia: (message: ChatMessage) => void;
}

/**
 * The optional looks have fallbacks in the render, so a bubble also works with just the required
 * props. The me id is needed to find the user's own reactions.
 */
export interface MessageBubbleProps {
  message: ChatMessage;
  isMine: boolean;
  me: string;
  /**
   * First and last describe the place in a run of messages. A message standing alone is both, and
   * so gets name, tail and avatar, as far as the other props allow them.
   */
  first: boolean;
  last: boolean;
  showName?: boolean;
  showAvatar?: boolean;
  showTicks?: boolean;
  isRead?: boolean;
  isHighlighted?: boolean;
  isStarred?: boolean;
  hideOwnForwardCount?: boolean;
  /**
   * Affects the dates found in the text here, where it is passed on as noExport.
   */
  protectedMedia?: boolean;
  formatMarkdown?: boolean;
  textSize?: string;
  bubbleStyle?: string;
  density?: string;
  doubleTapEmoji?: string;
  /**
   * Colours the user's own bubbles only. Null and undefined both give the palette's purple.
   */
  accentColor?: string | null;
  bubbleRadius?: number | null;
  callbacks: BubbleCallbacks;
}

/**
 * Shared by pill, bubble and quote, so a hold takes equally long wherever it starts.
 */
const HOLD_MS = 350;
const DOUBLE_TAP_MS = 280;

/**
 * Empty strings are skipped like null, so a blank display name gives way to the username. With
 * neither the result is empty, and callers test for that.
 */
const nameOf = (person: { display_name: string | null; username: string | null } | null | undefined) =>
  person?.display_name || person?.username || '';

/**
 * A message edited on the day it was sent gets a clock time, and one edited on a later day gets
 * the date, since a time alone would mislead there. Null means never edited.
 */
function editedNote({ created_at, edited_at }: MessageRow): string | null {
  if (!edited_at) return null;
  const at = new Date(edited_at);
  return ` · edited ${isNewDay(created_at, edited_at) ? formatCalendarDate(at, false) : formatClock(at)}`;
}

/**
 * Prefers the end already expressed in local time and otherwise converts the server's. Null means
 * that no end is set yet, even if the message has a read timer.
 */
const endOf = (message: ChatMessage) =>
  message.expiresAtLocal ?? (message.expires_at ? serverToLocal(message.expires_at) : null);

/** One message of a chat. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const { message, isMine, me, first, last, callbacks } = props;
  const theme = useTheme();
  const nav = useChatNav();
  // A ref, because remembering a tap must not cause a render.
  const lastTap = useRef(0);
  const dark = theme.scheme === 'dark';
  // Spread on the quote as well as on the bubble. The quote is a pressable of its own and takes
  // the touch, so without these props holding it would not open the actions.
  const hold = { onLongPress: () => callbacks.onLongPress(message), delayLongPress: HOLD_MS };

  // The component's hooks have to stay above this early return. A hook added further down would
  // run for some messages and not for others.
  if (message.is_system || message.media_type === 'call') {
    return (
      <Pressable {...hold} style={[styles.pill, { backgroundColor: theme.surfaceMuted }]}>
        <Ionicons
          name={message.is_system ? 'information-circle-outline' : 'call-outline'}
          size={13}
          color={theme.textMuted}
        />
        <Text style={[styles.pillText, { color: theme.textMuted }]}>{message.content}</Text>
      </Pressable>
    );
  }

  // A message that is itself forwarded shows its origin instead of a count. A count of zero or
  // none shows nothing, and the user can hide it on their own messages.
  const showsForwardCount =
    !message.is_forwarded && !!message.forward_count && !(isMine && props.hideOwnForwardCount);
  // Polls may arrive as a list or as a single object, so an empty list means no poll while an
  // object means there is one.
  const parts = bubbleParts({
    mediaType: message.media_type,
    mediaUrl: message.media_url,
    content: message.content,
    isMine,
    viewOnce: !!message.view_once,
    viewed: !!message.viewed_at,
    hasPoll: Array.isArray(message.polls) ? message.polls.length > 0 : !!message.polls,
    hasReply: !!message.reply_to,
    isForwarded: message.is_forwarded,
    showsForwardCount,
    hasThread: !!message.thread_count,
    hasLook: false,
    emojiCount: 0,
  });

  const edited = editedNote(message);
  // The same object goes to the spacer at the end of the text and to the meta line itself, so that
  // the room kept matches what is drawn. The edited note can be pressed only with navigation
  // present. Ticks appear on the user's own messages alone, as 'read' or 'sent'.
  const info: BubbleMetaInfo = {
    time: formatClock(new Date(message.created_at)),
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
  const tone = isMine ? 'mine' : 'theirs';
  // Covers both a size that is not set and a name the table does not know.
  const size = TEXT_SIZES[props.textSize ?? 'medium'] ?? TEXT_SIZES.medium!;
  const color = isMine ? palette.white : theme.text;
  const fill = isMine ? (props.accentColor ?? palette.purple) : dark ? theme.surfaceElevated : palette.white;
  const visual = parts.media === 'photo' || parts.media === 'video';
  // Empty for the user's own messages, for later ones in a run and for senders without a name.
  // That drops the name row and also keeps the text's normal top padding.
  const sender = props.showName && !isMine && first ? nameOf(message.users) : '';
  // A bare message has no filled background for a tail to grow out of.
  const hasTail = last && parts.meta !== 'bare' && parts.meta !== 'overlay';
  // The video that timestamps in the text refer to. A quoted video wins over the message's own,
  // and with neither this is falsy and timestamps get no handler.
  const video =
    message.reply_to?.media_type === 'video' ? message.reply_to : parts.media === 'video' && message;

  // Built up front and false when there is no text to show. Beside a photo or video the width is
  // capped at the media's, so a long caption cannot make the bubble wider than its picture. An
  // inline meta line lies over the text's last line, and the trailing spacer keeps words from
  // running under it.
  const text = parts.text && (
    <MessageText
      content={message.content ?? ''}
      isMine={isMine}
      formatMarkdown={props.formatMarkdown}
      onHashtag={nav?.searchHashtag}
      onTimestamp={nav && video ? (seconds) => nav.openVideoAt(video, seconds) : undefined}
      dates={
        nav ? { base: message.created_at, messageId: message.id, noExport: props.protectedMedia } : undefined
      }
      baseStyle={[
        styles.text,
        size,
        { color },
        visual && { maxWidth: mediaWidth(), paddingTop: 6 },
        !!sender && { paddingTop: 2 },
      ]}
      trailing={parts.meta === 'inline' ? <MetaSpacer info={info} /> : undefined}
    />
  );

  // Two taps less than 280 ms apart react. The second one resets the stored time: with taps at 0,
  // 200 and 400 ms, the second reacts and the third starts a new pair, so a triple tap does not
  // undo the reaction.
  const onTap = () => {
    const now = Date.now();
    const isSecond = now - lastTap.current < DOUBLE_TAP_MS;
    lastTap.current = isSecond ? 0 : now;
    const emoji = props.doubleTapEmoji ?? '❤️';
    if (!isSecond) return;
    // Lets the handler know whether the user already has this emoji on the message.
    const mine = (message.reactions ?? []).some((row) => row.emoji === emoji && row.user_id === me);
    callbacks.onReact(message, emoji, mine);
  };

  // Content that cannot be decoded to a contact leaves this empty, and the card is then skipped.
  const contact = parts.media === 'contact' ? decodeSharedContact(message.content) : null;
  const name = nameOf(message.users);
  // The avatar's column keeps its width even where no avatar is drawn, so the bubbles of a run
  // line up. The highlight comes before the bubble and therefore lies behind it, showing as a rim.
  // Link previews and translations are left out under photos and videos and for paid messages, and
  // translations are for incoming text only.
  return (
    <View
      style={[
        styles.line,
        isMine ? styles.mine : styles.theirs,
        { marginBottom: bubbleGap(props.density, last) },
      ]}
    >
      {props.showAvatar && !isMine && (
        <View style={styles.avatar}>
          {last && (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={name ? `${name}'s profile` : 'Profile'}
              onPress={() => message.sender_id && callbacks.onProfile(message.sender_id)}
            >
              <Avatar url={message.users?.avatar_url} name={name} size={28} />
            </Pressable>
          )}
        </View>
      )}
      <View style={styles.column}>
        {props.isHighlighted && <View style={styles.highlight} />}
        <Pressable
          {...hold}
          onPress={onTap}
          accessibilityHint={a11yHint(
            `Double tap twice quickly to react ${props.doubleTapEmoji ?? '❤️'}. Hold for reply, copy and more`,
          )}
          style={[
            parts.meta !== 'bare' && { backgroundColor: fill },
            parts.meta !== 'bare' && !dark && styles.shadow,
            bubbleCorners({
              isMine,
              first,
              last,
              hasTail,
              style: props.bubbleStyle,
              radius: props.bubbleRadius,
            }),
          ]}
        >
          {!!sender && (
            <Pressable onPress={() => message.sender_id && callbacks.onProfile(message.sender_id)}>
              <Text
                style={[styles.sender, { color: senderColor(message.sender_id, dark) }]}
                numberOfLines={1}
              >
                {sender}
              </Text>
            </Pressable>
          )}
          {message.is_forwarded && (
            <Note
              text={message.forwarded_from ? 'Forwarded from ' : 'Forwarded'}
              name={message.forwarded_from}
              isMine={isMine}
            />
          )}
          {showsForwardCount && <Note text={`Forwarded ${message.forward_count}×`} isMine={isMine} />}
          {message.reply_to && (
            <Quote
              target={message.reply_to}
              isMine={isMine}
              onPress={nav ? () => nav.jumpTo(message.reply_to!.id) : undefined}
              {...hold}
            />
          )}
          {parts.media === 'photo' && (
            <Photo
              url={message.media_url!}
              label={message.alt_text}
              onPress={() => callbacks.onMedia(message)}
            />
          )}
          {contact && (
            <View style={styles.card}>
              <ContactBubble contact={contact} isMine={isMine} />
            </View>
          )}
          {text}
          {parts.text && !parts.paid && !visual && (
            <View style={styles.extras}>
              <LinkPreview text={message.content ?? ''} isMine={isMine} />
              {!isMine && (
                <IncomingTranslation
                  messageId={message.id}
                  text={message.content ?? ''}
                  fontSize={size.fontSize}
                />
              )}
            </View>
          )}
          <BubbleMeta
            info={info}
            tone={parts.meta === 'bare' || parts.meta === 'overlay' ? 'overlay' : tone}
            mutedColor={theme.textMuted}
            style={META_PLACE[parts.meta]}
          />
          {hasTail && <BubbleTail side={isMine ? 'right' : 'left'} color={fill} />}
        </Pressable>
      </View>
    </View>
  );
});

/**
 * The name is nested inside the same text element, so label and name share one line and are cut
 * off together. The label has to bring its own trailing space.
 */
function Note({ text, name, isMine }: { text: string; name?: string | null; isMine: boolean }) {
  const theme = useTheme();
  const color = isMine ? 'rgba(255,255,255,0.78)' : theme.textMuted;
  return (
    <View style={styles.note}>
      <Ionicons name="arrow-redo-outline" size={12} color={color} />
      <Text style={[styles.noteText, { color }]} numberOfLines={1}>
        {text}
        {!!name && <Text style={styles.strong}>{name}</Text>}
      </Text>
    </View>
  );
}

/**
 * The order matters. Audio, video and file messages may have a url too, so they are named first,
 * and a url left after that counts as a photo. Content is used only when there is no url, so a
 * photo's caption does not show in the quote.
 */
function quotedText({ content, media_type: type, media_url: url }: ReplyTarget): string {
  if (type === 'audio') return '🎤 Voice message';
  if (type === 'video') return '📹 Video';
  if (type === 'file') return '📎 File';
  return url ? '📷 Photo' : (content ?? '').trim();
}

function Quote(props: {
  target: ReplyTarget;
  isMine: boolean;
  onPress?: () => void;
  onLongPress: () => void;
  delayLongPress: number;
}) {
  // What remains are the press props, which go straight to the pressable. Without onPress the
  // quote can still be held.
  const { target, isMine, ...presses } = props;
  const theme = useTheme();
  // The tint below appends 1F to this colour as its alpha, 31 of 255 or about 12 percent. That
  // works only while senderColor returns a six-digit hex colour.
  const accent = isMine ? '#FFFFFF' : senderColor(target.sender_id, theme.scheme === 'dark');
  // Only an explicit false allows the thumbnail. If view_once is unknown no picture is shown, so a
  // view-once photo cannot slip into a quote. A missing media type counts as an image.
  const picture =
    target.view_once === false && (target.media_type ?? 'image') === 'image' ? target.media_url : null;
  return (
    <Pressable
      {...presses}
      accessibilityHint={presses.onPress && a11yHint('Shows the message this replies to')}
      style={[
        styles.quote,
        { borderLeftColor: accent, backgroundColor: isMine ? 'rgba(255,255,255,0.16)' : `${accent}1F` },
      ]}
    >
      {picture && <Image source={picture} style={styles.thumbnail} />}
      <View style={styles.quoteTexts}>
        <Text style={[styles.quoteName, { color: accent }]} numberOfLines={1}>
          {nameOf(target.users) || 'Someone'}
        </Text>
        <Text style={[styles.quoteText, { color: isMine ? '#FFFFFF' : theme.text }]} numberOfLines={1}>
          {quotedText(target)}
        </Text>
      </View>
    </Pressable>
  );
}

function Photo({ url, label, onPress }: { url: string; label?: string | null; onPress: () => void }) {
  const theme = useTheme();
  // The function itself is passed, so React calls it once, on mount. A later change of network
  // neither hides a loaded photo nor loads a waiting one.
  const [mayLoad, setMayLoad] = useState(shouldAutoLoadMedia);
  const width = mediaWidth();
  // The first tap only loads the photo, and it takes another to open it. At a width of 300 the
  // placeholder is 198 high and the photo 300, so the bubble grows on loading.
  if (!mayLoad) {
    return (
      <Pressable
        onPress={() => setMayLoad(true)}
        style={[styles.unloaded, { width, height: width * 0.66, backgroundColor: theme.surfaceMuted }]}
      >
        <Ionicons name="download-outline" size={24} color={theme.textMuted} />
        <Text style={{ color: theme.textMuted }}>Tap to load photo</Text>
      </Pressable>
    );
  }
  // Photos are cropped to a square. An empty description falls back to the plain label, so screen
  // readers have something to say.
  return (
    <Pressable onPress={onPress} accessibilityRole="imagebutton" accessibilityLabel={label || 'Photo'}>
      <Image source={url} contentFit="cover" style={[styles.photo, { width, height: width }]} />
    </Pressable>
  );
}

/**
 * The avatar column's width matches the size of 28 given to the avatar, so change the two
 * together. The highlight reaches 4 points past the column on each side.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'flex-end', paddingHorizontal: 6 },
  mine: { justifyContent: 'flex-end' },
  theirs: { justifyContent: 'flex-start' },
  avatar: { width: 28, marginRight: 6 },
  column: { maxWidth: '78%' },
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
  pill: {
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    maxWidth: '86%',
    borderRadius: 14,
    paddingHorizontal: 12,
    paddingVertical: 5,
    marginVertical: 6,
  },
  pillText: { fontSize: 12.5, flexShrink: 1, textAlign: 'center' },
  sender: { fontSize: 13, fontWeight: '700', paddingHorizontal: 12, paddingTop: 7 },
  text: { paddingHorizontal: 12, paddingTop: 7, paddingBottom: 8 },
  strong: { fontWeight: '700' },
  extras: { paddingHorizontal: 6 },
  card: { padding: 6 },
  note: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 12, paddingTop: 6 },
  noteText: { fontSize: 12, fontStyle: 'italic', flexShrink: 1 },
  quote: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    borderLeftWidth: 3,
    borderRadius: 8,
    margin: 6,
    marginBottom: 0,
    paddingHorizontal: 8,
    paddingVertical: 5,
  },
  quoteTexts: { flexShrink: 1 },
  quoteName: { fontSize: 12.5, fontWeight: '700' },
  quoteText: { fontSize: 13 },
  thumbnail: { width: 34, height: 34, borderRadius: 5 },
  photo: { borderRadius: 14 },
  unloaded: { alignItems: 'center', justifyContent: 'center', gap: 6, borderRadius: 14 },
});

/**
 * Looked up by the meta value from bubbleParts, so the keys must match its names. Inline and
 * overlay float over the text or picture and take no room, while card and bare follow the content
 * and add height.
 */
const META_PLACE = StyleSheet.create({
  inline: { position: 'absolute', right: 9, bottom: 5 },
  card: { alignSelf: 'flex-end', paddingRight: 9, paddingBottom: 5 },
  bare: { alignSelf: 'flex-end', marginTop: 2 },
  overlay: { position: 'absolute', right: 6, bottom: 6 },
});
