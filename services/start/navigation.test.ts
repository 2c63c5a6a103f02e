/*
 * Tests how links and tapped notifications become routes, and how a target waits until the
 * signed-in stack registers. The waiting target lives in the module, which is imported once for
 * all tests, so what one test leaves there would open in the next; `open` empties it.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.mock('expo-router', () => ({ useRouter: vi.fn() }));
vi.mock('react-native', () => ({ Linking: { openURL: vi.fn() } }));
vi.mock('@/lib/feedback/alerts', () => ({ showAlert: vi.fn() }));

/**
 * Hoisted because the mock below needs it. Its recorded results let a test wait for the answer
 * that the code itself is waiting for.
 */
const openResetLink = vi.hoisted(() => vi.fn(async (_address: string) => true));
vi.mock('@/lib/backend/supabase', () => ({ supabase: { auth: { onAuthStateChange: () => {} } } }));
vi.mock('@/services/account/account', () => ({
  openResetLink,
  isResetLink: (address: string) => address.includes('type=recovery'),
}));

const { NEW_PASSWORD, navigateWhenReady, notificationTarget, redirectSystemPath, registerNavigation } =
  await import('./navigation');

beforeEach(() => {
  // `registerNavigation` pushes from a timer, so nothing opens until a test runs the timers.
  vi.useFakeTimers();
});

/**
 * Plays a stack that appears, opens what was waiting and goes away again.
 */
function open() {
  const opened: unknown[] = [];
  const stop = registerNavigation((target) => opened.push(target));
  vi.runAllTimers();
  stop();
  return opened;
}

test('before the stack is there only the latest target is kept; then each one opens, in order', () => {
  navigateWhenReady('/chat/1');
  navigateWhenReady('/chat/2');
  const opened: unknown[] = [];
  const stop = registerNavigation((target) => opened.push(target));
  // Each run takes its target before its timer starts, so 4 doesn't replace 3 the way 2 replaced
  // 1.
  navigateWhenReady('/chat/3');
  navigateWhenReady('/chat/4');
  vi.runAllTimers();
  expect(opened).toEqual(['/chat/2', '/chat/3', '/chat/4']);
  stop();
  // With no stack registered, 5 stays and opens at the next registration.
  navigateWhenReady('/chat/5');
  vi.runAllTimers();
  expect(opened).toHaveLength(3);
  expect(open()).toEqual(['/chat/5']);
});

test('the link of a password mail leads to the new password, and only when it counts', async () => {
  const link = 'ombrivane://settings/account?reset=1#access_token=a&type=recovery';
  expect(redirectSystemPath({ path: link, initial: true })).toBe('/');
  // The code awaited this promise first, so the target has been queued by the time the test goes
  // on.
  await openResetLink.mock.results[0]!.value;
  expect(open()).toEqual([NEW_PASSWORD]);
  openResetLink.mockResolvedValueOnce(false);
  expect(redirectSystemPath({ path: link, initial: false })).toBeNull();
  await openResetLink.mock.results[1]!.value;
  expect(open()).toEqual([]);
});

// At a start, "/" is shown and the chat opens on top of it later; in a running app the path is
// returned directly. Call links open nothing either way.
test.each([
  // link, started the app, shown now, opened once signed in
  ['tolvek://chat/1', true, '/', ['/chat/1']],
  ['tolvek://chat/1', false, '/chat/1', []],
  ['tolvek://', true, '/', []],
  ['tolvek://call/1?role=caller', true, '/', []],
  ['tolvek://call/1?role=caller', false, null, []],
  ['exp+app://call/1', false, null, []],
  ['exp+app://expo-development-client/?url=x', true, 'exp+app://expo-development-client/?url=x', []],
])('%s (at start: %s) shows %s', (path, initial, now, later) => {
  expect(redirectSystemPath({ path, initial })).toBe(now);
  expect(open()).toEqual(later);
});

const call = { role: 'callee', type: 'voice', otherUserId: '', otherName: 'Caller', conversationId: '' };
// The order of the checks matters: a call without a `callId` falls through to its chat, while a
// group summary goes home although it names a conversation.
test.each([
  [
    { kind: 'call', callId: '1' },
    { pathname: '/(app)/call/[id]', params: { ...call, id: '1' } },
  ],
  [
    { kind: 'call', conversationId: 'c' },
    { pathname: '/(app)/chat/[id]', params: { id: 'c', title: 'Chat' } },
  ],
  [
    { kind: 'follow', userId: 'u' },
    { pathname: '/(app)/user/[id]', params: { id: 'u' } },
  ],
  [{ kind: 'group_summary', conversationId: 'c' }, 'home'],
  [{ url: 'tolvek://settings' }, '/settings'],
  [{ url: 'tolvek://call/1?role=caller' }, null],
  [{ url: 'https://evil.example' }, null],
  [{}, null],
])('a tap on %j', (data, target) => {
  expect(notificationTarget(data)).toEqual(target);
});
