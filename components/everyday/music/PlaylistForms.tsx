/*
 * The forms for creating and editing a playlist, built on the same fields and the same conversion
 * to stored values. The new one is a sheet of its own that passes the created id to its owner. The
 * edit one is just the body of a sheet, starts from an existing playlist and asks for a reload
 * after saving.
 */
import { FormSheet, SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { orNull } from '@/lib/text/words';
import { createPlaylist, type PlaylistRow, updatePlaylist } from '@/queries/everyday/music';

/**
 * Text inputs need strings, so a missing description is empty here rather than null. A new
 * playlist starts out private.
 */
const EMPTY = { name: '', description: '', is_public: false };
type Draft = typeof EMPTY;

/**
 * Used by both creating and editing, so the two store a draft in the same form. The name needs no
 * fallback, as both forms refuse to save a blank one.
 */
const fieldsOf = ({ name, description, is_public }: Draft) => ({
  name: name.trim(),
  description: orNull(description),
  is_public,
});

/**
 * The isNew flag changes just the hints, the focus and the wording under the switch; what gets
 * saved doesn't depend on it.
 */
function Fields({
  draft,
  set,
  isNew,
}: {
  draft: Draft;
  set: (part: Partial<Draft>) => void;
  isNew?: boolean;
}) {
  return (
    <>
      <TextField
        label="Name"
        placeholder={isNew ? 'e.g. Road trip' : undefined}
        autoFocus={isNew}
        maxLength={100}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        label="Description"
        placeholder={isNew ? 'Optional' : undefined}
        multiline
        maxLength={300}
        value={draft.description}
        onChangeText={(description) => set({ description })}
      />
      <Row
        title="Anyone with the link can view"
        subtitle={
          isNew
            ? 'Needed to share it into a chat. You can change this later.'
            : 'Turn off to make it private again.'
        }
        on={draft.is_public}
        onChange={(is_public) => set({ is_public })}
        style={{ paddingHorizontal: 0 }}
      />
    </>
  );
}

export function NewPlaylistSheet(props: {
  visible: boolean;
  onClose: () => void;
  onCreated: (id: string) => void;
}) {
  const { visible, onClose, onCreated } = props;
  const [draft, set] = useDraft(EMPTY);
  const { write, busy } = useWrite();
  const withId = useNewId();

  async function create() {
    // The result is kept because it wraps what createPlaylist returned, and the new id is needed
    // below.
    const made = await write('Could not create', () =>
      withId(draft, (id) => createPlaylist(fieldsOf(draft), id)),
    );
    if (!made) return;
    // The sheet is closed and its draft blanked before the owner hears of the new playlist, since
    // the music screen answers by navigating away.
    onClose();
    set(EMPTY);
    onCreated(made.value.id);
  }

  return (
    <FormSheet
      visible={visible}
      title="New playlist"
      onClose={onClose}
      onSave={create}
      saveLabel="Create playlist"
      canSave={!!draft.name.trim()}
      busy={busy}
    >
      <Fields draft={draft} set={set} isNew />
    </FormSheet>
  );
}

/**
 * Has no visible property: the sheet around it, on the playlist screen, decides when it shows.
 */
export function PlaylistForm(props: {
  playlist: PlaylistRow;
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}) {
  const { playlist, reload, onClose } = props;
  // A null description becomes an empty string for the text field.
  const [draft, set] = useDraft({
    name: playlist.name,
    description: playlist.description ?? '',
    is_public: playlist.is_public,
  });
  const { write, busy } = useWrite();

  async function save() {
    // Closes only after a successful save, so a failure leaves the edits on screen.
    if (await write('Could not save', () => updatePlaylist(playlist.id, fieldsOf(draft)), { reload }))
      onClose();
  }

  return (
    <SheetBody
      title="Edit playlist"
      onClose={onClose}
      onSave={save}
      canSave={!!draft.name.trim()}
      busy={busy}
    >
      <Fields draft={draft} set={set} />
    </SheetBody>
  );
}
