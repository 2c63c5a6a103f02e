/*
 * Follows uploaded files from the upload through the rows that name them to their removal, and
 * tries which names, addresses and amounts are refused. The people act through their own clients,
 * while sql moves timestamps back, so that no test has to wait for a file to age. Removal is
 * queued in file_removals, so stay and uploadsAfter wait until that table is empty before they
 * look. The tests share one backend and one chat, and ageing touches the files of earlier tests
 * too.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';

// What becomes of uploaded files.

const { anna, ben, admin, person, sql, stop } = await startBackend();
afterAll(stop);

const filesOf = ({ client }: Person) => client.storage.from('chat-media');
const newName = ({ id }: Person) => `${id}/${randomUUID()}.jpg`;
/**
 * Doesn't throw when refused: the error is in the result, where the tests on policies and room
 * look for it.
 */
const put = (by: Person, name: string, bytes = 10) =>
  filesOf(by).upload(name, new Uint8Array(bytes), { contentType: 'image/jpeg' });

async function uploaded(by: Person): Promise<string> {
  const name = newName(by);
  expect((await put(by, name)).error).toBeNull();
  return filesOf(by).getPublicUrl(name).data.publicUrl;
}

/**
 * Unlike put, this rejects when the row is refused.
 */
async function sent(by: Person, conversation_id: string, media_url: string): Promise<string> {
  const message = { conversation_id, sender_id: by.id, media_url, media_type: 'image' };
  return (await by.client.from('messages').insert(message).select('id').single().throwOnError()).data.id;
}

/** Which of these can still be fetched after so long. */
async function stay(addresses: string[], after = '11 minutes'): Promise<boolean[]> {
  // Shifts every row, not just those of the given addresses, and adds up over calls: two calls
  // with the default make 22 minutes. With '0' nothing is shifted and only the jobs run.
  await sql('update named_files set changed_at = changed_at - $1::text::interval', [after]);
  await sql('select run_scheduled_jobs()');
  await expect.poll(() => sql('select from file_removals'), { timeout: 30_000 }).toEqual([]);
  return Promise.all(addresses.map(async (address) => (await fetch(address)).ok));
}

const chat = (await anna.client.rpc('resolve_dm', { other_user: ben.id })).data!;

test('a file goes with the last row that names it, and not at once', async () => {
  const [photo, unsent] = [await uploaded(anna), await uploaded(anna)];
  const first = await sent(anna, chat, photo);
  // The same file under another host name, which has to count as naming it just as well.
  const forward = await sent(ben, chat, photo.replace('127.0.0.1', 'localhost'));
  await anna.client.from('messages').delete().eq('id', first);
  expect(await stay([photo, unsent])).toEqual([true, true]);
  // The message is only marked as expired here; taking it away is left to the jobs that stay runs.
  await sql('update messages set expires_at = now() where id = $1', [forward]);
  // No time has passed since the last row let go of the photo, so it is still there; the next call
  // adds the 11 minutes. The unsent file outlasts both, as no row ever named it.
  expect(await stay([photo], '0')).toEqual([true]);
  expect(await stay([photo, unsent])).toEqual([false, true]);
});

test('a picture that was replaced goes, and one that is only hidden stays', async () => {
  const [old, current] = [await uploaded(anna), await uploaded(anna)];
  const change = (to: { avatar_url: string } | { show_photo_to: string }) =>
    anna.client.from('users').update(to).eq('id', anna.id).throwOnError();
  await change({ avatar_url: old });
  await change({ avatar_url: current });
  // Hiding leaves avatar_url as it is, so the current picture is still named.
  await change({ show_photo_to: 'nobody' });
  expect(await stay([old, current])).toEqual([false, true]);
});

test('each picture of a list counts, and so does a link to a file', async () => {
  const [kept, dropped, linked] = [await uploaded(ben), await uploaded(ben), await uploaded(ben)];
  const [listing] = await sql(
    `insert into product_listings (seller_id, title, price, currency, image_urls)
    values ($1, 'Bike', 5, 'USD', array[$2, $3, $4]) returning id`,
    [ben.id, kept, dropped, linked],
  );
  await sql(
    `with list as (insert into playlists (owner_id, name) values ($1, 'Songs') returning id)
     insert into playlist_tracks (playlist_id, title, track_url) select id, 'Song', $2 from list`,
    [ben.id, linked],
  );
  // Takes two pictures off the list, but the track still names one of them, so only the other
  // goes.
  await sql('update product_listings set image_urls = array[$2] where id = $1', [listing!.id, kept]);
  expect(await stay([kept, dropped, linked])).toEqual([true, false, true]);
});

/** What is left of these files, as "bucket/name", when they were uploaded so long ago. */
async function uploadsAfter(time: string, files: string[]): Promise<string[]> {
  // Sets an age instead of adding to it, unlike stay, so 29 days and then 31 days don't add up to
  // 60.
  await sql('update storage.objects set updated_at = now() - $1::text::interval', [time]);
  await sql('select forget_unnamed_uploads()');
  await expect.poll(() => sql('select from file_removals'), { timeout: 30_000 }).toEqual([]);
  const there = await sql(`select bucket_id || '/' || name as file from storage.objects`);
  return files.filter((file) => there.some((row) => row.file === file));
}

test('an upload that nothing ever named goes after a month, and no other', async () => {
  const [stray, shown, inText, inJson, inEdit] = [
    await uploaded(anna),
    await uploaded(anna),
    await uploaded(anna),
    await uploaded(anna),
    await uploaded(anna),
  ];
  await sent(anna, chat, shown);
  // The full stop right after the address, and the brackets in the edit below, must not be taken
  // for part of the file's name.
  const { data: message } = await anna.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: anna.id, content: `Look at ${inText}.` })
    .select('id')
    .single()
    .throwOnError();
  await anna.client
    .from('messages')
    .update({ content: `(${inEdit})` })
    .eq('id', message.id)
    .throwOnError();
  const search = { user_id: anna.id, name: 'x', query: 'x', filters: { deep: [{ picture: inJson }] } };
  await anna.client.from('saved_searches').insert(search).throwOnError();

  const [once, neverSent] = [newName(anna), newName(anna)];
  // Both get a row in link_previews, but one was fetched 31 days ago and no longer protects its
  // picture. That picture still stays at 29 days, since the file's own age counts as well.
  const [current, outdated] = ['link-previews/a.png', 'link-previews/b.png'];
  const picture = [new Uint8Array(1), { contentType: 'image/png' }] as const;
  for (const name of [once, neverSent]) await anna.client.storage.from('view-once').upload(name, ...picture);
  for (const name of [current, outdated]) await admin.storage.from('chat-media').upload(name, ...picture);
  const photo = { media_url: `view-once:${once}`, media_type: 'image', view_once: true };
  await anna.client
    .from('messages')
    .insert({ conversation_id: chat, sender_id: anna.id, ...photo })
    .throwOnError();
  await sql(
    `insert into link_previews (url, ok, image_url, fetched_at) values
      ('https://a.test', true, '/storage/v1/object/public/chat-media/' || $1, now()),
      ('https://b.test', true, '/storage/v1/object/public/chat-media/' || $2, now() - interval '31 days')`,
    [current, outdated],
  );

  // Cuts an address down to "bucket/name", the form that uploadsAfter compares: 'chat-media/', the
  // person's id and the file's name.
  const fileOf = (address: string) => address.split('/object/public/')[1]!;
  const named = [
    ...[shown, inText, inJson, inEdit].map(fileOf),
    `view-once/${once}`,
    `chat-media/${current}`,
  ];
  // The named ones come first because uploadsAfter keeps the order it is given, and toEqual
  // compares the order too.
  const all = [...named, fileOf(stray), `view-once/${neverSent}`, `chat-media/${outdated}`];
  expect(await uploadsAfter('29 days', all)).toEqual(all);
  expect(await uploadsAfter('31 days', all)).toEqual(named);
});

test('the picture of a row can’t be supplied or replaced afterwards', async () => {
  const name = newName(anna);
  // The address is built without asking whether the file exists, so the message names it before
  // anything is uploaded. From then on the name is closed, to an upload and to a copy alike.
  await sent(anna, chat, filesOf(anna).getPublicUrl(name).data.publicUrl);
  expect((await put(anna, name)).error?.message).toMatch(/row-level security/);
  const other = newName(anna);
  await put(anna, other);
  expect((await filesOf(anna).copy(other, name)).error?.message).toMatch(/row-level security/);
  // Past the policies too, as a signed upload address goes on a hosted project.
  await sent(anna, chat, filesOf(anna).getPublicUrl(other).data.publicUrl);
  await expect(sql(`update storage.objects set version = 'new' where name = $1`, [other])).rejects.toThrow(
    'taken',
  );
});

test.each(['%2e%2e', 'a\\b', 'a?b', 'a#b'])('no file is named %s', async (name) => {
  // Tried by copying, because a copy sends the new name in its body, where ? and # aren't cut off
  // as they would be in an address.
  const first = newName(ben);
  await put(ben, first);
  for (const destinationBucket of ['chat-media', 'view-once', 'drive']) {
    const { error } = await filesOf(ben).copy(first, `${ben.id}/${name}`, { destinationBucket });
    expect(error?.message).toMatch(/row-level security/);
  }
});

test('nobody names a picture on a host of their own', async () => {
  const spy = 'https://spy.test/pixel.png';
  await expect(sent(ben, chat, spy)).rejects.toThrow('media_address');
  const refusals = await Promise.all([
    ben.client.from('users').update({ avatar_url: spy }).eq('id', ben.id),
    ben.client.rpc('set_my_profile_private', { p_avatar_url: spy }),
    ben.client.from('conversations').insert({ type: 'group', name: 'Trap', avatar_url: spy }),
  ]);
  // The code for a violated check constraint, so it is the value that is refused and not the
  // person's right to write.
  expect(refusals.map(({ error }) => error?.code)).toEqual(['23514', '23514', '23514']);
});

test('a person has only so much room, for copies too', async () => {
  const hoarder = await person('hoarder');
  await sql('update users set storage_quota_mb = 1 where id = $1', [hoarder.id]);
  const first = newName(hoarder);
  expect((await put(hoarder, first, 400_000)).error).toBeNull();
  expect((await filesOf(hoarder).copy(first, newName(hoarder))).error).toBeNull();
  // Two files make 800,000 bytes, and a third would make 1,200,000, more than the 1 MB set above.
  expect((await filesOf(hoarder).copy(first, newName(hoarder))).error?.message).toMatch(/storage is full/);
  expect((await put(hoarder, newName(hoarder), 400_000)).error?.message).toMatch(/storage is full/);
  // By bytes alone all ten would fit, at 800,010 in total, so more than the size of a file is
  // counted. They are sent at once, so the limit has to hold for overlapping uploads too.
  const tiny = await Promise.all(Array.from({ length: 10 }, () => put(hoarder, newName(hoarder), 1)));
  expect(tiny.filter(({ error }) => !error)).toHaveLength(7);
  expect((await put(ben, newName(ben), 400_000)).error).toBeNull();
});

test('a copy gets no further than an upload would', async () => {
  const page = `${ben.id}/page.html`;
  const drive = ben.client.storage.from('drive');
  expect((await drive.upload(page, '<p>', { contentType: 'text/html' })).error).toBeNull();
  expect((await drive.copy(page, page, { destinationBucket: 'chat-media' })).error?.message).toMatch(
    /not supported/,
  );
  // The name begins with Ben's own id, but the .. in it leads on into Anna's folder.
  expect((await drive.copy(page, `${ben.id}/../${anna.id}/x`)).error?.message).toMatch(/Invalid key/);
});
