/*
 * Calls the workflow queries without any screen and checks in the database what a run did, refused
 * or left undone. The queries act as whoever as() named last, so the person is switched before the
 * calls meant for them. Each test starts as Anna with a new group and project, whose ids the step
 * builders read when called. From there workflowOf stores the steps in order, run gives the
 * outcome, and posted counts the messages that reached the group.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createGroup } from '@/queries/chat/conversations';
import { listMyReminders } from '@/queries/interactive/reminders';
import { createProject, getProjectBoard } from '@/queries/workspace/projects';
import * as workflows from '@/queries/workspace/workflows';
import { startBackend } from '../support/backend.ts';
import { idBy } from '../support/ids.ts';
import { as } from '../support/phone.ts';

// Vitest lifts this above the imports, so the queries load the replaced module. It is the one as()
// comes from, which lets a switch of person reach them.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

// Anna's group and project; Ben is in the group only.
let [chat, project] = ['', ''];
beforeEach(async () => {
  // Needed each time, since some tests end as Ben or the stranger.
  as(anna);
  chat = (await createGroup(anna.id, 'Team', [ben.id])).data!.id;
  project = (await createProject({ name: 'Launch', description: null, color: null }, idBy(anna))).id;
});

const send = (conversation_id: string): workflows.StepAction => ({
  action_kind: 'send_message',
  action_config: { conversation_id, text: 'Good morning' },
});
/**
 * "soon" is no number; the first test expects such a reminder to fall due in 60 minutes.
 */
const remind: workflows.StepAction = {
  action_kind: 'create_reminder',
  action_config: { title: 'Report', in_minutes: 'soon' },
};
/**
 * A function, because project is still empty when this line is read and gets its id only before
 * each test.
 */
const addTask = (): workflows.StepAction => ({
  action_kind: 'create_task',
  action_config: { project_id: project, title: 'Update', due_in_days: 0 },
});

async function workflowOf(...steps: workflows.StepAction[]) {
  const { id } = await workflows.createWorkflow('Monday', '', crypto.randomUUID());
  // Saved one after another, with the index as position: three steps get 0, 1 and 2.
  for (const [position, step] of steps.entries()) await workflows.addWorkflowStep(id, step, position);
  return id;
}
const run = async (id: string) => (await workflows.runWorkflow(id)).outcome;
const posted = async () =>
  (await sql(`select from messages where conversation_id = $1 and content = 'Good morning'`, [chat])).length;

test('a run does its steps and is recorded', async () => {
  const id = await workflowOf(send(chat), remind, addTask());
  expect(await run(id)).toMatchObject({ status: 'succeeded', log: Array(3).fill({ ok: true }) });
  expect(await posted()).toBe(1);
  const [reminder] = await listMyReminders(anna.id);
  // Milliseconds over 60,000 give minutes. With 0 digits the result may be off by less than half a
  // minute, which covers the time the run took.
  expect((Date.parse(reminder!.due_at) - Date.now()) / 60_000).toBeCloseTo(60, 0);
  const { tasks, columns } = (await getProjectBoard(project))!;
  expect(tasks).toMatchObject([
    { title: 'Update', column_id: columns[0]!.id, due_at: expect.stringContaining('23:59') },
  ]);

  // Without its project the task step must fail, so the same workflow now has one good run and one
  // failed run, listed newest first.
  await sql('delete from projects where id = $1', [project]);
  await run(id);
  expect((await workflows.listMyWorkflows())[0]).toMatchObject({
    stepCount: 3,
    lastRun: { status: 'failed' },
  });
  expect((await workflows.getWorkflow(id))!.runs.map(({ status }) => status)).toEqual([
    'failed',
    'succeeded',
  ]);
});

test('slow mode stops it at the second message, and the first stays', async () => {
  await sql('update conversations set slow_mode_seconds = 60 where id = $1', [chat]);
  as(ben);
  // Three steps but two log entries: the run ends at the refused message, so the reminder is never
  // tried.
  expect(await run(await workflowOf(send(chat), send(chat), remind))).toMatchObject({
    status: 'failed',
    log: [{ ok: true }, { ok: false, detail: expect.stringContaining('Slow mode') }],
  });
  expect([await posted(), await listMyReminders(ben.id)]).toEqual([1, []]);
});

test('it gets nowhere that its owner does not', async () => {
  // The direct chat is opened before Anna blocks the stranger, so that a real chat exists for the
  // blocked message to aim at.
  const { data: direct } = await stranger.client.rpc('resolve_dm', { other_user: anna.id });
  await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [anna.id, stranger.id]);
  const annas = await workflowOf(send(chat));
  as(stranger);
  // A group he is not in, a chat with somebody who blocked him, an id that is none, and another's
  // project. Saving such steps is not what is tested: the run has to fail.
  for (const step of [send(chat), send(direct!), send('nowhere'), addTask()])
    expect((await run(await workflowOf(step))).status).toBe('failed');
  // Another person's workflow gives no failed outcome: running it throws, while adding a step
  // returns an error.
  await expect(run(annas)).rejects.toThrow('deleted');
  expect((await workflows.addWorkflowStep(annas, remind, 1)).error).toBeTruthy();
  expect(await posted()).toBe(0);
});

test('it no longer posts where its owner was thrown out', async () => {
  as(ben);
  // Saved while Ben is still a member, so the refusal has to come from a check made when it runs.
  const id = await workflowOf(send(chat));
  await anna.client.from('conv_members').delete().match({ conversation_id: chat, user_id: ben.id });
  expect((await run(id)).error).toBe('You are not in this chat.');
  // Ben is still out of the group as well, yet the ban is the reason given.
  await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [ben.id, chat]);
  expect((await run(id)).error).toBe('You are banned from this chat.');
});

test('it does not run while automation is off', async () => {
  await sql('update users set allow_automation = false where id = $1', [anna.id]);
  await expect(run(await workflowOf(send(chat)))).rejects.toThrow('Allow workflows');
});

test('a ban silences somebody who is still a member, until it ends', async () => {
  const post = () =>
    ben.client.from('messages').insert({ conversation_id: chat, sender_id: ben.id, content: 'Hi' });
  await sql('insert into user_bans (user_id, conversation_id) values ($1, $2)', [ben.id, chat]);
  expect((await post()).error?.message).toBe('You are banned from this chat.');
  // The ban's row stays and only its end moves into the past, so the end must be compared with the
  // time of posting.
  await sql("update user_bans set expires_at = now() - interval '1 second' where conversation_id = $1", [
    chat,
  ]);
  expect((await post()).error).toBeNull();
});

test('a run that is asked for again, since its answer was lost, sends nothing again', async () => {
  // The backend is shared, and a run throws while this setting is off, as another test leaves it
  // for Anna.
  await sql('update users set allow_automation = true where id = $1', [anna.id]);
  const { id } = await workflows.createWorkflow('Morning', '', crypto.randomUUID());
  await workflows.addWorkflowStep(id, send(chat), 0);
  const runId = crypto.randomUUID();
  const first = await workflows.runWorkflow(id, runId);
  // The same run id must give back an equal result and leave one message; a new id counts as a new
  // run and makes it two.
  expect(await workflows.runWorkflow(id, runId)).toEqual(first);
  const sent = () =>
    sql(`select from messages where conversation_id = $1 and content = 'Good morning'`, [chat]);
  expect(await sent()).toHaveLength(1);
  await workflows.runWorkflow(id, crypto.randomUUID());
  expect(await sent()).toHaveLength(2);
});
