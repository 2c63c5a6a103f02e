/*
 * Holds a one-line name field with a button, used both to add a category and to rename one. The
 * typed text lives here, while the caller does the saving through `onSubmit`.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { TextField } from '@/components/ui/TextField';

interface Props {
  placeholder: string;
  action: string;
  initial?: string;
  autoFocus?: boolean;
  busy: boolean;
  /** The field empties when this answers with something. */
  onSubmit: (name: string) => Promise<unknown>;
}

/** A category's name, and the button that takes it. */
export function CategoryField({ action, initial = '', busy, onSubmit, ...field }: Props) {
  // `initial` is read only on mounting; a later change of it doesn't touch the text.
  const [name, setName] = useState(initial);

  // Serves both the keyboard's submit key and the button. A blank name sends nothing, and
  // otherwise the name goes out as typed, untrimmed. A falsy answer leaves the text in place for
  // another try.
  async function submit() {
    if (name.trim() && (await onSubmit(name))) setName('');
  }

  return (
    <Line>
      <TextField
        {...field}
        maxLength={40}
        value={name}
        onChangeText={setName}
        onSubmitEditing={submit}
        style={styles.field}
      />
      <Button label={action} disabled={!name.trim()} busy={busy} onPress={submit} />
    </Line>
  );
}

const styles = StyleSheet.create({ field: { flex: 1 } });
