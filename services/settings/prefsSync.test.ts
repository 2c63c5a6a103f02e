/*
 * Runs the settings sync against a backend held in memory, with the session, the people queries
 * and the Supabase client mocked. The hoisted `backend` object is the state that tests and mocks
 * share: a test sets who is signed in, the rows, the connection and a promise that holds requests
 * back, and looks at `writes` and `rows` afterwards. `launch` loads the modules anew while
 * localStorage and `backend` stay as they are, so a second launch within a test is a restart.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { UserPrefs } from '@/lib/settings/userPrefs';

// A backend that holds one row of settings a person, and an account service that says who is signed in.
const backend = vi.hoisted(() => ({
  user: null as string | null,
  rows: {} as Record<string, Record<string, unknown>>,
  online: true,
  writes: [] as Record<string, unknown>[],
  /** Holds back the next reads or writes until it is called. */
  hold: null as Promise<void> | null,
}));

// All three read `backend.user` when they are called, so a change in `signIn` shows in the next
// call without mocking again.
vi.mock('@/lib/user/session', () => ({
  getCurrentUser: async () => ({ data: { user: backend.user ? { id: backend.user } : null }, error: null }),
  myUserId: async () => backend.user,
  peekMyUserId: () => backend.user,
}));

vi.mock('@/queries/people/people', () => ({ getPhones: vi.fn(), forgetProfileDetails: vi.fn() }));

vi.mock('@/lib/backend/supabase', () => {
  const fail = (code: string, message: string) => ({ data: null, error: { code, message } });
  // `hold` is picked up when the request is made, but `online` and the rows are looked at only
  // after it resolves. A held request thus meets the state of the moment of its release, and
  // setting `hold` to null later affects new requests only.
  const guard = async (answer: () => unknown) => {
    await backend.hold;
    if (!backend.online) return fail('', 'TypeError: Failed to fetch');
    return answer();
  };
  return {
    supabase: {
      from: () => ({
        select: (list: string) => ({
          eq: (_: string, id: string) => ({
            single: () => {
              const columns = list.split(', ');
              // A row or column that isn't there comes back as null without an error, and
              // `loadPrefs` then takes the default for it.
              return guard(() => ({
                data: Object.fromEntries(
                  columns.map((column) => [column, backend.rows[id]?.[column] ?? null]),
                ),
                error: null,
              }));
            },
          }),
        }),
        update: (row: Record<string, unknown>) => ({
          eq: (_: string, id: string) =>
            guard(() => {
              // Reached only when online, so `writes` lists what the backend took and not what was
              // tried.
              backend.writes.push(row);
              backend.rows[id] = { ...backend.rows[id], ...row };
              return { data: null, error: null };
            }),
        }),
      }),
    },
  };
});

/** A start of the app: fresh memory, the phone as the last run left it. */
async function launch() {
  // Drops what the modules keep in variables, such as `flushing` and `started`. The imports have
  // to come after it, or they would give the modules of the last launch.
  vi.resetModules();
  const users = await import('@/lib/user/userStore');
  const prefs = { ...(await import('@/lib/settings/prefs')), ...(await import('./prefsSync')) };
  const signIn = async (id: string | null) => {
    backend.user = id;
    await users.setStoreUser(id);
  };
  // Signing in comes before `startPrefs`, which reads at once for whoever is signed in by then.
  if (backend.user) await signIn(backend.user);
  prefs.startPrefs();
  // This waits for the stored list of pending keys, not for the first read of the row. Tests that
  // need that read to be over call `settled` as well.
  await vi.waitFor(async () => expect(await prefs.pendingPrefKeys()).toBeDefined());
  return { ...prefs, signIn };
}

/**
 * Gives chains of promises the time to run out. A request that waits for `hold` is still waiting
 * afterwards.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

// The object is filled again rather than replaced, because the mocks hold on to this very one.
beforeEach(() => {
  localStorage.clear();
  Object.assign(backend, { user: 'ann', rows: {}, online: true, writes: [], hold: null });
});

describe('settings changed offline', () => {
  it('arrive after a restart, and leave alone what changed elsewhere meanwhile', async () => {
    backend.rows.ann = { text_size: 'large', compact_inbox: false };
    const first = await launch();
    await first.loadPrefs();
    backend.online = false;
    // The value differs from the false that was read, so the key becomes pending. The write fails,
    // and the key stays in the phone's storage for the next launch.
    expect(await first.savePrefs({ compact_inbox: true })).toMatchObject({ synced: false });

    // Another device of the same person.
    backend.rows.ann.text_size = 'xl';
    backend.online = true;
    const second = await launch();
    // No call of the test leads here: `startPrefs` reads the row, puts the pending `compact_inbox`
    // on top and flushes that key alone. A write of the whole record would bring back "large".
    await vi.waitFor(() => expect(backend.rows.ann?.compact_inbox).toBe(true));
    await settled();
    expect(backend.rows.ann.text_size).toBe('xl');
    expect(second.getPrefs()).toMatchObject({ text_size: 'xl', compact_inbox: true });
    expect(await second.pendingPrefKeys()).toEqual(new Set());
  });

  it('never turn stored settings into defaults when saved before anything was read', async () => {
    backend.rows.ann = { who_can_message: 'nobody', text_size: 'large' };
    backend.online = false;
    const { savePrefs, loadPrefs, getPrefs } = await launch();
    // With nothing read yet, the record can't know about "nobody" or "large". Only the key that
    // differs from the record is pending, so the write carries `compact_inbox` and nothing else.
    await savePrefs({ compact_inbox: true });
    backend.online = true;
    await loadPrefs();
    await vi.waitFor(() => expect(backend.rows.ann?.compact_inbox).toBe(true));
    expect(backend.rows.ann).toMatchObject({ who_can_message: 'nobody', text_size: 'large' });
    expect(getPrefs()).toMatchObject({ who_can_message: 'nobody', text_size: 'large', compact_inbox: true });
  });
});

describe('another person on the same phone', () => {
  it('neither sees the settings of the first nor gets them written to their row', async () => {
    backend.rows = { ann: { compact_inbox: false }, ben: { compact_inbox: false, text_size: 'small' } };
    const { savePrefs, signIn, getPrefs, flushPrefs } = await launch();
    backend.online = false;
    await savePrefs({ compact_inbox: true, muted_keywords: 'secret' });

    await signIn(null);
    expect(getPrefs()).toMatchObject({ compact_inbox: false, muted_keywords: '' });
    backend.online = true;
    await signIn('ben');
    // Anything of ann's that was still pending under ben's name would go out here.
    await flushPrefs();
    await vi.waitFor(() => expect(getPrefs().text_size).toBe('small'));
    // The comparison is exact, so an extra `muted_keywords` in ben's row would fail it too.
    expect(backend.rows.ben).toEqual({ compact_inbox: false, text_size: 'small' });
    expect(JSON.stringify({ ...localStorage, all: localStorage.getItem('zelko:prefs:v1') })).not.toContain(
      'secret',
    );
  });

  it('does not inherit an answer that was on its way', async () => {
    backend.rows = { ann: { muted_keywords: 'secret' }, ben: {} };
    const { loadPrefs, signIn, getPrefs } = await launch();
    // Lets the read of the launch finish first, so that the one held back below is the explicit
    // `loadPrefs`.
    await settled();
    let release = () => {};
    backend.hold = new Promise((resolve) => {
      release = resolve;
    });
    const late = loadPrefs();
    await settled();
    // The request for ann is out by now. When it is answered, `samePerson()` is false and
    // `loadPrefs` returns before it touches the record, which belongs to ben.
    await signIn('ben');
    release();
    await late;
    await settled();
    expect(getPrefs().muted_keywords).toBe('');
  });
});

describe('a change during a write', () => {
  it('goes out too, although the write carried the earlier value', async () => {
    const { savePrefs } = await launch();
    await settled();
    let release = () => {};
    backend.hold = new Promise((resolve) => {
      release = resolve;
    });
    const first = savePrefs({ text_size: 'large' });
    await settled();
    // This call gets the promise of the flush that is already running. When "large" has been
    // written, the record says "xl", so the key isn't done and the loop writes once more: two
    // writes, and one result for both callers.
    const second = savePrefs({ text_size: 'xl' });
    await settled();
    backend.hold = null;
    release();
    expect(await first).toEqual({ synced: true });
    expect(await second).toEqual({ synced: true });
    expect(backend.writes).toEqual([{ text_size: 'large' }, { text_size: 'xl' }]);
  });

  it('survives an answer that was read before it', async () => {
    backend.rows.ann = { text_size: 'small' };
    const { savePrefs, loadPrefs, getPrefs } = await launch();
    await settled();
    const real = backend.rows.ann;
    let release = () => {};
    backend.hold = new Promise((resolve) => {
      release = resolve;
    });
    const load = loadPrefs();
    await settled();
    // The save and the released answer now run side by side. If the save reaches the record first,
    // `loadPrefs` finds the key pending, or different from the "small" it noted before asking, and
    // keeps "xl". If the answer is first, the save goes on top of it.
    const save = savePrefs({ text_size: 'xl' });
    // The read saw the row as it was.
    backend.rows.ann = { ...real };
    release();
    await Promise.all([load, save]);
    expect(getPrefs().text_size).toBe('xl');
  });
});

it('saves nothing when a whole record comes back unchanged', async () => {
  const { savePrefs, getPrefs } = await launch();
  await settled();
  // No key differs from the record, so nothing becomes pending and the flush ends without a
  // request. That counts as synced.
  expect(await savePrefs({ ...getPrefs() })).toEqual({ synced: true });
  expect(backend.writes).toEqual([]);
});

it('shows defaults for values that the backend holds as null', async () => {
  backend.rows.ann = { text_size: null };
  // The phone's "xl" isn't pending, so it has no claim against the backend. `loadPrefs` builds on
  // the defaults and skips null, which gives "medium".
  localStorage.setItem('zelko:prefs:v1', JSON.stringify({ text_size: 'xl' } satisfies Partial<UserPrefs>));
  const { loadPrefs, getPrefs } = await launch();
  await loadPrefs();
  expect(getPrefs().text_size).toBe('medium');
});

// The first two rows set two settings each and so fix which one wins: `keep_originals` over
// `low_data_mode`, and that over a `media_quality` of "high".
it.each([
  [{ keep_originals: true, low_data_mode: true }, 1],
  [{ low_data_mode: true, media_quality: 'high' }, 0.5],
  [{ media_quality: 'data_saver' }, 0.5],
  [{ media_quality: 'high' }, 0.95],
  [{}, 0.85],
] as [Partial<UserPrefs>, number][])('picks photos with %j at quality %s', async (patch, quality) => {
  const { applyPrefs, mediaPickQuality } = await launch();
  applyPrefs(patch);
  expect(mediaPickQuality()).toBe(quality);
});
