/*
 * Stacks up to three banners above the input: a running location share, an upload in progress and
 * the number of scheduled messages. Each appears on its own condition, so all three can show at
 * once. The upload and scheduled values come from the chat store, the share from its own query
 * hook. The shared `Banner` gives them one layout and becomes pressable as a whole only when it is
 * given a handler.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { confirmStopSharing } from '@/components/interactive/confirmStopSharing';
import { Arrow } from '@/components/ui/Arrow';
import { IconButton } from '@/components/ui/IconButton';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { touch } from '@/lib/look/a11y';
import { type, useTheme } from '@/lib/look/theme';
import { formatClock } from '@/lib/time/time';
import { type LiveLocationShare, stopSharing, useMyLiveShare } from '@/queries/interactive/liveLocation';

/** What goes on in this chat besides the text: a shared place, an upload, messages that wait for their time. */
export function ComposerBanners() {
  const chat = useChatStore();
  const router = useRouter();
  const theme = useTheme();
  const id = useChat((state) => state.conversationId);
  const title = useChat((state) => state.title);
  // Hide merely clears this flag in the store; nothing here cancels the upload. `ComposerRow`
  // reads the same flag, so its attach button becomes usable again too.
  const uploading = useChat((state) => state.uploading);
  // The comparison with 0 below matters: a bare `scheduled &&` would hand the number 0 to React
  // Native to render. 1 reads "1 scheduled message", 3 reads "3 scheduled messages".
  const scheduled = useChat((state) => state.scheduledCount);
  const share = useMyLiveShare(id);
  return (
    <>
      {share && (
        <Banner
          picture={<Ionicons name="navigate-circle" size={19} color={theme.teal} />}
          text={`Sharing your live location until ${formatClock(new Date(share.expires_at))}`}
        >
          <Pressable onPress={() => confirmStop(share)} hitSlop={touch(8)} accessibilityRole="button">
            <Text style={[styles.action, { color: theme.danger }]}>Stop</Text>
          </Pressable>
        </Banner>
      )}
      {uploading && (
        <Banner picture={<ActivityIndicator size="small" color={theme.ink} />} text="Uploading…">
          <IconButton
            icon="close"
            label="Hide"
            size={18}
            color={theme.textMuted}
            onPress={() => chat.setState({ uploading: false })}
          />
        </Banner>
      )}
      {scheduled > 0 && (
        <Banner
          picture={<Ionicons name="time-outline" size={18} color={theme.ink} />}
          text={`${scheduled} scheduled ${scheduled === 1 ? 'message' : 'messages'}`}
          onPress={() => router.push({ pathname: '/scheduled/[id]', params: { id, title } })}
        >
          <Arrow name="chevron-forward" size={17} color={theme.textMuted} />
        </Banner>
      )}
    </>
  );
}

async function confirmStop(share: LiveLocationShare) {
  // Declining ends it here, and the share goes on untouched.
  if (!(await confirmStopSharing())) return;
  // A failure comes back as a value, not as an exception, and is shown as an alert. On success
  // nothing is changed here: the banner depends on what `useMyLiveShare` returns.
  const { error } = await stopSharing(share.id);
  if (error) showAlert('Could not stop sharing', friendlyError(error.message));
}

/**
 * The picture comes first and the children last; the text between them takes the free width and is
 * cut to one line, so a long one cannot push the action out of the row.
 */
function Banner(props: { picture: ReactNode; text: string; onPress?: () => void; children: ReactNode }) {
  const theme = useTheme();
  const style = [styles.banner, { borderBottomColor: theme.divider }];
  const content = (
    <>
      {props.picture}
      <Text style={[styles.text, { color: theme.text }]} numberOfLines={1}>
        {props.text}
      </Text>
      {props.children}
    </>
  );
  // In something pressable that is switched off, a screen reader would not reach the banner's own button.
  if (!props.onPress) return <View style={style}>{content}</View>;
  // Used for the scheduled messages, whose only child is an arrow. A banner with its own button
  // must not pass `onPress`, or that button would be nested in another.
  return (
    <Pressable
      onPress={props.onPress}
      accessibilityRole="button"
      accessibilityLabel={props.text}
      style={style}
    >
      {content}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 40,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  text: { ...type.small, fontWeight: '500', flex: 1 },
  action: { ...type.small, fontWeight: '700' },
});
