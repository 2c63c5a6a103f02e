/*
 * Asks for one text in a dialog, with buttons to save, to cancel and, where the owner wants it, to
 * clear. The draft lives here and is set from `initialValue` at each opening. Saving and clearing
 * both go through `run`, which holds the dialog busy until the owner's step has settled. Closing
 * is the owner's part: success does not close the dialog, so `onSubmit` or `onClear` has to see to
 * `visible`.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { DialogButton, DialogCard, DialogLayer } from '@/components/ui/Dialog';
import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { touch } from '@/lib/look/a11y';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';

export interface TextPromptModalProps {
  visible: boolean;
  title: string;
  message?: string;
  /** Above the field: what the text is about. */
  preview?: ReactNode;
  initialValue?: string;
  placeholder?: string;
  maxLength?: number;
  keyboardType?: TextFieldProps['keyboardType'];
  /** For a longer text. */
  multiline?: boolean;
  /** An empty text may be saved too. */
  optional?: boolean;
  submitLabel?: string;
  clearLabel?: string;
  /**
   * Gets the text without the spaces around it. If it returns a promise, the dialog stays busy
   * until that settles.
   */
  onSubmit: (text: string) => unknown;
  /**
   * The button for this shows only when `clearLabel` is given as well.
   */
  onClear?: () => unknown;
  onClose: () => void;
}

/** A dialog for one text. It stays open until its owner closes it. */
export function TextPromptModal({
  visible,
  title,
  message,
  preview,
  initialValue = '',
  placeholder,
  maxLength,
  keyboardType,
  multiline,
  optional = false,
  submitLabel = 'Save',
  clearLabel,
  onSubmit,
  onClear,
  onClose,
}: TextPromptModalProps) {
  const colors = useSurfaceColors();
  const [text, setText] = useState(initialValue);
  const [busy, setBusy] = useState(false);
  // With '  Ann ' the field keeps its spaces while 'Ann' is submitted. Spaces alone count as
  // empty, which only `optional` lets through.
  const trimmed = text.trim();
  const complete = optional || !!trimmed;

  // The state outlives a closing, so each opening starts afresh here. A new `initialValue` while
  // the dialog is open also replaces what was typed.
  useEffect(() => {
    if (!visible) return;
    setText(initialValue);
    setBusy(false);
  }, [visible, initialValue]);

  const run = async (step: () => unknown) => {
    setBusy(true);
    // The await sits inside the try so that a rejected promise is caught like a direct throw, and
    // `busy` ends either way.
    try {
      await step();
    } catch {
      // The owner reports its own failures; the text stays for another try.
    } finally {
      setBusy(false);
    }
  };
  // The keyboard's done key comes here without passing the button, so the conditions are checked
  // here too; a second press while busy does nothing.
  const submit = () => complete && !busy && run(() => onSubmit(trimmed));
  // Cancel and the layer's own dismissal share this, so neither closes the dialog while a step is
  // running.
  const close = () => !busy && onClose();

  return (
    <DialogLayer visible={visible} onDismiss={close}>
      <DialogCard>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {message && <Text style={[type.body, { color: colors.subtle }]}>{message}</Text>}
        {preview}
        <TextField
          autoFocus
          value={text}
          onChangeText={setText}
          placeholder={placeholder}
          maxLength={maxLength}
          keyboardType={keyboardType}
          multiline={multiline}
          returnKeyType={multiline ? undefined : 'done'}
          onSubmitEditing={multiline ? undefined : submit}
          accessibilityLabel={title}
          style={styles.field}
        />
        <View style={styles.buttons}>
          <DialogButton label="Cancel" kind="cancel" onPress={close} disabled={busy} style={styles.share} />
          <DialogButton
            label={submitLabel}
            kind="primary"
            onPress={submit}
            disabled={!complete && !busy}
            busy={busy}
            style={styles.share}
          />
        </View>
        {clearLabel && onClear && (
          <Pressable
            accessibilityRole="button"
            disabled={busy}
            hitSlop={touch(8)}
            onPress={() => run(onClear)}
            style={styles.clear}
          >
            <Text style={styles.clearLabel}>{clearLabel}</Text>
          </Pressable>
        )}
      </DialogCard>
    </DialogLayer>
  );
}

const styles = StyleSheet.create({
  title: { ...type.title, fontWeight: '700', marginBottom: space.xs },
  field: { marginTop: space.m, marginBottom: space.l },
  buttons: { flexDirection: 'row', gap: 10 },
  share: { flex: 1 },
  clear: { alignSelf: 'center', marginTop: space.l },
  clearLabel: { ...type.body, fontWeight: '600', color: theme.danger },
});
