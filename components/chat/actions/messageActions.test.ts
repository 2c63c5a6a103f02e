/*
 * Checks which actions a message offers, who may delete for everyone, what moderation allows and
 * how reminder times are counted. The helpers build a plain group chat seen by anna and a text
 * from ben, and each case overrides just the fields it is about. Most tests compare action keys,
 * so labels matter only for unpinning.
 */
import { describe, expect, test, vi } from 'vitest';
import { type ChatMessage, type ChatState, createChatStore } from '@/components/chat/open/chatStore';
import { applyPrefs, getPrefs } from '@/lib/settings/prefs';
import { messageActions } from './messageActions';
import { canDeleteForEveryone, moderationOf } from './messageRights';
import { minutesToTomorrow } from './remindOfMessage';

/**
 * Sent by ben while the chat belongs to anna, so it is somebody else's message unless a case
 * changes the sender.
 */
const message = (more: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm',
  sender_id: 'ben',
  content: 'Hello',
  media_url: null,
  media_type: null,
  media_name: null,
  created_at: '2026-05-01T10:00:00+00:00',
  edited_at: null,
  reply_to_id: null,
  is_forwarded: false,
  ...more,
});

/**
 * A fresh store, whose policy stands for rights that are not known yet; one case below puts that
 * policy back on purpose.
 */
const unread = createChatStore({ id: 'c', convType: 'group' }).getState();
/**
 * Saving is allowed outright here, as otherwise the unknown rights would hold back actions in
 * every test.
 */
const chat = (more: Partial<ChatState> = {}): ChatState => ({
  ...unread,
  policy: { ...unread.policy, restrict_saving: false },
  me: 'anna',
  ...more,
});
const dm = { otherUserId: 'ben', convType: null };
/**
 * An override replaces the policy as a whole, so the other fields have to be spread in again.
 */
const locked = { policy: { ...chat().policy, restrict_saving: true } };

const keys = (state: Partial<ChatState>, one: Partial<ChatMessage>) =>
  messageActions(chat(state), message(one)).map(({ key }) => key);

/** What takes words or pictures out of the chat. */
const TAKES_AWAY = ['forward', 'save', 'share', 'copy', 'select-text', 'copy-url'];

describe('what a message offers', () => {
  test('notes and calls can be copied and deleted only', () => {
    // Compares the full list, so an added action or another order fails too.
    expect(keys({}, { is_system: true })).toEqual(['copy', 'delete']);
    expect(keys(dm, { media_type: 'call', content: '' })).toEqual(['delete']);
  });

  test.each([
    ['somebody else’s while the rights are not known', { ...dm, policy: unread.policy }, {}],
    ['somebody else’s in a protected direct chat', { ...dm, ...locked }, {}],
    ['somebody else’s in a protected group', locked, {}],
    ['a photo to be seen once', {}, { view_once: true, media_type: 'image', media_url: 'x' }],
  ])('%s stays here', (_, state, one) => {
    // Only the keys that take something away must be missing; other actions may still be offered.
    expect(keys(state, one).filter((key) => TAKES_AWAY.includes(key))).toEqual([]);
  });

  test.each([
    ['my own', locked, { sender_id: 'anna' }],
    ['anything, to an admin', { ...locked, isAdmin: true }, {}],
  ])('%s leaves a protected group', (_, state, one) => {
    // Further keys are allowed here, since only these four have to be present.
    expect(keys(state, one)).toEqual(expect.arrayContaining(['forward', 'save', 'share', 'copy']));
  });

  test.each([
    ['a text', { content: 'Hi' }, true],
    ['a photo without words', { content: null, media_type: 'image', media_url: 'x' }, true],
    ['a voice message', { content: '4', media_type: 'audio', media_url: 'x' }, false],
    ['a poll', { content: '📊 Where?' }, false],
    ['a checklist', { content: '☑️ Packing' }, false],
    ['a paid post', { content: '🔒 More' }, false],
    ['what is seen once', { view_once: true, media_type: 'image', media_url: 'x' }, false],
  ])('%s of mine can be edited: %3$s', (_, one, can) => {
    expect(keys({}, { sender_id: 'anna', ...one }).includes('edit')).toBe(can);
    // The same message without the change of sender is ben's, and nobody else's message may be
    // edited.
    expect(keys({}, one)).not.toContain('edit');
  });

  test.each([
    ['a voice message', { media_type: 'audio', media_url: 'x', content: '12' }],
    ['a place', { media_type: 'location', content: '{"lat":1,"lng":2}' }],
  ])('%s has no text to copy or translate', (_, one) => {
    expect(keys({}, one).filter((key) => ['copy', 'translate', 'save-to-journal'].includes(key))).toEqual([]);
  });

  test('nothing is answered or edited where there is no field', () => {
    // The message is anna's own, because ben's would lack "edit" anyway and prove nothing.
    const silenced = keys({ composerKnown: true, adminsOnlyPost: true }, { sender_id: 'anna' });
    expect(silenced.filter((key) => key === 'reply' || key === 'edit')).toEqual([]);
  });

  test('members pin where the chat lets them, and everybody unpins what only they see', () => {
    expect(keys({}, {})).not.toContain('pin');
    expect(keys(dm, {})).toContain('pin');
    expect(keys({ isAdmin: true }, {})).toContain('pin');
    expect(keys({ policy: { ...chat().policy, allow_member_to_pin: true } }, {})).toContain('pin');
    // Shares the id "m" with the message. The chat grants no right to pin, so the offer to unpin
    // can come only from the pin being local.
    const pin = { ...message(), users: null, pinned_at: '', local: true };
    const [unpin] = messageActions(chat({ pins: [pin] }), message()).filter(({ key }) => key === 'pin');
    expect(unpin?.label).toBe('Unpin');
  });

  test('long texts are summed up while help by AI is on', async () => {
    const offers = (length: number) => keys({}, { content: 'x'.repeat(length) }).includes('summarize');
    // The limit itself is not long enough: 600 characters offer nothing, 601 do.
    expect([offers(600), offers(601)]).toEqual([false, true]);
    applyPrefs({ ai_features_enabled: false });
    // The new preference may take a moment to show, so the test waits for it before asking again.
    await vi.waitFor(() => expect(getPrefs().ai_features_enabled).toBe(false));
    expect(keys({}, { content: 'x'.repeat(601) })).not.toContain('summarize');
    // Preferences are shared by the whole module, so the switch is turned back on for whatever
    // runs afterwards.
    applyPrefs({ ai_features_enabled: true });
  });
});

describe('who deletes for everyone', () => {
  // Names somebody other than anna as founder, so that being an admin and being the founder are
  // tested apart.
  const admin = { isAdmin: true, policy: { ...chat().policy, created_by: 'owner' } };
  test.each([
    ['my own', {}, 'anna', true],
    ['a member’s, as a member', {}, 'ben', false],
    ['a member’s, as an admin', admin, 'ben', true],
    ['the founder’s, as an admin', admin, 'owner', false],
    ['my partner’s, whatever I am', { ...dm, isAdmin: true }, 'ben', false],
  ])('%s', (_, state, sender_id, can) => {
    expect(canDeleteForEveryone(chat(state), { sender_id })).toBe(can);
  });

  test('an admin may do more only about one other member', () => {
    const members = [{ id: 'ben', username: 'ben', display_name: null, avatar_url: null, role: 'member' }];
    // All these messages have the same id, as only their senders count here.
    const of = (...senders: string[]) =>
      moderationOf(
        chat({ ...admin, members }),
        senders.map((sender_id) => message({ sender_id })),
      );
    // Two messages by one sender are still one member; with no display name, the username serves.
    expect(of('ben', 'ben')).toEqual({ senderId: 'ben', senderName: 'ben', canRemove: true });
    expect(of('ben', 'clara')).toBeNull();
    expect(of('anna')).toBeNull();
    // Clara isn't in the member list: there is still a result, but she can't be removed.
    expect(of('clara')?.canRemove).toBe(false);
  });
});

// Months count from 0, so 4 is May. From 23:59 it is 1 minute to midnight and 540 more to nine,
// which makes 541. From 8:30 it is 930 and 540, which makes 1470: nine o'clock on the same day,
// half an hour off, is not meant.
test.each([
  [new Date(2026, 4, 1, 23, 59), 541],
  [new Date(2026, 4, 1, 8, 30), 1470],
])('tomorrow at nine, seen from %s', (now, minutes) => expect(minutesToTomorrow(now)).toBe(minutes));
