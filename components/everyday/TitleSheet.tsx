/*
 * Holds the typed name and passes it, trimmed, to `onCreate` together with an id from `withId`.
 * The caller decides what is created and whether the sheet is visible; the sheet clears and closes
 * itself once the write has worked.
 */
import { useState } from 'react';
import { FormSheet } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';

/** Asks for the title of a new journal or list. What was typed stays until `onCreate` has worked. */
export function TitleSheet(props: {
  visible: boolean;
  title: string;
  placeholder: string;
  maxLength: number;
  action: string;
  onCreate: (title: string, id: string) => Promise<unknown>;
  onClose: () => void;
}) {
  const { visible, title, placeholder, maxLength, action, onCreate, onClose } = props;
  // Closing the sheet without creating leaves the name here, so it is back when the sheet opens
  // again.
  const [name, setName] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Runs from the save button and from the keyboard's submit key. `canSave` holds back only the
  // button, so a blank name has to be refused here as well.
  async function create() {
    if (
      !name.trim() ||
      !(await write('Could not create', () => withId(name.trim(), (id) => onCreate(name.trim(), id))))
    )
      return;
    // The component may stay mounted while it is hidden, so without this the next opening would
    // show the name just used.
    setName('');
    onClose();
  }

  return (
    <FormSheet
      visible={visible}
      title={title}
      onClose={onClose}
      onSave={create}
      saveLabel={action}
      canSave={!!name.trim()}
      busy={busy}
    >
      <TextField
        placeholder={placeholder}
        autoFocus
        maxLength={maxLength}
        value={name}
        onChangeText={setName}
        onSubmitEditing={create}
      />
    </FormSheet>
  );
}
