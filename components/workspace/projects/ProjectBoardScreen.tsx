/*
 * Loads a project board by id and shows its columns in a horizontal scroller, with sheets for
 * members, columns, tasks and settings. The outer screen owns the load and the people lookup, and
 * renders `OpenProject` only once a board is there. `OpenProject` works out the user's role, which
 * decides what tools are offered, and keeps track of which sheet is open. The same `board`, `load`
 * and `people` are passed down to every part, so a reload started in one of them refreshes them
 * all.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack } from 'expo-router';
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { Swatches } from '@/components/ui/Swatches';
import { type Named, NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { usePeople } from '@/components/workspace/common/usePeople';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import {
  deleteProject,
  getProjectBoard,
  type KanbanColumnRow,
  updateProject,
} from '@/queries/workspace/projects';
import { BoardColumn } from './BoardColumn';
import { type BoardProps, colorOf, PROJECT_COLORS } from './board';
import { ColumnEditor } from './ColumnEditor';
import { ProjectMembers } from './ProjectMembers';
import { TaskEditor } from './TaskEditor';

const NOT_FOUND = {
  icon: 'albums-outline',
  title: 'Project not found',
  body: 'It was deleted, or you are no longer a member.',
} as const;

/**
 * A null `column` or `taskId` means a new one. The task case carries its column as well, because a
 * new task has no row to read it from.
 */
type OpenSheet =
  | { kind: 'members' }
  | { kind: 'column'; column: KanbanColumnRow | null }
  | { kind: 'task'; taskId: string | null; columnId: string };

/** A project: its columns side by side, each with its tasks. */
export function ProjectBoardScreen({ id }: { id: string }) {
  const load = useLoad(['project', id], () => getProjectBoard(id));
  // The empty defaults let `usePeople` run on every render, also before the board has arrived, as
  // hooks must.
  const { members = [], tasks = [] } = load.data ?? {};
  // Who logged time may have left since.
  const people = usePeople([...members, ...tasks.flatMap((task) => task.entries)].map((row) => row.user_id));
  // While there is no board, the header gets a neutral title and no tools. After that
  // `OpenProject` sets both from the project.
  return (
    <Screen>
      {!load.data && <Stack.Screen options={{ title: 'Project', headerRight: () => null }} />}
      <Loaded load={load} failure="Could not load the project" missing={NOT_FOUND}>
        {(board) => <OpenProject board={board} load={load} people={people} />}
      </Loaded>
    </Screen>
  );
}

/**
 * Mounted only with a loaded board, so nothing here has to deal with a missing project.
 */
function OpenProject(props: BoardProps) {
  const { board, load } = props;
  const { project, columns } = board;
  const me = useMyUserId();
  const colors = useSurfaceColors();
  const refresh = useRefresh(load.reload);
  // About three quarters of the window, kept between 250 and 300, so that part of the next column
  // shows on a phone. A window 360 wide gives 280.8, one of 400 gives 312 and is cut to 300, and
  // one of 300 gives 234 and is raised to 250.
  const width = Math.min(300, Math.max(250, useWindowDimensions().width * 0.78));
  // One value for three sheets, so at most one of them can be open and opening another replaces
  // it.
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  // The draft doubles as the visibility flag of the settings: null means closed.
  const [settings, setSettings] = useState<ProjectDraft | null>(null);
  // Someone not found among the members is treated as a plain member, the role with the fewest
  // tools.
  const myRole = board.members.find(({ user_id }) => user_id === me)?.role ?? 'member';
  // True for owners and admins, who may add and edit columns. The settings are narrower still and
  // open to the owner only.
  const manages = myRole !== 'member';
  const close = () => setSheet(null);

  // Copies the project into a fresh draft at each opening, so abandoned edits do not return and a
  // reload does not overwrite what is being typed. A null description becomes an empty string for
  // the text field.
  const openSettings = () =>
    setSettings({ name: project.name, description: project.description ?? '', color: colorOf(project) });
  const tools = (
    <HeaderIcons>
      <HeaderIcon icon="people-outline" label="Members" onPress={() => setSheet({ kind: 'members' })} />
      {myRole === 'owner' && (
        <HeaderIcon icon="settings-outline" label="Project settings" onPress={openSettings} />
      )}
    </HeaderIcons>
  );
  // The editors in the sheet are keyed by what they edit. `ColumnEditor` reads its starting name
  // only on mounting, so without the key a switch from one column to another could keep the
  // previous name.
  return (
    <>
      <Stack.Screen options={{ title: project.name, headerRight: () => tools }} />
      <ScrollView refreshControl={refresh} contentContainerStyle={styles.page}>
        {!!project.description && (
          <Words tone="muted" style={styles.description}>
            {project.description}
          </Words>
        )}
        <ScrollView horizontal contentContainerStyle={styles.columns}>
          {columns.map((column, index) => (
            <BoardColumn
              {...props}
              key={column.id}
              index={index}
              width={width}
              onEdit={manages ? () => setSheet({ kind: 'column', column }) : undefined}
              onTask={(taskId) => setSheet({ kind: 'task', taskId, columnId: column.id })}
            />
          ))}
          {manages && (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel="Add a column"
              onPress={() => setSheet({ kind: 'column', column: null })}
              style={[styles.addColumn, { width: width * 0.7, borderColor: colors.faint }]}
            >
              <Ionicons name="add" size={20} color={colors.accent} />
              <Words kind="title" tone="accent">
                Add column
              </Words>
            </Pressable>
          )}
        </ScrollView>
      </ScrollView>
      <Sheet visible={!!sheet} onClose={close}>
        {sheet?.kind === 'members' && <ProjectMembers {...props} myRole={myRole} onClose={close} />}
        {sheet?.kind === 'column' && (
          <ColumnEditor key={sheet.column?.id} {...props} column={sheet.column} onClose={close} />
        )}
        {sheet?.kind === 'task' && (
          <TaskEditor
            key={sheet.taskId ?? sheet.columnId}
            {...props}
            taskId={sheet.taskId}
            columnId={sheet.columnId}
            onClose={close}
          />
        )}
      </Sheet>
      <ProjectSettings {...props} draft={settings} onChange={setSettings} />
    </>
  );
}

type ProjectDraft = Named & { color: string };

/**
 * Holds no draft of its own: every edit goes up through `onChange`, and passing null there closes
 * the sheet.
 */
function ProjectSettings(
  props: BoardProps & { draft: ProjectDraft | null; onChange: (draft: ProjectDraft | null) => void },
) {
  const { board, load, onChange } = props;
  // `NameSheet` needs a value even while hidden, so a blank draft stands in. Visibility is
  // therefore read from `props.draft`, not from this variable.
  const draft = props.draft ?? { ...UNNAMED, color: '' };
  const { write, busy } = useWrite();

  // On failure the draft is kept and the sheet stays open, ready for another try.
  async function save() {
    if (await write('Could not save', () => updateProject(board.project.id, draft), { reload: load }))
      onChange(null);
  }
  async function confirmDelete() {
    if (
      !(await confirmDestructive(
        'Delete this project?',
        'All its columns, tasks and logged time are deleted for everyone.',
      ))
    )
      return;
    // A failed deletion reloads the board and stays on it, with the settings still open. Only a
    // successful one closes the sheet and leaves, since the project shown no longer exists.
    if (!(await write('Could not delete the project', () => deleteProject(board.project.id))))
      return load.reload();
    onChange(null);
    leave('/projects');
  }

  return (
    <NameSheet
      visible={!!props.draft}
      title="Project settings"
      name={{ label: 'Name', maxLength: 80 }}
      description={{ label: 'Description', maxLength: 500 }}
      value={draft}
      onChange={onChange}
      busy={busy}
      onSave={save}
      onClose={() => onChange(null)}
    >
      <Swatches
        label="Colour"
        colors={PROJECT_COLORS}
        value={draft.color}
        onChange={(color) => onChange({ ...draft, color })}
      />
      <Button label="Delete project" kind="danger" icon="trash-outline" onPress={confirmDelete} />
    </NameSheet>
  );
}

/**
 * `flex-start` on the columns keeps each one as tall as its own tasks; by default they would
 * stretch to the tallest. `flexGrow` lets a short page still fill the scroll view.
 */
const styles = StyleSheet.create({
  page: { flexGrow: 1 },
  description: { margin: space.l, marginBottom: 0 },
  columns: { padding: space.l, gap: space.m, alignItems: 'flex-start' },
  addColumn: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    minHeight: 56,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius.m,
  },
});
