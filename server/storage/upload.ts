/*
 * Takes an uploaded file from a request and stores it as a row in the database plus contents under
 * a random version. `store` finds the bucket, has `readUpload` bring a bare body or a form into
 * one shape and check it, then writes the row with the caller's rights. The contents follow once
 * the row is accepted, and the contents they replace go last. A failure on the way therefore
 * leaves the old version's contents in place.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { Claims } from '../database.ts';
import { ApiError } from '../http.ts';
import {
  asCaller,
  type Bucket,
  bucketOf,
  duplicate,
  notAllowed,
  notFound,
  place,
  type Storage,
} from './objects.ts';

const MB = 1_048_576;
const LARGEST_MB = 50;
/** Room for the headers of a form around the file. */
const FORM_BYTES = 100_000;
/**
 * 50 MB and the room for a form: 52,428,800 + 100,000 = 52,528,800 bytes.
 */
export const LARGEST_BODY = LARGEST_MB * MB + FORM_BYTES;
const LARGEST_METADATA = 2000;

export const tooLarge = () =>
  new ApiError(413, 'Payload too large', 'The object exceeded the maximum allowed size');

function readJson(text: unknown): unknown {
  // The length is checked before parsing. A missing value counts as the text "null" and passes, to
  // become null below.
  if (String(text).length > LARGEST_METADATA)
    throw new ApiError(400, 'InvalidRequest', 'The metadata is too large');
  try {
    return typeof text === 'string' && text ? JSON.parse(text) : null;
  } catch {
    throw new ApiError(400, 'InvalidRequest', 'The metadata could not be read');
  }
}

/**
 * A bucket without a limit of its own falls back to 50 MB, and one with a higher limit is held to
 * 50 MB too.
 */
const largestIn = (bucket: Bucket) =>
  Math.min(bucket.file_size_limit ?? Number.POSITIVE_INFINITY, LARGEST_MB * MB);

/** Refuses a file of a size or type that the bucket doesn't take. */
export function checkFits(bucket: Bucket, size: number, type: string) {
  if (size > largestIn(bucket)) throw tooLarge();
  const types = bucket.allowed_mime_types ?? [];
  const allows = (allowed: string) =>
    allowed.endsWith('/*') ? type.startsWith(allowed.slice(0, -1)) : allowed === type;
  // A bucket with no list, or an empty one, takes every type.
  if (types.length && !types.some(allows))
    throw new ApiError(415, 'invalid_mime_type', `mime type ${type} is not supported`);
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
  // The bucket isn't known to get a form or a bare body yet, so both are allowed the form's extra
  // room. A missing length counts as 0; `checkFits` measures the bytes themselves later.
  if (Number(headers.get('content-length')) > largestIn(bucket) + FORM_BYTES) throw tooLarge();
  const contentType = headers.get('content-type') ?? 'application/octet-stream';
  let upload: Upload;
  if (contentType.startsWith('multipart/form-data')) {
    const form = await context.req.formData().catch(() => {
      throw new ApiError(400, 'InvalidRequest', 'The form could not be read');
    });
    // The first value that isn't text is the file, whatever its field is called.
    const file = [...form.values()].find((value) => typeof value !== 'string') as Blob | undefined;
    if (!file) throw new ApiError(400, 'InvalidRequest', 'No file in the form');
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
  // "Text/HTML; charset=utf-8" becomes "text/html", the form in which `checkFits` compares types.
  upload.type = upload.type.split(';')[0]!.trim().toLowerCase().slice(0, 200);
  upload.cacheControl = upload.cacheControl.slice(0, 200);
  checkFits(bucket, upload.bytes.length, upload.type);
  return upload;
}

/** Stores a file with the rights of `claims`; the row comes first, so that a refusal costs nothing. */
export async function store(
  { database, files }: Storage,
  context: Context,
  claims: Claims | null,
  mode: 'add' | 'replace' | 'either',
) {
  const { bucket: bucketId, name } = place(context);
  const upload = await readUpload(context, await bucketOf(database, bucketId));
  const { bytes, type, cacheControl } = upload;
  const id = randomUUID();
  // The id stays with the file through replacements, while each write gets a new version, so new
  // contents never land on the old ones.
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
  // With "either" both checks pass, and the presence of an old row decides between update and
  // insert.
  if (old && mode === 'add') throw duplicate();
  if (!old && mode === 'replace') throw notFound();
  const details = [JSON.stringify(metadata), JSON.stringify(upload.metadata), version, claims?.sub ?? null];
  await asCaller(database, claims, async ({ query }) => {
    if (old) {
      const changed = await query(
        `update storage.objects set metadata = $1, user_metadata = $2, version = $3, owner = $4::uuid,
            owner_id = $4::text, updated_at = now() where id = $5 returning id`,
        [...details, old.id],
      );
      // Row-level security hides a forbidden row from an update without raising an error, so no
      // returned id means a refusal.
      if (!changed.length) throw notAllowed();
    } else {
      await query(
        `insert into storage.objects (metadata, user_metadata, version, owner, owner_id, id, bucket_id, name)
          values ($1, $2, $3, $4::uuid, $4::text, $5, $6, $7)`,
        [...details, id, bucketId, name],
      );
    }
    await files.write(version, bytes);
  });
  // Waits until the row names the new version. If this step is missed, `sweepFiles` finds the old
  // contents without a row.
  if (old) await files.remove([old.version]);
  return { Id: old?.id ?? id, Key: `${bucketId}/${name}` };
}
