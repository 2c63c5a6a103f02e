/*
 * Runs the backup and export services against a started backend, with the phone's files, sharing
 * and drafts replaced by mocks in memory. What a service keeps lands in `phone.files` and the text
 * it last shared in `phone.shared`, where the tests read it back. The tests share one backend and
 * one chat between anna and ben. `beforeEach` empties files, messages and backup rules, but rows
 * and tables that a test adds elsewhere stay for the tests after it.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { applyPrefs } from '@/lib/settings/prefs';
import { listRecentBackupRuns, setChatIncluded } from '@/queries/settings/backups';
import { maybeAutoBackup, runBackup, shareLatestBackup } from '@/services/settings/backups';
import { downloadMyData, exportChatsAsText } from '@/services/settings/exports';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

/**
 * Vitest lifts the `vi.mock` calls above the imports, so the state that their factories use has to
 * be hoisted with them.
 */
const phone = vi.hoisted(() => ({ files: new Map<string, string>(), shared: '', isFull: false }));
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));
vi.mock('@/services/chat/drafts', () => ({ getAllDrafts: async () => new Map() }));
vi.mock('@/platform/share', () => ({
  shareTextFile: async (text: string) => {
    phone.shared = text;
    return true;
  },
}));
vi.mock('@/platform/keptFiles', () => ({
  keepFile: async (folder: string, name: string, text: string) => {
    if (phone.isFull) throw new Error('No space left');
    phone.files.set(`${folder}/${name}`, text);
  },
  listKeptFiles: async (folder: string) =>
    [...phone.files.keys()]
      .filter((path) => path.startsWith(folder))
      .map((path) => path.slice(folder.length + 1)),
  deleteKeptFile: async (folder: string, name: string) => void phone.files.delete(`${folder}/${name}`),
  shareKeptFile: async () => true,
}));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;
const write = (from: string, count: number) =>
  sql(
    `insert into messages (conversation_id, sender_id, content) select $1, $2, 'Line ' || n from generate_series(1, $3) n`,
    [chat, from, count],
  );
/**
 * A Map keeps the order of insertion, so the last value is the file whose name was added last.
 */
const latest = () => JSON.parse([...phone.files.values()].at(-1)!);

beforeEach(async () => {
  as(anna);
  phone.files.clear();
  // The test of a failed backup leaves this true, and every later backup would then throw.
  phone.isFull = false;
  await sql('delete from messages');
  await sql('delete from selective_backup_rules');
  await sql('update conversations set restrict_saving = false');
});

test('a backup of 5,000 messages holds all 5,000', { timeout: 120_000 }, async () => {
  await write(ben.id, 5000);
  await runBackup(anna.id);
  // Distinct ids are counted, so a message read twice can't hide one that was missed.
  expect(new Set(latest().conversations[0].messages.map(({ id }: { id: string }) => id)).size).toBe(5000);
});

test('three are kept for each person, and a failure is recorded', async () => {
  for (let run = 0; run < 4; run++) await runBackup(anna.id);
  expect(phone.files.size).toBe(3);
  // The mocked share says true to everything, so the false for ben, who has no file, must come
  // from the service.
  expect([await shareLatestBackup(anna.id), await shareLatestBackup(ben.id)]).toEqual([true, false]);
  phone.isFull = true;
  await expect(runBackup(anna.id)).rejects.toThrow('No space left');
  expect((await listRecentBackupRuns(anna.id))[0]).toMatchObject({
    status: 'failed',
    error: 'No space left',
  });
});

test('the automatic one runs when it is wanted and due', async () => {
  await sql('delete from backup_schedules');
  // Preferences carry over from row to row, and files add up. Row two turns backups on but pauses
  // them, row three ends the pause but asks for wifi, and row four drops that condition, which
  // gives the first file. The last row changes nothing and adds no second file, as a backup was
  // just made.
  for (const [prefs, files] of [
    [{ backups_enabled: false, wifi_only_backups: false, last_backup_at: null }, 0],
    [{ backups_enabled: true, sync_paused: true }, 0],
    [{ sync_paused: false, wifi_only_backups: true }, 0],
    [{ wifi_only_backups: false }, 1],
    [{}, 1],
  ] as const) {
    applyPrefs(prefs);
    await maybeAutoBackup(anna.id);
    expect(phone.files.size).toBe(files);
  }
});

test('a chat left out is only in the download; a protected one gives my own words only', async () => {
  await write(ben.id, 1);
  await write(anna.id, 1);
  await exportChatsAsText(anna.id);
  expect(phone.shared).toMatch(/==== ben ====\n\[.+\] ben: Line 1\n\[.+\] anna: Line 1\n$/);
  await setChatIncluded(anna.id, chat, false);
  await sql('update conversations set restrict_saving = true');
  await runBackup(anna.id);
  expect(latest().conversations).toEqual([]);
  await downloadMyData(anna.id);
  // `toMatchObject` also compares the length of arrays, so a line from ben in this chat would fail
  // the test.
  expect(JSON.parse(phone.shared).conversations[0].messages).toMatchObject([{ sender_id: anna.id }]);
});

test('no file is a way around a PIN', async () => {
  await write(anna.id, 1);
  // An edit holds a second copy of the text, so the PIN has to cover that copy as well.
  await sql('insert into message_edits (message_id, content) select id, content from messages');
  await sql(`insert into user_pin_codes (user_id, conversation_id, pin_hash) values ($1, $2, 'x')`, [
    anna.id,
    chat,
  ]);
  await downloadMyData(anna.id);
  expect(phone.shared).not.toContain('Line 1');
  await exportChatsAsText(anna.id);
  expect(phone.shared).not.toContain('Line 1');
  // `beforeEach` leaves PINs alone, so this one would still lock the chat in later tests.
  await sql('delete from user_pin_codes');
});

test('the download finds my rows in tables it never heard of, without secrets or other people', async () => {
  // Three ways for a row to belong to anna: a garden names her, a plant only points to her garden,
  // and a whisper has an author column that signed-in users may not select. 'sesame' sits in both
  // the gate token and the calendar link, so one pattern checks both for leaks.
  await backend.database.exec(`
    create table gardens (id int primary key, owner_id uuid references users on delete cascade, gate_token text);
    create table plants (garden_id int references gardens on delete cascade, name text);
    create table whispers (author_id uuid references users, body text);
    grant select on gardens, plants to authenticated;
    grant select (body) on whispers to authenticated;
    insert into gardens values (1, '${anna.id}', 'sesame'), (2, '${ben.id}', '');
    insert into plants values (1, 'Rose'), (2, 'Thistle');
    insert into whispers values ('${anna.id}', 'Mine'), ('${ben.id}', 'His');
    insert into blocks values ('${stranger.id}', '${anna.id}');
    insert into calendar_subscriptions (user_id, ics_url) values ('${anna.id}', 'https://example.org/sesame.ics');`);
  await downloadMyData(anna.id);
  const { records } = JSON.parse(phone.shared);
  expect(records).toMatchObject({
    gardens: [{ id: 1 }],
    plants: [{ name: 'Rose' }],
    whispers_unsigned: [{ body: 'Mine' }],
  });
  expect(phone.shared).not.toMatch(new RegExp(`sesame|${stranger.id}`));
});

test('the download holds nothing of others that I only dealt with, and names no moderator', async () => {
  const [{ id: group }] = (await sql<{ id: string }>(
    `insert into conversations (type, name, created_by) values ('group', 'Club', $1) returning id`,
    [anna.id],
  )) as [{ id: string }];
  // Anna appears in the plea only as the one who decided it, so ben's text must stay out. Her
  // warning is hers to read, but without the id of the stranger who gave it.
  await backend.database.exec(`
    insert into conv_members (conversation_id, user_id) values ('${group}', '${anna.id}'), ('${group}', '${ben.id}');
    insert into conv_member_tags values ('${group}', '${anna.id}', 'Captain'), ('${group}', '${ben.id}', 'Rookie');
    insert into user_warnings (user_id, warned_by, reason) values ('${anna.id}', '${stranger.id}', 'Too loud');
    create table pleas (user_id uuid references users, decided_by uuid references users, body text);
    grant select on pleas to authenticated;
    insert into pleas values ('${ben.id}', '${anna.id}', 'Let me in');`);
  await downloadMyData(anna.id);
  expect(JSON.parse(phone.shared).records).toMatchObject({
    conv_member_tags: [{ tag: 'Captain' }],
    user_warnings: [{ reason: 'Too loud' }],
  });
  expect(phone.shared).not.toMatch(new RegExp(`Let me in|${stranger.id}`));
});
