/*
 * Draws the message input in a rounded box, with room for buttons at its end. The text belongs to
 * the parent, which passes `value` and receives each edit through `onChange`; the only state kept
 * here is focus, which colours the border. The ref goes straight to the input, so the parent can
 * reach it directly.
 */
import { type ReactNode, type Ref, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { type, useTheme } from '@/lib/look/theme';

/**
 * Given to the input as `maxLength`, so typing stops at this many characters.
 */
const LONGEST = 2000;

/** The field in which a message is written; it grows with its text up to some six lines. */
export function MessageField({
  ref,
  value,
  onChange,
  onSend,
  children,
}: {
  ref: Ref<TextInputInstance>;
  value: string;
  onChange: (text: string) => void;
  onSend: () => void;
  /** Buttons at the end of the field. */
  children?: ReactNode;
}) {
  const theme = useTheme();
  const [focused, setFocused] = useState(false);

  // The "66" appended to the purple is an alpha channel, 102 of 255 or 40%, so the theme colour
  // must be a six-digit hex value for the focused border to work.
  return (
    <View
      style={[
        styles.box,
        { backgroundColor: theme.surfaceMuted, borderColor: focused ? `${theme.purple}66` : theme.divider },
      ]}
    >
      <GrowingInput
        ref={ref}
        value={value}
        onChangeText={onChange}
        onSend={onSend}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        placeholder="Message…"
        placeholderTextColor={theme.textMuted}
        selectionColor={theme.purple}
        maxLength={LONGEST}
        accessibilityLabel="Message"
        style={[styles.input, { color: theme.text }]}
      />
      {children}
    </View>
  );
}

/**
 * The box aligns its children to the bottom, so the buttons stay beside the last line as the input
 * grows from 40 to 150. `minWidth: 0` lets a flex child shrink below the width of its content in a
 * browser.
 */
const styles = StyleSheet.create({
  box: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'flex-end',
    borderRadius: 21,
    borderWidth: 1,
    overflow: 'hidden',
  },
  input: {
    ...type.body,
    fontSize: 16,
    flex: 1,
    minWidth: 0,
    minHeight: 40,
    maxHeight: 150,
    paddingHorizontal: 15,
    paddingVertical: 9,
  },
});
