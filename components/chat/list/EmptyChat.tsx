import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { useChat } from '@/components/chat/open/chatStore';
import { EmptyState } from '@/components/ui/EmptyState';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { type, useTheme } from '@/lib/look/theme';

/** In place of the messages: there are none, they are on their way, or they could not be read. */
export function EmptyChat({ onRetry }: { onRetry: () => void }) {
  const theme = useTheme();
  // Not while older pages may hold something, nor before it is known that I am in this chat.
  const loaded = useChat((chat) => chat.loaded && !chat.hasOlder && chat.composerKnown);
  const showLoader = useChat((chat) => chat.showLoader);
  const hasFailed = useChat((chat) => chat.loadFailed && !chat.firstPageIn);
  const partnerIsGone = useChat((chat) => chat.partnerIsGone);
  if (hasFailed)
    return (
      <View style={styles.empty}>
        <EmptyState
          icon="cloud-offline-outline"
          title="Could not load the messages"
          body="Check your connection and try again."
          action="Try again"
          onAction={onRetry}
        />
      </View>
    );
  return (
    <View style={styles.empty}>
      {loaded ? (
        <>
          <Ionicons name="chatbubble-outline" size={44} color={theme.textMuted} />
          <Text style={[styles.title, { color: theme.text }]}>No messages yet</Text>
          {!partnerIsGone && <Text style={[type.body, { color: theme.textMuted }]}>Say hello 👋</Text>}
        </>
      ) : (
        showLoader && <ZelkoLoader label="Loading messages…" />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 6 },
  title: { ...type.title, fontWeight: '700', marginTop: 4 },
});
