/*
 * Stacks the notices that stand above a chat's messages: live chats, a catch-up, the partner's
 * absence, a welcome, the group rules and the pinned messages. Each notice follows its own piece
 * of the chat store and shows while that piece is set. Closing a card clears the piece in the
 * store, which takes the card away; the welcome and the rules also leave a note per chat that they
 * were seen. `Card` holds no state of its own, and `PinnedBanner` gets the pins that are not
 * hidden.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { kindOf, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { LiveChatBanners } from '@/components/rooms/liveChats/LiveChatBanners';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { space, type, useTheme } from '@/lib/look/theme';
import { formatCalendarDate, formatClock, isNewDay } from '@/lib/time/time';
import { userNotes } from '@/lib/user/notes';
import { openGroupLiveChat } from './openGroupLiveChat';
import { PinnedBanner } from './PinnedBanner';

/** Today's clock time, or the day. */
function returnTime(iso: string): string {
  const date = new Date(iso);
  // The result completes "back …", so the clock form brings its own "at": "back at 18:30" for
  // today, but just the date for another day.
  return isNewDay(new Date().toISOString(), iso)
    ? formatCalendarDate(date, false)
    : `at ${formatClock(date)}`;
}

/** What the chat has to say before its messages. */
export function ChatBanners() {
  // The store itself, for handlers that write to it or read it at the moment of a tap; the
  // selectors below are what redraw the banners.
  const chat = useChatStore();
  const router = useRouter();
  const id = useChat((state) => state.conversationId);
  const title = useChat((state) => state.title);
  const isAdmin = useChat((state) => state.isAdmin);
  // The messages come first.
  const hasLiveChat = useChat((state) => state.loaded && !state.otherUserId && kindOf(state) !== 'saved');
  // The count is there before the summary is, so the card shows up at once and says that it is
  // still summarising while `summary` is null.
  const catchUp = useChat((state) => state.catchUp);
  const away = useChat((state) => state.partnerAway);
  const welcome = useChat((state) => state.welcomeMessage);
  const showsRules = useChat((state) => state.showsRules);
  const pins = useChat((state) => state.pins);
  const hiddenIds = useChat((state) => state.hiddenIds);
  // Filtering makes a new array, so it is kept until one of its two sources is replaced. A
  // `hiddenIds` set changed in place would go unnoticed here, and the hidden pin would stay.
  const visiblePins = useMemo(() => pins.filter((pin) => !hiddenIds.has(pin.id)), [pins, hiddenIds]);
  // The key holds both the kind of card and the chat's id, so closing the welcome in one chat says
  // nothing about its rules or about another chat. Whatever reads the note has to build the same
  // key.
  const dismiss = (key: 'welcome' | 'rules') => userNotes.write(`tolvek:${key}-seen:${id}`, '1');
  return (
    <>
      {hasLiveChat && (
        <LiveChatBanners
          conversationId={id}
          isAdmin={isAdmin}
          onJoin={(planId) => openGroupLiveChat(chat, planId)}
        />
      )}
      {catchUp && (
        <Card
          icon="sparkles"
          title={`Catch up · ${catchUp.count} unread`}
          text={catchUp.summary ?? 'Summarising what you missed…'}
          label={`Catch up on ${catchUp.count} unread messages. ${catchUp.summary ?? 'Summarising'}`}
          closeLabel="Close catch-up"
          onClose={() => chat.setState({ catchUp: null })}
        />
      )}
      {away && (
        <Card
          icon="airplane"
          title={`${title || 'They'} is away — back ${returnTime(away.until)}`}
          text={away.reply}
          onClose={() => chat.setState({ partnerAway: null })}
        />
      )}
      {!!welcome && (
        <Card
          icon="hand-right-outline"
          title="Welcome"
          text={welcome}
          onClose={() => {
            // This is what hides the card now; the note written by `dismiss` does not touch the
            // store.
            chat.setState({ welcomeMessage: null });
            dismiss('welcome');
          }}
        />
      )}
      {showsRules && (
        <Card
          icon="document-text-outline"
          title="Group rules"
          text="Tap to read this group's rules"
          onPress={() => chat.setState({ sheet: { kind: 'rules' } })}
          onClose={() => {
            // Opening the rules leaves the card standing, since that just sets the sheet. Closing
            // it is what marks the rules as seen.
            chat.setState({ showsRules: false });
            dismiss('rules');
          }}
        />
      )}
      <PinnedBanner
        pins={visiblePins}
        onJump={(messageId) => chat.getState().list?.jumpTo(messageId)}
        onOpenList={() =>
          router.push({
            pathname: '/(app)/pinned-messages/[id]',
            params: { id, title, from: 'chat' },
          })
        }
      />
    </>
  );
}

/**
 * A notice with a close button. Without `onPress` its content is neither pressable nor announced
 * as a button, but still read out as one piece. The close button stands beside the pressable part,
 * not inside it, so closing does not also open something.
 */
function Card(props: {
  icon: IconName;
  title: string;
  /**
   * Null or empty leaves the second line out.
   */
  text?: string | null;
  /**
   * Read out in place of the title and text.
   */
  label?: string;
  closeLabel?: string;
  onPress?: () => void;
  onClose: () => void;
}) {
  const theme = useTheme();
  return (
    <View style={[styles.card, { backgroundColor: theme.surface, borderBottomColor: theme.divider }]}>
      <Pressable
        disabled={!props.onPress}
        onPress={props.onPress}
        accessible
        accessibilityRole={props.onPress ? 'button' : undefined}
        accessibilityLabel={props.label}
        style={styles.content}
      >
        <Ionicons name={props.icon} size={19} color={theme.ink} />
        <View style={styles.texts}>
          <Text style={[styles.title, { color: theme.text }]}>{props.title}</Text>
          {!!props.text && <Text style={[type.small, { color: theme.textMuted }]}>{props.text}</Text>}
        </View>
      </Pressable>
      <IconButton icon="close" label={props.closeLabel ?? 'Close'} size={19} onPress={props.onClose} />
    </View>
  );
}

/**
 * `content` and `texts` take up the free width, so long texts wrap and the close button keeps its
 * place at the edge.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  content: { flex: 1, flexDirection: 'row', gap: space.m },
  texts: { flex: 1, gap: 2 },
  title: { ...type.small, fontWeight: '700' },
});
