/*
 * Checks which links become paths of the app, which point at a message, and how far a link from
 * somebody else may go. The configuration has made-up hosts, and both ways out of the module, the
 * system's link opener and the question dialog, are spies. The tables feed the pure functions
 * directly, while the tests of `openLink` look at which of router, dialog and system was reached.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';

vi.mock('@/lib/backend/config', () => ({
  SITE: 'https://www.site.example',
  SITES: ['https://www.site.example', 'https://landing.example'],
  FORMER_APP_SITES: ['https://old-app.example'],
}));
/**
 * `vi.mock` factories run ahead of ordinary declarations, so the spies they use are made in
 * `vi.hoisted`.
 */
const openURL = vi.hoisted(() => vi.fn(async (_url: string) => {}));
vi.mock('react-native', () => ({ Linking: { openURL } }));
const showAlert = vi.hoisted(() => vi.fn());
vi.mock('@/lib/feedback/alerts', () => ({ showAlert }));

const { appLink, inAppPath, messageLink, openLink, outsideLink, parseMessageLink } = await import('./links');

beforeEach(() => {
  // Forgets recorded calls but keeps the async body of `openURL`; `openOutside` needs its promise
  // for `.catch`.
  vi.clearAllMocks();
});

test.each([
  ['/(app)/chat/1/', '/chat/1'],
  ['/(app)/index', '/'],
  ['/(app)/', '/'],
  ['//chat///1', '/chat/1'],
  ['/chat/1?', '/chat/1'],
  ['/chat/1?a=b?c', '/chat/1?a=b?c'],
  ['  /settings ', '/settings'],
  ['OMBRIVANE://chat/1', '/chat/1'],
  ['tolvek://', '/'],
  ['ombrivane://payment-return', '/payment-return'],
  ['https://www.site.example/app/chat/1?msg=2#top', '/chat/1?msg=2'],
  ['HTTPS://Site.Example/app', '/'],
  ['https://site.example/app?x=1', '/?x=1'],
  ['https://site.example/application', null],
  ['https://site.example/legal', null],
  ['https://landing.example/app/join/t', '/join/t'],
  ['https://old-app.example/join/t', '/join/t'],
  ['https://old-app.example', '/'],
  ['https://site.example:81/app/chat/1', null],
  ['https://site.example@evil.example/app/chat/1', null],
  ['https://evil.example/app/chat/1', null],
  ['javascript://site.example/app/%0aalert(1)', null],
  ['chat/1', null],
  ['', null],
  [null, null],
])('%j is the path %j', (link, path) => {
  expect(inAppPath(link)).toBe(path);
});

test('links that the app makes lead back into it', () => {
  expect(inAppPath(appLink('join/t'))).toBe('/join/t');
  expect(parseMessageLink(messageLink('c', 'm'))).toEqual({ conversationId: 'c', messageId: 'm' });
});

// `msg` has to follow "?" or "&" directly and hold at least one character, which rules out
// "xmsg=m" and "msg=". The broken escape makes `decodeURIComponent` throw, and that ends as `null`
// too.
test.each([
  ['/chat/c?a=1&msg=m', { conversationId: 'c', messageId: 'm' }],
  ['/chat/c%20d?msg=m', { conversationId: 'c d', messageId: 'm' }],
  ['/chat/c?msg=', null],
  ['/chat/c/more?msg=m', null],
  ['/chat/c?xmsg=m', null],
  ['/chat/%E0%A4%A?msg=m', null],
  ['https://evil.example/app/chat/c?msg=m', null],
])('%s as a message link', (link, expected) => {
  expect(parseMessageLink(link)).toEqual(expected);
});

describe('links from outside', () => {
  // A name counts only as a whole segment with another behind it: "/calls" and "/chat/call" open,
  // while "/%63all/1" decodes to "/call/1" and is refused.
  test.each([
    ['/call/1?role=caller&otherUserId=2', 'refuse'],
    ['/Call/1', 'refuse'],
    ['/%63all/1', 'refuse'],
    ['/chat/../call/1', 'refuse'],
    ['/(a/(app)pp)/call/1', 'refuse'],
    ['exp+other://call/1', 'refuse'],
    ['/voice-room/1?invite=x', 'ask'],
    ['/calls', 'open'],
    ['/chat/call', 'open'],
    ['/join/t', 'open'],
  ])('%s: %s', (path, answer) => {
    expect(outsideLink(path)).toBe(answer);
  });

  test('a link opens no call, and a room only after a question', () => {
    const router = { push: vi.fn() };
    openLink('https://site.example/app/call/1?role=caller', router);
    openLink('tolvek://voice-room/1', router);
    expect(router.push).not.toHaveBeenCalled();
    // The refused call showed no dialog, so the first recorded alert is the room's; its third
    // argument holds the buttons.
    showAlert.mock.calls[0]![2].find((button: { text: string }) => button.text === 'Join').onPress();
    expect(router.push).toHaveBeenCalledWith('/voice-room/1');
    expect(openURL).not.toHaveBeenCalled();
  });

  test.each([
    ['https://news.example/a', true],
    ['mailto:a@b.example', true],
    ['javascript:alert(1)', false],
    ['data:text/html,x', false],
    ['file:///etc/passwd', false],
    ['content://contacts', false],
    ['intent://x#Intent;end', false],
  ])('%s goes to the system: %s', (url, opened) => {
    openLink(url, { push: vi.fn() });
    expect(openURL).toHaveBeenCalledTimes(opened ? 1 : 0);
  });
});
