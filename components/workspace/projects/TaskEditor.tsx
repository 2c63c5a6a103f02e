/*
 * Edits one task of a board, or adds one when there is no taskId. The fields start from the task
 * as it was on mount and live in local state until they are saved. Saving a new task sends all its
 * values with a place in the column; saving an existing one sends just the differences from the
 * copy taken at opening. Writes go through useWrite, and a failed one reloads the board and leaves
 * the form open. Logged time is handled by TaskTime, which writes by itself and does not wait for
 * the save button.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { DuePicker } from '@/components/ui/dates/DuePicker';
import { Words } from '@/components/ui/display/Words';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { NameForm } from '@/components/workspace/common/NameSheet';
import { nextPosition } from '@/components/workspace/common/positions';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { createProjectTask, deleteProjectTask, updateProjectTask } from '@/queries/workspace/projects';
import { type BoardProps, changesTo, tasksIn } from './board';
import { TaskTime } from './TaskTime';

interface TaskEditorProps extends BoardProps {
  /** None for a new task. */
  taskId: string | null;
  /** Where it shows, or is to be added. */
  columnId: string;
  onClose: () => void;
}

/** A task of the board with its logged time, or a new one. */
export function TaskEditor({ board, load, people, taskId, columnId, onClose }: TaskEditorProps) {
  const me = useMyUserId();
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Looked up again on each render, so it follows reloads of the board. It is undefined for a new
  // task, and also once the task has gone from the board.
  const task = board.tasks.find(({ id }) => id === taskId);
  // useState keeps the value of the first render, so this stays the task as it was when the form
  // opened. Comparing with the live `task` instead would make a change that someone else saved
  // meanwhile look like an edit of mine, and would send the old value back over it.
  const [opened] = useState(task);
  const [texts, setTexts] = useState({ name: task?.title ?? '', description: task?.description ?? '' });
  const [chosen, setColumn] = useState(columnId);
  // A column that was deleted meanwhile has passed its tasks to the first.
  const column = (board.columns.find(({ id }) => id === chosen) ?? board.columns[0])?.id ?? chosen;
  const [assignee, setAssignee] = useState(task?.assignee_id ?? null);
  const [due, setDue] = useState(task?.due_at ? new Date(task.due_at) : null);
  const [isDone, setDone] = useState(!!task?.done_at);

  /** After a refusal the board is read again too: the column or the person chosen may be gone. */
  async function store(failure: string, work: () => Promise<unknown>) {
    // Closes after success alone, so that what was typed survives a failure and can be sent again.
    if (await write(failure, work, { reload: load })) onClose();
    else load.reload();
  }

  async function save() {
    const values = {
      title: texts.name.trim(),
      description: texts.description.trim() || null,
      assignee_id: assignee,
      due_at: due?.toISOString() ?? null,
    };
    // The position is worked out from the tasks that the target column shows now. It is used for a
    // new task and for a moved one; an unmoved task keeps its own position.
    const place = { column_id: column, position: nextPosition(tasksIn(board, column)) };
    // A task that was already done keeps its first moment of completion, and a newly ticked one
    // gets the present. Unticking gives null.
    const done_at = isDone ? (task?.done_at ?? new Date().toISOString()) : null;
    // Asks for the copy from opening, not for `task`: a task deleted meanwhile is then still
    // updated, and not added a second time. A new task is sent without done_at, as the Done row
    // shows for existing tasks only.
    if (!opened) {
      const add = () =>
        withId([values, column], (id) => createProjectTask(board.project.id, { ...values, ...place }, id));
      return store('Could not add the task', add);
    }
    // Spreading `false` adds nothing, so column and position go along just when the choice differs
    // from where the form opened. Picking another column and then the old one again counts as no
    // move, and neither does a column that was deleted while the form stood open.
    const patch = { ...changesTo(opened, { ...values, done_at }), ...(chosen !== columnId && place) };
    // With nothing changed there is no request, and the form simply closes.
    if (!Object.keys(patch).length) return onClose();
    return store('Could not save the task', () => updateProjectTask(opened.id, patch));
  }

  async function confirmDelete(id: string) {
    if (!(await confirmDestructive('Delete this task?', 'Its logged time goes too.'))) return;
    if (!(await write('Could not delete the task', () => deleteProjectTask(id)))) return load.reload();
    // Closing is asked for before the task leaves the held board; the other way round, the form
    // could render once without its task and lose its lower rows. The board is then changed in
    // place, without another read, and a board that is null stays null.
    onClose();
    load.change((held) => held && { ...held, tasks: held.tasks.filter((other) => other.id !== id) });
  }

  // Null is a real choice here, meaning nobody, which is why the chips are typed to allow it.
  const assignees = [
    { value: null, label: 'Nobody' },
    ...board.members.map(({ user_id: id }) => ({ value: id, label: id === me ? 'Me' : people.nameOf(id) })),
  ];
  // When the creator is not among the people, the caption gives just the time and leaves out the
  // "by".
  const creator = people.get(task?.created_by ?? null);
  const by = creator ? ` by ${creator.id === me ? 'you' : people.nameOf(creator.id)}` : '';
  return (
    <NameForm
      title={taskId ? 'Task' : 'New task'}
      saveLabel={taskId ? 'Save task' : 'Add task'}
      name={{ placeholder: 'What needs doing?', maxLength: 200, autoFocus: !taskId }}
      description={{ placeholder: 'Details (optional)', maxLength: 4000 }}
      value={texts}
      onChange={setTexts}
      busy={busy}
      onSave={save}
      onClose={onClose}
    >
      <ChipChoice
        label="Column"
        options={board.columns.map(({ id, name }) => ({ value: id, label: name }))}
        value={column}
        onChange={setColumn}
      />
      <ChipChoice<string | null>
        label="Assigned to"
        options={assignees}
        value={assignee}
        onChange={setAssignee}
      />
      <DuePicker value={due} onChange={setDue} />
      {task && (
        <>
          <Row title="Done" ticked={isDone} onPress={() => setDone(!isDone)} style={styles.flush} />
          <TaskTime task={task} load={load} people={people} />
          <Words kind="caption" center>{`Added ${formatInboxTime(task.created_at)}${by}`}</Words>
          <Button
            label="Delete task"
            kind="danger"
            icon="trash-outline"
            onPress={() => confirmDelete(task.id)}
          />
        </>
      )}
    </NameForm>
  );
}

const styles = StyleSheet.create({ flush: { paddingHorizontal: 0, minHeight: 44 } });
