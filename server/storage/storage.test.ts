/*
 * Runs the storage service through the Supabase client against one backend, covering uploads,
 * partial reads, limits, private files, signed addresses and odd paths. Anna owns the files, Ben
 * is signed in as somebody else, and the visitor has no session. The tests share one database and
 * run in order. The bucket made before them starts private and a later test turns it public, so
 * the test of its privacy has to come first.
 */
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBackend } from '../../tests/support/backend.ts';
import { rangeOf } from './serve.ts';

const { anna, ben, visitor, admin, url, sql, stop } = await startBackend();
afterAll(stop);

/**
 * The values repeat after 251 bytes, not after a power of two, so a part read from a wrong offset
 * such as 256 doesn't pass for the right one.
 */
const bytes = new Uint8Array(5000).map((_, i) => i % 251);
const mp4 = { contentType: 'video/mp4', cacheControl: '3600' };
const media = (client: typeof visitor) => client.storage.from('chat-media');

beforeAll(async () => {
  await sql(`insert into storage.buckets (id, name, public) values ('secret', 'secret', false)`);
  // The first folder of a name has to be the caller's id. With no separate check clause, Postgres
  // holds new rows to the same condition, so it governs uploads as well as reads.
  await sql(`create policy "own secrets" on storage.objects for all to authenticated
    using (bucket_id = 'secret' and (storage.foldername(name))[1] = auth.uid()::text)`);
});

test('a file goes into the own folder only, and everybody with its address sees it', async () => {
  // The space, the dash and the accent show that a name survives the way into an address and back.
  const path = `${anna.id}/clip – été.mp4`;
  expect((await media(anna.client).upload(path, bytes, mp4)).error).toBeNull();
  // A plain upload doesn't overwrite, so the same path a second time is a conflict.
  expect((await media(anna.client).upload(path, bytes, mp4)).error).toMatchObject({ statusCode: '409' });
  for (const client of [ben.client, visitor]) {
    const { error } = await media(client).upload(`${anna.id}/planted.mp4`, bytes, mp4);
    expect(error).toMatchObject({ statusCode: '403', message: expect.stringMatching(/row-level security/) });
  }
  const { publicUrl } = media(anna.client).getPublicUrl(path).data;
  const reply = await fetch(publicUrl);
  expect(new Uint8Array(await reply.arrayBuffer())).toEqual(bytes);
  expect(Object.fromEntries(reply.headers)).toMatchObject({
    'content-type': 'video/mp4',
    'cache-control': 'max-age=3600',
    'x-content-type-options': 'nosniff',
  });
  const again = await fetch(publicUrl, { headers: { 'if-none-match': reply.headers.get('etag')! } });
  expect(again.status).toBe(304);
});

test('a player may ask for parts', async () => {
  const path = `${anna.id}/film.mp4`;
  // The client sends a Blob inside a form, but a Uint8Array as the bare body, so this upload takes
  // the other branch of `readUpload`.
  await media(anna.client).upload(path, new Blob([bytes], { type: 'video/mp4' }));
  const { publicUrl } = media(anna.client).getPublicUrl(path).data;
  const reply = await fetch(publicUrl, { headers: { range: 'bytes=100-199' } });
  // Both ends of a range count: 100-199 is 100 bytes, which `slice` writes as 100 to 200.
  expect([reply.status, reply.headers.get('content-range')]).toEqual([206, 'bytes 100-199/5000']);
  expect(new Uint8Array(await reply.arrayBuffer())).toEqual(bytes.slice(100, 200));
  // The last byte of 5000 is number 4999, so a range from 5000 has nothing to give.
  expect((await fetch(publicUrl, { headers: { range: 'bytes=5000-' } })).status).toBe(416);
});

// The answer is the first and last byte, both included. The last ten of 100 bytes are 90 to 99, an
// end beyond the file is cut to 99, and a header that can't be used gives null.
test.each([
  ['bytes=0-9', [0, 9]],
  ['bytes=90-', [90, 99]],
  ['bytes=-10', [90, 99]],
  ['bytes=-500', [0, 99]],
  ['bytes=95-500', [95, 99]],
  ['bytes=-', null],
  ['lines=1-2', null],
  [undefined, null],
])('of 100 bytes, %s is %j', (header, range) => {
  expect(rangeOf(header, 100)).toEqual(range);
});

test('the bucket’s limits hold', async () => {
  const upload = (content: Uint8Array, contentType: string) =>
    media(anna.client).upload(`${anna.id}/x`, content, { contentType });
  expect((await upload(bytes, 'text/html')).error).toMatchObject({ statusCode: '415' });
  // 51 MB are 53,477,376 bytes, above the 52,428,800 that the server takes at most, whatever the
  // bucket says.
  expect((await upload(new Uint8Array(51 * 1_048_576), 'video/mp4')).error).toMatchObject({
    statusCode: '413',
  });
});

test('a private bucket opens for its owner, and for others by a signed address', async () => {
  const path = `${anna.id}/deep/diary.txt`;
  const secret = anna.client.storage.from('secret');
  const text = new Blob(['Dear diary'], { type: 'text/plain' });
  expect((await secret.upload(path, text, { metadata: { mood: 'good' } })).error).toBeNull();
  expect(await (await secret.download(path)).data!.text()).toBe('Dear diary');
  expect((await secret.info(path)).data).toMatchObject({ size: 10, metadata: { mood: 'good' } });
  expect((await ben.client.storage.from('secret').download(path)).error).not.toBeNull();
  // Signing needs the right to read, or Ben could open the file through an address of his own
  // making.
  expect((await ben.client.storage.from('secret').createSignedUrl(path, 60)).error).not.toBeNull();
  expect((await fetch(secret.getPublicUrl(path).data.publicUrl)).status).toBe(400);

  const { data } = await secret.createSignedUrl(path, 60);
  expect(await (await fetch(data!.signedUrl)).text()).toBe('Dear diary');
  // The signature belongs to one path, so its token opens no other file.
  const forged = data!.signedUrl.replace('diary.txt', 'other.txt');
  expect((await fetch(forged)).status).toBe(400);

  // The policy gives nothing to somebody who isn't signed in; the token from Anna's ticket carries
  // the right to write this one path.
  const ticket = await secret.createSignedUploadUrl(`${anna.id}/letter.txt`);
  const sent = await visitor.storage
    .from('secret')
    .uploadToSignedUrl(ticket.data!.path, ticket.data!.token, text);
  expect(sent.error).toBeNull();
  // A listing goes one level deep, so the diary shows up as its folder.
  expect((await secret.list(anna.id)).data?.map(({ name }) => name)).toEqual(['deep', 'letter.txt']);
  expect((await secret.copy(`${anna.id}/letter.txt`, `${anna.id}/copy.txt`)).error).toBeNull();
  expect((await secret.move(`${anna.id}/copy.txt`, `${anna.id}/deep/moved.txt`)).error).toBeNull();
  expect(await (await secret.download(`${anna.id}/deep/moved.txt`)).data!.text()).toBe('Dear diary');
  // Rows that Ben may not see are passed over without an error. The empty list, and Anna's own
  // removal after it, show that the file was still there.
  expect((await ben.client.storage.from('secret').remove([path])).data).toEqual([]);
  expect((await secret.remove([path])).data).toHaveLength(1);
  expect((await secret.exists(path)).data).toBe(false);
});

test('a page among the files can’t act as the app', async () => {
  await sql(`update storage.buckets set public = true where id = 'secret'`);
  const files = admin.storage.from('secret');
  await files.upload('page.html', new Blob(['<script>alert(1)</script>'], { type: 'text/html' }));
  const reply = await fetch(files.getPublicUrl('page.html').data.publicUrl);
  // The sandbox rule gives the page an origin of its own, so its scripts can't reach what the app
  // keeps in the browser.
  expect(reply.headers.get('content-security-policy')).toMatch(/sandbox/);
});

test('no path leads out of the bucket', async () => {
  for (const path of ['..%2f..%2fkeys.json', 'a/%2e%2e/%2e%2e/keys.json', '%00', '%zz']) {
    const reply = await fetch(`${url}/storage/v1/object/public/chat-media/${path}`);
    // The path stands beside the status so that a failure names it.
    expect([path, reply.status]).toEqual([path, 400]);
  }
  // A token that can't be read is refused with 401; it doesn't count as being signed out.
  const stale = createClient(url, 'sb_publishable_local', {
    auth: { persistSession: false },
    global: { headers: { Authorization: 'Bearer a.b.c' } },
  });
  expect((await media(stale as typeof visitor).upload('x', bytes, mp4)).error).toMatchObject({
    statusCode: '401',
  });
});
