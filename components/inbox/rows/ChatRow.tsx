/*
 * Draws one chat as a row of fixed height: the picture with its presence or live badge, a line
 * with the name and time, and a line with the draft or preview and the unread pills. The caller
 * works out the facts; this code decides which of them win and how they look and sound. Presses on
 * the row and on the picture pass through one guard, which reads a small object shared with the
 * swipe wrapper, so that a swipe doesn't also open the chat. The wrapper is left out where there
 * is nothing to swipe for.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { memo, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { partnerOf } from '@/components/inbox/open/inboxModel';
import { ReactionGlyph } from '@/components/message/reactions/ReactionGlyph';
import { ChatAvatar } from '@/components/ui/Avatar';
import { LiveBadge, VerifiedBadge } from '@/components/ui/Badges';
import { a11yHint, isHovered, touch } from '@/lib/look/a11y';
import { type AppTheme, theme as palette, radius, space, textOn, useTheme } from '@/lib/look/theme';
import type { ChatSwipeKind } from '@/lib/settings/chatSwipe';
import { formatListTime } from '@/lib/time/time';
import type { InboxItem } from '@/queries/chat/conversations';
import { GroupAvatarStack } from './GroupAvatarStack';
import { PresenceDot } from './PresenceDot';
import type { ChatRowActions } from './rowActions';
import { SwipeableChat, type SwipeState } from './SwipeableChat';

/**
 * Fixed, because the picture is placed by it and the swipe buttons are given the same height. Two
 * lines of at least 22 with a gap of 3 take 47, which fits both heights.
 */
const CHAT_ROW_HEIGHT = 72;
const CHAT_ROW_HEIGHT_COMPACT = 62;

/**
 * Holds for the row and for its picture alike.
 */
const LONG_PRESS_MS = 350;
/**
 * Given to `split` as its limit, so of four colours in "a|b|c|d" the first three are drawn and the
 * rest dropped.
 */
const MOST_LABELS = 3;
/** A larger one would not fit into rows of one height. */
const LARGEST_TEXT = 1.25;

/**
 * `memo` compares these one by one. Most are plain values, which are equal whenever they say the
 * same; `item` and `actions` are compared by reference and must stay the same objects while
 * nothing has changed.
 */
interface ChatRowProps {
  item: InboxItem;
  currentUserId: string;
  displayName: string;
  /** The partner's picture in a direct chat. */
  avatarUrl: string | null;
  /**
   * Counts only while the item is unread: then 0 without a mention draws an empty pill, 0 with a
   * mention draws just the "@", and anything above 999 draws "999+".
   */
  unreadCount: number;
  /** A new reaction to one of my messages. */
  reactionEmoji: string | null;
  /** Stands in for the chat's own preview; `null` shows none. */
  previewOverride?: string | null;
  /**
   * Takes the place of the preview and its sender, drawn and spoken. An empty string counts as no
   * draft.
   */
  draft?: string;
  /**
   * Puts fixed words in place of the preview, whatever the preview says, and adds a lock beside
   * the name.
   */
  locked: boolean;
  /** Joined by "|", so that an equal list is an equal value. */
  labelColors: string;
  /**
   * This and `presenceStatus` matter in direct chats alone; other chats show `live` at that corner
   * instead.
   */
  online: boolean;
  statusEmoji: string | null;
  presenceStatus: string | null;
  live: 'voice' | 'stream' | null;
  verified: boolean;
  /**
   * Set before the preview with a colon; `null` leaves the preview by itself.
   */
  senderName: string | null;
  /** How far my own newest message got. */
  tick: 'sent' | 'read' | null;
  compact: boolean;
  /** Open beside the list, in the wide layout. */
  active?: boolean;
  /**
   * Named for the way the finger moves, so this button stands at the right edge. With "none" for
   * both ways the row isn't swipeable at all.
   */
  swipeLeft: ChatSwipeKind;
  swipeRight: ChatSwipeKind;
  actions: ChatRowActions;
}

/** The accent of the list, and a tone of it that reads well as text. */
export function listAccent({ purple, scheme }: AppTheme) {
  // Only the palette's own purple is lightened on dark; another accent is used for text as it is.
  const isDim = scheme === 'dark' && purple === palette.purple;
  return { accent: purple, accentText: isDim ? palette.purpleLight : purple };
}

/** Behind the numbers of muted chats. */
export const mutedPill = (dark: boolean) => (dark ? '#454B5E' : '#B4BAC2');

/** A row under the mouse. */
export const hoverOf = ({ text }: AppTheme) => ({ backgroundColor: `${text}0A` });

/**
 * Matches a preview that begins with one of these signs and a space: "📷 Photo" is drawn in the
 * accent, "Look 📷" is not. The `u` flag makes the signs count as whole characters. Without a `g`
 * flag `test` keeps no position between calls, so one shared pattern will do.
 */
const MEDIA_PREVIEW = /^(?:📷|📹|🎤|📎|📍|👤|🎵|🎞️|🖼️)\s/u;
/**
 * Turns each run of line breaks, with the spaces around it, into one space: "Hi \n\n there"
 * becomes "Hi there". Otherwise the single visible line would end at the first break.
 */
const oneLine = (text: string) => text.replace(/\s*[\r\n]\s*/g, ' ');

/** One chat in the list. */
export const ChatRow = memo(function ChatRow(props: ChatRowProps) {
  const { item, currentUserId, displayName, unreadCount, locked, tick, compact, actions } = props;
  const { conversation, isUnread, isMuted, isPinned } = item;
  const { type } = conversation;
  const router = useRouter();
  const theme = useTheme();
  const dark = theme.scheme === 'dark';
  const { accent, accentText } = listAccent(theme);
  const grey = dark ? '#8B90A0' : '#9AA0A8';
  const pill = isMuted ? mutedPill(dark) : accent;
  // On a muted pill the text is white; on the accent it depends on the accent, which may differ
  // between themes.
  const pillText = { color: isMuted ? palette.white : textOn(accent) };
  // Also the border colour of the live badge, which has to match what lies behind the picture.
  const background = props.active ? theme.purpleTint : theme.surface;
  const height = compact ? CHAT_ROW_HEIGHT_COMPACT : CHAT_ROW_HEIGHT;
  // The picture lies over the row at `(height - size) / 2`, which is 9 from the top, or 8 when
  // compact. The row's left padding is reckoned from the same size, so the text stays clear of it.
  const size = compact ? 46 : 54;

  // Tests for `undefined` rather than using `??`, because `null` is an answer of its own: it hides
  // the preview instead of falling back to the chat's.
  const ownPreview =
    props.previewOverride === undefined ? conversation.last_message_preview : props.previewOverride;
  // Always a string from here on. When it is empty the time is hidden too, and a group shows its
  // number of members in this place.
  const preview = oneLine((locked ? 'Locked chat' : ownPreview) ?? '');
  // A mention left over on a chat that has been read is not shown.
  const mentioned = isUnread && item.hasUnreadMention;
  // The listed members are counted only when the item brings no size of its own.
  const members = item.group_size ?? conversation.conv_members.length;

  // Made once and changed in place, never through a setter, so a drag draws nothing anew here.
  // `SwipeableChat` writes to this very object, and the handlers read its present values even if
  // they come from an earlier draw.
  const [swipe] = useState<SwipeState>(() => ({ dragged: false, open: false }));
  const pressed = {
    delayLongPress: LONG_PRESS_MS,
    // Forgets the drag of an earlier touch, without which one swipe would block every later press.
    // `open` is left alone, since it must hold until the row has closed.
    onPressIn: () => {
      swipe.dragged = false;
    },
    // A finger that rests in the middle of a swipe would otherwise bring up the options.
    onLongPress: () => !swipe.dragged && !swipe.open && actions.longPress(item),
  };
  // The flags are read when the press happens, not when the row is drawn. A press that ends a
  // drag, or lands on a row standing open, does nothing here.
  const unlessSwiped = (act: () => void) => () => !swipe.dragged && !swipe.open && act();

  // A partner comes first and leads to their profile; groups and channels lead to their info. What
  // remains, such as the saved chat or a direct chat whose partner isn't found, opens like the row
  // itself.
  const openAvatar = () => {
    const partner = partnerOf(item, currentUserId)?.user_id;
    if (partner) return router.push(`/user/${partner}`);
    if (type === 'group' || type === 'channel')
      return router.push({
        pathname: '/group-info/[id]',
        params: { id: conversation.id, title: displayName },
      });
    actions.open(item);
  };

  // Parts that don't apply are `false` or `null` and are filtered out. A muted chat with 3 unread
  // messages gives "Anna, 3 unread, muted"; without a number it says just "unread".
  const spoken = [
    displayName,
    props.verified && 'verified',
    unreadCount > 0 ? `${unreadCount} unread` : isUnread && 'unread',
    mentioned && 'mentioned you',
    props.reactionEmoji && 'new reaction',
    isMuted && 'muted',
    isPinned && 'pinned',
    tick,
  ].filter(Boolean);
  // Follows the same order as the drawn line, with the draft before the preview, so both tell the
  // same.
  const spokenLine = props.draft
    ? `Draft: ${props.draft}`
    : `${props.senderName ? `${props.senderName}: ` : ''}${preview}`;

  // The picture is a button of its own beside the row's, which leaves its place free.
  const row = (
    <View style={{ height, backgroundColor: background }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${spoken.join(', ')}. ${spokenLine}`}
        accessibilityHint={a11yHint('Opens the chat. Hold for more options')}
        aria-current={props.active || undefined}
        {...pressed}
        onPress={unlessSwiped(() => actions.open(item))}
        android_ripple={{ color: dark ? 'rgba(255,255,255,0.08)' : 'rgba(0,0,0,0.06)' }}
        style={(state) => [
          styles.row,
          { paddingLeft: space.l + size + space.m },
          isHovered(state) && hoverOf(theme),
        ]}
      >
        <View style={[styles.text, { borderBottomColor: theme.divider }]}>
          <View style={styles.line}>
            {type === 'group' && <Ionicons name="people" size={15} color={theme.text} />}
            {type === 'channel' && <Ionicons name="megaphone" size={14} color={theme.text} />}
            <Text
              numberOfLines={1}
              maxFontSizeMultiplier={LARGEST_TEXT}
              style={[styles.name, { color: theme.text }]}
            >
              {displayName}
            </Text>
            {props.verified && <VerifiedBadge size={15} />}
            {props.statusEmoji && (
              <Text accessibilityLabel="status emoji" allowFontScaling={false} style={styles.status}>
                {props.statusEmoji}
              </Text>
            )}
            {isMuted && <Ionicons name="volume-mute" size={14} color={grey} />}
            {locked && <Ionicons name="lock-closed" size={13} color={grey} />}
            {conversation.disappearing_after_seconds !== null && (
              <Ionicons name="timer-outline" size={14} color={grey} />
            )}
            {props.labelColors !== '' &&
              props.labelColors
                .split('|', MOST_LABELS)
                .map((color, index) => (
                  <View key={index} style={[styles.label, { backgroundColor: color }]} />
                ))}
            <View style={styles.gap} />
            {tick && (
              <Ionicons
                name={tick === 'read' ? 'checkmark-done' : 'checkmark'}
                size={17}
                color={accentText}
              />
            )}
            {preview !== '' && (
              <Text maxFontSizeMultiplier={LARGEST_TEXT} style={[styles.time, { color: theme.textMuted }]}>
                {formatListTime(conversation.last_message_at)}
              </Text>
            )}
          </View>

          <View style={styles.line}>
            <Text
              numberOfLines={1}
              maxFontSizeMultiplier={LARGEST_TEXT}
              style={[styles.preview, { color: theme.textMuted }]}
            >
              {props.draft ? (
                <>
                  <Text style={{ color: dark ? '#F87171' : '#E53935' }}>Draft: </Text>
                  {oneLine(props.draft)}
                </>
              ) : preview ? (
                <>
                  {props.senderName && <Text style={{ color: theme.text }}>{props.senderName}: </Text>}
                  <Text style={MEDIA_PREVIEW.test(preview) && { color: accentText }}>{preview}</Text>
                </>
              ) : (
                type === 'group' && `${members} ${members === 1 ? 'member' : 'members'}`
              )}
            </Text>
            {props.reactionEmoji && (
              <View
                style={[styles.pill, styles.reaction, { backgroundColor: isMuted ? pill : palette.danger }]}
              >
                <ReactionGlyph emoji={props.reactionEmoji} size={12} />
              </View>
            )}
            {mentioned && (
              <View style={[styles.pill, { backgroundColor: pill }]}>
                <Text allowFontScaling={false} style={[styles.count, pillText]}>
                  @
                </Text>
              </View>
            )}
            {isUnread && (unreadCount > 0 || !mentioned) && (
              <View style={[styles.pill, { backgroundColor: pill }]}>
                {unreadCount > 0 && (
                  <Text allowFontScaling={false} style={[styles.count, pillText]}>
                    {unreadCount > 999 ? '999+' : unreadCount}
                  </Text>
                )}
              </View>
            )}
            {isPinned && !isUnread && (
              <Ionicons accessibilityLabel="Pinned" name="pin" size={16} color={grey} style={styles.pin} />
            )}
          </View>
        </View>
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={type === 'dm' ? `${displayName}'s profile` : `${displayName} info`}
        hitSlop={touch(4)}
        {...pressed}
        onPress={unlessSwiped(openAvatar)}
        style={[styles.avatar, { width: size, height: size, top: (height - size) / 2 }]}
      >
        <RowPicture {...props} size={size} />
        {type === 'dm' ? (
          <PresenceDot online={props.online} status={props.presenceStatus} />
        ) : (
          props.live && <LiveBadge kind={props.live} border={background} />
        )}
      </Pressable>
    </View>
  );

  // The saved chat is never swipeable. The `swipe` object then stays as it was made, and the guard
  // above lets presses through.
  if (type === 'saved' || (props.swipeLeft === 'none' && props.swipeRight === 'none')) return row;
  return (
    <SwipeableChat
      item={item}
      left={props.swipeLeft}
      right={props.swipeRight}
      actions={actions}
      height={height}
      swipe={swipe}
    >
      {row}
    </SwipeableChat>
  );
});

/**
 * Takes the row's own props and adds the size, which the row has worked out from `compact`.
 */
function RowPicture({ item, avatarUrl, displayName, currentUserId, size }: ChatRowProps & { size: number }) {
  const { type, avatar_url: picture, conv_members: members } = item.conversation;
  // A group with a picture of its own goes on to the ordinary avatar below.
  if (type === 'group' && !picture)
    return <GroupAvatarStack members={members} currentUserId={currentUserId} size={size} />;
  // The partner's picture counts in direct chats alone. If it is missing or empty, the
  // conversation's own picture is used.
  return (
    <ChatAvatar type={type} url={(type === 'dm' && avatarUrl) || picture} name={displayName} size={size} />
  );
}

/**
 * In the first line `name` may shrink while `gap` takes the spare room, which pushes the tick and
 * time to the right. The line's least height equals that of a pill, so a row doesn't shift when
 * one appears. A pill is round at its least width of 22 and grows with longer numbers.
 */
const styles = StyleSheet.create({
  row: { flex: 1, overflow: 'hidden', userSelect: 'none' },
  avatar: { position: 'absolute', left: space.l },
  text: {
    flex: 1,
    justifyContent: 'center',
    gap: 3,
    paddingRight: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 22 },
  name: { fontSize: 16, lineHeight: 21, fontWeight: '600', flexShrink: 1 },
  status: { fontSize: 14 },
  label: { width: 7, height: 7, borderRadius: radius.full },
  gap: { flex: 1 },
  time: { fontSize: 13 },
  preview: { flex: 1, fontSize: 15, lineHeight: 20 },
  pill: {
    height: 22,
    minWidth: 22,
    paddingHorizontal: 6,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  reaction: { width: 22, paddingHorizontal: 0 },
  count: { fontSize: 13, fontWeight: '600' },
  pin: { transform: [{ rotate: '45deg' }] },
});
