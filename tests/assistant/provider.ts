/*
 * Answers like an AI provider over local HTTP and keeps what it was asked, so tests can look at
 * both ends. `asked` and `answer` are read and changed on the returned object while the server
 * runs, so a test can switch to failing at any time.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { vi } from 'vitest';

interface Question {
  system: string;
  messages: { role: string; content: string }[];
}

/** A provider on this machine, set as the backend's. It says `answer`, and fails while that is `null`. */
export async function startProvider() {
  const provider = { asked: [] as Question[], answer: 'Hello!' as string | null, stop: () => server.close() };
  const server = createServer(async (request, reply) => {
    provider.asked.push((await json(request)) as Question);
    reply.statusCode = provider.answer === null ? 500 : 200;
    const usage = { input_tokens: 7, output_tokens: 3 };
    reply.end(JSON.stringify({ content: [{ type: 'text', text: provider.answer }], usage }));
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server, 'listening');
  vi.stubEnv('AI_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  vi.stubEnv('AI_KEY', 'secret');
  return provider;
}
