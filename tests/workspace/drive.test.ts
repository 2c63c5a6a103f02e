/*
 * Sends files through the drive queries to a backend started for them, and checks names, limits,
 * sharing, folders, quota and account removal. `upload` switches the acting person, while
 * `newFolder` works as whoever is acting. `objectsOf` counts stored objects in the database, so
 * bytes left without a row show up. The tests share their people and run in order: the last one
 * counts on Anna having no object left from before.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { unwrap } from '@/lib/backend/result';
import * as drive from '@/queries/workspace/drive';
import { type Person, startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
const MB = 1_048_576;

function upload(person: Person, content: string | Uint8Array<ArrayBuffer>, folder: string | null = null) {
  as(person);
  const uri = URL.createObjectURL(new Blob([content]));
  return drive.uploadDriveFile(
    person.id,
    { uri, name: 'Plan & prices.txt', mimeType: 'text/plain' },
    folder,
    0,
    crypto.randomUUID(),
  );
}

/**
 * Call `as` first, as the person is not switched here. `unwrap` turns a returned error into a
 * rejection, which the test of a refused folder waits for.
 */
async function newFolder(name: string, parent: string | null) {
  const id = crypto.randomUUID();
  await unwrap(drive.createFolder(name, parent, id));
  return id;
}

/**
 * An empty select list is valid in PostgreSQL, and only the number of rows matters. Paths start
 * with the person's id; no bucket is named, so objects in all of them count.
 */
const objectsOf = async ({ id }: Person) =>
  (await sql('select from storage.objects where name like $1', [`${id}/%`])).length;

// Accents go, spaces become underscores, slashes and brackets vanish, and a name with nothing left
// becomes `file`. The long one is cut to 60 characters, 56 and the four of `.pdf`, so its
// extension survives.
test.each([
  ['Résumé 2024 (final).pdf', 'Resume_2024_final.pdf'],
  ['报告', 'file'],
  ['../../x', '....x'],
  [`${'a'.repeat(100)}.pdf`, `${'a'.repeat(56)}.pdf`],
])('%s stands in a path as %s', (name, safe) => expect(drive.safeName(name)).toBe(safe));

// 10 MB beside 40 MB fills the 50 MB exactly and passes; one byte more on either side does not. In
// the message that byte is lost in rounding, hence "10.0 MB".
test.each([
  [0, 0, 'This file is empty or could not be read.'],
  [10 * MB, 40 * MB, null],
  [10 * MB + 1, 0, 'Files can be up to 10 MB. This one is 10.0 MB.'],
  [10 * MB, 40 * MB + 1, expect.stringContaining('Not enough space.')],
])('%i bytes beside %i', (size, used, refusal) => expect(drive.uploadRefusal(size, used)).toEqual(refusal));

test.each(['%2e%2e/%2e%2e/auth/v1/logout', '..\\..\\x', 'a?b', 'a#b'])(
  'the path %s, which would send a reader elsewhere, gets no row',
  async (name) => {
    const path = `${stranger.id}/${name}`;
    // The object is put there first, so the row is refused for its path and not for a missing
    // upload. It is deleted before the assertion, so a failure leaves nothing behind.
    await sql(`insert into storage.objects (bucket_id, name, metadata) values ('drive', $1, '{"size": 1}')`, [
      path,
    ]);
    const { error } = await stranger.client.from('user_files').insert({ name: 'x', url: path });
    await sql('delete from storage.objects where name = $1', [path]);
    expect(error?.message).toContain('user_files_url_check');
  },
);

test('a file opens for its owner, and for others while it is shared with them', async () => {
  const file = await upload(anna, 'secret');
  expect((await fetch(`${backend.url}/storage/v1/object/public/drive/${file.url}`)).ok).toBe(false);
  as(ben);
  expect(await drive.fileLink(file)).toBeNull();

  as(anna);
  await drive.shareFileWith(file.id, ben.id);
  expect((await drive.shareFileWith(file.id, ben.id)).error).toBeNull();
  as(ben);
  expect(await drive.listSharedWithMe(ben.id)).toMatchObject([{ size_bytes: 6, visibility: 'shared' }]);
  expect((await drive.shareFileWith(file.id, stranger.id)).error).toBeTruthy();
  expect((await drive.renameFile(file.id, 'Mine')).error).toBeTruthy();
  expect((await drive.deleteFile(file)).error).toBeTruthy();
  const download = await fetch((await drive.fileLink(file, true))!);
  expect(await download.text()).toBe('secret');
  expect(download.headers.get('content-disposition')).toContain('Plan%20%26%20prices.txt');

  // Ben may end the share himself, and loses the link with it.
  await drive.unshareFile(file.id, ben.id);
  expect(await drive.fileLink(file)).toBeNull();
  as(anna);
  await drive.deleteFile(file);
  expect(await objectsOf(anna)).toBe(0);
});

test("nobody claims another's upload, or puts things into their folder", async () => {
  const path = `${anna.id}/loose.txt`;
  await anna.client.storage.from('drive').upload(path, 'secret');
  expect((await stranger.client.from('user_files').insert({ name: 'x', url: path })).error).toBeTruthy();
  as(anna);
  const folder = await newFolder('Private', null);
  await expect(upload(stranger, 'x', folder)).rejects.toBeTruthy();
  expect(await objectsOf(stranger)).toBe(0);
  await expect(newFolder('Inside', folder)).rejects.toBeTruthy();
  await drive.deleteFolder(folder);

  // What never got a row is cleared away in time.
  await sql(`update storage.objects set created_at = now() - interval '2 hours'`);
  // The objects were made two hours old so that the job takes them as strays. They may still be
  // there when it returns, hence the polling.
  await sql('select forget_stray_drive_files()');
  await expect.poll(() => objectsOf(anna), { timeout: 30_000 }).toBe(0);
});

test('a folder goes with the folders in it, and their files come to the top', async () => {
  as(ben);
  const outer = await newFolder('Work', null);
  // The inner folder is made before `upload` switches the person, which is why Ben has to be
  // acting already.
  await upload(ben, 'x', await newFolder('Invoices', outer));
  await drive.deleteFolder(outer);
  expect(await drive.listAllFolders()).toEqual([]);
  expect(await drive.listFiles(ben.id)).toMatchObject([{ folder_id: null }]);
});

test('the backend keeps the quota, whatever the phone believes', async () => {
  const hoarder = await backend.person('hoarder');
  await upload(hoarder, 'x');
  // Only the recorded size is raised, to 150 bytes under 50 MB. Of three uploads of 100 bytes one
  // fits and leaves 50 free; the other two are refused, though all began together. The 50 bytes
  // afterwards fill the drive exactly.
  await sql(`update storage.objects set metadata = metadata || $1 where name like $2`, [
    { size: 50 * MB - 150 },
    `${hoarder.id}/%`,
  ]);
  const tries = await Promise.allSettled([1, 2, 3].map(() => upload(hoarder, new Uint8Array(100))));
  expect(tries.flatMap((tried) => (tried.status === 'rejected' ? tried.reason.message : []))).toEqual(
    Array(2).fill('Drive is full right now. Delete some files and try again.'),
  );
  await upload(hoarder, new Uint8Array(50));
  expect(await drive.getDriveUsage()).toBe(50 * MB);
});

test('an account takes its files along, from every bucket and sub-folder', async () => {
  const leaver = await backend.person('leaver');
  const { storage } = leaver.client;
  await upload(leaver, 'x');
  // This and the next object are stored without `uploadDriveFile`, so removal has to go by what is
  // in storage. Anna's file shows that nobody else's is taken.
  await storage.from('drive').upload(`${leaver.id}/a/b/deep.txt`, 'x');
  await storage.from('chat-media').upload(`${leaver.id}/stories/old.txt`, 'x', { contentType: 'text/plain' });
  expect(await objectsOf(leaver)).toBe(3);
  await upload(anna, 'stays');
  expect((await leaver.client.functions.invoke('delete-account')).error).toBeNull();
  expect([await objectsOf(leaver), await objectsOf(anna)]).toEqual([0, 1]);
});
