/*
 * Checks the finished sentences rather than the tables behind them: each case builds an entry,
 * runs it through `auditSentence` and compares the text. The first table covers actions and
 * missing people, the second the wording of settings. The last test looks at the parts themselves,
 * since plain text can't show which names can be opened.
 */
import { expect, test } from 'vitest';
import type { AuditEntry } from '@/queries/groups/auditLog';
import { auditSentence, describeAudit } from './describeAudit';

/**
 * Anna does something to Ben in a channel unless `more` says otherwise; it is spread last, so it
 * wins over every default.
 */
const entry = (action: string, meta: AuditEntry['meta'], more: Partial<AuditEntry> = {}): AuditEntry => ({
  ...{ id: 1, at: '2026-03-05T10:00:00Z', action, category: 'members', conv_type: 'channel', meta },
  ...{ actor_id: 'a', actor_name: 'Anna', actor_avatar: null },
  ...{ target_id: 'b', target_name: 'Ben', target_avatar: null, ...more },
});
/**
 * Takes away only the id. The name Anna stays in the entry, so these cases also prove that a name
 * without an id is not used.
 */
const NOBODY = { actor_id: null };

// The odd values are deliberate cases: 'soon' is no date and gives no end, the text '12' still
// counts as a number, and the last action is unknown and is told by its own name.
test.each([
  [entry('member_added', { actor_gone: true }, NOBODY), 'Ben was added to the channel'],
  [entry('member_removed', { actor_gone: true }, NOBODY), 'Deleted account removed Ben'],
  [entry('member_removed', {}, NOBODY), 'Ben was removed from the channel'],
  [entry('member_left', { reason: 'account_deleted' }), 'A member deleted their account'],
  [entry('member_left', {}, { target_id: null }), 'Anna left the channel'],
  [entry('member_banned', { expires_at: 'soon' }), 'Anna banned Ben'],
  [entry('admin_demoted', {}, { target_id: 'a' }), 'Anna stepped down as admin'],
  [entry('member_tagged', { tag: ' ' }, { target_name: null }), 'Anna tagged A member as “”'],
  [entry('messages_deleted', { count: 0 }), 'Anna deleted a message from Ben'],
  [entry('messages_deleted', { count: '12' }), 'Anna deleted 12 messages from Ben'],
  [entry('live_ended', {}, NOBODY), 'The live chat ended'],
  [entry('pin_id_changed', {}), 'Anna pin ID changed'],
])('%# reads well', (logged, sentence) => expect(auditSentence(logged)).toBe(sentence));

// 3599, one second short of an hour, stays in seconds, while 604_800 is 7 × 86_400 and reads as a
// week.
test.each([
  ['slow_mode_seconds', 0, 'turned off slow mode'],
  ['slow_mode_seconds', 90, 'set slow mode to 90 seconds'],
  ['disappearing_after_seconds', 3599, "set messages to disappear 3599 seconds after they're read"],
  ['disappearing_after_seconds', 604_800, 'set messages to disappear after 1 week'],
  ['can_add_members', 'admins', 'allowed only admins to add members'],
  ['can_edit_info', 'all', 'let everyone edit the channel info'],
  ['member_list_visibility', 'hidden', 'set who sees the member list to nobody'],
  ['invite_token_expires_at', undefined, 'set the invite link to never expire'],
  ['is_public', false, 'made the channel private'],
  ['new_thing', false, 'turned off new thing'],
])('%s becomes %s', (setting, value, words) =>
  expect(auditSentence(entry('setting_changed', { setting, new: value }, NOBODY))).toBe(`Vantiro ${words}`),
);

test('only names of people who are there can be opened', () => {
  // Carl's name comes from `meta`, as the entry has no actor id to go with it.
  const logged = entry('member_warned', { actor_gone: true, actor_name: 'Carl', reason: 'Spam' }, NOBODY);
  expect(describeAudit(logged)).toMatchObject({
    parts: [{ userId: null, name: 'Carl' }, ' warned ', { userId: 'b', name: 'Ben' }],
    detail: 'Spam',
  });
});
