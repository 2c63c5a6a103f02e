/*
 * Checks what a device does with each answer about its session, using mocks that all read from and
 * write to one shared object. The order of entries in its call log is part of what is asserted.
 * Each test loads the module afresh, then sets off one or more checks.
 */
import { beforeEach, expect, it, vi } from 'vitest';

const world = vi.hoisted(() => ({
  session: null as object | null,
  /** Signs in while the backend answers. */
  next: null as object | null,
  answer: 'ok' as string,
  token: null as string | null,
  checks: [] as (string | null)[],
  calls: [] as string[],
}));
vi.mock('@/lib/backend/supabase', () => ({
  supabase: { auth: { getSession: async () => ({ data: { session: world.session } }) } },
}));
vi.mock('@/services/account/account', () => ({ signOut: async () => void world.calls.push('signed out') }));
vi.mock('@/lib/feedback/alerts', () => ({
  showAlert: (title: string) => void world.calls.push(`alert ${title}`),
}));
vi.mock('@/services/notifications/notifications', () => ({ devicePushToken: async () => world.token }));
vi.mock('@/queries/account/deviceSessions', () => ({
  checkDeviceSession: async (token: string | null) => {
    world.checks.push(token);
    // Swaps the session before the answer returns, so the check finds another one when it reads
    // the session again.
    if (world.next) world.session = world.next;
    return world.answer;
  },
  registerThisSession: async (id: string) => {
    world.calls.push(`registered ${id}`);
    // The failure must stay inside the check: the test for "unknown" awaits it and would fail on a
    // rejection.
    throw new Error('offline');
  },
}));

async function launch() {
  // The module keeps the push token and the running check in module variables, which would
  // otherwise leak from one test into the next.
  vi.resetModules();
  return (await import('@/services/account/deviceCheck')).checkThisSession;
}

beforeEach(() =>
  Object.assign(world, {
    session: { user: { id: 'ann' } },
    next: null,
    answer: 'ok',
    token: null,
    checks: [],
    calls: [],
  }),
);

it.each([
  ['ok', []],
  ['unknown', ['registered ann']],
  ['revoked', ['signed out', 'alert Signed out']],
])('after "%s"', async (answer, calls) => {
  world.answer = answer;
  await (await launch())();
  expect(world.calls).toEqual(calls);
});

it('asks once for triggers that come together, and sends the push token as soon as there is one', async () => {
  const checkThisSession = await launch();
  // Both calls get the same promise, so the backend is asked once, with null. A null token isn't
  // kept, so the later check asks for it again.
  await Promise.all([checkThisSession(), checkThisSession()]);
  world.token = 'token';
  await checkThisSession();
  expect(world.checks).toEqual([null, 'token']);
});

it('asks nothing while nobody is signed in', async () => {
  world.session = null;
  await (await launch())();
  expect(world.checks).toEqual([]);
});

it('leaves somebody alone who signed in again while the answer was on its way', async () => {
  // Both sessions belong to the same user and differ only in the session id inside the token,
  // which is what the check compares.
  const session = (id: string) => ({
    user: { id: 'ann' },
    access_token: `.${btoa(`{"session_id":"${id}"}`)}.`,
  });
  Object.assign(world, { session: session('old'), next: session('new'), answer: 'revoked' });
  await (await launch())();
  expect(world.calls).toEqual([]);
});
