import { createHash, randomUUID } from 'node:crypto';
import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { bearer, type Keys, signToken, verifyToken } from '../access.ts';
import type { Claims, Database, Queries } from '../database.ts';
import { ApiError, readBody } from '../http.ts';
import type { Files } from './files.ts';

interface Bucket {
  id: string;
  public: boolean;
  file_size_limit: number | null;
  allowed_mime_types: string[] | null;
}

interface StoredFile {
  id: string;
  name: string;
  version: string;
  created_at: string;
  updated_at: string;
  user_metadata: Record<string, unknown> | null;
  metadata: {
    size: number;
    mimetype: string;
    cacheControl: string;
    eTag: string;
    lastModified: string;
  };
}

const MB = 1_048_576;
const LARGEST_MB = 50;
/** Room for the headers of a form around the file. */
const FORM_BYTES = 100_000;
const SIGNED_UPLOAD_SECONDS = 7200;
const MOST_SIGNED = 100;
const MOST_REMOVED = 1000;
/** Of a request that carries no file. */
const LARGEST_ORDER = 500_000;
const LARGEST_METADATA = 2000;
const ORPHAN_MS = 3_600_000;

const refuse = (status: number, code: string, message: string) => new ApiError(status, code, message);
const notFound = (what = 'Object') => refuse(404, 'not_found', `${what} not found`);
const tooLarge = () => refuse(413, 'Payload too large', 'The object exceeded the maximum allowed size');

/** What the client reads an error by, for those it tells apart. */
const CODES: Record<string, string> = {
  not_found: 'NoSuchKey',
  Duplicate: 'ResourceAlreadyExists',
  Unauthorized: 'AccessDenied',
};

/** Types that a browser would run as a page of ours. */
const canRun = (type: string) => /html|xml|svg|script/i.test(type);

/** The part of a header like `bytes=0-99` that the file can answer; null for all of it. */
export function rangeOf(header: string | undefined, size: number): [start: number, end: number] | null {
  const [, first = '', last = ''] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  if (start > end) throw refuse(416, 'invalid_range', 'The requested range is not satisfiable');
  return [start, end];
}

function checkName(name: string): string {
  if (!name || name.length > 1024 || /\p{Cc}|^\/|\/$|\/\/|(^|\/)\.\.?(\/|$)/u.test(name)) {
    throw refuse(400, 'InvalidKey', `Invalid key: ${name.slice(0, 1024)}`);
  }
  return name;
}

function namesIn(list: unknown, most: number): string[] {
  if (!Array.isArray(list)) return [];
  if (list.length > most) throw refuse(400, 'InvalidRequest', `At most ${most} files at once`);
  return list.map(String);
}

function readJson(text: unknown): unknown {
  if (String(text).length > LARGEST_METADATA)
    throw refuse(400, 'InvalidRequest', 'The metadata is too large');
  try {
    return typeof text === 'string' && text ? JSON.parse(text) : null;
  } catch {
    throw refuse(400, 'InvalidRequest', 'The metadata could not be read');
  }
}

const largestIn = (bucket: Bucket) =>
  Math.min(bucket.file_size_limit ?? Number.POSITIVE_INFINITY, LARGEST_MB * MB);

/** Refuses a file of a size or type that the bucket doesn't take. */
function checkFits(bucket: Bucket, size: number, type: string) {
  if (size > largestIn(bucket)) throw tooLarge();
  const types = bucket.allowed_mime_types ?? [];
  const allows = (allowed: string) =>
    allowed.endsWith('/*') ? type.startsWith(allowed.slice(0, -1)) : allowed === type;
  if (types.length && !types.some(allows))
    throw refuse(415, 'invalid_mime_type', `mime type ${type} is not supported`);
}

/**
 * Files at /storage/v1. Who may do what is decided by the policies on `storage.objects`: each file is a row there,
 * written and read with the rights of the person asking.
 */
export function storageRoutes(database: Database, keys: Keys, files: Files) {
  const app = new Hono();
  // Of its own: a signed address must not pass for somebody's sign-in.
  const addressSecret = `${keys.tokenSecret} addresses`;

  // Also what doesn't say beforehand how long it is, or it would fill the memory.
  const atMost = (maxSize: number) =>
    bodyLimit({
      maxSize,
      onError: () => {
        throw tooLarge();
      },
    });
  app.use(atMost(LARGEST_MB * MB + FORM_BYTES));
  app.on('POST', ['/object/sign/*', '/object/list/*', '/object/move', '/object/copy'], atMost(LARGEST_ORDER));
  app.delete('*', atMost(LARGEST_ORDER));

  const claimsOf = (context: Context): Claims | null => {
    const claims = bearer(context.req.raw, keys);
    return claims ?? (context.req.header('apikey') === keys.secret ? { role: 'service_role' } : null);
  };

  /** Runs SQL as the person asking and puts a refusal by a policy into words. */
  async function asCaller<T>(claims: Claims | null, run: (queries: Queries) => Promise<T>): Promise<T> {
    try {
      return await database.asUser(claims, run);
    } catch (error) {
      const { code, message } = error as { code?: string; message: string };
      if (code === 'PT413') throw refuse(413, 'Payload too large', message);
      if (code === '42501') {
        throw refuse(403, 'Unauthorized', 'new row violates row-level security policy');
      }
      if (code === '23505') throw refuse(409, 'Duplicate', 'The resource already exists');
      throw error;
    }
  }

  async function bucketOf(id: string): Promise<Bucket> {
    const [bucket] = await database.query<Bucket>(
      'select id, public, file_size_limit::int, allowed_mime_types from storage.buckets where id = $1',
      [id],
    );
    if (!bucket) throw notFound('Bucket');
    return bucket;
  }

  /** The file's name within its bucket: what follows the bucket in the address. */
  function place(context: Context): { bucket: string; name: string } {
    const bucket = context.req.param('bucket')!;
    const path = new URL(context.req.url).pathname;
    const at = path.indexOf(`/${encodeURIComponent(bucket)}/`);
    let name = '';
    try {
      name = decodeURIComponent(path.slice(at + encodeURIComponent(bucket).length + 2));
    } catch {}
    return { bucket, name: checkName(name) };
  }

  const find = async ({ query }: Queries, bucket: string, name: string): Promise<StoredFile> => {
    const [file] = await query<StoredFile>(
      'select * from storage.objects where bucket_id = $1 and name = $2',
      [bucket, name],
    );
    if (!file) throw notFound();
    return file;
  };

  function serve(context: Context, file: StoredFile): Response {
    const { size, mimetype, cacheControl, eTag, lastModified } = file.metadata;
    if (!files.has(file.version)) throw notFound();
    const headers: Record<string, string> = {
      'Content-Type': mimetype,
      'Cache-Control': cacheControl,
      ETag: eTag,
      'Last-Modified': new Date(lastModified).toUTCString(),
      'Accept-Ranges': 'bytes',
      'X-Content-Type-Options': 'nosniff',
    };
    if (canRun(mimetype)) headers['Content-Security-Policy'] = "default-src 'none'; sandbox";
    const download = context.req.query('download');
    if (download !== undefined) {
      const name = download && download !== 'true' ? download : file.name.split('/').at(-1)!;
      headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(name)}`;
    }
    if (context.req.header('if-none-match') === eTag) return new Response(null, { status: 304, headers });
    const condition = context.req.header('if-range');
    const range = condition && condition !== eTag ? null : rangeOf(context.req.header('range'), size);
    const [start, end] = range ?? [0, size - 1];
    headers['Content-Length'] = String(end - start + 1);
    if (range) headers['Content-Range'] = `bytes ${start}-${end}/${size}`;
    const body = context.req.method === 'HEAD' || !size ? null : files.read(file.version, start, end);
    return new Response(body, { status: range ? 206 : 200, headers });
  }

  interface Upload {
    bytes: Uint8Array;
    type: string;
    cacheControl: string;
    metadata: unknown;
  }

  /** The file from the body, which may be a form around it. Refuses what is too large before reading it. */
  async function readUpload(context: Context, bucket: Bucket): Promise<Upload> {
    const { headers } = context.req.raw;
    if (Number(headers.get('content-length')) > largestIn(bucket) + FORM_BYTES) throw tooLarge();
    const contentType = headers.get('content-type') ?? 'application/octet-stream';
    let upload: Upload;
    if (contentType.startsWith('multipart/form-data')) {
      const form = await context.req.formData().catch(() => {
        throw refuse(400, 'InvalidRequest', 'The form could not be read');
      });
      const file = [...form.values()].find((value) => typeof value !== 'string') as Blob | undefined;
      if (!file) throw refuse(400, 'InvalidRequest', 'No file in the form');
      const metadata = form.get('metadata');
      upload = {
        bytes: new Uint8Array(await file.arrayBuffer()),
        type: file.type || 'application/octet-stream',
        cacheControl: `max-age=${form.get('cacheControl') ?? 3600}`,
        metadata: readJson(metadata),
      };
    } else {
      const metadata = headers.get('x-metadata');
      upload = {
        bytes: new Uint8Array(await context.req.arrayBuffer()),
        type: contentType,
        cacheControl: headers.get('cache-control') ?? 'no-cache',
        metadata: readJson(metadata && Buffer.from(metadata, 'base64').toString()),
      };
    }
    upload.type = upload.type.split(';')[0]!.trim().toLowerCase().slice(0, 200);
    upload.cacheControl = upload.cacheControl.slice(0, 200);
    checkFits(bucket, upload.bytes.length, upload.type);
    return upload;
  }

  /** Stores a file with the rights of `claims`; the row comes first, so that a refusal costs nothing. */
  async function store(context: Context, claims: Claims | null, mode: 'add' | 'replace' | 'either') {
    const { bucket: bucketId, name } = place(context);
    const upload = await readUpload(context, await bucketOf(bucketId));
    const { bytes, type, cacheControl } = upload;
    const id = randomUUID();
    const version = randomUUID();
    const now = new Date().toISOString();
    const metadata = {
      size: bytes.length,
      contentLength: bytes.length,
      mimetype: type,
      cacheControl,
      eTag: `"${createHash('md5').update(bytes).digest('hex')}"`,
      lastModified: now,
      httpStatusCode: 200,
    };
    const [old] = await database.query<{ id: string; version: string }>(
      'select id, version from storage.objects where bucket_id = $1 and name = $2',
      [bucketId, name],
    );
    if (old && mode === 'add') throw refuse(409, 'Duplicate', 'The resource already exists');
    if (!old && mode === 'replace') throw notFound();
    const details = [JSON.stringify(metadata), JSON.stringify(upload.metadata), version, claims?.sub ?? null];
    await asCaller(claims, async ({ query }) => {
      if (old) {
        const changed = await query(
          `update storage.objects set metadata = $1, user_metadata = $2, version = $3, owner = $4::uuid,
            owner_id = $4::text, updated_at = now() where id = $5 returning id`,
          [...details, old.id],
        );
        if (!changed.length) throw refuse(403, 'Unauthorized', 'new row violates row-level security policy');
      } else {
        await query(
          `insert into storage.objects (metadata, user_metadata, version, owner, owner_id, id, bucket_id, name)
          values ($1, $2, $3, $4::uuid, $4::text, $5, $6, $7)`,
          [...details, id, bucketId, name],
        );
      }
      await files.write(version, bytes);
    });
    if (old) await files.remove([old.version]);
    return { Id: old?.id ?? id, Key: `${bucketId}/${name}` };
  }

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
    if (!(await bucketOf(bucket)).public) throw notFound('Bucket');
    return serve(context, await find(database, bucket, name));
  });

  // By a signed address.
  const signed = (context: Context, use: string) => {
    const { bucket, name } = place(context);
    let claims: Claims = {};
    try {
      claims = verifyToken(context.req.query('token') ?? '', addressSecret);
    } catch {}
    if (claims.file !== `${bucket}/${name}` || claims.use !== use) {
      throw refuse(400, 'InvalidJWT', 'The address has run out or is not valid');
    }
    return { bucket, name, claims };
  };
  const signature = (file: string, use: string, seconds: number, more: Claims = {}) =>
    signToken({ file, use, exp: Math.floor(Date.now() / 1000) + seconds, ...more }, addressSecret);

  app.on(['GET', 'HEAD'], ['/object/sign/:bucket/*', '/render/image/sign/:bucket/*'], async (context) => {
    const { bucket, name } = signed(context, 'read');
    return serve(context, await find(database, bucket, name));
  });
  app.put('/object/upload/sign/:bucket/*', async (context) => {
    const { claims } = signed(context, 'write');
    const writer = claims.writer as Claims | null;
    return context.json(await store(context, writer, claims.replace ? 'either' : 'add'));
  });

  // With the rights of the person asking.
  const seconds = (value: unknown) => Math.max(1, Math.min(Number(value) || 0, 10 * 365 * 86_400));
  app.post('/object/upload/sign/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    await bucketOf(bucket);
    const claims = claimsOf(context);
    const key = `${bucket}/${name}`;
    const replace = context.req.header('x-upsert') === 'true';
    const token = signature(key, 'write', SIGNED_UPLOAD_SECONDS, { replace, writer: claims });
    const path = key.split('/').map(encodeURIComponent).join('/');
    return context.json({ url: `/object/upload/sign/${path}?token=${token}`, token });
  });
  const signedAddress = async (claims: Claims | null, bucket: string, name: string, expiresIn: unknown) => {
    await asCaller(claims, (queries) => find(queries, bucket, name));
    const path = [bucket, ...name.split('/')].map(encodeURIComponent).join('/');
    return `/object/sign/${path}?token=${signature(`${bucket}/${name}`, 'read', seconds(expiresIn))}`;
  };
  app.post('/object/sign/:bucket', async (context) => {
    const claims = claimsOf(context);
    if (!claims) throw refuse(403, 'Unauthorized', 'Sign in first');
    const { paths, expiresIn } = await readBody(context.req.raw);
    const bucket = context.req.param('bucket');
    const answers = [];
    for (const path of namesIn(paths, MOST_SIGNED)) {
      const signedURL = await signedAddress(claims, bucket, path, expiresIn).catch(() => null);
      const error = signedURL ? null : 'Either the object does not exist or you do not have access to it';
      answers.push({ path, signedURL, error });
    }
    return context.json(answers);
  });
  app.post('/object/sign/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    const { expiresIn } = await readBody(context.req.raw);
    return context.json({ signedURL: await signedAddress(claimsOf(context), bucket, name, expiresIn) });
  });

  app.post('/object/list/:bucket', async (context) => {
    const { prefix = '', search = '', limit = 100, offset = 0, sortBy } = await readBody(context.req.raw);
    const { column = 'name', order = 'asc' } = (sortBy ?? {}) as { column?: string; order?: string };
    const sorted = ['name', 'updated_at', 'created_at', 'last_accessed_at'].includes(column)
      ? column
      : 'name';
    const folder = String(prefix).replace(/^\/+|\/+$/g, '');
    const rows = await asCaller(claimsOf(context), ({ query }) =>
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

  app.on('POST', ['/object/move', '/object/copy'], async (context) => {
    const body = await readBody(context.req.raw);
    const bucket = String(body.bucketId);
    const target = String(body.destinationBucket ?? bucket);
    const [from, to] = [String(body.sourceKey), checkName(String(body.destinationKey))];
    const claims = claimsOf(context);
    const file = await asCaller(claims, (queries) => find(queries, bucket, from));
    checkFits(await bucketOf(target), file.metadata.size, file.metadata.mimetype);
    if (context.req.path.endsWith('/move')) {
      await asCaller(claims, async ({ query }) => {
        const moved = await query(
          `update storage.objects set bucket_id = $3, name = $4, updated_at = now()
          where bucket_id = $1 and name = $2 returning id`,
          [bucket, from, target, to],
        );
        if (!moved.length) throw notFound();
      });
      return context.json({ message: 'Successfully moved' });
    }
    const version = randomUUID();
    await asCaller(claims, async (queries) => {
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
      const content = new Response(files.read(file.version, 0, file.metadata.size));
      await files.write(version, new Uint8Array(await content.arrayBuffer()));
    });
    return context.json({ Key: `${target}/${to}` });
  });

  app.get('/object/info/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    const file = await asCaller(claimsOf(context), (queries) => find(queries, bucket, name));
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

  app.delete('/object/:bucket', async (context) => {
    const { prefixes } = await readBody(context.req.raw);
    const removed = await asCaller(claimsOf(context), ({ query }) =>
      query<StoredFile>(
        'delete from storage.objects where bucket_id = $1 and name = any($2::text[]) returning *',
        [context.req.param('bucket'), namesIn(prefixes, MOST_REMOVED)],
      ),
    );
    await files.remove(removed.map(({ version }) => version));
    return context.json(removed);
  });

  app.on(
    ['GET', 'HEAD'],
    ['/object/authenticated/:bucket/*', '/render/image/authenticated/:bucket/*', '/object/:bucket/*'],
    async (context) => {
      const { bucket, name } = place(context);
      const claims = claimsOf(context);
      const isOpen = (await bucketOf(bucket)).public;
      const file = isOpen
        ? await find(database, bucket, name)
        : await asCaller(claims, (queries) => find(queries, bucket, name));
      return serve(context, file);
    },
  );
  app.post('/object/:bucket/*', async (context) => {
    const mode = context.req.header('x-upsert') === 'true' ? 'either' : 'add';
    return context.json(await store(context, claimsOf(context), mode));
  });
  app.put('/object/:bucket/*', async (context) =>
    context.json(await store(context, claimsOf(context), 'replace')),
  );

  app.get('/bucket', async (context) =>
    context.json(
      await asCaller(claimsOf(context), ({ query }) => query('select * from storage.buckets order by id')),
    ),
  );
  app.get('/bucket/:bucket', async (context) => {
    const [bucket] = await asCaller(claimsOf(context), ({ query }) =>
      query('select * from storage.buckets where id = $1', [context.req.param('bucket')]),
    );
    if (!bucket) throw notFound('Bucket');
    return context.json(bucket);
  });

  return app;
}

/** Removes contents whose rows are gone: deleted by SQL, or left by a write that broke off. */
export async function sweepFiles(database: Database, files: Files): Promise<void> {
  const there = await files.list(ORPHAN_MS);
  for (let i = 0; i < there.length; i += 1000) {
    const slice = there.slice(i, i + 1000);
    const known = await database.query<{ version: string }>(
      'select version from storage.objects where version = any($1::text[])',
      [slice],
    );
    const kept = new Set(known.map(({ version }) => version));
    await files.remove(slice.filter((version) => !kept.has(version)));
  }
}
