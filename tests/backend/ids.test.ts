/*
 * Has Anna insert one row under an id made for her and one under an id the database gives, then
 * lets Ben try both ids, before and after she deletes the rows. One backend serves all the tables.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Person, startBackend } from '../support/backend.ts';
import { idBy } from '../support/ids.ts';

let backend: Awaited<ReturnType<typeof startBackend>>;
beforeAll(async () => {
  backend = await startBackend();
});
afterAll(() => backend?.stop());

test.each([
  ['events', { title: 'Picnic', starts_at: '2100-01-01T10:00:00Z' }],
  ['courses', { title: 'Knots' }],
  ['newsletters', { title: 'Weekend reads' }],
  ['playlists', { name: 'Road songs' }],
  ['trips', { title: 'Coast' }],
  ['forms', { title: 'Picnic' }],
  ['communities', { name: 'Gardeners' }],
] as const)(
  'nobody takes the id of somebody else’s row in %s, be it there or deleted',
  async (table, row) => {
    const { anna, ben } = backend;
    // An undefined id is dropped from the JSON that is sent, so the database fills it in.
    const insert = (as: Person, id?: string) =>
      as.client
        .from(table)
        .insert({ ...row, id } as never)
        .select('id')
        .single();
    const chosen = idBy(anna);
    expect((await insert(anna, chosen)).error).toBeNull();
    // What a second try is told, and takes for done.
    expect((await insert(anna, chosen)).error?.code).toBe('23505');
    const given = (await insert(anna)).data!.id;

    for (const id of [chosen, given]) {
      // Refused for lack of a right, not as a duplicate (23505), so the answer is the same whether
      // the row is there or deleted.
      expect((await insert(ben, id)).error?.code).toBe('42501');
      expect((await anna.client.from(table).delete().eq('id', id).select('id')).data).toHaveLength(1);
      expect((await insert(ben, id)).error?.code).toBe('42501');
    }
  },
);
