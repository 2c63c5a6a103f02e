/*
 * Runs the notification service against a make-believe phone, whose state the tests set beforehand
 * and read afterwards. The service registers its listeners and starts its queues on import, so the
 * module registry is emptied before each test and the service is imported inside the test bodies.
 * Emptying the registry midway plays a restart of the app: what was in memory is gone, while marks
 * in storage remain.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import type { NotificationResponse, PostedNotification } from '@/platform/notifications';
import type { LocalMessageNotification } from '@/services/notifications/notifications';

/**
 * The mocks look up its fields at each call, so a test may replace an array or a flag even after
 * the service was imported.
 */
const phone = vi.hoisted(() => ({
  posted: [] as PostedNotification[],
  respond: (_: NotificationResponse) => {},
  sent: [] as string[],
  member: null as { mayPost: boolean; since: string | null } | null,
  unread: 0,
  signedIn: false,
  hasLine: true,
  tokensDropped: 0,
  prefs: {} as Partial<UserPrefs>,
}));
vi.mock('@/platform/notifications', () => ({
  notificationsAvailable: true,
  setUpNotifications: () => {},
  postNotification: async (notification: PostedNotification) => void phone.posted.push(notification),
  dismissNotification: async () => {},
  notificationPermission: async () => 'granted',
  getPushToken: async () => 'token',
  dropPushToken: async () => {
    if (!phone.hasLine) throw new Error('No connection');
    phone.tokensDropped++;
  },
  dismissAllNotifications: async () => void phone.posted.splice(0),
  // Keeps the service's listener, so that a test plays a tap by calling `phone.respond`. Adding a
  // listener after a restart replaces the old one.
  onNotificationResponse: (listener: typeof phone.respond) => {
    phone.respond = listener;
    return () => {};
  },
}));
vi.mock('@/services/chat/outbox', () => ({
  enqueueText: async ({ content }: { content: string }) => void phone.sent.push(content),
}));
vi.mock('@/lib/user/session', () => ({
  myUserId: async () => 'me',
  readStoredSession: async () => (phone.signedIn ? {} : null),
}));
vi.mock('@/lib/settings/prefs', async () => {
  const { DEFAULT_PRIVACY } = await import('@/lib/settings/userPrefs');
  return { getPrefs: () => ({ ...DEFAULT_PRIVACY, ...phone.prefs }) };
});
vi.mock('@/queries/chat/readMarks', () => ({ markAsRead: async () => {} }));
vi.mock('@/queries/inbox/notifications', () => ({
  getMembership: async () => phone.member,
  countNewMessages: async () => phone.unread,
  // A returned row is the proof that the account let go of the token; an error comes without
  // `data`, and the stray mark stays.
  deletePushToken: async () =>
    phone.hasLine ? { data: [{ token: 'token' }] } : { error: new Error('No connection') },
}));

const message: LocalMessageNotification = {
  conversationId: 'c1',
  messageId: 'm1',
  title: 'Ben',
  body: 'Hello',
  chatTitle: 'Climbing',
};

beforeEach(() => {
  // The stray mark and the list of sent replies would otherwise reach the next test.
  localStorage.clear();
  Object.assign(phone, {
    posted: [],
    sent: [],
    member: { mayPost: true, since: null },
    unread: 3,
    signedIn: false,
    hasLine: true,
    tokensDropped: 0,
    prefs: {},
  });
  vi.resetModules();
});

it('takes a person’s notifications along when they leave', async () => {
  // Imported after the same reset as the service, so both share one user store and the change of
  // user reaches the service's listener.
  const { setStoreUser } = await import('@/lib/user/userStore');
  await import('@/services/notifications/notifications');
  await setStoreUser('me');
  phone.posted.push({ title: 'Ben', body: 'Hello' } as PostedNotification);
  await setStoreUser(null);
  expect(phone.posted).toEqual([]);
});

describe('the push token of somebody who signs out', () => {
  async function signOut(hasLine: boolean) {
    const { purgeUserData } = await import('@/lib/user/userStore');
    const service = await import('@/services/notifications/notifications');
    phone.hasLine = hasLine;
    // Writes the stray mark before it calls the backend and takes it away once the token's row was
    // deleted.
    await service.removePushToken('me');
    await purgeUserData();
    // Without a line this try fails and leaves the mark, which the next start then finds.
    await service.dropStrayPushToken();
    phone.hasLine = true;
    // The next start.
    vi.resetModules();
    return import('@/services/notifications/notifications');
  }

  it.each([
    ['stays the phone’s when the account let go of it', true, 0],
    ['is given up, once, when the account wasn’t reached', false, 1],
  ])('%s', async (_, hasLine, dropped) => {
    const { dropStrayPushToken } = await signOut(hasLine);
    // The calls queue up behind each other. The first drops the token and removes the mark, so the
    // second finds nothing to do and the count is 1, not 2.
    await Promise.all([dropStrayPushToken(), dropStrayPushToken()]);
    expect(phone.tokensDropped).toBe(dropped);
  });

  // The mark is still there, but a stored session ends the attempt before the token is touched.
  it('is not taken from the next person', async () => {
    const { dropStrayPushToken } = await signOut(false);
    phone.signedIn = true;
    await dropStrayPushToken();
    expect(phone.tokensDropped).toBe(0);
  });
});

// Quiet takes three things at once: a push, the app in front, and a call or chat message that the
// app displays itself. Changing either flag makes the chat message loud again. A follow has no
// display of its own, so it shows, and `silent` takes away just its sound.
it('keeps quiet in front about what the app shows by itself', async () => {
  const { presentation } = await import('@/services/notifications/notifications');
  const quiet = { show: false, sound: false };
  const loud = { show: true, sound: true };
  expect(presentation({ conversationId: 'c1' }, true, true)).toEqual(quiet);
  expect(presentation({ kind: 'call' }, true, true)).toEqual(quiet);
  expect(presentation({ conversationId: 'c1' }, true, false)).toEqual(loud);
  expect(presentation({ conversationId: 'c1' }, false, true)).toEqual(loud);
  expect(presentation({ kind: 'follow' }, true, true)).toEqual(loud);
  expect(presentation({ kind: 'follow', silent: '1' }, true, true)).toEqual({ show: true, sound: false });
});

// Each row gives prefs, changes to the message and the part of the posted notification that
// matters. A counted notice takes its id from the chat, "conv:c1", instead of the message. The
// stream's `kind` means it isn't treated as a chat message, so membership isn't looked up and no
// reply is offered.
describe('a message in the background', () => {
  it.each([
    [
      'as it is',
      {},
      {},
      { id: 'msg:m1', title: 'Ben', body: 'Hello', category: 'message', channel: 'messages' },
    ],
    ['sent silently', {}, { sentSilently: true }, { channel: 'messages_silent', silent: true }],
    ['without a reply, if so set', { notify_inline_reply: false }, {}, { category: undefined }],
    [
      'only counted',
      { notify_bundle_count_only: true },
      {},
      { id: 'conv:c1', title: 'Climbing', body: '3 new messages' },
    ],
    [
      'only counted, without names',
      { notify_bundle_count_only: true, notify_show_sender_name: false },
      {},
      { title: 'Vantiro' },
    ],
    ['of a stream', {}, { data: { kind: 'live', id: 's1' } }, { category: undefined, body: 'Hello' }],
  ] as [string, Partial<UserPrefs>, Partial<LocalMessageNotification>, Partial<PostedNotification>][])(
    'is posted %s',
    async (_, prefs, extra, expected) => {
      phone.prefs = prefs;
      const { showLocalMessageNotification } = await import('@/services/notifications/notifications');
      await showLocalMessageNotification({ ...message, ...extra });
      expect(phone.posted[0]).toMatchObject(expected);
    },
  );

  // A count of 0 gets words without a number, 1 the singular, and whatever is above 99 becomes
  // "99+".
  it.each([
    [0, 'New messages'],
    [1, '1 new message'],
    [150, '99+ new messages'],
  ])('counts %s as "%s"', async (unread, body) => {
    Object.assign(phone, { unread, prefs: { notify_bundle_count_only: true } });
    const { showLocalMessageNotification } = await import('@/services/notifications/notifications');
    await showLocalMessageNotification(message);
    expect(phone.posted[0]?.body).toBe(body);
  });

  // Without a membership the details end before the reply and the count are worked out, so the
  // message goes out under its own id and text although counting is switched on.
  it('is neither counted nor answered by somebody who left the chat', async () => {
    Object.assign(phone, { member: null, prefs: { notify_bundle_count_only: true } });
    const { showLocalMessageNotification } = await import('@/services/notifications/notifications');
    await showLocalMessageNotification(message);
    expect(phone.posted[0]).toMatchObject({ id: 'msg:m1', body: 'Hello', category: undefined });
  });
});

describe('a reply in the notification', () => {
  const reply = {
    id: 'msg:m1',
    date: '1',
    action: 'reply',
    text: ' On my way ',
    data: { conversationId: 'c1' },
  };
  // Gives a second reply time to go out; checked at once, the count could be right merely because
  // the duplicate was still on its way.
  const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

  it('goes out once, also when it comes twice and again after a restart', async () => {
    const opened = vi.fn();
    (await import('@/services/notifications/notifications')).addNotificationResponseListener(opened);
    // Both responses have the key "msg:m1|1|reply", so the listener drops the second before it
    // sends or opens anything.
    phone.respond(reply);
    phone.respond(reply);
    await vi.waitFor(() => expect(phone.sent).toEqual(['On my way']));
    await settled();
    expect(phone.sent).toHaveLength(1);
    expect(opened).toHaveBeenCalledTimes(1);

    // The listener's set of handled keys is gone now. What stops the reply is the same key in the
    // stored list, where it was written before the text went to the outbox.
    vi.resetModules();
    (await import('@/services/notifications/notifications')).addNotificationResponseListener(opened);
    phone.respond(reply);
    await settled();
    expect(phone.sent).toEqual(['On my way']);
  });

  // Trimming leaves nothing, so the sending ends before a mark is written. The callback doesn't
  // depend on the sending and runs anyway.
  it('made of blanks sends nothing, but opens the chat', async () => {
    const opened = vi.fn();
    (await import('@/services/notifications/notifications')).addNotificationResponseListener(opened);
    phone.respond({ ...reply, text: '  ' });
    await vi.waitFor(() => expect(opened).toHaveBeenCalledTimes(1));
    expect(phone.sent).toEqual([]);
    expect(opened).toHaveBeenCalledWith({ conversationId: 'c1' });
  });
});
