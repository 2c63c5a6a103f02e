/*
 * Registers the routes that list, describe, move, copy and delete stored files, and those that
 * show buckets. Rows are read and changed through `asCaller`, so the database's policies decide
 * what each person sees or alters; only the target bucket of a move or copy is looked up without
 * the caller's claims. Contents are filed under a row's version, not its name: a move touches the
 * row alone, a copy writes the contents again under a new version, and a deletion takes the rows
 * first and the contents after.
 */
import { randomUUID } from 'node:crypto';
import type { Hono } from 'hono';
import { readBody } from '../http.ts';
import {
  asCaller,
  bucketOf,
  checkName,
  claimsOf,
  find,
  namesIn,
  notFound,
  place,
  type Storage,
  type StoredFile,
} from './objects.ts';
import { checkFits } from './upload.ts';

const MOST_REMOVED = 1000;

/** What is in a folder, and what is known of a file. */
export function addListing(app: Hono, { database, keys }: Storage) {
  app.post('/object/list/:bucket', async (context) => {
    const { prefix = '', search = '', limit = 100, offset = 0, sortBy } = await readBody(context.req.raw);
    const { column = 'name', order = 'asc' } = (sortBy ?? {}) as { column?: string; order?: string };
    // Column and direction become part of the SQL text, where no parameter can stand, so only
    // these four names get through and anything else sorts by name.
    const sorted = ['name', 'updated_at', 'created_at', 'last_accessed_at'].includes(column)
      ? column
      : 'name';
    // "/a/b/" and "a/b" both become "a/b", and the query gets "a/b/": the closing slash keeps
    // files of a folder "a/bc" out. An empty folder stays empty and lists the top of the bucket.
    const folder = String(prefix).replace(/^\/+|\/+$/g, '');
    // In folder "a/", the file "a/x.png" leaves the rest "x.png" and is listed with its row's id,
    // while "a/b/c.png" and "a/b/d.png" together give one entry "b" with a null id. Folders come
    // first, because false sorts before true in `id is not null`. The search matches the beginning
    // of an entry's name in any case. A limit of 0 or no number counts as 100, and 5000 is cut to
    // 1000.
    const rows = await asCaller(database, claimsOf(context, keys), ({ query }) =>
      query(
        `with inside as (
          select *, substr(name, length($2) + 1) as rest from storage.objects
          where bucket_id = $1 and starts_with(name, $2)
        ), entries as (
          select rest as name, id, updated_at, created_at, last_accessed_at, metadata from inside
          where rest not like '%/%'
          union all
          select distinct split_part(rest, '/', 1), null::uuid, null::timestamptz, null::timestamptz,
            null::timestamptz, null::jsonb from inside where rest like '%/%'
        )
        select * from entries where starts_with(lower(name), lower($3))
        order by id is not null, ${sorted} ${order === 'desc' ? 'desc' : 'asc'}, name limit $4 offset $5`,
        [
          context.req.param('bucket'),
          folder && `${folder}/`,
          String(search),
          Math.min(1000, Number(limit) || 100),
          Number(offset) || 0,
        ],
      ),
    );
    return context.json(rows);
  });

  // Asks with the caller's rights even if the bucket is public. What goes out as `metadata` is the
  // person's own `user_metadata`; the stored `metadata` is spread over size, type and the other
  // fields.
  app.get('/object/info/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    const file = await asCaller(database, claimsOf(context, keys), (queries) => find(queries, bucket, name));
    const { id, version, metadata, user_metadata, created_at, updated_at } = file;
    return context.json({
      id,
      name,
      version,
      bucket_id: bucket,
      size: metadata.size,
      content_type: metadata.mimetype,
      cache_control: metadata.cacheControl,
      etag: metadata.eTag,
      last_modified: updated_at,
      created_at,
      metadata: user_metadata,
    });
  });

  app.get('/bucket', async (context) =>
    context.json(
      await asCaller(database, claimsOf(context, keys), ({ query }) =>
        query('select * from storage.buckets order by id'),
      ),
    ),
  );
  app.get('/bucket/:bucket', async (context) => {
    const [bucket] = await asCaller(database, claimsOf(context, keys), ({ query }) =>
      query('select * from storage.buckets where id = $1', [context.req.param('bucket')]),
    );
    // A bucket that the policies hide gives no row either, so it looks the same as one that
    // doesn't exist.
    if (!bucket) throw notFound('Bucket');
    return context.json(bucket);
  });
}

/** Moving, copying and deleting. */
export function addChanges(app: Hono, { database, keys, files }: Storage) {
  app.on('POST', ['/object/move', '/object/copy'], async (context) => {
    const body = await readBody(context.req.raw);
    const bucket = String(body.bucketId);
    const target = String(body.destinationBucket ?? bucket);
    const [from, to] = [String(body.sourceKey), checkName(String(body.destinationKey))];
    const claims = claimsOf(context, keys);
    // The caller must be able to see the source. The bucket's limits are checked next, before any
    // change, so a refusal leaves rows and contents as they were.
    const file = await asCaller(database, claims, (queries) => find(queries, bucket, from));
    checkFits(await bucketOf(database, target), file.metadata.size, file.metadata.mimetype);
    if (context.req.path.endsWith('/move')) {
      await asCaller(database, claims, async ({ query }) => {
        const moved = await query(
          `update storage.objects set bucket_id = $3, name = $4, updated_at = now()
          where bucket_id = $1 and name = $2 returning id`,
          [bucket, from, target, to],
        );
        // An update passes silently over rows that a policy hides from it, without an error. Only
        // the count of returned ids tells that nothing was moved.
        if (!moved.length) throw notFound();
      });
      return context.json({ message: 'Successfully moved' });
    }
    // With a shared version, deleting either of the two files would take the contents of both.
    const version = randomUUID();
    // The insert comes first: a refusal by a policy or a name already taken throws here, before
    // any contents are copied.
    await asCaller(database, claims, async (queries) => {
      await queries.query(
        `insert into storage.objects (bucket_id, name, owner, owner_id, metadata, user_metadata, version)
        values ($1, $2, $3::uuid, $3::text, $4, $5, $6)`,
        [
          target,
          to,
          claims?.sub ?? null,
          JSON.stringify(file.metadata),
          JSON.stringify(file.user_metadata),
          version,
        ],
      );
      // The end of a read is inclusive, so the size lies one past the last byte. The stream stops
      // at the end of the file anyway, and an empty file gets 0 instead of an end of -1.
      const content = new Response(files.read(file.version, 0, file.metadata.size));
      await files.write(version, new Uint8Array(await content.arrayBuffer()));
    });
    return context.json({ Key: `${target}/${to}` });
  });

  app.delete('/object/:bucket', async (context) => {
    const { prefixes } = await readBody(context.req.raw);
    const removed = await asCaller(database, claimsOf(context, keys), ({ query }) =>
      query<StoredFile>(
        'delete from storage.objects where bucket_id = $1 and name = any($2::text[]) returning *',
        [context.req.param('bucket'), namesIn(prefixes, MOST_REMOVED)],
      ),
    );
    // Only contents of rows that were really deleted go; names that matched nothing are skipped
    // without an error. Were the contents removed first, a failing delete would leave rows with
    // nothing behind them.
    await files.remove(removed.map(({ version }) => version));
    return context.json(removed);
  });
}
