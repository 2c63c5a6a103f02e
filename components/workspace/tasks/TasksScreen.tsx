/*
 * Shows open and finished tasks in two tabs, moves a task between them by its tickbox, and edits
 * or adds one through TaskForm in a sheet. TasksScreen owns both lists, with the finished one
 * loaded in pages, and gives the form a single reload for the two. `toggle` hands the write a
 * change to both lists together with its undo. The sheet follows `edited` alone: null is closed,
 * 'new' is an empty form, and a task is that task's form.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { usePages } from '@/components/ui/load/usePages';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TaskTitle, Tickbox } from '@/components/workspace/common/Tickbox';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { touch } from '@/lib/look/a11y';
import { space, theme, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import {
  clearDoneTasks,
  listDoneTasksWithSource,
  listOpenTasksWithSource,
  MESSAGE_TASKS_PAGE_SIZE,
  type MessageTask,
  markTaskDone,
} from '@/queries/workspace/tasks';
import { TaskForm } from './TaskForm';
import { chatOf, dueWords, sourceLine } from './taskWords';

const NOTHING_OPEN = {
  icon: 'checkbox-outline',
  title: 'Nothing to do',
  body: 'Hold a message in any chat and choose Add to tasks, or add one here.',
  action: 'New task',
} as const;
const NOTHING_DONE = { icon: 'checkmark-done-outline', title: 'No finished tasks yet' } as const;

/** My own list of things to do, typed or made from messages. */
export function TasksScreen() {
  const open = useLoad(['tasks', 'open'], listOpenTasksWithSource);
  // The last task loaded serves as the cursor: the next page is asked for by its `done_at`. The
  // first page has no last task and passes undefined.
  const done = usePages(
    ['tasks', 'done'],
    (last?: MessageTask) => listDoneTasksWithSource(last?.done_at),
    MESSAGE_TASKS_PAGE_SIZE,
  );
  // Looks like one list to TaskForm, which can be opened from either tab. The promise settles only
  // after both reloads succeed, or as soon as one fails.
  const both = { reload: () => Promise.all([open.reload(), done.reload()]) };
  const { write } = useWrite();
  const [tab, setTab] = useState<'open' | 'done'>('open');
  const [edited, setEdited] = useState<MessageTask | 'new' | null>(null);
  const add = () => setEdited('new');
  const close = () => setEdited(null);

  async function toggle(task: MessageTask) {
    // The task's present state gives the direction: with `done_at` set it moves from done to open,
    // otherwise from open to done.
    const [from, to] = task.done_at ? [done, open] : [open, done];
    // The backend is sent only the yes or no, so this time is the device's own, used for the row
    // in the list.
    const moved = { ...task, done_at: task.done_at ? null : new Date().toISOString() };
    // Takes the task out of one list, puts it at the top of the other, and returns a function that
    // reverts both. The two must be undone together, or the task would show in both tabs or in
    // neither.
    const atOnce = () => {
      const putBack = from.change((tasks) => tasks.filter(({ id }) => id !== task.id));
      const takeOut = to.change((tasks) => [moved, ...tasks]);
      return () => {
        putBack();
        takeOut();
      };
    };
    // Names no list to reload, unlike the other writes here: the lists already show the move, and
    // only a failure fetches them again.
    const options = { key: task.id, inTurn: true, atOnce };
    // After a failure the backend may hold either state, or the task may be gone.
    if (!(await write('Could not update', () => markTaskDone(task.id, !task.done_at), options)))
      both.reload();
  }

  // The call is given no ids, so what it deletes does not depend on the pages loaded so far. Open
  // tasks are untouched, so only the finished list is reloaded.
  async function confirmClearDone() {
    if (await confirmDestructive('Clear finished tasks?', 'All tasks marked done are deleted.', 'Clear'))
      write('Could not clear', clearDoneTasks, { reload: done });
  }

  // "Clear" takes the place of the add icon only on the Done tab and only once tasks are loaded
  // there; an empty Done tab still offers the add icon.
  const headerRight = () =>
    tab === 'done' && done.data?.length ? (
      <Pressable accessibilityRole="button" hitSlop={touch(12)} onPress={confirmClearDone}>
        <Words kind="title" style={styles.clear}>
          Clear
        </Words>
      </Pressable>
    ) : (
      <HeaderIcon icon="add" label="New task" onPress={add} />
    );
  // The key on the list mounts a new one for each tab, so nothing such as the scroll position
  // carries over from one to the other.
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Tasks', headerRight }} />
      <Tabs
        tabs={[
          { key: 'open', label: open.data?.length ? `To do (${open.data.length})` : 'To do' },
          { key: 'done', label: 'Done' },
        ]}
        value={tab}
        onChange={setTab}
      />
      <LoadedList
        key={tab}
        spaced
        load={tab === 'open' ? open : done}
        failure="Could not load your tasks"
        empty={tab === 'open' ? { ...NOTHING_OPEN, onAction: add } : NOTHING_DONE}
        row={(task: MessageTask) => (
          <TaskRow task={task} onToggle={() => toggle(task)} onPress={() => setEdited(task)} />
        )}
      />
      <Sheet visible={!!edited} onClose={close}>
        <TaskForm task={edited === 'new' ? null : edited} lists={both} onClose={close} />
      </Sheet>
    </Screen>
  );
}

/**
 * Tickbox, text and source line are separate touch targets: they toggle the task, open its form
 * and go to its chat.
 */
function TaskRow({
  task,
  onToggle,
  onPress,
}: {
  task: MessageTask;
  onToggle: () => void;
  onPress: () => void;
}) {
  const router = useRouter();
  const colors = useSurfaceColors();
  const { source, done_at: doneAt } = task;
  // A finished task shows when it was done instead, so one finished late does not read as overdue.
  const due = !doneAt && task.due_at ? dueWords(task.due_at) : null;
  return (
    <Card>
      <Line gap="m" style={styles.top}>
        <Tickbox isDone={!!doneAt} onPress={onToggle} />
        <Column grow gap="s">
          <Pressable accessibilityRole="button" hitSlop={touch(8)} onPress={onPress} style={styles.texts}>
            <TaskTitle isDone={!!doneAt} title={task.title} />
            {!!task.notes && (
              <Words kind="muted" numberOfLines={2}>
                {task.notes}
              </Words>
            )}
            {due && (
              <Words kind="muted" tone={due.tone}>
                {due.text}
              </Words>
            )}
            {!!doneAt && <Words kind="caption">{`Done ${formatInboxTime(doneAt)}`}</Words>}
          </Pressable>
          {source && (
            <Pressable
              accessibilityRole="link"
              hitSlop={touch(4)}
              onPress={() => router.push(chatOf(source))}
            >
              <Line gap="xs">
                <Ionicons name="chatbubble-outline" size={14} color={colors.accent} />
                <Words kind="muted" tone="accent" numberOfLines={1} style={styles.source}>
                  {sourceLine(source)}
                </Words>
              </Line>
            </Pressable>
          )}
        </Column>
      </Line>
    </Card>
  );
}

const styles = StyleSheet.create({
  clear: { color: theme.white, marginRight: space.l },
  top: { alignItems: 'flex-start' },
  texts: { gap: 2, paddingTop: 2 },
  source: { flex: 1 },
});
