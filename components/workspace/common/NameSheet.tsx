/*
 * Edits a name and a description in a sheet, with room for more fields below them. The caller owns
 * the value: each keystroke goes out through onChange and comes back as a prop.
 */
import type { ReactNode } from 'react';
import { SheetBody } from '@/components/ui/FormSheet';
import { Sheet } from '@/components/ui/Sheet';
import type { TextFieldProps } from '@/components/ui/TextField';
import { TextField } from '@/components/ui/TextField';

export interface Named {
  name: string;
  description: string;
}

export const UNNAMED: Named = { name: '', description: '' };

interface NameFormProps<Value extends Named> {
  title: string;
  value: Value;
  /**
   * Gets the whole value with one field replaced, so further fields of Value survive the edit.
   */
  onChange: (value: Value) => void;
  /** The words and limits of the two fields. */
  name: TextFieldProps;
  description: TextFieldProps;
  children?: ReactNode;
  saveLabel?: string;
  busy: boolean;
  onSave: () => unknown;
  onClose: () => void;
}

/** The name and description of a form, project, workflow or task, new or not: the inside of a sheet. */
export function NameForm<Value extends Named>(props: NameFormProps<Value>) {
  const { value, onChange, name, description, children, ...sheet } = props;
  // A name of only spaces trims to nothing and keeps saving off, but the value itself is passed on
  // untrimmed.
  return (
    <SheetBody {...sheet} canSave={!!value.name.trim()}>
      <TextField {...name} value={value.name} onChangeText={(text) => onChange({ ...value, name: text })} />
      <TextField
        {...description}
        multiline
        value={value.description}
        onChangeText={(text) => onChange({ ...value, description: text })}
      />
      {children}
    </SheetBody>
  );
}

/**
 * The same form inside its own Sheet, which shares the form's onClose.
 */
export function NameSheet<Value extends Named>({
  visible,
  ...form
}: NameFormProps<Value> & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={form.onClose}>
      <NameForm {...form} />
    </Sheet>
  );
}
