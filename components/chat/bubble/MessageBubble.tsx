/*
 * Lays out one row of a chat: avatar, sender, quoted origin, media, text, time, thread and
 * reactions. The props are first reduced to parts, which decide what appears and where the time
 * goes; colours, corners and tail follow from that, and the sections receive the same parts. User
 * actions leave through callbacks with the message. The component is memoised by shallow
 * comparison, so callbacks rebuilt on every render of the list would make each bubble render
 * again.
 */
import { memo, useRef } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { senderColor } from '@/components/chat/bubble/senderColor';
import { BubbleMeta, MetaSpacer } from '@/components/message/bubbles/BubbleMeta';
import { BubbleTail } from '@/components/message/bubbles/BubbleTail';
import { bubbleCorners, bubbleGap } from '@/components/message/bubbles/bubbleLayout';
import { ReactionBar } from '@/components/message/reactions/ReactionBar';
import { Avatar } from '@/components/ui/Avatar';
import { MemberTag } from '@/components/ui/MemberTag';
import { a11yHint } from '@/lib/look/a11y';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { useRightToLeft } from '@/lib/look/useRightToLeft';
import { personName } from '@/lib/user/personName';
import { BubbleVisual, visualWidth } from './BubbleMedia';
import { BubbleText } from './BubbleText';
import { isPhotoOrVideo, type MessageBubbleProps, partsOf } from './bubbleProps';
import { BubbleBody, BubbleOrigin } from './bubbleSections';
import { SystemPill } from './SystemPill';
import { ThreadChip } from './ThreadChip';
import { useMetaInfo } from './useMetaInfo';
import { ViewOncePill } from './ViewOncePill';

const HOLD_MS = 350;
/**
 * The longest gap, in milliseconds, between two taps that count as a double tap; exactly 280 is
 * already too long.
 */
const DOUBLE_TAP_MS = 280;

/** One message of a chat. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const isMirrored = useRightToLeft();
  const { message, isMine, me, first, last, callbacks } = props;
  const theme = useTheme();
  const parts = partsOf(props);
  const info = useMetaInfo(props, parts);
  // A ref, because remembering a tap needs no new render.
  const lastTap = useRef(0);
  const dark = theme.scheme === 'dark';
  // Handed to the bubble and also to the inner parts that catch touches themselves, so holding
  // works the same wherever the finger lands.
  const hold = { onLongPress: () => callbacks.onLongPress(message), delayLongPress: HOLD_MS };

  // Built before the early return below, since system notes and calls show reactions too.
  const reactions = (
    <ReactionBar
      reactions={message.reactions}
      currentUserId={me}
      onToggle={(emoji, mine) => callbacks.onReact(message, emoji, mine)}
      onLongPress={() => callbacks.onReactionDetails(message)}
      alignment={isMine ? 'right' : 'left'}
    />
  );

  // This return has to stay below the hooks above: React needs them to run in the same order on
  // each render, even if a row's message changes its type.
  if (message.is_system || message.media_type === 'call')
    return (
      <View style={styles.note}>
        <SystemPill text={message.content ?? ''} isCall={!message.is_system} {...hold} />
        {reactions}
      </View>
    );

  const { media } = parts;
  // A last line that runs against the layout leaves its room on the wrong side, so the time gets a line of its own.
  const meta = isMirrored && parts.meta === 'inline' ? 'card' : parts.meta;
  const isVisual = isPhotoOrVideo(media);
  // Open means that the time stands on the bubble's own fill, inline or on a line below. Bare has
  // no fill and overlay lies on the media; both take the overlay tone and get no tail.
  const isOpen = meta !== 'bare' && meta !== 'overlay';

  // Three outcomes: the person's name, an empty string when the user row yields none, or "Member"
  // when there is no user row. The empty one makes the avatar's label plain "Profile".
  const name = message.users ? personName(message.users, '') : 'Member';
  // The name heads the first message of a run, while the avatar further down stands beside the
  // last. Empty also tells BubbleText that it isn't under a name.
  const sender = props.showName && !isMine && first ? name : '';
  const openProfile = () => message.sender_id && callbacks.onProfile(message.sender_id);
  // The accent colour applies to one's own messages alone; the tail below reuses this fill to
  // blend in.
  const fill = isMine ? (props.accentColor ?? palette.purple) : dark ? theme.surfaceElevated : palette.white;
  const hasTail = last && isOpen;
  // The corners depend on the tail, so hasTail must be settled first. The picture later takes its
  // radius from the top corner on the side away from the tail.
  const corners = bubbleCorners({
    isMine,
    first,
    last,
    hasTail,
    style: props.bubbleStyle,
    radius: props.bubbleRadius,
  });
  const part = { ...props, parts, hold };
  // An inline time is positioned absolutely and takes up no room. The spacer, made from the same
  // info, holds its place at the end of the text so that words don't run beneath it.
  const text = parts.text && (
    <BubbleText
      {...part}
      isUnderName={!!sender}
      trailing={meta === 'inline' ? <MetaSpacer info={info} /> : undefined}
    />
  );
  // Placed once: inside BubbleBody when inline, otherwise as a line or overlay after it.
  const footer = (
    <BubbleMeta
      info={info}
      tone={!isOpen ? 'overlay' : isMine ? 'mine' : 'theirs'}
      mutedColor={theme.textMuted}
      style={META_PLACE[meta]}
    />
  );

  const emoji = props.doubleTapEmoji ?? '❤️';
  // Taps at 1000 and 1200 are 200 apart, so the second reacts and resets the memory to 0. A third
  // at 1300 then counts as a first one; without the reset it would react again and undo the
  // reaction.
  const onTap = () => {
    const now = Date.now();
    const isSecond = now - lastTap.current < DOUBLE_TAP_MS;
    lastTap.current = isSecond ? 0 : now;
    if (!isSecond) return;
    // Tells the callback whether this user has already given that emoji, so it can add or remove
    // it.
    const mine = (message.reactions ?? []).some((row) => row.emoji === emoji && row.user_id === me);
    callbacks.onReact(message, emoji, mine);
  };

  // The highlight comes before the bubble so that it lies behind it. Reactions sit outside the
  // pressable, so tapping them isn't taken for a tap on the bubble.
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
            <BubbleOrigin {...part} />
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
            <BubbleBody {...part} text={text} time={meta === 'inline' && footer} />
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

/**
 * The avatar is 28 wide and starts 34 left of the bubble, which leaves a gap of 6; the padding of
 * 40 keeps it 6 from the screen's edge. That padding is there even for messages without a visible
 * avatar, so a run stays aligned.
 */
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
});

/**
 * The keys are the values that meta can take, as the footer looks its style up by them. A new
 * value needs an entry here.
 */
const META_PLACE = StyleSheet.create({
  inline: { position: 'absolute', right: 9, bottom: 5 },
  card: { alignSelf: 'flex-end', paddingRight: 9, paddingBottom: 5 },
  bare: { alignSelf: 'flex-end', marginTop: 2 },
  overlay: { position: 'absolute', right: 9, bottom: 9 },
});
