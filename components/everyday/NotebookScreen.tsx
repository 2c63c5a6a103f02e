/*
 * Lists notes and opens one of them, or a blank one, in an editor. `NotebookScreen` owns the
 * loaded list and the `editing` state that decides whether `PageEditor` is shown. The editor keeps
 * only what was typed and lays it over the page it is given. A save goes from the editor to the
 * server and then into the shared list, while a deletion goes back up to `remove`, which serves
 * the long press in the list as well.
 */
import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { FormModal } from '@/components/ui/FormModal';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import {
  createPage,
  deletePage,
  listPages,
  type NotebookPage,
  updatePage,
} from '@/queries/everyday/notebook';

/** What stands above and below a note's text, which fills the rest of the screen. */
const AROUND_TEXT = 172;
/**
 * Taken off for an existing note alone, as a new one has no such button. In a window 800 high the
 * text gets at least 800 - 172 - 68 = 560, and 628 in a new note.
 */
const DELETE_BUTTON = 68;

export function NotebookScreen() {
  const pages = useLoad(['notebook'], listPages);
  // Null means that the editor is closed. The page held here mainly tells which note is open: the
  // editor gets the entry with the same id from the list, so that it follows a reload, and this
  // copy only when the list has no such entry.
  const [editing, setEditing] = useState<NotebookPage | 'new' | null>(null);
  const { write } = useWrite();
  const newNote = () => setEditing('new');

  // Needs no more than the id and title, so the editor can pass the title as it reads at that
  // moment, and the question names the note by what is on the screen.
  async function remove({ id, title }: Pick<NotebookPage, 'id' | 'title'>) {
    const sure = await confirmDestructive(`Delete "${title}"?`);
    // Nothing is deleted without a yes. The editor closes only after the deletion has worked; if
    // it is refused or fails, the editor stays open with what was typed.
    if (sure && (await write('Could not delete', () => deletePage(id), { key: id, reload: pages })))
      setEditing(null);
  }

  return (
    <Screen>
      <ToolHeader action={{ icon: 'create-outline', label: 'Write a note', onPress: newNote }} />
      <LoadedList
        load={pages}
        failure="Could not load your notes"
        row={(page) => (
          <Row
            icon="document-text-outline"
            oneLine
            title={page.title}
            hint="Hold to delete it"
            onPress={() => setEditing(page)}
            onLongPress={() => remove(page)}
          >
            {!!page.body.trim() && (
              <Words kind="muted" numberOfLines={2}>
                {page.body.trim().slice(0, 300)}
              </Words>
            )}
            <Words kind="caption">{formatCalendarDate(new Date(page.updated_at))}</Words>
          </Row>
        )}
        empty={{
          icon: 'document-text-outline',
          title: 'No notes yet',
          body: "Capture random ideas, drafts, meeting notes — anything that isn't a chat or journal entry.",
          action: 'New note',
          onAction: newNote,
        }}
      />
      {editing && (
        <PageEditor
          page={editing === 'new' ? null : (pages.data?.find(({ id }) => id === editing.id) ?? editing)}
          pages={pages}
          onDelete={remove}
          onClose={() => setEditing(null)}
        />
      )}
    </Screen>
  );
}

/**
 * A null `page` is a new note: it gets other titles, focus on its first field and no delete
 * button, and `save` creates instead of updating.
 */
function PageEditor(props: {
  page: NotebookPage | null;
  pages: Load<NotebookPage[]>;
  onDelete: (page: Pick<NotebookPage, 'id' | 'title'>) => unknown;
  onClose: () => void;
}) {
  const { page, pages, onDelete, onClose } = props;
  const colors = useSurfaceColors();
  const { height } = useWindowDimensions();
  // Until a field is typed in it follows the list, whose copy may be older than what another device has saved.
  const [typed, set] = useDraft<Partial<NotebookPage>>({});
  // The later spread wins, so a typed field hides the saved one while an untouched field goes on
  // following `page`. A field that was emptied holds '' and stays empty, because the defaults
  // replace only undefined. For a new note `page` is null, and spreading null adds nothing.
  const { title = '', body = '' } = { ...page, ...typed };
  const { write, busy } = useWrite();
  const withId = useNewId();

  // The order matters: the write comes first, then the change to the list, then closing. For a new
  // note that change matches no id and does nothing, so the note gets into the list through the
  // reload.
  async function save() {
    // The title is trimmed, just as the Save button tests it. The text is kept as typed, with its
    // spaces and line breaks.
    const fields = { title: title.trim(), body };
    const store = async () =>
      page ? updatePage(page.id, fields) : withId('note', (id) => createPage(fields, null, id));
    // After a failed write the editor stays open, so the typed text is still there for another
    // try.
    if (!(await write('Could not save', store, { reload: pages }))) return;
    // When the list could not be read again, its old text would be opened next and saved over this one.
    pages.change((all) => all.map((other) => (other.id === page?.id ? { ...other, ...fields } : other)));
    onClose();
  }

  return (
    <FormModal
      visible
      title={page ? 'Edit note' : 'New note'}
      busy={busy}
      onClose={onClose}
      action={
        <IconButton
          icon="checkmark"
          size={26}
          label="Save"
          color={colors.accent}
          disabled={!title.trim() || busy}
          onPress={save}
        />
      }
      footer={
        page && (
          <Button
            kind="danger"
            icon="trash-outline"
            label="Delete note"
            onPress={() => onDelete({ id: page.id, title })}
          />
        )
      }
    >
      <Column>
        <TextField
          placeholder="Title"
          autoFocus={!page}
          maxLength={200}
          value={title}
          onChangeText={(title) => set({ title })}
        />
        <TextField
          placeholder="Start writing…"
          multiline
          minHeight={height - AROUND_TEXT - (page ? DELETE_BUTTON : 0)}
          value={body}
          onChangeText={(body) => set({ body })}
        />
      </Column>
    </FormModal>
  );
}
