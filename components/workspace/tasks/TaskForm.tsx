/*
 * Edits a task or, when `task` is null, creates one, with chips for the due date and buttons for
 * its chat and its deletion. The due date is held as an ISO string or null and is turned back into
 * a number of days on each render to decide which chip is lit. Save and delete both reload `lists`
 * and call `onClose` only if their write succeeded.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { NameForm } from '@/components/workspace/common/NameSheet';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { daysBetween } from '@/lib/time/days';
import { formatCalendarDate } from '@/lib/time/time';
import {
  createTaskFromMessage,
  deleteTask,
  type MessageTask,
  type TaskSource,
  updateTask,
} from '@/queries/workspace/tasks';
import { chatOf, endOfDay } from './taskWords';

/**
 * `days` counts from today, and null stands for no date. The values must differ from one another,
 * since a chip is lit by comparing them, and so must the labels, which serve as keys.
 */
const DUE_CHOICES = [
  { days: null, label: 'No date' },
  { days: 0, label: 'Today' },
  { days: 1, label: 'Tomorrow' },
  { days: 3, label: 'In 3 days' },
  { days: 7, label: 'Next week' },
];

interface TaskFormProps {
  /** None for a new one. */
  task: MessageTask | null;
  lists: { reload(): Promise<unknown> };
  onClose: () => void;
}

export function TaskForm({ task, lists, onClose }: TaskFormProps) {
  const router = useRouter();
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Read from the task on the first render only; passing another task to a mounted form would not
  // change the fields.
  const [texts, setTexts] = useState({ name: task?.title ?? '', description: task?.notes ?? '' });
  const [due, setDue] = useState(task?.due_at ?? null);
  // A task due at 23:59 tonight gives 0 and lights "Today"; no date gives null and lights "No
  // date". A day without a choice, such as 5 or -2, lights none of them, and the row adds a chosen
  // chip with the date itself, which does nothing when pressed.
  const dueInDays = due ? daysBetween(new Date(), new Date(due)) : null;
  const source = task?.source;

  async function save() {
    const values = { title: texts.name, notes: texts.description, due_at: due };
    // A task typed here comes from no message, hence the null.
    const store = async () =>
      task ? updateTask(task.id, values) : withId(values, (id) => createTaskFromMessage(null, values, id));
    if (await write('Could not save the task', store, { reload: lists })) onClose();
  }
  async function confirmDelete(id: string) {
    if (!(await confirmDestructive('Delete this task?'))) return;
    if (await write('Could not delete', () => deleteTask(id), { reload: lists })) onClose();
  }
  // Closes the form before navigating, so it is not left open behind the chat.
  function openChat(from: TaskSource) {
    onClose();
    router.push(chatOf(from));
  }

  return (
    <NameForm
      title={task ? 'Task' : 'New task'}
      saveLabel={task ? 'Save' : 'Add task'}
      name={{ placeholder: 'What needs doing?', maxLength: 300, autoFocus: !task }}
      description={{ placeholder: 'Notes (optional)', maxLength: 2000 }}
      value={texts}
      onChange={setTexts}
      busy={busy}
      onSave={save}
      onClose={onClose}
    >
      <ChipRow label="Due">
        {DUE_CHOICES.map(({ days, label }) => (
          <Chip
            key={label}
            label={label}
            chosen={days === dueInDays}
            onPress={() => setDue(days === null ? null : endOfDay(days))}
          />
        ))}
        {!!due && !DUE_CHOICES.some(({ days }) => days === dueInDays) && (
          <Chip chosen label={formatCalendarDate(new Date(due))} onPress={() => {}} />
        )}
      </ChipRow>
      {source && (
        <Button
          label="Open the chat"
          kind="secondary"
          icon="chatbubble-outline"
          onPress={() => openChat(source)}
        />
      )}
      {task && (
        <Button
          label="Delete task"
          kind="danger"
          icon="trash-outline"
          onPress={() => confirmDelete(task.id)}
        />
      )}
    </NameForm>
  );
}
