/*
 * Draws one column of a project board with a card for each of its tasks. The column picks its
 * tasks out of the shared board and reports taps upwards through `onTask` and `onEdit`, leaving
 * the sheets to its parent. Ticking and moving are handled in the card itself: each builds a patch
 * that `change` applies to the loaded board at once and also sends to the server. If the write
 * fails, the board is loaded again, which replaces the optimistic state.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Face } from '@/components/workspace/common/Face';
import { nextPosition } from '@/components/workspace/common/positions';
import { TaskTitle, Tickbox } from '@/components/workspace/common/Tickbox';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { formatMinutes } from '@/lib/text/amounts';
import { dueLabel } from '@/lib/time/days';
import { type KanbanColumnRow, type ProjectTaskRow, updateProjectTask } from '@/queries/workspace/projects';
import { type BoardProps, colorOf, tasksIn, totalMinutes } from './board';

interface BoardColumnProps extends BoardProps {
  /**
   * Place of this column in `board.columns`. It must be a valid index, because the column is
   * looked up by it without a check, and the cards find their neighbouring columns from it.
   */
  index: number;
  width: number;
  /** Absent for who may not shape the board. */
  onEdit?: () => void;
  /** With `null` for a new task. */
  onTask: (taskId: string | null) => void;
}

export function BoardColumn({ width, onEdit, onTask, ...props }: BoardColumnProps) {
  const { board, index } = props;
  const colors = useSurfaceColors();
  const { id, name } = board.columns[index]!;
  // Filtered from the whole board on each render, so a card changes column as soon as its task's
  // `column_id` is patched.
  const tasks = tasksIn(board, id);
  return (
    <Column gap="s" style={[styles.column, { width, backgroundColor: colors.fill }]}>
      <Line style={styles.head}>
        <View style={[styles.dot, { backgroundColor: colorOf(board.project) }]} />
        <Words kind="title" accessibilityRole="header" numberOfLines={1} style={styles.shrink}>
          {name}
        </Words>
        <Words kind="muted" style={styles.count}>
          {tasks.length}
        </Words>
        {onEdit && (
          <IconButton icon="ellipsis-horizontal" label={`Edit column ${name}`} size={20} onPress={onEdit} />
        )}
      </Line>
      {tasks.map((task) => (
        <TaskCard key={task.id} {...props} task={task} onPress={() => onTask(task.id)} />
      ))}
      <Button
        small
        kind="link"
        icon="add"
        label="Add task"
        accessibilityLabel={`Add a task to ${name}`}
        onPress={() => onTask(null)}
      />
    </Column>
  );
}

/**
 * Receives the index of its column rather than the column itself, because moving needs the columns
 * on either side.
 */
function TaskCard(props: BoardProps & { index: number; task: ProjectTaskRow; onPress: () => void }) {
  const { board, load, people, index, task, onPress } = props;
  const { write } = useWrite();
  const isDone = !!task.done_at;
  const minutes = totalMinutes(task.entries);
  const assignee = people.get(task.assignee_id);
  // At the ends of the board one of these is undefined: for index 0, `columns[-1]` does not exist.
  // That disables the matching arrow and changes its label.
  const [before, after] = [board.columns[index - 1], board.columns[index + 1]];

  // Shared by ticking and moving. The same patch goes to the local copy and to the server, so the
  // two cannot describe different changes.
  async function change(failure: string, patch: Parameters<typeof updateProjectTask>[1]) {
    const atOnce = () =>
      load.change(
        (held) =>
          held && {
            ...held,
            tasks: held.tasks.map((one) => (one.id === task.id ? { ...one, ...patch } : one)),
          },
      );
    // The task may be gone, or its column.
    if (!(await write(failure, () => updateProjectTask(task.id, patch), { atOnce, inTurn: true })))
      load.reload();
  }
  // `done_at` doubles as the done flag: a time means done and null means open. Ticking again
  // therefore discards the earlier completion time.
  const toggle = () =>
    change('Could not update the task', { done_at: isDone ? null : new Date().toISOString() });
  // The position comes from the tasks already in the target column, since the old one has meaning
  // only among the tasks left behind. Column and position travel in one patch, so the card never
  // sits in the new column with its old position.
  const moveTo = ({ id }: KanbanColumnRow) =>
    change('Could not move the task', { column_id: id, position: nextPosition(tasksIn(board, id)) });

  // The details line is left out entirely when there is no due date, no full minute logged and no
  // known assignee. A due date in the past turns red only while the task is open. The arrows lie
  // outside the pressable body, so moving a task does not also open it.
  return (
    <Card padded={false}>
      <Line style={styles.task}>
        <Tickbox isDone={isDone} onPress={toggle} />
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Task ${task.title}`}
          onPress={onPress}
          style={styles.body}
        >
          <TaskTitle isDone={isDone} title={task.title} />
          {(!!task.due_at || minutes >= 1 || assignee) && (
            <Line>
              <Line wrap grow gap="xs">
                {!!task.due_at && (
                  <Pill
                    icon="calendar-outline"
                    label={dueLabel(new Date(task.due_at))}
                    tone={!isDone && Date.parse(task.due_at) < Date.now() ? 'danger' : 'accent'}
                  />
                )}
                {minutes >= 1 && <Pill icon="time-outline" label={formatMinutes(minutes)} tone="muted" />}
              </Line>
              {assignee && <Face person={assignee} size={22} />}
            </Line>
          )}
        </Pressable>
      </Line>
      <Line style={styles.arrows}>
        <IconButton
          icon="arrow-back"
          size={18}
          label={before ? `Move to ${before.name}` : 'Already in the first column'}
          disabled={!before}
          onPress={() => before && moveTo(before)}
        />
        <IconButton
          icon="arrow-forward"
          size={18}
          label={after ? `Move to ${after.name}` : 'Already in the last column'}
          disabled={!after}
          onPress={() => after && moveTo(after)}
        />
      </Line>
    </Card>
  );
}

/**
 * In the header, `shrink` lets a long name give way to its neighbours, while `count` takes the
 * spare width and so pushes the edit button to the far end.
 */
const styles = StyleSheet.create({
  column: { padding: space.s, borderRadius: radius.m },
  head: { padding: 6 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  shrink: { flexShrink: 1 },
  count: { flexGrow: 1 },
  task: { alignItems: 'flex-start', padding: 10, paddingBottom: 0 },
  body: { flex: 1, gap: space.s, paddingTop: 2, minHeight: 28 },
  arrows: { justifyContent: 'space-between', paddingHorizontal: space.m, paddingVertical: space.s },
});
