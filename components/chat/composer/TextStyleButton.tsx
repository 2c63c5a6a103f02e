/*
 * Shows an "Aa" button beside the draft and opens a picker whose choice goes into the chat store
 * as `textStyle`. The store owns the style, so the code that sends the text can read and clear it;
 * whether the picker is open is kept here. The picker stands outside the button's condition, so it
 * stays mounted when the button goes.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { TextStylePicker } from '@/components/message/styledText/TextStylePicker';
import { tap } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { useSurfaceColors } from '@/lib/look/theme';

/** Gives the next message a style. */
export function TextStyleButton() {
  const chat = useChatStore();
  const colors = useSurfaceColors();
  const value = useChat((state) => state.textStyle);
  const draft = useChat((state) => state.text);
  const isEditing = useChat((state) => !!state.editing);
  const [open, setOpen] = useState(false);
  // Blank text offers no button, but a style already set does, so it can still be changed after
  // the text was deleted.
  const isOffered = !isEditing && (!!draft.trim() || !!value);
  return (
    <>
      {isOffered && (
        <Pressable
          onPress={() => {
            tap();
            setOpen(true);
          }}
          hitSlop={touch(4)}
          accessibilityRole="button"
          accessibilityLabel={value ? 'Text style: on' : 'Text style'}
          style={({ pressed }) => [styles.button, pressed && { opacity: 0.6 }]}
        >
          <Text style={[styles.label, { color: value ? colors.accent : colors.muted }]}>Aa</Text>
        </Pressable>
      )}
      <TextStylePicker
        visible={open}
        value={value}
        sample={draft}
        onPick={(textStyle) => chat.setState({ textStyle })}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  button: { width: 34, height: 40, alignItems: 'center', justifyContent: 'center' },
  label: { fontSize: 16, lineHeight: 22, fontWeight: '700' },
});
