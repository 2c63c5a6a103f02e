/*
 * Lists suggestions that can be taken by tap or by keyboard while the focus stays in the message
 * field. Keys arrive through one `onFieldKey` subscription, move the chosen key or run the
 * `onPress` of the chosen row. The choice is remembered by key, not by position, so it stays on
 * its row when the list is filtered anew. `PopoverRow` draws a single row and also works outside
 * the list.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { type, useTheme } from '@/lib/look/theme';
import { onFieldKey } from '@/platform/keys';
import { usesTouch } from '@/platform/touch';

interface Suggestion {
  key: string;
  picture?: ReactNode;
  title: string;
  text: string;
  /**
   * How many lines `text` may take before it is cut; one if left out.
   */
  lines?: number;
  onPress: () => void;
}

/** Suggestions above the field. They take a tap while the keyboard stays up; arrows choose one, and Enter takes it. */
export function Popover({ suggestions }: { suggestions: Suggestion[] }) {
  const theme = useTheme();
  const [chosenKey, setChosenKey] = useState<string>();
  // `findIndex` gives -1 when nothing is chosen or the chosen row has gone; `Math.max` turns that
  // into the first row.
  const at = Math.max(
    0,
    suggestions.findIndex(({ key }) => key === chosenKey),
  );

  // An effect event sees the current suggestions and choice, although the subscription below is
  // made once. It returns true for the keys that it uses and false for the others.
  const takeKey = useEffectEvent((key: string) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    // The step wraps at both ends. With three rows, down from the last gives 3 % 3 = 0, the first;
    // up from the first gives -1, which `at` reads as the last.
    if (step) setChosenKey(suggestions.at((at + step) % suggestions.length)?.key);
    else if (key === 'Enter') suggestions[at]?.onPress();
    return !!step || key === 'Enter';
  });
  useEffect(() => onFieldKey((key) => takeKey(key)), []);

  // With touch, no row is highlighted until an arrow key has been used, yet Enter still takes the
  // first one.
  const showsChoice = !usesTouch() || chosenKey !== undefined;
  return (
    <ScrollView
      keyboardShouldPersistTaps="always"
      style={[styles.list, { borderBottomColor: theme.divider }]}
      accessibilityLabel="Suggestions"
    >
      {suggestions.map(({ key, ...row }, index) => (
        <PopoverRow key={key} {...row} chosen={showsChoice && index === at} />
      ))}
    </ScrollView>
  );
}

export function PopoverRow(props: Omit<Suggestion, 'key'> & { chosen?: boolean }) {
  const theme = useTheme();
  return (
    <Pressable
      onPress={props.onPress}
      accessibilityRole="button"
      aria-current={props.chosen || undefined}
      // In a browser a press takes the focus from the field, and with it the keyboard.
      {...({ onMouseDown: (event: Event) => event.preventDefault() } as object)}
      style={({ pressed }) => [
        styles.row,
        (pressed || props.chosen) && { backgroundColor: `${theme.purple}14` },
      ]}
    >
      {props.picture}
      <View style={styles.texts}>
        <Text style={[styles.title, { color: theme.text }]} numberOfLines={1}>
          {props.title}
        </Text>
        <Text style={[type.small, { color: theme.textMuted }]} numberOfLines={props.lines ?? 1}>
          {props.text}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  list: { maxHeight: 250, flexGrow: 0, borderBottomWidth: StyleSheet.hairlineWidth },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 7,
  },
  texts: { flex: 1 },
  title: { ...type.body, fontWeight: '600' },
});
