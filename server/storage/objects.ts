/*
 * Gives the storage routes their common ground: the shapes of rows, the errors, and the way from a
 * request to a caller, a name and a row. Typically a route takes bucket and name from `place` and
 * the claims from `claimsOf`, then runs `find` within `asCaller`, so that policies apply.
 * `bucketOf` asks the database directly, without claims.
 */
import type { Context } from 'hono';
import { bearer, type Keys } from '../access.ts';
import type { Claims, Database, Queries } from '../database.ts';
import { ApiError } from '../http.ts';
import type { Files } from './files.ts';

// Each file is a row of `storage.objects`; its content is kept apart, under the row's version.

export interface Storage {
  database: Database;
  keys: Keys;
  files: Files;
}

export interface Bucket {
  id: string;
  public: boolean;
  file_size_limit: number | null;
  allowed_mime_types: string[] | null;
}

export interface StoredFile {
  id: string;
  name: string;
  /**
   * Names the contents in `Files`. It stays the same when the file is moved or renamed.
   */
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

export const notFound = (what = 'Object') => new ApiError(404, 'not_found', `${what} not found`);
export const notAllowed = () =>
  new ApiError(403, 'Unauthorized', 'new row violates row-level security policy');
export const duplicate = () => new ApiError(409, 'Duplicate', 'The resource already exists');

/**
 * Refuses an empty name, one over 1024 characters, control characters, a slash at either end or
 * doubled, and "." or ".." as a whole part: "a/../b" fails, "a/..b" passes.
 */
export function checkName(name: string): string {
  if (!name || name.length > 1024 || /\p{Cc}|^\/|\/$|\/\/|(^|\/)\.\.?(\/|$)/u.test(name)) {
    throw new ApiError(400, 'InvalidKey', `Invalid key: ${name.slice(0, 1024)}`);
  }
  return name;
}

/**
 * What is no list counts as an empty one, but a list that is too long is refused, not cut. The
 * names don't go through `checkName`.
 */
export function namesIn(list: unknown, most: number): string[] {
  if (!Array.isArray(list)) return [];
  if (list.length > most) throw new ApiError(400, 'InvalidRequest', `At most ${most} files at once`);
  return list.map(String);
}

/**
 * Claims from the bearer token come first; the `apikey` header counts only without them, and only
 * if it is the secret key. Null stands for a caller without claims.
 */
export const claimsOf = (context: Context, keys: Keys): Claims | null => {
  const claims = bearer(context.req.raw, keys);
  return claims ?? (context.req.header('apikey') === keys.secret ? { role: 'service_role' } : null);
};

/** Runs SQL as the person asking and puts a refusal by a policy into words. */
export async function asCaller<T>(
  database: Database,
  claims: Claims | null,
  run: (queries: Queries) => Promise<T>,
): Promise<T> {
  try {
    return await database.asUser(claims, run);
  } catch (error) {
    // 42501 is how Postgres reports missing rights, including a row that a policy refuses, and
    // 23505 a broken unique constraint. Other errors, such as the 404 that `find` throws inside
    // `run`, go on unchanged.
    const { code, message } = error as { code?: string; message: string };
    if (code === 'PT413') throw new ApiError(413, 'Payload too large', message);
    if (code === '42501') {
      throw notAllowed();
    }
    if (code === '23505') throw duplicate();
    throw error;
  }
}

export async function bucketOf(database: Database, id: string): Promise<Bucket> {
  const [bucket] = await database.query<Bucket>(
    'select id, public, file_size_limit::int, allowed_mime_types from storage.buckets where id = $1',
    [id],
  );
  if (!bucket) throw notFound('Bucket');
  return bucket;
}

/** The file's name within its bucket: what follows the bucket in the address. */
export function place(context: Context): { bucket: string; name: string } {
  const bucket = context.req.param('bucket')!;
  const path = new URL(context.req.url).pathname;
  // The parameter comes decoded, so it is encoded again to be found in the raw path. For bucket
  // "pics", "/object/pics/a%20b.png" gives "a b.png"; the 2 stands for the slashes around the
  // bucket.
  const at = path.indexOf(`/${encodeURIComponent(bucket)}/`);
  let name = '';
  try {
    name = decodeURIComponent(path.slice(at + encodeURIComponent(bucket).length + 2));
  } catch {
    // Badly encoded: refused below like any name that is none.
  }
  return { bucket, name: checkName(name) };
}

/**
 * The rights are those of the `queries` passed in: from `asCaller` the policies apply to the
 * person, while the database itself is passed where access has been settled otherwise.
 */
export const find = async ({ query }: Queries, bucket: string, name: string): Promise<StoredFile> => {
  const [file] = await query<StoredFile>('select * from storage.objects where bucket_id = $1 and name = $2', [
    bucket,
    name,
  ]);
  if (!file) throw notFound();
  return file;
};
