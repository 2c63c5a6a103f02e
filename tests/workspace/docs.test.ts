/*
 * Drives the document and whiteboard queries against a backend started for the file, and checks
 * what is stored and who is let through. `as(person)` sets whom the queries act for and holds
 * until the next call, so the order of `as` and queries matters. Before each test a new document
 * is shared with two collaborators and its id put in `id`, which `read` and the tests use. `sql`
 * goes to the tables directly, to set up rows in bulk or to check them apart from the queries.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import * as docs from '@/queries/workspace/docs';
import * as boards from '@/queries/workspace/whiteboards';
import { type Person, startBackend } from '../support/backend.ts';
import { idBy } from '../support/ids.ts';
import { as } from '../support/phone.ts';

// Vitest hoists this above the imports, so the query modules get the support client when they
// load.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna, ben, stranger, sql } = backend;
const viewer = await backend.person('vera');

// Anna's document, which Ben may edit and Vera may read.
let id = '';
beforeEach(async () => {
  as(anna);
  ({ id } = await docs.createLiveDoc('  Minutes ', idBy(anna)));
  await docs.addCollaborator(id, ben.id, 'edit');
  await docs.addCollaborator(id, viewer.id, 'view');
});

/**
 * Leaves `person` acting afterwards: a query that follows `read(anna)` without another `as` runs
 * as Anna.
 */
function read(person: Person) {
  as(person);
  return docs.getLiveDoc(id, person.id);
}

describe('a document', () => {
  test('of two saves from one version, one is stored and the other is told so', async () => {
    const base = (await read(anna))!.updated_at;
    // The callback does not wait, so each save begins right after its own `as`, and both are under
    // way with the same `base` before either is awaited.
    const saves = [anna, ben].map((person) => {
      as(person);
      return docs.saveLiveDoc(id, { title: 'Minutes', body: person.username, base });
    });
    const answers = await Promise.all(saves);
    // Either may win, hence the sort. The loser is handed the same stored version as the winner.
    expect(answers.map(({ status }) => status).sort()).toEqual(['conflict', 'saved']);
    expect(answers[0]!.stored).toEqual(answers[1]!.stored);
    expect(await read(anna)).toMatchObject(answers[0]!.stored);

    const [first] = await docs.listRevisions(id);
    // `base` is stale by now, and `force` gets past that. A blank title is stored as Untitled. The
    // list is newest first and has just two entries, so neither the creation nor the refused save
    // left a revision.
    await docs.saveLiveDoc(id, { title: '  ', body: 'mine', base, force: true, restoredFrom: first!.id });
    expect((await docs.listRevisions(id)).map(({ patch }) => patch)).toEqual([
      { title: 'Untitled', body: 'mine', restored_from: first!.id },
      first!.patch,
    ]);
  });

  test('is listed by its first line, and keeps its last 500 saves', async () => {
    // Bodies 1 to 500, each as many minutes old as its number. The save below makes 501 revisions,
    // the oldest (500) goes, and 499 is then the first by `created_at`.
    await sql(
      `insert into live_doc_revisions (document_id, patch, created_at)
       select $1, jsonb_build_object('body', n), now() - n * interval '1 minute' from generate_series(1, 500) n`,
      [id],
    );
    await docs.saveLiveDoc(id, { title: 'x', body: ' \n\nAgenda\nMore', base: '2030-01-01', force: true });
    expect((await docs.listMyDocs(anna.id))[0]).toMatchObject({ id, first_line: 'Agenda' });
    const kept = await sql(
      `select patch ->> 'body' as body from live_doc_revisions where document_id = $1 order by created_at`,
      [id],
    );
    expect([kept.length, kept[0]]).toEqual([500, { body: '499' }]);
  });

  test('everybody has their role, and only editors save', async () => {
    const roles = [];
    for (const person of [anna, ben, viewer, stranger]) roles.push((await read(person))?.role);
    expect(roles).toEqual(['owner', 'edit', 'view', undefined]);
    // `force` overrides a version, not a role. After the loop the stranger is still acting, which
    // the list below relies on.
    for (const person of [viewer, stranger]) {
      as(person);
      await expect(
        docs.saveLiveDoc(id, { title: 'x', body: '', base: '2030-01-01', force: true }),
      ).rejects.toThrow('no longer edit');
    }
    expect(await docs.listMyDocs(stranger.id)).toEqual([]);
  });

  test('only the owner decides on its people; the others can leave', async () => {
    as(ben);
    expect((await docs.addCollaborator(id, stranger.id, 'edit')).error).toBeTruthy();
    expect((await docs.removeCollaborator(id, viewer.id)).error).toBeTruthy();
    expect((await docs.deleteLiveDoc(id)).error).toBeTruthy();
    as(viewer);
    expect((await docs.setCollaboratorPermission(id, viewer.id, 'edit')).error).toBeTruthy();
    expect((await docs.removeCollaborator(id, viewer.id)).error).toBeNull();
    expect(await read(viewer)).toBeNull();
    expect((await read(anna))!.collaborators).toEqual([{ user_id: ben.id, permission: 'edit' }]);
  });

  test.each(['owner', 'editor'])('is closed to an editor while the %s blocks the other', async (who) => {
    // The pair is blocker, then blocked. Ben's place as a collaborator outlasts the block, since
    // he can read again once it is deleted.
    const pair = who === 'owner' ? [anna.id, ben.id] : [ben.id, anna.id];
    await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', pair);
    expect(await read(ben)).toBeNull();
    const save = { p_doc: id, p_title: 'Gone', p_body: '', p_force: true };
    // 42501 is PostgreSQL's code for insufficient privilege, so it is the caller that is refused
    // and not a stale version.
    expect((await ben.client.rpc('save_live_doc', save)).error?.code).toBe('42501');
    await sql('delete from blocks');
    expect(await read(ben)).not.toBeNull();
  });

  test('stays in its owner’s list, however many others are shared with them', async () => {
    const flooder = await backend.person('flooder');
    await sql(
      `with made as (insert into live_documents (owner_id) select $1 from generate_series(1, 201) returning id)
      insert into live_doc_collaborators (document_id, user_id) select id, $2 from made`,
      [flooder.id, anna.id],
    );
    as(anna);
    expect((await docs.listMyDocs(anna.id)).map((doc) => doc.id)).toContain(id);
    await sql('delete from live_documents where owner_id = $1', [flooder.id]);
  });

  test('is not put before somebody who blocked its owner', async () => {
    await sql('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [stranger.id, anna.id]);
    expect((await docs.addCollaborator(id, stranger.id, 'view')).error?.message).toBe(
      "You can't add this person.",
    );
  });
});

describe('its whiteboard', () => {
  // Coordinates come in pairs from 0 to 1000; the default is two points that touch both ends of
  // the range.
  const line = ({ id: drawer_id }: Person, path = [1, 2, 1000, 0]) => ({
    id: crypto.randomUUID(),
    drawer_id,
    path,
    color: '#111827',
    width: 6,
  });

  test('editors start it once, draw, and take back only their own lines', async () => {
    as(viewer);
    expect(await boards.getOrCreateDocBoard(id, false)).toBeNull();
    as(ben);
    const [board, same] = await Promise.all([1, 2].map(() => boards.getOrCreateDocBoard(id, true)));
    expect(same).toBe(board);
    const [annas, bens] = [line(anna), line(ben)];
    // Ben is acting here, so a line that names Anna as its drawer is refused, though she may draw
    // it herself.
    expect((await boards.addStroke(board!, annas)).error).toBeTruthy();
    await boards.addStroke(board!, bens);
    as(anna);
    await boards.addStroke(board!, annas);
    as(viewer);
    expect((await boards.addStroke(board!, line(viewer))).error).toBeTruthy();
    as(ben);
    expect((await boards.deleteStroke(annas.id)).error).toBeTruthy();
    as(stranger);
    expect(await boards.listStrokes(board!)).toEqual([]);
    as(anna);
    // Lines come in the order they were added, Ben's first. Anna's clearing then takes his line as
    // well as hers.
    expect(await boards.listStrokes(board!)).toEqual([bens, annas]);
    await boards.clearBoard(board!);
    expect(await boards.listStrokes(board!)).toEqual([]);
  });

  // Each path has an extra array around it because `test.each` spreads a row into arguments. The
  // paths are empty, half a point, above 1000, below 0, fractional and too long: 1802 numbers make
  // 901 whole points, so only the length is wrong. 23514 is a check violation, not a lack of
  // rights.
  test.each([[[]], [[1]], [[1, 1001]], [[-1, 1]], [[1.5, 1]], [Array(1802).fill(1)]])(
    'refuses a line that is none (%#)',
    async (path) => {
      const board = await boards.getOrCreateDocBoard(id, true);
      expect((await boards.addStroke(board!, line(anna, path))).error?.code).toBe('23514');
    },
  );

  test('takes no more than 5,000 lines', async () => {
    const board = await boards.getOrCreateDocBoard(id, true);
    // 4999 lines leave room for just one: the first added makes 5000, and the second is refused.
    await sql(
      'insert into whiteboard_strokes (whiteboard_id, drawer_id) select $1, $2 from generate_series(1, 4999)',
      [board, ben.id],
    );
    expect((await boards.addStroke(board!, line(anna))).error).toBeNull();
    expect((await boards.addStroke(board!, line(anna))).error?.message).toContain('is full');
  });

  test('gives more lines than one request holds', async () => {
    const board = await boards.getOrCreateDocBoard(id, true);
    await sql(
      'insert into whiteboard_strokes (whiteboard_id, drawer_id) select $1, $2 from generate_series(1, 2001)',
      [board, ben.id],
    );
    expect(new Set((await boards.listStrokes(board!)).map((stroke) => stroke.id)).size).toBe(2001);
  });
});
