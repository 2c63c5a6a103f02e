import type { ReactNode } from 'react';
import { FormSheet } from '@/components/ui/FormSheet';
import type { TextFieldProps } from '@/components/ui/TextField';
import { TextField } from '@/components/ui/TextField';

export interface Named {
  name: string;
  description: string;
}

export const UNNAMED: Named = { name: '', description: '' };

interface NameSheetProps<Value extends Named> {
  visible: boolean;
  title: string;
  value: Value;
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

/** The name and description of a form, project or workflow, new or not. */
export function NameSheet<Value extends Named>(props: NameSheetProps<Value>) {
  const { value, onChange, name, description, children, ...sheet } = props;
  return (
    <FormSheet {...sheet} canSave={!!value.name.trim()}>
      <TextField {...name} value={value.name} onChangeText={(text) => onChange({ ...value, name: text })} />
      <TextField
        {...description}
        multiline
        value={value.description}
        onChangeText={(text) => onChange({ ...value, description: text })}
      />
      {children}
    </FormSheet>
  );
}
