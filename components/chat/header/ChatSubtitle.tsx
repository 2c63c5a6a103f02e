/*
 * Picks the lines under a chat's name from what the store knows and what the user's settings let
 * through. Typing comes first and takes the place of presence, presence takes the place of the
 * general description, and an activity is added below either. Each selector boils its part of the
 * state down to a text or null, and the markup at the end settles which of them show.
 */
import { StyleSheet, Text, View } from 'react-native';
import { type ChatState, isGroupLike, useChat } from '@/components/chat/open/chatStore';
import { TypingDots } from '@/components/message/bubbles/TypingDots';
import { type, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { lookUp } from '@/lib/text/lookUp';
import { formatInboxTime } from '@/lib/time/time';

const ONLINE = '#16A34A';
/**
 * A kind that is not listed here still shows, as its own name behind a dot: "· cooking".
 */
const ACTIVITIES: Record<string, string> = {
  listening: '♫ Listening to',
  playing: '🎮 Playing',
  watching: '📺 Watching',
  reading: '📖 Reading',
  working: '💼 Working on',
  travelling: '✈️ Travelling',
  workout: '💪 Working out',
};

/** Who is writing, by name where there is a choice. */
function typingLabel(chat: Pick<ChatState, 'typing' | 'members'>): string {
  // Ids without a loaded member are dropped, and the count below goes by the names found. Two
  // names read "A & B", three read "3 people", and none at all reads "Someone".
  const names = chat.typing.flatMap((id) => {
    const member = chat.members.find((other) => other.id === id);
    return member ? [member.display_name || member.username] : [];
  });
  if (names.length > 2) return `${names.length} people`;
  return names.join(' & ') || 'Someone';
}

/** What stands under a chat's name. */
export function ChatSubtitle() {
  const theme = useTheme();
  const prefs = usePrefs();
  const isOnline = useChat((chat) => chat.partnerOnline);
  const activity = useChat((chat) => chat.partnerActivity);
  const typing = useChat((chat) => {
    // Null means that nobody is typing or that the user doesn't want to see it. An empty text
    // means typing in a direct chat, where the dots need no name. The markup therefore has to
    // compare with null and not test for truth.
    if (!chat.typing.length || prefs.show_others_typing === false) return null;
    return isGroupLike(chat) ? typingLabel(chat) : '';
  });
  // The first that applies wins: the partner's own status, then "Online", then when they were last
  // seen. The two settings hold back the latter two, not the status. Without a partner there is no
  // presence, which leaves the line to `about`.
  const presence = useChat((chat) => {
    if (!chat.otherUserId) return null;
    if (chat.partnerStatus) return chat.partnerStatus;
    if (chat.partnerOnline && prefs.show_others_online !== false) return 'Online';
    const seen = prefs.show_others_last_seen !== false && chat.partnerLastSeen;
    return seen ? `Last seen ${formatInboxTime(seen)}` : null;
  });
  // A channel returns before the description is reached, so it shows its subscribers or nothing.
  // In a direct chat this stays null.
  const about = useChat((chat) => {
    const { isChannel, policy, subscriberCount: count, description } = chat;
    // Neither the count nor whether it shows is known before the chat's facts are.
    if (isChannel)
      return policy.subscribers_visible && chat.myself
        ? `${count} ${count === 1 ? 'subscriber' : 'subscribers'}`
        : null;
    return isGroupLike(chat) ? description || 'Tap for group info' : null;
  });

  const line = (text: string, color: string, isActivity = false) => (
    <Text style={[type.caption, { color }, isActivity && styles.activity]} numberOfLines={1}>
      {text}
    </Text>
  );
  return (
    <>
      {typing !== null ? (
        <View style={styles.typing} accessible accessibilityLabel={`${typing} typing`.trim()}>
          {!!typing && line(typing, theme.ink)}
          <TypingDots color={theme.ink} size={5} />
        </View>
      ) : (
        presence && line(presence, isOnline ? ONLINE : theme.textMuted)
      )}
      {activity &&
        line(
          `${lookUp(ACTIVITIES, activity.kind) ?? `· ${activity.kind}`}${activity.detail ? ` ${activity.detail}` : ''}`,
          theme.textMuted,
          true,
        )}
      {typing === null && !presence && about && line(about, theme.textMuted)}
    </>
  );
}

/**
 * The typing row is at least one caption line high, so the header doesn't jump when the dots stand
 * there without a name.
 */
const styles = StyleSheet.create({
  activity: { fontStyle: 'italic' },
  typing: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: type.caption.lineHeight },
});
