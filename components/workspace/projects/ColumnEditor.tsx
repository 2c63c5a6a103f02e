/*
 * Sheet for adding a column, or for renaming, moving and deleting an existing one. Adding and
 * renaming share `save`, which keeps the sheet open on failure so that the typed name survives.
 * Moving and deleting go through `reshape`, which closes the sheet in any case. A new column shows
 * only the name field, because the other actions need a stored column.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { SheetBody } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { type Direction, moveInOrder, nextPosition } from '@/components/workspace/common/positions';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { countOf } from '@/lib/text/amounts';
import {
  createColumn,
  deleteColumn,
  type KanbanColumnRow,
  renameColumn,
  setColumnPosition,
} from '@/queries/workspace/projects';
import { type BoardProps, tasksIn } from './board';

/** A column's name and place, or a new column. */
export function ColumnEditor({
  board,
  load,
  column,
  onClose,
}: BoardProps & { column: KanbanColumnRow | null; onClose: () => void }) {
  const { columns } = board;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [name, setName] = useState(column?.name ?? '');
  // For a new column this is -1, as no stored id equals undefined.
  const index = columns.findIndex(({ id }) => id === column?.id);

  async function save() {
    // Only a new column gets an id and a position; renaming touches nothing but the name.
    const store = async () =>
      column
        ? renameColumn(column.id, name)
        : withId(name, (id) => createColumn(board.project.id, name, nextPosition(columns), id));
    if (await write('Could not save the column', store, { reload: load })) onClose();
  }

  /** Half of it may have worked when it fails, so the board is read again either way. */
  async function reshape(failure: string, work: () => Promise<unknown>) {
    await write(failure, work);
    onClose();
    load.reload();
  }
  // The direction is -1 for left and 1 for right. `moveInOrder` is handed `setColumnPosition` to
  // do the storing, so a move may take more than one write.
  const move = (direction: Direction) =>
    reshape('Could not move the column', () => moveInOrder(columns, index, direction, setColumnPosition));

  async function confirmDelete({ id, name: title }: KanbanColumnRow) {
    // Tasks go to the first column that is not being deleted: with A, B and C, deleting A moves
    // them to B, and deleting C moves them to A. If there is no other column, the deletion stops
    // here.
    const target = columns.find((other) => other.id !== id);
    if (!target) return showAlert('Keep one column', 'A board needs at least one column.');
    const { length } = tasksIn(board, id);
    // An empty column has no tasks to move, so the dialog then shows the question without a
    // further message.
    const moving = length
      ? `Its ${countOf(length, 'task moves', 'tasks move')} to "${target.name}".`
      : undefined;
    if (await confirmDestructive(`Delete "${title}"?`, moving))
      reshape('Could not delete the column', () => deleteColumn(id, target.id));
  }

  return (
    <SheetBody
      title={column ? 'Column' : 'New column'}
      saveLabel={column ? 'Save' : 'Add column'}
      canSave={!!name.trim()}
      busy={busy}
      onSave={save}
      onClose={onClose}
    >
      <TextField autoFocus placeholder="Column name" maxLength={40} value={name} onChangeText={setName} />
      {column && (
        <>
          <Line>
            <Button
              label="Move left"
              kind="secondary"
              icon="arrow-back"
              disabled={index <= 0}
              onPress={() => move(-1)}
              style={styles.half}
            />
            <Button
              label="Move right"
              kind="secondary"
              icon="arrow-forward"
              iconAtEnd
              disabled={index === columns.length - 1}
              onPress={() => move(1)}
              style={styles.half}
            />
          </Line>
          <Button
            label="Delete column"
            kind="danger"
            icon="trash-outline"
            onPress={() => confirmDelete(column)}
          />
        </>
      )}
    </SheetBody>
  );
}

const styles = StyleSheet.create({ half: { flex: 1 } });
