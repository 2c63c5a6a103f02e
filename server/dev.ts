import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import type { Server } from 'node:http';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { webFolder } from './build.ts';
import { writeEmojiPictures } from './emoji.ts';
import { serveWeb } from './web.ts';

const root = join(import.meta.dirname, '..');

async function freePort(): Promise<number> {
  const probe = createServer();
  await new Promise<void>((ready) => probe.listen(0, '127.0.0.1', ready));
  const { port } = probe.address() as { port: number };
  await new Promise((closed) => probe.close(closed));
  return port;
}

/** The bundler that reloads the app in the browser with each change, behind the backend's own address. */
interface Bundler {
  fetch(request: Request): Promise<Response>;
  /** Passes on the sockets over which it tells the page what changed. */
  attach(httpServer: Server): void;
  stop(): void;
}

export async function startBundler(): Promise<Bundler> {
  const port = await freePort();
  const child = spawn(
    process.execPath,
    [join(root, 'node_modules/expo/bin/cli'), 'start', '--web', '--port', String(port)],
    // Without CI, which would switch the watching off; BROWSER=none opens no window of its own.
    {
      cwd: root,
      env: { ...process.env, CI: '', BROWSER: 'none', EXPO_OFFLINE: '1', EXPO_NO_TYPESCRIPT_SETUP: '1' },
      stdio: ['ignore', 'inherit', 'inherit'],
    },
  );
  // The bundler knows sources only.
  const emoji = join(webFolder, 'emoji');
  if (!existsSync(emoji)) writeEmojiPictures(emoji);
  const built = serveWeb(webFolder);
  const origin = `http://127.0.0.1:${port}`;
  while (!(await fetch(`${origin}/status`).catch(() => null))?.ok) {
    if (child.exitCode !== null) throw new Error('The bundler did not start.');
    await new Promise((later) => setTimeout(later, 300));
  }
  return {
    async fetch(request) {
      const { pathname, search } = new URL(request.url);
      if (pathname.startsWith('/emoji/')) return built(request);
      const headers = new Headers(request.headers);
      headers.delete('accept-encoding');
      const reply = await fetch(`${origin}${pathname}${search}`, {
        method: request.method,
        headers,
        body: request.body,
        duplex: 'half',
      } as RequestInit);
      // The body arrives here unpacked.
      const answered = new Headers(reply.headers);
      answered.delete('content-encoding');
      answered.delete('content-length');
      return new Response(reply.body, { status: reply.status, headers: answered });
    },
    attach(httpServer) {
      httpServer.on('upgrade', (request, socket, head) => {
        if (request.url?.startsWith('/realtime/')) return;
        const behind = connect(port, '127.0.0.1', () => {
          const lines = [`${request.method} ${request.url} HTTP/1.1`];
          for (let i = 0; i < request.rawHeaders.length; i += 2) {
            lines.push(`${request.rawHeaders[i]}: ${request.rawHeaders[i + 1]}`);
          }
          behind.write(`${lines.join('\r\n')}\r\n\r\n`);
          behind.write(head);
          socket.pipe(behind).pipe(socket);
        });
        behind.on('error', () => socket.destroy());
        socket.on('error', () => behind.destroy());
      });
    },
    stop: () => void child.kill(),
  };
}
