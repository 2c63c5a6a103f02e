import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { PendingUploadBubble } from '@/components/chat/attachments/PendingUploadBubble';
import { OutboxBubble } from '@/components/chat/bubble/OutboxBubble';
import { UNREAD_DIVIDER_ID } from '@/components/chat/list/chatList';
import { type ChatMessage, useChatStore } from '@/components/chat/open/chatStore';
import { RowBoundary } from '@/components/ui/RowBoundary';
import { radius, type, useTheme } from '@/lib/look/theme';
import { ChatMessageRow } from './ChatMessageRow';
import type { ChatItem } from './useChatItems';

/** Words and nothing else: no card, picture or preview with a state of its own. */
export const isPlainText = (message: ChatMessage): boolean =>
  !message.media_type &&
  !message.media_url &&
  !message.is_system &&
  !message.reactions?.length &&
  !/^(📊|☑️|🔒) |https?:/i.test(message.content ?? '');

/** One item of the list of messages, whatever it is. */
export const MessageListRow = memo(function MessageListRow({ item }: { item: ChatItem }) {
  return <RowBoundary shows={item} draw={() => drawItem(item)} fallback="This message can’t be shown." />;
});

function drawItem(item: ChatItem) {
  switch (item.kind) {
    case 'unread':
      return <UnreadDivider />;
    case 'date':
      return <DateDivider label={item.label} />;
    case 'outbox':
      return <OutboxBubble item={item.item} />;
    case 'pending':
      return <PendingUploadBubble upload={item.upload} />;
    case 'message':
      // The list hands a row that left the screen on to another message. Only plain texts have nothing that stays.
      return (
        <ChatMessageRow
          key={isPlainText(item.message) ? 'text' : item.id}
          message={item.message}
          first={item.first}
          last={item.last}
        />
      );
  }
}

function UnreadDivider() {
  const theme = useTheme();
  return (
    <View
      nativeID={UNREAD_DIVIDER_ID}
      style={[styles.unread, { backgroundColor: theme.purpleTint }]}
      accessibilityRole="header"
    >
      <Text style={[styles.unreadText, { color: theme.text }]}>Unread messages</Text>
    </View>
  );
}

function DateDivider({ label }: { label: string }) {
  const theme = useTheme();
  const chat = useChatStore();
  return (
    <View style={styles.dateLine}>
      <Pressable
        onPress={() => chat.setState({ sheet: { kind: 'dates' } })}
        accessibilityRole="button"
        accessibilityHint="Jumps to another day"
        style={[styles.date, { backgroundColor: theme.surfaceElevated }]}
      >
        <Text style={[styles.dateText, { color: theme.textMuted }]}>{label}</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  unread: { alignItems: 'center', paddingVertical: 5, marginVertical: 8 },
  unreadText: { ...type.small, fontWeight: '600' },
  dateLine: { alignItems: 'center', marginVertical: 8 },
  date: { borderRadius: radius.m, paddingHorizontal: 12, paddingVertical: 4 },
  dateText: { ...type.caption, fontWeight: '600' },
});
