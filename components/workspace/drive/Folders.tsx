/*
 * Draws a folder in the drive's list and the form that creates or renames one. The row deletes by
 * itself but leaves opening and renaming to its parent, which holds the open folder and shows the
 * editor. Both write to the backend and then reload the drive that was passed in, so neither
 * changes the list directly.
 */
import { useState } from 'react';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { createFolder, type DriveFolderRow, deleteFolder, renameFolder } from '@/queries/workspace/drive';
import type { Drive } from './useDrive';

interface FolderRowProps {
  folder: DriveFolderRow;
  drive: Load<Drive>;
  onOpen: () => void;
  onRename: () => void;
}

export function FolderRow({ folder: { id, name }, drive, onOpen, onRename }: FolderRowProps) {
  const colors = useSurfaceColors();
  const { write } = useWrite();

  // The write comes only after the question is confirmed. Reloading the whole drive matters here,
  // as files from the folder turn up at the top level and folders inside it disappear.
  async function confirmDelete() {
    if (
      await confirmDestructive(
        `Delete "${name}"?`,
        'Files inside are kept and move to My files. Folders inside it are removed.',
      )
    )
      write('Could not delete the folder', () => deleteFolder(id), { key: id, reload: drive });
  }
  // Serves both the long press and the button with the dots, so the options can also be reached
  // without knowing the gesture.
  const showOptions = () =>
    showAlert(name, undefined, [
      { text: 'Rename', onPress: onRename },
      { text: 'Delete folder', style: 'destructive', onPress: confirmDelete },
      { text: 'Cancel', style: 'cancel' },
    ]);

  return (
    <Row
      oneLine
      icon="folder"
      iconColor={colors.button}
      title={name}
      accessibilityLabel={`Folder ${name}`}
      onPress={onOpen}
      onLongPress={showOptions}
      actions={
        <IconButton
          icon="ellipsis-horizontal"
          label={`Options for ${name}`}
          size={20}
          onPress={showOptions}
        />
      }
    />
  );
}

interface FolderEditorProps {
  /** None for a new one. */
  folder: DriveFolderRow | null;
  /**
   * Used only when creating, with null for the top level. Renaming leaves a folder where it is.
   */
  parentId: string | null;
  drive: Load<Drive>;
  onClose: () => void;
}

export function FolderEditor({ folder, parentId, drive, onClose }: FolderEditorProps) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Read from the folder on mount only, so a reload of the drive doesn't overwrite what is being
  // typed.
  const [name, setName] = useState(folder?.name ?? '');

  async function save() {
    // One function for both cases, so that they share the error message, the busy state and the
    // reload. Only a new folder needs an id made for it.
    const store = async () =>
      folder ? renameFolder(folder.id, name) : withId(name, (id) => createFolder(name, parentId, id));
    // Checks the name again because the keyboard's submit key calls this directly, past the
    // disabled button. A name of spaces stops before `write`, and a failed write keeps the form
    // open with its text. Trimming is just for the check: the name is sent as typed.
    if (name.trim() && (await write('Could not save the folder', store, { reload: drive }))) onClose();
  }

  return (
    <SheetBody
      title={folder ? 'Rename folder' : 'New folder'}
      saveLabel={folder ? 'Save' : 'Create folder'}
      canSave={!!name.trim()}
      busy={busy}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        autoFocus
        placeholder="Folder name"
        maxLength={80}
        value={name}
        onChangeText={setName}
        onSubmitEditing={save}
      />
    </SheetBody>
  );
}
