/*
 * Turns a file's row and its contents into an HTTP answer. `serve` doesn't ask who is calling, so
 * access must be settled before the row is handed to it. Headers come from the row's metadata, and
 * the request's conditions then choose between 304, a part and the whole.
 */
import type { Context } from 'hono';
import { ApiError } from '../http.ts';
import type { Files } from './files.ts';
import { notFound, type StoredFile } from './objects.ts';

/** Types that a browser would run as a page of ours. */
const canRun = (type: string) => /html|xml|svg|script/i.test(type);

/** The part of a header like `bytes=0-99` that the file can answer; null for all of it. */
export function rangeOf(header: string | undefined, size: number): [start: number, end: number] | null {
  // Another form, such as several ranges at once, doesn't match and gets the whole file.
  const [, first = '', last = ''] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (!first && !last) return null;
  // Of 1000 bytes, "bytes=-100" gives 900 to 999, "bytes=200-" gives 200 to 999, and
  // "bytes=0-5000" ends at 999.
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  // Also reached by "bytes=0-" on an empty file, whose end is -1.
  if (start > end) throw new ApiError(416, 'invalid_range', 'The requested range is not satisfiable');
  return [start, end];
}

/** The file as an answer: whole, the part that was asked for, or "not changed". */
export function serve(context: Context, files: Files, file: StoredFile): Response {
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
    // A bare `download`, or "true", takes the last part of the file's own name.
    const name = download && download !== 'true' ? download : file.name.split('/').at(-1)!;
    headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(name)}`;
  }
  if (context.req.header('if-none-match') === eTag) return new Response(null, { status: 304, headers });
  const condition = context.req.header('if-range');
  // With `if-range`, a part is sent only if the client's copy has the same tag; otherwise the
  // pieces wouldn't fit together.
  const range = condition && condition !== eTag ? null : rangeOf(context.req.header('range'), size);
  // An empty file gives 0 and -1, hence a length of 0, and must not reach `files.read`.
  const [start, end] = range ?? [0, size - 1];
  headers['Content-Length'] = String(end - start + 1);
  if (range) headers['Content-Range'] = `bytes ${start}-${end}/${size}`;
  const body = context.req.method === 'HEAD' || !size ? null : files.read(file.version, start, end);
  return new Response(body, { status: range ? 206 : 200, headers });
}
