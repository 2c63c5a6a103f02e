import { Ionicons } from '@expo/vector-icons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Avatar } from '@/components/ui/Avatar';
import { touch } from '@/lib/a11y';
import { useChatExtras } from '@/lib/chatExtras';
import { usePrefs } from '@/lib/prefs';
import { useTheme } from '@/lib/theme';
import { formatInboxTime } from '@/lib/time';
import { type ChatState, isGroupLike, useChat } from '../chatStore';

function typingNames(chat: ChatState): string {
  const names = chat.typing.flatMap((id) => {
    const member = chat.members.find((other) => other.id === id);
    return member ? [member.display_name || member.username] : [];
  });
  if (names.length > 2) return `${names.length} people`;
  return names.join(' & ') || 'Someone';
}

/** Title, picture and what is known about the chat right now. */
export function ChatHeader({ onBack }: { onBack?: () => void }) {
  const router = useRouter();
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const prefs = usePrefs();
  const aliases = useChatExtras().aliases;
  const conversationId = useChat((chat) => chat.conversationId);
  const title = useChat((chat) => chat.title);
  const picture = useChat((chat) => (chat.otherUserId ? chat.partnerAvatar : chat.chatAvatar));
  const subtitle = useChat((chat) => {
    if (prefs.show_others_typing && chat.typing.length)
      return isGroupLike(chat) ? `${typingNames(chat)} typing…` : 'typing…';
    if (chat.isChannel) return chat.subscriberCount ? `${chat.subscriberCount} subscribers` : 'Channel';
    if (!chat.otherUserId)
      return chat.memberCount > 1 ? `${chat.memberCount} members` : (chat.description ?? '');
    if (chat.partnerOnline && prefs.show_others_online) return 'Online';
    const seen = prefs.show_others_last_seen && chat.partnerLastSeen;
    return seen ? `Last seen ${formatInboxTime(seen)}` : '';
  });
  const shownTitle = aliases[conversationId] || title;
  const goBack = onBack ?? (() => (router.canGoBack() ? router.back() : router.replace('/' as never)));

  return (
    <View
      style={[
        styles.bar,
        { paddingTop: insets.top + 8, backgroundColor: theme.surface, borderBottomColor: theme.divider },
      ]}
    >
      <Pressable onPress={goBack} hitSlop={touch(10)} accessibilityRole="button" accessibilityLabel="Back">
        <Ionicons name="chevron-back" size={26} color={theme.text} />
      </Pressable>
      <Avatar url={picture} name={shownTitle} size={38} />
      <View style={styles.texts}>
        <Text style={[styles.title, { color: theme.text }]} numberOfLines={1} accessibilityRole="header">
          {shownTitle}
        </Text>
        {!!subtitle && (
          <Text style={[styles.subtitle, { color: theme.textMuted }]} numberOfLines={1}>
            {subtitle}
          </Text>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 10,
    paddingBottom: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1 },
  title: { fontSize: 16.5, fontWeight: '700' },
  subtitle: { fontSize: 12.5 },
});
