/*
 * Reads and writes projects with their members, board columns, tasks and time entries through
 * Supabase. A board is put together from four reads that are sent at once. The writes are single
 * statements, except that deleting a column first moves its tasks elsewhere. Columns and tasks are
 * ordered by a position that the caller works out, and new projects, columns, tasks and logged
 * times come with an id from the caller.
 */
import { readPages } from '@/lib/backend/pages';
import { changed, created, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export type ProjectRole = 'owner' | 'admin' | 'member';

interface ProjectDetails {
  name: string;
  description: string | null;
  color: string | null;
}

export interface ProjectRow extends ProjectDetails {
  id: string;
  owner_id: string;
}

export interface ProjectMemberRow {
  user_id: string;
  role: ProjectRole;
}

export interface KanbanColumnRow {
  id: string;
  name: string;
  position: number;
}

export interface TimeEntryRow {
  id: string;
  user_id: string;
  started_at: string;
  /** Empty while the timer runs. */
  ended_at: string | null;
  notes: string | null;
}

/**
 * A new task is sent with all of these. done_at is not among them; it is changed through the patch
 * of updateProjectTask.
 */
export interface TaskValues {
  title: string;
  description: string | null;
  column_id: string | null;
  assignee_id: string | null;
  due_at: string | null;
  position: number;
}

export interface ProjectTaskRow extends TaskValues {
  id: string;
  done_at: string | null;
  created_by: string | null;
  created_at: string;
  /** The last begun first. */
  entries: TimeEntryRow[];
}

export interface ProjectBoard {
  project: ProjectRow;
  members: ProjectMemberRow[];
  columns: KanbanColumnRow[];
  tasks: ProjectTaskRow[];
}

/**
 * Matches ProjectRow field for field, and serves both the list and the board.
 */
const PROJECT_COLUMNS = 'id, owner_id, name, description, color';

// Projects

/** Those that I belong to, the newest first. */
export async function listMyProjects() {
  // Tasks and members are embedded with one field each, as they are only counted below. The query
  // names no person, so which projects come back is decided by the database. Archived ones are
  // left out.
  const projects = await unwrap(
    supabase
      .from('projects')
      .select(`${PROJECT_COLUMNS}, project_tasks(done_at), project_members(user_id)`)
      .is('archived_at', null)
      .order('created_at', { ascending: false }),
  );
  // Takes the two embedded lists off each row and puts their counts in their place. Three tasks
  // with a done_at of null, null and a time give an openCount of 2.
  return projects.map(({ project_tasks: tasks, project_members: members, ...project }) => ({
    ...project,
    openCount: tasks.filter((task) => !task.done_at).length,
    memberCount: members.length,
  }));
}

/**
 * The earliest to join come first. The cast narrows role to ProjectRole without a check at run
 * time.
 */
const listProjectMembers = async (projectId: string) =>
  (await unwrap(
    supabase.from('project_members').select('user_id, role').eq('project_id', projectId).order('joined_at'),
  )) as ProjectMemberRow[];

/**
 * The id settles ties, so that columns with the same position keep their order from one read to
 * the next.
 */
const listColumns = (projectId: string) =>
  unwrap(
    supabase
      .from('kanban_columns')
      .select('id, name, position')
      .eq('project_id', projectId)
      .order('position')
      .order('id'),
  );

/**
 * Read in slices, whose bounds readPages supplies. The slices have to share one order, or a task
 * could be missed or come twice; created_at tells apart tasks with the same position. The last
 * order sorts the entries within each task and doesn't touch the order of the tasks.
 */
const listProjectTasks = (projectId: string) =>
  unwrap(
    readPages((from, to) =>
      supabase
        .from('project_tasks')
        .select(
          'id, column_id, assignee_id, title, description, position, due_at, done_at, created_by, created_at, entries:task_time_entries(id, user_id, started_at, ended_at, notes)',
        )
        .eq('project_id', projectId)
        .order('position')
        .order('created_at')
        .order('started_at', { referencedTable: 'entries', ascending: false })
        .range(from, to),
    ),
  );

/** A project with all that its board shows. */
export async function getProjectBoard(id: string): Promise<ProjectBoard | null> {
  // None of the four needs another's answer, so they run side by side, and one that fails rejects
  // the whole read. With maybeSingle, a project that isn't found is null and not an error.
  const [project, members, columns, tasks] = await Promise.all([
    unwrap(supabase.from('projects').select(PROJECT_COLUMNS).eq('id', id).maybeSingle()),
    listProjectMembers(id),
    listColumns(id),
    listProjectTasks(id),
  ]);
  // Without a project the other three answers are dropped, so the caller gets null and not a board
  // of empty lists.
  return project && { project, members, columns, tasks };
}

/**
 * Picks the three editable fields, so that a whole ProjectRow can be passed in without its id or
 * owner_id being written. A name of "  Garden " is stored as "Garden", and a blank description as
 * null.
 */
const tidy = ({ name, description, color }: ProjectDetails) => ({
  name: name.trim(),
  description: description?.trim() || null,
  color,
});

/** The backend adds the first columns, and me as its owner. */
export const createProject = (details: ProjectDetails, id: string) =>
  created(id, supabase.from('projects').insert({ id, ...tidy(details) }));

/**
 * Writes all three details every time, so a caller that changes one has to pass the present values
 * of the other two: a null description or color clears what was there.
 */
export const updateProject = (id: string, details: ProjectDetails) =>
  changed(supabase.from('projects').update(tidy(details)).eq('id', id).select('id'));

export const deleteProject = (id: string) =>
  changed(supabase.from('projects').delete().eq('id', id).select('id'));

// Members

export async function addProjectMember(projectId: string, userId: string) {
  // No role is sent, so the database decides which one a new member starts with.
  const { error } = await supabase.from('project_members').insert({ project_id: projectId, user_id: userId });
  // 23505 is the Postgres code for a duplicate key, which here means that the person is a member
  // already. Other errors are passed on as they are, and after a success the error is null.
  return { error: error?.code === '23505' ? { message: 'They are already in this project.' } : error };
}

/**
 * Ownership can't be given this way, as the type leaves it out. A membership is found by project
 * and person together, so both must match; the changed row is returned by its user_id.
 */
export const setMemberRole = (projectId: string, userId: string, role: 'admin' | 'member') =>
  changed(
    supabase
      .from('project_members')
      .update({ role })
      .match({ project_id: projectId, user_id: userId })
      .select('user_id'),
  );

/** By a manager, or by that person, to leave. */
export const removeProjectMember = (projectId: string, userId: string) =>
  changed(
    supabase
      .from('project_members')
      .delete()
      .match({ project_id: projectId, user_id: userId })
      .select('user_id'),
  );

// Columns

export const createColumn = (projectId: string, name: string, position: number, id: string) =>
  made(supabase.from('kanban_columns').insert({ id, project_id: projectId, name: name.trim(), position }));

export const renameColumn = (id: string, name: string) =>
  changed(supabase.from('kanban_columns').update({ name: name.trim() }).eq('id', id).select('id'));

/**
 * Sends the position of this column alone, so letting two columns change places takes two calls.
 */
export const setColumnPosition = (id: string, position: number) =>
  changed(supabase.from('kanban_columns').update({ position }).eq('id', id).select('id'));

/** The column stays when its tasks could not be moved. */
export async function deleteColumn(id: string, moveToColumnId: string) {
  // Has to come first: when it fails, unwrap throws and the delete is never reached. A column
  // without tasks matches no rows, which is no error. The two are separate requests, so if the
  // delete fails, the tasks stay in the column they were moved to.
  await unwrap(supabase.from('project_tasks').update({ column_id: moveToColumnId }).eq('column_id', id));
  return changed(supabase.from('kanban_columns').delete().eq('id', id).select('id'));
}

// Tasks

export const createProjectTask = (projectId: string, values: TaskValues, id: string) =>
  made(supabase.from('project_tasks').insert({ id, project_id: projectId, ...values }));

/**
 * A task is also finished and reopened this way, by a done_at of a time or of null. Keys that the
 * patch lacks keep their values.
 */
export const updateProjectTask = (id: string, patch: Partial<TaskValues & { done_at: string | null }>) =>
  changed(supabase.from('project_tasks').update(patch).eq('id', id).select('id'));

export const deleteProjectTask = (id: string) =>
  changed(supabase.from('project_tasks').delete().eq('id', id).select('id'));

// Time, all by the phone's clock, which a running timer is shown against

export const startTimer = (taskId: string) =>
  supabase
    .from('task_time_entries')
    .insert({ task_id: taskId, started_at: new Date().toISOString() })
    // A timer that runs already is what was asked for.
    .then(({ error }) => ({ data: null, error: error?.code === '23505' ? null : error }));

/** One that was stopped on another phone keeps its end. */
export const stopTimer = (entryId: string) =>
  changed(
    supabase
      .from('task_time_entries')
      .update({ ended_at: new Date().toISOString() })
      .eq('id', entryId)
      .is('ended_at', null)
      .select('id'),
    'This timer is no longer running.',
  );

/** Time that was spent until now. */
export function logTime(taskId: string, minutes: number, note: string, id: string) {
  // Read once, so that both ends are reckoned from the same moment: 90 minutes logged at 15:00 run
  // from 13:30 to 15:00 exactly.
  const now = Date.now();
  return made(
    supabase.from('task_time_entries').insert({
      id,
      task_id: taskId,
      started_at: new Date(now - minutes * 60_000).toISOString(),
      ended_at: new Date(now).toISOString(),
      notes: note.trim() || null,
    }),
  );
}

export const deleteTimeEntry = (id: string) =>
  changed(supabase.from('task_time_entries').delete().eq('id', id).select('id'));
