import { createRequire } from 'node:module';
import { join } from 'node:path';
import { compileFunction } from 'node:vm';
import type { Session } from '@supabase/supabase-js';
import { build } from 'vite';
import type * as App from './app.ts';

// Many phones in one process. The app keeps its state in its modules, so each phone runs its own copy of them.

const root = join(import.meta.dirname, '../../..');
const load = createRequire(import.meta.url);

/** Stands for the libraries that need a screen. */
const inert: object = new Proxy(() => {}, {
  get: (_, name) => (name === 'then' ? undefined : name === Symbol.toPrimitive ? () => '' : inert),
  apply: () => inert,
});
const requireShared = (name: string) =>
  /expo|react-native-/.test(name) ? inert : load(name === 'react-native' ? 'react-native-web' : name);

/** The app's own code as one script. */
export async function buildApp(): Promise<string> {
  const built = await build({
    root,
    configFile: join(root, 'vitest.config.ts'),
    logLevel: 'error',
    publicDir: false,
    ssr: { external: true },
    build: {
      ssr: join(import.meta.dirname, 'app.ts'),
      write: false,
      rolldownOptions: { external: /^(@\w|[a-z])[^:]*$/, output: { format: 'cjs', codeSplitting: false } },
    },
  });
  if (!('output' in built)) throw new Error('The app could not be built.');
  return built.output[0].code;
}

function memoryStorage() {
  const values = new Map<string, string>();
  return {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
    key: (index: number) => [...values.keys()][index] ?? null,
    get length() {
      return values.size;
    },
  };
}

/** Gives a function that signs somebody in on a phone of their own. `requests` lists what that asks the backend. */
export function phoneMaker(script: string, url: string) {
  const run = compileFunction(script, ['exports', 'require', 'process', 'localStorage', 'fetch']);
  return async (session: Session) => {
    const requests: string[] = [];
    let waiting = 0;
    let lastAt = Date.now();
    const counted: typeof fetch = async (target, options) => {
      requests.push(new URL(String(target)).pathname.replace(/.*\/v1\//, ''));
      waiting++;
      return fetch(target, options).finally(() => {
        waiting--;
        lastAt = Date.now();
      });
    };
    const app = {} as typeof App;
    run(app, requireShared, { env: { EXPO_PUBLIC_SUPABASE_URL: url } }, memoryStorage(), counted);
    const { error } = await app.signIn(session);
    if (error) throw error;
    return {
      ...app,
      id: session.user.id,
      requests,
      quietFor: () => (waiting ? 0 : Date.now() - lastAt),
    };
  };
}

export type Phone = Awaited<ReturnType<ReturnType<typeof phoneMaker>>>;

/** Longer than any pause after which the app reads by itself. */
const QUIET_MS = 2500;

/** Waits until none of these phones has asked anything for a while, and gives what they asked until then. */
export async function takeRequests(phones: Phone[]): Promise<string[]> {
  do await new Promise((later) => setTimeout(later, QUIET_MS));
  while (phones.some((phone) => phone.quietFor() < QUIET_MS));
  return phones.flatMap((phone) => phone.requests.splice(0));
}
