/*
 * Checks what signing out, deleting the account, signing up and opening a password link do to the
 * phone and to the account. The backend and the notification service are replaced by mocks that
 * note their calls in one shared list, so a test can check the order across modules. Storage,
 * settings and the chat cache are the app's own. Each test starts signed in as ann, with personal
 * entries in storage.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { applyPrefs, getPrefs } from '@/lib/settings/prefs';
import { setStoreUser } from '@/lib/user/userStore';
import {
  deleteAccount,
  openResetLink,
  resetPassword,
  signOut,
  signUp,
  updatePhone,
} from '@/services/account/account';
import { peekChatCache, rememberChatThread } from '@/services/chat/cache';

/**
 * Vitest moves `vi.mock` above the imports, so what the mocks share has to be hoisted with them.
 */
const service = vi.hoisted(() => ({
  session: null as { access_token: string; user: { id: string } } | null,
  /** What happened, in order. */
  calls: [] as string[],
  given: null as unknown,
}));
vi.mock('@/lib/backend/supabase', () => ({
  SESSION_KEY: 'sb-x-auth-token',
  supabase: {
    auth: {
      getSession: async () => ({ data: { session: service.session }, error: null }),
      onAuthStateChange: () => {},
      signUp: async (given: unknown) => {
        service.given = given;
        return { data: {}, error: null };
      },
      signOut: async ({ scope }: { scope: string }) => {
        service.calls.push(`sign out ${scope}`);
        return { error: null };
      },
      getUser: async (token: string) => ({ data: { user: { email: `${token}@example.com` } }, error: null }),
      setSession: async () => {
        service.calls.push('session set');
        return { error: null };
      },
      resetPasswordForEmail: async () => ({ data: {}, error: null }),
    },
    from: (table: string) => {
      service.calls.push(`write ${table}`);
      return { update: () => ({ eq: async () => ({ error: null }) }) };
    },
  },
}));
vi.mock('@/queries/account/deviceSessions', () => ({
  removeThisSession: async (id: string) => void service.calls.push(`device of ${id}`),
}));
vi.mock('@/services/notifications/notifications', () => ({
  removePushToken: async (id: string) => void service.calls.push(`push token of ${id}`),
  dropStrayPushToken: async () => void service.calls.push('stray token'),
}));

/**
 * The last key is in no list of the app, so a purge that merely went through known names would
 * fail here.
 */
const PERSONAL = [
  'tolvek:draft:c1',
  'zelko:prefs:v1',
  'outbox:v1',
  'cache:v1:inbox:ann',
  'zelko:videoPositions:v1',
  'zelko:linkPreviews:v2',
  'zelko:of-a-feature-that-no-list-knows',
];

beforeEach(async () => {
  localStorage.clear();
  service.calls = [];
  service.session = { access_token: 'token', user: { id: 'ann' } };
  await setStoreUser('ann');
  for (const key of PERSONAL) localStorage.setItem(key, '"of ann"');
  localStorage.setItem('tolvek:onboarded', '1');
  // The session is stored here as well as in the mock, since signing out reads the stored one and
  // deleting the account asks `getSession`.
  localStorage.setItem('sb-x-auth-token', JSON.stringify({ ...service.session, refresh_token: 'r' }));
});

describe('signing out', () => {
  it('takes push token and device off the account while it may, and leaves nothing personal', async () => {
    rememberChatThread('c1', []);
    applyPrefs({ muted_keywords: 'secret' });
    // The change may show only after a moment, and signing out earlier would prove nothing about
    // clearing it.
    await vi.waitFor(() => expect(getPrefs().muted_keywords).toBe('secret'));
    await signOut();
    // Push token and device go first because removing them needs the session that the sign-out
    // ends.
    expect(service.calls).toEqual(['push token of ann', 'device of ann', 'sign out local', 'stray token']);
    expect(PERSONAL.map((key) => localStorage.getItem(key))).toEqual(PERSONAL.map(() => null));
    expect(peekChatCache('c1')).toBeNull();
    expect(getPrefs().muted_keywords).toBe('');
    // Having seen the introduction belongs to the phone, not to the person, so it stays.
    expect(localStorage.getItem('tolvek:onboarded')).toBe('1');
  });

  it("clears the phone's own settings too for people who want that", async () => {
    applyPrefs({ clear_cache_on_logout: true });
    await vi.waitFor(() => expect(getPrefs().clear_cache_on_logout).toBe(true));
    await signOut();
    expect(localStorage.getItem('tolvek:onboarded')).toBeNull();
  });
});

describe('deleting the account', () => {
  it('leaves nothing personal either', async () => {
    vi.stubGlobal('fetch', async () => Response.json({ deleted: true }));
    expect(await deleteAccount()).toEqual({ error: null });
    expect(localStorage.getItem('tolvek:draft:c1')).toBeNull();
    expect(service.calls).toContain('sign out local');
  });

  // A JSON answer gives its own reason. An HTML page can't be parsed and leads to the general
  // message, and a request that never arrived passes on its own error.
  it.each([
    ['a reason', async () => Response.json({ error: 'Not today' }, { status: 500 }), 'Not today'],
    ['a page', async () => new Response('<html>', { status: 502 }), 'Failed to delete account'],
    ['no network', () => Promise.reject(new TypeError('Failed to fetch')), 'Failed to fetch'],
  ])('keeps everything when it fails with %s', async (_, fetch, message) => {
    vi.stubGlobal('fetch', fetch);
    expect((await deleteAccount()).error?.message).toBe(message);
    expect(localStorage.getItem('tolvek:draft:c1')).not.toBeNull();
    // Nothing was signed out either, so the person can try again.
    expect(service.calls).toEqual([]);
  });
});

// Names are trimmed, and the platform goes along only with a terms version. A blank name leaves no
// data at all, and then `options` is missing too.
it.each([
  [['  ann  '], { username: 'ann' }],
  [
    ['ann', '2000-01-02', '3'],
    { username: 'ann', birthday: '2000-01-02', terms_version: '3', terms_platform: 'web' },
  ],
  [['   '], undefined],
] as [string[], object | undefined][])('signs up with what was given: %j', async (given, data) => {
  await signUp('a@example.com', 'pw', ...given);
  expect(service.given).toEqual({
    email: 'a@example.com',
    password: 'pw',
    ...(data && { options: { data } }),
  });
});

it('writes no phone number while signed out', async () => {
  service.session = null;
  expect((await updatePhone('+1')).error?.message).toBe('Not signed in');
  // The refusal comes before any write to a table.
  expect(service.calls).toEqual([]);
});

it.each([
  ['the address it was sent to', 'ann', true],
  ["somebody else's account", 'mallory', false],
])('opens a password link for %s: %s', async (_, token, opens) => {
  await resetPassword('Ann@example.com');
  const link = `ombrivane://settings/account#access_token=${token}&refresh_token=r&type=recovery`;
  expect(await openResetLink(link)).toBe(opens);
  // Once is enough.
  expect(await openResetLink(link)).toBe(false);
});
