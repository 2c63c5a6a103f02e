import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { type, useTheme } from '@/lib/look/theme';

/** Suggestions above the field. They take a tap while the keyboard stays up. */
export function Popover({ children }: { children: ReactNode }) {
  const theme = useTheme();
  return (
    <ScrollView
      keyboardShouldPersistTaps="always"
      style={[styles.list, { borderBottomColor: theme.divider }]}
      accessibilityLabel="Suggestions"
    >
      {children}
    </ScrollView>
  );
}

export function PopoverRow(props: {
  picture?: ReactNode;
  title: string;
  text: string;
  lines?: number;
  onPress: () => void;
}) {
  const theme = useTheme();
  return (
    <Pressable
      onPress={props.onPress}
      accessibilityRole="button"
      // In a browser a press takes the focus from the field, and with it the keyboard.
      {...({ onMouseDown: (event: Event) => event.preventDefault() } as object)}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: theme.surfaceMuted }]}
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
