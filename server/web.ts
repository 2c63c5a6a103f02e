/*
 * Answers a request from a folder of built files. Addresses meant for phones come first, then a
 * file of that name, then the first page for routes that the app resolves itself. A zipped
 * neighbour is sent in place of the file where the browser takes gzip, while type and policy still
 * follow the plain file.
 */
import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { Readable } from 'node:stream';
import { contentPolicy, FOR_PHONES } from './site.ts';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.m4a': 'audio/mp4',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** Serves the built web app from `folder`. An address without a file is a route of the app. */
export const serveWeb =
  (folder: string) =>
  async (request: Request): Promise<Response> => {
    let path = '/';
    try {
      // The path starts with a slash, so `normalize` drops leading parent steps:
      // "/../../keys.json" becomes "/keys.json" before it is joined to the folder. Decoding has to
      // come first, or encoded slashes would escape this.
      path = normalize(decodeURIComponent(new URL(request.url).pathname));
    } catch {
      // A badly encoded path gets the first page.
    }
    const told = FOR_PHONES.get(new URL(request.url).pathname);
    if (told) return Response.json(told(), { headers: { 'Cache-Control': 'no-cache' } });
    let file = join(folder, path);
    let found = await stat(file).catch(() => null);
    if (!found?.isFile()) {
      // "/chat/1" has no extension and gets the first page. A missing "/old.js" gets a 404, since
      // a page in place of a script would only fail later and less clearly.
      if (extname(path)) return new Response('Not found', { status: 404 });
      file = join(folder, 'index.html');
      found = await stat(file).catch(() => null);
      if (!found) return new Response('The web app is not built.', { status: 404 });
    }
    const unzips = request.headers.get('accept-encoding')?.includes('gzip');
    const zipped = unzips ? await stat(`${file}.gz`).catch(() => null) : null;
    // A function, so that a HEAD request opens no file.
    const read = () => Readable.toWeb(createReadStream(zipped ? `${file}.gz` : file)) as ReadableStream;
    // Names in these folders carry a hash of what is inside, or name an emoji.
    const isFixed = /^\/(_expo\/static|assets|emoji)\//.test(path);
    // The length is that of the file really sent, and `Vary` keeps a cache from handing the zipped
    // one to a browser that can't read it.
    return new Response(request.method === 'HEAD' ? null : read(), {
      headers: {
        'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream',
        'Content-Length': String((zipped ?? found).size),
        ...(zipped && { 'Content-Encoding': 'gzip', Vary: 'Accept-Encoding' }),
        'Cache-Control': isFixed ? 'public, max-age=31536000, immutable' : 'no-cache',
        ...(extname(file) === '.html' && {
          'Content-Security-Policy': contentPolicy(await readFile(file, 'utf8')),
        }),
        'X-Content-Type-Options': 'nosniff',
        'X-Frame-Options': 'SAMEORIGIN',
      },
    });
  };
