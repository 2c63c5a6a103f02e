import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Keys } from '../access.ts';
import type { Database } from '../database.ts';
import { ApiError } from '../http.ts';
import type { Files } from './files.ts';
import { addChanges, addListing } from './manage.ts';
import { asCaller, bucketOf, claimsOf, find, notFound, place } from './objects.ts';
import { serve } from './serve.ts';
import { addSignedAddresses } from './signed.ts';
import { LARGEST_BODY, store, tooLarge } from './upload.ts';

/** Of a request that carries no file. */
const LARGEST_ORDER = 500_000;

/** What the client reads an error by, for those it tells apart. */
const CODES: Record<string, string> = {
  not_found: 'NoSuchKey',
  Duplicate: 'ResourceAlreadyExists',
  Unauthorized: 'AccessDenied',
};

// Also what doesn't say beforehand how long it is, or it would fill the memory.
const atMost = (maxSize: number) =>
  bodyLimit({
    maxSize,
    onError: () => {
      throw tooLarge();
    },
  });

/**
 * Files at /storage/v1. Who may do what is decided by the policies on `storage.objects`: each file is a row there,
 * written and read with the rights of the person asking.
 */
export function storageRoutes(database: Database, keys: Keys, files: Files) {
  const app = new Hono();
  const storage = { database, keys, files };

  app.use(atMost(LARGEST_BODY));
  app.on('POST', ['/object/sign/*', '/object/list/*', '/object/move', '/object/copy'], atMost(LARGEST_ORDER));
  app.delete('*', atMost(LARGEST_ORDER));

  app.onError((error, context) => {
    if (!(error instanceof ApiError)) throw error;
    const { status, code, message } = error;
    // The hosted service answers 400 and puts the meaning into the body.
    const body = { statusCode: String(status), code: CODES[code] ?? code, error: code, message };
    return context.json(body, status === 416 ? 416 : 400);
  });

  // By address, for everybody.
  app.on(['GET', 'HEAD'], ['/object/public/:bucket/*', '/render/image/public/:bucket/*'], async (context) => {
    const { bucket, name } = place(context);
    if (!(await bucketOf(database, bucket)).public) throw notFound('Bucket');
    return serve(context, files, await find(database, bucket, name));
  });

  addSignedAddresses(app, storage);
  addListing(app, storage);
  addChanges(app, storage);

  // Last, since `/object/:bucket` would take "sign", "list" or "info" for a bucket.
  app.on(
    ['GET', 'HEAD'],
    ['/object/authenticated/:bucket/*', '/render/image/authenticated/:bucket/*', '/object/:bucket/*'],
    async (context) => {
      const { bucket, name } = place(context);
      const claims = claimsOf(context, keys);
      const isOpen = (await bucketOf(database, bucket)).public;
      const file = isOpen
        ? await find(database, bucket, name)
        : await asCaller(database, claims, (queries) => find(queries, bucket, name));
      return serve(context, files, file);
    },
  );
  app.post('/object/:bucket/*', async (context) => {
    const mode = context.req.header('x-upsert') === 'true' ? 'either' : 'add';
    return context.json(await store(storage, context, claimsOf(context, keys), mode));
  });
  app.put('/object/:bucket/*', async (context) =>
    context.json(await store(storage, context, claimsOf(context, keys), 'replace')),
  );

  return app;
}
