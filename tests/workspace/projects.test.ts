/*
 * Works on a project board as owner, admin, member and outsider, and checks who may do what and
 * what becomes of tasks and time when people leave. Before each test Anna makes a project, its id
 * in `id`, with Ben as member and Ada as admin, and stays the acting person until `as` is called.
 * `board` fetches afresh, `addTask` hands back its result for `refused` to inspect, and `newTask`
 * throws on failure and gives the id. The last test deletes accounts the others need, so it must
 * stay last.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { nextPosition } from '@/components/workspace/common/positions';
import { unwrap } from '@/lib/backend/result';
import * as projects from '@/queries/workspace/projects';
import { startBackend } from '../support/backend.ts';
import { idBy } from '../support/ids.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger } = backend;
const admin = await backend.person('ada');

let id = '';
const board = async () => (await projects.getProjectBoard(id))!;
const start = (name: string) => projects.createProject({ name, description: ' ', color: null }, idBy(anna));
const addTask = (values: Partial<projects.TaskValues> = {}, taskId = crypto.randomUUID()) =>
  projects.createProjectTask(
    id,
    {
      title: 'Paint',
      description: null,
      column_id: null,
      assignee_id: null,
      due_at: null,
      position: 0,
      ...values,
    },
    taskId,
  );
async function newTask(values: Partial<projects.TaskValues> = {}) {
  const taskId = crypto.randomUUID();
  await unwrap(addTask(values, taskId));
  return taskId;
}
/**
 * Expects an error that is returned; a write that throws fails the test instead.
 */
const refused = async (write: PromiseLike<{ error: unknown }>) => expect((await write).error).toBeTruthy();

beforeEach(async () => {
  as(anna);
  ({ id } = await start('Kitchen'));
  await projects.addProjectMember(id, ben.id);
  await projects.addProjectMember(id, admin.id);
  await projects.setMemberRole(id, admin.id, 'admin');
});

test('a project begins with three columns, and counts what is open', async () => {
  expect((await board()).columns.map(({ name }) => name)).toEqual(['To do', 'In progress', 'Done']);
  await addTask();
  // Of two tasks one is done, which leaves one open. The three members include the owner.
  await projects.updateProjectTask(await newTask(), { done_at: new Date().toISOString() });
  expect((await projects.listMyProjects())[0]).toMatchObject({
    description: null,
    openCount: 1,
    memberCount: 3,
  });
  expect((await projects.addProjectMember(id, ben.id)).error?.message).toBe(
    'They are already in this project.',
  );
});

test('members work, admins shape, the owner rules, strangers see nothing', async () => {
  // Fetched while Anna is acting, as the stranger below gets no board.
  const [todo, doing] = (await board()).columns;
  as(stranger);
  expect(await projects.getProjectBoard(id)).toBeNull();
  await refused(addTask());
  await refused(projects.addProjectMember(id, stranger.id));

  as(ben);
  await addTask({ column_id: doing!.id });
  await refused(projects.renameColumn(todo!.id, 'Mine'));
  await refused(projects.addProjectMember(id, stranger.id));
  await refused(projects.setMemberRole(id, ben.id, 'admin'));
  await refused(projects.removeProjectMember(id, admin.id));

  as(admin);
  await refused(projects.setMemberRole(id, ben.id, 'admin'));
  await refused(projects.removeProjectMember(id, anna.id));
  await refused(projects.deleteProject(id));
  // Ben's task moves to the column named second, which the check of `tasks` below shows.
  await projects.deleteColumn(doing!.id, todo!.id);

  as(anna);
  await refused(projects.removeProjectMember(id, anna.id));
  const { members, columns, tasks } = await board();
  // Ben is still a member, so neither try to promote him changed anything.
  expect(members.map(({ role }) => role)).toEqual(['owner', 'member', 'admin']);
  expect(columns.map(({ name }) => name)).toEqual(['To do', 'Done']);
  expect(tasks).toMatchObject([{ column_id: todo!.id, created_by: ben.id }]);
  await projects.startTimer(tasks[0]!.id);
  expect((await projects.deleteProject(id)).error).toBeNull();
});

test("a task stays among its own project's columns and people", async () => {
  // Garden is Anna's too, so it is not a lack of rights that keeps its column out. `id` still
  // points to Kitchen, where `addTask` writes.
  const elsewhere = (await projects.getProjectBoard((await start('Garden')).id))!;
  await refused(addTask({ column_id: elsewhere.columns[0]!.id }));
  await refused(addTask({ assignee_id: stranger.id }));
});

test("time is everybody's own, and a leaver's timer stops", async () => {
  const task = await newTask({ assignee_id: ben.id });
  as(ben);
  await projects.logTime(task, 30, ' Walls ', crypto.randomUUID());
  await projects.startTimer(task);
  as(anna);
  // The running timer comes before the logged time, which spans 30 × 60,000 = 1,800,000
  // milliseconds.
  const [running, logged] = (await board()).tasks[0]!.entries;
  expect(Date.parse(logged!.ended_at!) - Date.parse(logged!.started_at)).toBe(30 * 60_000);
  // Owning the project gives Anna no hold over Ben's time.
  await refused(projects.stopTimer(running!.id));
  await refused(projects.deleteTimeEntry(logged!.id));

  as(ben);
  expect((await projects.removeProjectMember(id, ben.id)).error).toBeNull();
  await refused(projects.logTime(task, 5, '', crypto.randomUUID()));
  as(anna);
  expect((await board()).tasks[0]!.entries.filter((entry) => !entry.ended_at)).toEqual([]);
  // Its card can still be edited, though it names somebody who left.
  expect((await projects.updateProjectTask(task, { title: 'Walls', assignee_id: ben.id })).error).toBeNull();
});

test('a timer that is started twice runs once', async () => {
  const task = await newTask();
  // Both starts are under way before either is answered. Neither gets an error, but one entry is
  // stored.
  const starts = await Promise.all([projects.startTimer(task), projects.startTimer(task)]);
  expect(starts.map(({ error }) => error)).toEqual([null, null]);
  expect((await board()).tasks[0]!.entries).toHaveLength(1);
});

test('a timer that is stopped twice keeps its first end', async () => {
  await projects.startTimer(await newTask());
  // Fetches the board on each call, so the last comparison is with what is stored then, `ended_at`
  // included.
  const entry = async () => (await board()).tasks[0]!.entries[0]!;
  await projects.stopTimer((await entry()).id);
  const stopped = await entry();
  await refused(projects.stopTimer(stopped.id));
  expect(await entry()).toEqual(stopped);
});

test('a task in the very last place leaves room for more', async () => {
  await addTask({ position: 100_000_000 });
  // Whatever `nextPosition` gives after 100,000,000 must still be accepted by the backend.
  expect((await addTask({ position: nextPosition((await board()).tasks) })).error).toBeNull();
});

test('a board cannot be flooded with columns', async () => {
  // Three columns exist already: 3 + 48 = 51, one over the limit, and a single insert does not get
  // round it.
  const columns = Array.from({ length: 48 }, () => ({ project_id: id, name: 'More' }));
  const { error } = await anna.client.from('kanban_columns').insert(columns);
  expect(error?.message).toBe('A board can have up to 50 columns.');
});

test("a member's account takes their time along and leaves their tasks; the owner's takes the project", async () => {
  // Ada's task survives with both its names null and her timer gone. Ben does the looking, since
  // first Ada's account and then Anna's no longer exists.
  as(admin);
  await projects.startTimer(await newTask({ assignee_id: admin.id }));
  expect((await admin.client.rpc('delete_my_account')).error).toBeNull();
  as(ben);
  expect((await board()).tasks).toMatchObject([{ created_by: null, assignee_id: null, entries: [] }]);
  expect((await anna.client.rpc('delete_my_account')).error).toBeNull();
  expect(await projects.listMyProjects()).toEqual([]);
});
