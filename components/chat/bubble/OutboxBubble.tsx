/*
 * Shows a text that has not yet become a message, with its state below. While it waits there is a
 * clock, joined after a moment by a note about the network; once it has failed, the reason and
 * buttons to retry or delete appear. The buttons pass the item's id to the outbox, and the row
 * changes when a new item comes in through the props.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { touch } from '@/lib/look/a11y';
import { theme as palette, type, useTheme } from '@/lib/look/theme';
import { discardOutbox, type OutboxItem, retryOutbox } from '@/services/chat/outbox';

/** Most texts are gone before anybody could read that they wait. */
const SAYS_SO_AFTER_MS = 1000;

/** A text that is still on its way, or was refused and waits for its author. */
export function OutboxBubble({ item }: { item: OutboxItem }) {
  const theme = useTheme();
  const [waits, setWaits] = useState(false);
  // Any other status is drawn as waiting.
  const failed = item.status === 'failed';

  // The list hands a row on to another text.
  useEffect(() => {
    // Without this, a row reused for a new text would show the previous one's notice at once.
    setWaits(false);
    const timer = setTimeout(() => setWaits(true), SAYS_SO_AFTER_MS);
    // Drops the old timer along with the old text. If one leaves after 600 ms, its timer can't
    // fire 400 ms into the next, which gets its full second. A retry keeps the id, so the effect
    // doesn't run again and a notice already due returns immediately.
    return () => clearTimeout(timer);
  }, [item.id]);

  // The state line is a polite live region, so a screen reader that supports it can announce a
  // failure without interrupting.
  return (
    <View style={styles.line}>
      <View style={[styles.bubble, failed ? styles.failed : styles.waiting]}>
        <Text style={styles.text}>{item.content}</Text>
      </View>
      <View style={styles.state} accessibilityLiveRegion="polite">
        <Ionicons
          name={failed ? 'alert-circle' : 'time-outline'}
          size={13}
          color={failed ? theme.danger : theme.textMuted}
        />
        {failed && <Text style={[type.caption, { color: theme.danger }]}>Not sent</Text>}
        {!failed && waits && (
          <Text style={[type.caption, { color: theme.textMuted }]}>Waiting for network…</Text>
        )}
        {failed && <Action label="Retry" onPress={() => retryOutbox(item.id)} color={theme.ink} />}
        {failed && <Action label="Delete" onPress={() => discardOutbox(item.id)} color={theme.danger} />}
      </View>
      {failed && !!item.error && (
        <Text style={[type.caption, styles.reason, { color: theme.textMuted }]}>{item.error}</Text>
      )}
    </View>
  );
}

/**
 * The label is small, so the hit area reaches beyond it.
 */
function Action({ label, color, onPress }: { label: string; color: string; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} accessibilityRole="button" hitSlop={touch(8)}>
      <Text style={[styles.action, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * Bubble and reason share the same greatest width, so a long error wraps within the column of its
 * text.
 */
const styles = StyleSheet.create({
  line: { alignItems: 'flex-end', paddingHorizontal: 6, marginBottom: 8 },
  bubble: { maxWidth: '78%', borderRadius: 16, paddingHorizontal: 12, paddingVertical: 8 },
  waiting: { backgroundColor: palette.purple, opacity: 0.75 },
  failed: { backgroundColor: '#B91C1C' },
  text: { ...type.body, color: palette.white },
  state: { flexDirection: 'row', alignItems: 'center', gap: 5, marginTop: 3, marginRight: 4 },
  action: { ...type.small, fontWeight: '700', marginLeft: 8 },
  reason: { maxWidth: '78%', textAlign: 'right', marginRight: 4 },
});
