/*
 * Shows one pinned message in a bar and walks through the pins by tapping. The position is local
 * state, stored along with a short description of the list it belongs to, so that it falls back to
 * the newest pin once that list changes. A tap hands the shown message to `onJump` and moves on;
 * holding, or the list button, opens all pins.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { pinMarks } from '@/components/chat/pins/pinMarks';
import { IconButton } from '@/components/ui/IconButton';
import { messageLine } from '@/lib/chat/messageLine';
import { a11yHint } from '@/lib/look/a11y';
import { space, type, useTheme } from '@/lib/look/theme';
import type { ChatPin } from '@/queries/chat/pins';

const HOLD_MS = 400;

/** One pinned message at a time, the newest first; each tap shows it in the chat and goes on to the next. */
export function PinnedBanner(props: {
  pins: ChatPin[];
  onJump: (messageId: string) => void;
  onOpenList: () => void;
}) {
  const { pins, onJump, onOpenList } = props;
  const theme = useTheme();
  const count = pins.length;
  // Stands for the list by its newest pin and its length. When either changes, the stored position
  // no longer matches and counts as 0 in the same render, without an effect. An older pin
  // exchanged for another at equal length keeps the position.
  const of = `${pins[0]?.id} ${count}`;
  const [shown, setShown] = useState({ of, position: 0 });
  // With no pins this comes to -1 or 0, and both find nothing, so the banner disappears below.
  const position = shown.of === of ? Math.min(shown.position, count - 1) : 0;
  const pin = pins[position];
  if (!pin) return null;

  const isOne = count === 1;
  // Counted from the oldest: with 3 pins the first shown reads "3 of 3", then "2 of 3", then "1 of
  // 3".
  const label = isOne ? 'Pinned message' : `Pinned message ${count - position} of ${count}`;
  const { marks, lit } = pinMarks(count, position);
  // The unlit marks append "40" to the purple as a hex alpha, about a quarter opaque, which works
  // as long as the theme gives that colour as six hex digits. With a single pin there is no list
  // button, but holding still opens the list.
  return (
    <View style={[styles.bar, { backgroundColor: theme.surface, borderBottomColor: theme.divider }]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${label}: ${messageLine(pin, { detail: true })}`}
        accessibilityHint={a11yHint('Shows it in the chat. Hold to see all pinned messages')}
        delayLongPress={HOLD_MS}
        onLongPress={onOpenList}
        onPress={() => {
          // The pin on show is the one jumped to; the next appears after that. The remainder leads
          // from the last back to the newest: with 3 pins, position 2 goes to 0.
          onJump(pin.id);
          setShown({ of, position: (position + 1) % count });
        }}
        style={styles.pin}
      >
        {isOne ? (
          <Ionicons name="pin" size={18} color={theme.ink} />
        ) : (
          <View style={styles.marks}>
            {Array.from({ length: marks }, (_, mark) => (
              <View
                key={mark}
                style={[styles.mark, { backgroundColor: mark === lit ? theme.purple : `${theme.purple}40` }]}
              />
            ))}
          </View>
        )}
        <View style={styles.texts}>
          <Text style={[styles.label, { color: theme.ink }]} numberOfLines={1}>
            {label.toUpperCase()}
            {pin.local && <Text style={styles.private}>{'  · only you'}</Text>}
          </Text>
          <Text style={[type.small, { color: theme.text }]} numberOfLines={1}>
            {messageLine(pin, { detail: true })}
          </Text>
        </View>
      </Pressable>
      {!isOne && <IconButton icon="list" label="All pinned messages" size={20} onPress={onOpenList} />}
    </View>
  );
}

/**
 * The marks share a column 32 high with gaps of 2, so 4 marks are 6.5 each and more marks simply
 * get shorter.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  pin: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 46,
    paddingVertical: 5,
  },
  marks: { width: 3, height: 32, gap: 2 },
  mark: { flex: 1, borderRadius: 2 },
  texts: { flex: 1 },
  label: { fontSize: 11, lineHeight: 15, fontWeight: '700', letterSpacing: 0.4 },
  private: { fontWeight: '500', letterSpacing: 0 },
});
