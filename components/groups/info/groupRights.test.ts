/*
 * Pins down who may do what in a group by running the rules on made-up states. One owner, two
 * admins and a plain member are set up once, and `group` turns them into a full state as one of
 * them sees it. The table rows then vary the viewer, the people present or a few chat settings.
 * Nothing is rendered.
 */
import { expect, test } from 'vitest';
import type { GroupChat } from '@/queries/groups/groupInfo';
import { groupRights, inOrder, leaveQuestion, memberRights } from './groupRights';
import { createGroupStore, type GroupState } from './groupStore';

const person = (user_id: string, role = 'member', joined_at = '2026-01-01') => ({
  user_id,
  role,
  joined_at,
  users: null,
});
const OWNER = person('owner', 'admin');
const ADMIN = person('admin', 'admin');
const OTHER_ADMIN = person('other', 'admin');
const MEMBER = person('member');
const EVERYBODY = [OWNER, ADMIN, OTHER_ADMIN, MEMBER];

/**
 * Starts from a real blank store, so fields a case doesn't name keep their defaults, and then
 * overrides `me`, whatever the session held. `myRole` is looked up in `members`, so the two cannot
 * disagree; a viewer missing from the list counts as 'member'. `chat` is spread last and can
 * replace the type or the owner.
 */
function group(me: string, members = EVERYBODY, chat: Partial<GroupChat> = {}): GroupState {
  const state = createGroupStore('g', undefined, async () => {}).getState();
  return {
    ...state,
    me,
    members,
    myRole: members.find(({ user_id }) => user_id === me)?.role ?? 'member',
    chat: { ...state.chat, type: 'group', created_by: 'owner', ...chat },
  };
}
const without = (...gone: string[]) => EVERYBODY.filter(({ user_id }) => !gone.includes(user_id));

/**
 * The last column lists the allowed deeds in the key order of `memberRights`: tag, role, remove.
 * An empty string means nothing is allowed.
 */
const deeds: [string, GroupState, typeof OWNER, string][] = [
  ['the owner with an admin', group('owner'), ADMIN, 'tag role remove'],
  ['the owner with a member', group('owner'), MEMBER, 'tag role remove'],
  ['an admin with the owner', group('admin'), OWNER, 'tag'],
  ['an admin with another admin', group('admin'), OTHER_ADMIN, 'tag'],
  ['an admin with a member', group('admin'), MEMBER, 'tag remove'],
  [
    'an admin with another once the owner has left',
    group('admin', without('owner')),
    OTHER_ADMIN,
    'tag role remove',
  ],
  ['a member with anybody', group('member'), ADMIN, ''],
  ['a member with themselves', group('member'), MEMBER, ''],
  ['a member who may choose a tag', group('member', EVERYBODY, { member_tags_self: true }), MEMBER, 'tag'],
  [
    'a member whose tag an admin set',
    {
      ...group('member', EVERYBODY, { member_tags_self: true }),
      tags: { member: { tag: 'Chef', admin: true } },
    },
    MEMBER,
    '',
  ],
];
test.each(deeds)('what %s may do', (_, state, member, allowed) => {
  // A refused deed maps to an empty array, which `flatMap` drops: tag true, role false, remove
  // true gives 'tag remove'.
  const rights = Object.entries(memberRights(state, member));
  expect(rights.flatMap(([deed, may]) => (may ? deed : [])).join(' ')).toBe(allowed);
});

test.each([
  ['member', {}, true],
  ['member', { can_add_members: 'admins' }, false],
  ['member', { disable_member_invites: true }, false],
  ['member', { join_requires_approval: true }, false],
  ['admin', { can_add_members: 'admins' }, true],
  ['admin', { type: 'channel' }, false],
] as const)('%s adds people with %o: %s', (me, chat, may) => {
  expect(groupRights(group(me, EVERYBODY, chat)).addsMembers).toBe(may);
});

// The message and the button are decided separately: an owner with no other admin still reads the
// owner's text but has to press 'Leave anyway'.
test.each([
  ['owner', EVERYBODY, {}, /^You own/, 'Leave'],
  ['owner', [OWNER, MEMBER], {}, /^You own/, 'Leave anyway'],
  ['admin', [ADMIN, MEMBER], {}, /^You are the last admin/, 'Leave anyway'],
  ['member', EVERYBODY, {}, /messages from this group/, 'Leave'],
  ['owner', [OWNER], { type: 'channel' }, /posts from this channel/, 'Unsubscribe'],
] as const)('what leaving means for %s of %o', (me, members, chat, message, confirm) => {
  // The copy turns the readonly tuples made by `as const` into the mutable array that `group`
  // takes.
  const question = leaveQuestion(group(me, [...members], chat));
  expect(question.message).toMatch(message);
  expect(question.confirm).toBe(confirm);
});

test('the owner comes first, then admins, then people as they came', () => {
  // Joined a year before the admin, yet expected after them: role outranks the date.
  const early = person('early', 'member', '2025-01-01');
  expect(inOrder([MEMBER, ADMIN, early, OWNER], 'owner').map(({ user_id }) => user_id)).toEqual([
    'owner',
    'admin',
    'early',
    'member',
  ]);
});
