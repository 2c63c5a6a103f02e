/*
 * Draws one outbox text as a bubble on the right, with a line below it that tells how sending
 * stands. The bubble holds no state of its own: Retry and Delete pass the item's id to the outbox,
 * and the outcome shows once a changed item comes in or the row goes away.
 */
import { Ionicons } from '@expo/vector-icons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { touch } from '@/lib/a11y';
import { useOnline } from '@/lib/connectivity';
import { discardOutbox, type OutboxItem, retryOutbox } from '@/lib/outbox';
import { theme as palette, useTheme } from '@/lib/theme';

/** A text that is still on its way, or was refused and waits for its author. */
export function OutboxBubble({ item }: { item: OutboxItem }) {
  // The bubble takes its purple from the fixed palette, to go with its fixed white text; the line
  // below follows the current theme.
  const theme = useTheme();
  const online = useOnline();
  // Any other status is drawn as waiting: dimmed to 0.7, with wording that depends on the
  // connection. A failed item without an error text, or with an empty one, reads 'Not sent'.
  const failed = item.status === 'failed';
  return (
    <View style={styles.line}>
      <View style={[styles.bubble, { backgroundColor: palette.purple }, !failed && styles.waiting]}>
        <Text style={styles.text}>{item.content}</Text>
      </View>
      <View style={styles.state}>
        {failed ? (
          <>
            <Text style={[styles.note, { color: theme.danger }]} numberOfLines={2}>
              {item.error || 'Not sent'}
            </Text>
            <Action label="Retry" onPress={() => retryOutbox(item.id)} color={theme.purple} />
            <Action label="Delete" onPress={() => discardOutbox(item.id)} color={theme.danger} />
          </>
        ) : (
          <>
            <Ionicons name="time-outline" size={12} color={theme.textMuted} />
            <Text style={[styles.note, { color: theme.textMuted }]}>
              {online ? 'Sending…' : 'Waiting for connection'}
            </Text>
          </>
        )}
      </View>
    </View>
  );
}

/**
 * hitSlop widens the touch area, as the label is only 12.5 points high.
 */
function Action({ label, color, onPress }: { label: string; color: string; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} accessibilityRole="button" hitSlop={touch(8)}>
      <Text style={[styles.action, { color }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  line: { alignItems: 'flex-end', paddingHorizontal: 6, marginBottom: 8 },
  bubble: { maxWidth: '78%', borderRadius: 16, paddingHorizontal: 12, paddingVertical: 8 },
  waiting: { opacity: 0.7 },
  text: { color: '#FFFFFF', fontSize: 15, lineHeight: 21 },
  state: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 3, marginRight: 4 },
  note: { fontSize: 11.5, flexShrink: 1 },
  action: { fontSize: 12.5, fontWeight: '700' },
});
