import type { Load } from '@/components/ui/load/useLoad';
import type { People } from '@/components/workspace/common/usePeople';
import type {
  KanbanColumnRow,
  ProjectBoard,
  ProjectRow,
  ProjectTaskRow,
  TimeEntryRow,
} from '@/queries/workspace/projects';

export const PROJECT_COLORS = [
  '#9333EA',
  '#3B82F6',
  '#10B981',
  '#F59E0B',
  '#EF4444',
  '#EC4899',
  '#6B7280',
] as const;

const MINUTES_A_DAY = 1440;

export const colorOf = (project: ProjectRow): string => project.color ?? PROJECT_COLORS[0];

/** Where a task shows: in its own column, or in the first when that is gone. */
const columnOf = (task: ProjectTaskRow, columns: KanbanColumnRow[]): string | null =>
  (columns.find(({ id }) => id === task.column_id) ?? columns[0])?.id ?? null;

/** From top to bottom. */
export const tasksIn = (
  { tasks, columns }: Pick<ProjectBoard, 'tasks' | 'columns'>,
  columnId: string | null,
) =>
  tasks
    .filter((task) => columnOf(task, columns) === columnId)
    .sort((a, b) => a.position - b.position || Date.parse(a.created_at) - Date.parse(b.created_at));

/** A running timer counts until now. */
export const entryMinutes = ({ started_at, ended_at }: TimeEntryRow, now = Date.now()) =>
  Math.max(0, (ended_at ? Date.parse(ended_at) : now) - Date.parse(started_at)) / 60_000;

export const totalMinutes = (entries: TimeEntryRow[], now = Date.now()) =>
  entries.reduce((sum, entry) => sum + entryMinutes(entry, now), 0);

/** The minutes that a text begins with, if they can be logged at once. */
export function loggableMinutes(text: string): number | null {
  const minutes = Number.parseInt(text, 10);
  return minutes >= 1 && minutes <= MINUTES_A_DAY ? minutes : null;
}

/** What the parts of an open board are given. */
export interface BoardProps {
  board: ProjectBoard;
  load: Load<ProjectBoard | null>;
  people: People;
}

type TaskFields = Pick<ProjectTaskRow, 'title' | 'description' | 'assignee_id' | 'due_at' | 'done_at'>;

/** What was changed in a task's sheet. The rest is not sent: other members may have changed it meanwhile. */
export function changesTo(opened: TaskFields, edited: TaskFields): Partial<TaskFields> {
  const timeOf = (moment: string | null) => moment && Date.parse(moment);
  return {
    ...(edited.title !== opened.title && { title: edited.title }),
    ...(edited.description !== opened.description && { description: edited.description }),
    ...(edited.assignee_id !== opened.assignee_id && { assignee_id: edited.assignee_id }),
    ...(timeOf(edited.due_at) !== timeOf(opened.due_at) && { due_at: edited.due_at }),
    ...(!edited.done_at !== !opened.done_at && { done_at: edited.done_at }),
  };
}
