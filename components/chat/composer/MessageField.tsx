import { type ReactNode, type Ref, useState } from 'react';
import { Platform, StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';
import { type, useTheme } from '@/lib/theme';

const LONGEST = 2000;

/** The field in which a message is written; it grows with its text up to some six lines. */
export function MessageField({
  ref,
  value,
  onChange,
  onEnter,
  children,
}: {
  ref: Ref<TextInputInstance>;
  value: string;
  onChange: (text: string) => void;
  /** In a browser: Enter without Shift. */
  onEnter?: () => void;
  /** Buttons at the end of the field. */
  children?: ReactNode;
}) {
  const theme = useTheme();
  const [focused, setFocused] = useState(false);
  const isWeb = Platform.OS === 'web';

  const onKeyPress = (event: {
    nativeEvent: { key: string; shiftKey?: boolean; isComposing?: boolean };
    preventDefault(): void;
  }) => {
    const { key, shiftKey, isComposing } = event.nativeEvent;
    if (!onEnter || key !== 'Enter' || shiftKey || isComposing) return;
    event.preventDefault();
    onEnter();
  };

  return (
    <View
      style={[
        styles.box,
        { backgroundColor: theme.surfaceMuted, borderColor: focused ? `${theme.purple}66` : theme.divider },
      ]}
    >
      <View style={styles.place}>
        {/* A browser's field doesn't grow by itself: the same text behind it gives it its height. */}
        {isWeb && (
          <Text aria-hidden style={[styles.text, styles.measure]}>
            {`${value}\u200B`}
          </Text>
        )}
        <TextInput
          ref={ref}
          value={value}
          onChangeText={onChange}
          onKeyPress={isWeb ? (onKeyPress as never) : undefined}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          placeholder="Message…"
          placeholderTextColor={theme.textMuted}
          selectionColor={theme.purple}
          maxLength={LONGEST}
          multiline
          accessibilityLabel="Message"
          style={[styles.text, styles.input, isWeb && styles.webInput, { color: theme.text }]}
        />
      </View>
      {children}
    </View>
  );
}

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
  place: { flex: 1, minWidth: 0 },
  text: { ...type.body, fontSize: 16, paddingHorizontal: 15, paddingVertical: 9 },
  measure: { maxHeight: 150, minHeight: 40, opacity: 0, overflow: 'hidden', pointerEvents: 'none' },
  input: { minHeight: 40, maxHeight: 150 },
  // The box shows the focus, so the browser's own ring inside it is left out. Its width counts only for a solid one.
  webInput: { ...StyleSheet.absoluteFill, outlineStyle: 'solid', outlineWidth: 0 },
});
