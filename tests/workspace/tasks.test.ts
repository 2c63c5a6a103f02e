/*
 * Checks the order and life of tasks, and the job that fires reminders. Tasks go through the
 * queries as the person set by `as`, while recurring reminders are inserted through Anna's own
 * client and `fire_reminders()` is called by hand. `next` joins these steps: it inserts a row that
 * is due, runs the job and reads the new time as a wall clock in a zone. Rows stay from test to
 * test, so a later run of the job meets earlier reminders.
 */
import { afterAll, describe, expect, test, vi } from 'vitest';
import { createGroup } from '@/queries/chat/conversations';
import * as reminders from '@/queries/interactive/reminders';
import * as tasks from '@/queries/workspace/tasks';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;

describe('tasks', () => {
  // The notes are blank, which is stored as null, and `message` links the task to its source.
  const add = (title: string, due_at: string | null = null, message: string | null = null) =>
    tasks.createTaskFromMessage(message, { title, notes: ' ', due_at }, crypto.randomUUID());

  test('the next due comes first, and clearing leaves what is open', async () => {
    as(anna);
    for (const [title, due] of [['old'], ['later', '2031-01-01'], ['soon', '2030-01-01'], ['new']])
      await add(title!, due);
    const open = await tasks.listOpenTasksWithSource();
    // Tasks with a due date come first, soonest ahead; the rest follow, newest ahead.
    expect(open.map(({ title }) => title)).toEqual(['soon', 'later', 'new', 'old']);
    await tasks.markTaskDone(open[0]!.id, true);
    const [done] = await tasks.listDoneTasksWithSource();
    // Given the `done_at` of the last task seen, the list goes on after it and does not repeat it.
    expect(await tasks.listDoneTasksWithSource(done!.done_at)).toEqual([]);
    await tasks.clearDoneTasks();
    expect([await tasks.listDoneTasksWithSource(), await tasks.listOpenTasksWithSource()]).toEqual([
      [],
      open.slice(1),
    ]);
  });

  test('one made from a message names it, and outlives it', async () => {
    as(anna);
    const chat = (await createGroup(anna.id, 'Flat', [ben.id])).data!.id;
    const { data: message } = await anna.client
      .from('messages')
      .insert({ conversation_id: chat, sender_id: anna.id, content: ' Buy\n\nmilk ' })
      .select('id')
      .single();
    as(stranger);
    // The stranger is not in the chat and can't point a task at its message. Ben, who is, can.
    expect((await add('Peek', null, message!.id)).error).toBeTruthy();
    as(ben);
    await add('Milk', null, message!.id);
    expect(await tasks.listOpenTasksWithSource()).toMatchObject([
      { notes: null, source: { conversation_name: 'Flat', sender_name: 'anna', snippet: 'Buy milk' } },
    ]);
    await sql('delete from messages where id = $1', [message!.id]);
    expect(await tasks.listOpenTasksWithSource()).toMatchObject([{ title: 'Milk', source: null }]);
  });
});

describe('reminders', () => {
  // `next_fire_at` defaults to a past date, so the job finds the row due at once.
  const recurring = (row: { rrule: string; tz?: string; anchor_at: string; title?: string }) =>
    anna.client
      .from('recurring_reminders')
      .insert({ title: 'Again', next_fire_at: '2020-01-01', ...row })
      .select('id')
      .single();

  /** Its next time after the job, on the clocks of a zone. */
  async function next(row: Parameters<typeof recurring>[0], zone: string) {
    const { data } = await recurring(row);
    await sql('select fire_reminders()');
    // Only weekday and time are kept, so the result does not depend on the day the test runs.
    const [found] = await sql<{ at: string }>(
      `select to_char(next_fire_at at time zone $2, 'Dy HH24:MI') as at from recurring_reminders where id = $1`,
      [data!.id, zone],
    );
    return found!.at;
  }

  // Berlin is one hour ahead of UTC in winter and two in summer, so 08:00Z in January and 07:00Z
  // in July are both Monday at nine.
  test.each(['2020-01-06T08:00Z', '2020-07-06T07:00Z'])(
    'nine stays nine in summer and winter, from %s',
    async (anchor_at) => {
      expect(await next({ rrule: 'FREQ=WEEKLY', tz: 'Europe/Berlin', anchor_at }, 'Europe/Berlin')).toBe(
        'Mon 09:00',
      );
    },
  );

  test('an hour that Sunday lacks does not move Monday', async () => {
    // The anchor is a Saturday, 02:30 in Berlin. On Sunday the 28th the clocks jump from 02:00 to
    // 03:00, so 02:30 is missing; Monday has it again.
    const row = { rrule: reminders.WEEKDAYS_RRULE, tz: 'Europe/Berlin', anchor_at: '2100-03-27T01:30Z' };
    expect(await next(row, 'Europe/Berlin')).toBe('Mon 02:30');
  });

  test('a made-up zone counts as UTC, and a day beyond the calendar is refused', async () => {
    const row = {
      rrule: 'FREQ=WEEKLY;BYDAY=FR',
      tz: 'AAA-100BBB-76,J100,J200',
      anchor_at: '2030-07-12T18:00Z',
    };
    expect(await next(row, 'UTC')).toBe('Fri 18:00');
    // PostgreSQL's timestamps reach into this year, so the date itself parses; it is the insert
    // that is refused, before the job runs.
    expect((await recurring({ ...row, anchor_at: '294276-12-31' })).error).toBeTruthy();
  });

  test("one that can't go on is paused, and the others come", async () => {
    await recurring({ title: 'Last', rrule: 'FREQ=WEEKLY;BYDAY=MO', anchor_at: '2199-12-31T12:00Z' });
    as(ben);
    // Due since 1970, and so picked up in the same run that pauses Anna's: one does not hold up
    // the other.
    await reminders.createReminder(ben.id, { title: 'Tea', due_at: new Date(0) });
    await sql('select fire_reminders()');
    expect(await reminders.listMyReminders(ben.id)).toMatchObject([{ notified_at: expect.any(String) }]);
    as(anna);
    expect((await reminders.listRecurringReminders(anna.id))[0]).toMatchObject({
      title: 'Last',
      enabled: false,
    });
  });

  test('one that is marked done by hand never fires', async () => {
    const { data } = await reminders.createReminder(anna.id, { title: 'Early', due_at: new Date(0) });
    await reminders.markReminderFired(data!.id);
    await sql('select fire_reminders()');
    // Due since 1970, so only the mark keeps the job off it. Marking by hand leaves `fired_at`
    // null as well.
    expect(await sql('select fired_at from user_reminders where id = $1', [data!.id])).toEqual([
      { fired_at: null },
    ]);
  });
});
