/*
 * Checks how a membership row becomes an inbox item and how a chat gets its name. Both functions
 * are called directly, with tables of cases and a fixed present of 10:30, so neither the clock nor
 * the backend plays a part.
 */
import { describe, expect, it, vi } from 'vitest';
import { getConvDisplayName, type MembershipRow, toInboxItem } from '@/queries/chat/conversations';

// Vitest lifts this above the imports, so loading the queries creates no client.
vi.mock('@/lib/backend/supabase', () => ({}));

/**
 * Times are compared as text, so minutes need two digits: unpadded, '5' would sort after '30'.
 */
const at = (minute: number) => `2026-05-01T10:${String(minute).padStart(2, '0')}:00.5+00:00`;

/**
 * Without `last` the chat has no messages. The member list is a new array each time because
 * `toInboxItem` may push into it.
 */
function row(mine: Partial<MembershipRow>, last?: { at: number; by: string }): MembershipRow {
  return {
    conversation_id: 'c',
    role: 'admin',
    last_read_at: null,
    seen_at: null,
    muted_until: null,
    pinned_at: null,
    archived_at: null,
    last_mention_at: null,
    marked_unread: false,
    folder_id: null,
    wallpaper: null,
    ...mine,
    conversations: {
      type: 'dm',
      conv_members: [] as unknown,
      last_message_at: last ? at(last.at) : null,
      last_message_sender_id: last?.by ?? null,
    } as MembershipRow['conversations'],
  };
}

describe('a chat is unread', () => {
  // `seen_at` wins over `last_read_at`: a message at 5 is unread with 3 seen, even though 9 is the
  // position others see. A message at exactly my position counts as read.
  it.each([
    ['when somebody wrote and I never looked', {}, { at: 5, by: 'other' }, true],
    ['not by my own message', {}, { at: 5, by: 'me' }, false],
    ['not without messages', {}, undefined, false],
    ['when I marked it so', { marked_unread: true }, { at: 5, by: 'me' }, true],
    [
      'after my own position, though others see a later one',
      { seen_at: at(3), last_read_at: at(9) },
      { at: 5, by: 'other' },
      true,
    ],
    ['not up to my own position', { seen_at: at(5), last_read_at: null }, { at: 5, by: 'other' }, false],
    [
      'after what others see, while I have no own position',
      { last_read_at: at(4) },
      { at: 5, by: 'other' },
      true,
    ],
  ])('%s', (_, mine, last, expected) => {
    expect(toInboxItem(row(mine, last), 'me', at(30))!.isUnread).toBe(expected);
  });
});

// A mute ending at 30 is over at 30, since the comparison is strict. Muting does not hide a
// mention: 5 is after 4 and stays unread.
it.each([
  ['muted until later', { muted_until: at(31) }, { isMuted: true }],
  ['muted until now', { muted_until: at(30) }, { isMuted: false }],
  ['muted for ever', { muted_until: '2126-04-07T10:00:00+00:00' }, { isMuted: true }],
  [
    'mentioned in a muted chat',
    { muted_until: at(31), last_mention_at: at(5), seen_at: at(4) },
    { hasUnreadMention: true },
  ],
  ['mentioned and read', { last_mention_at: at(5), seen_at: at(6) }, { hasUnreadMention: false }],
  ['pinned and archived', { pinned_at: at(1), archived_at: at(2) }, { isPinned: true, isArchived: true }],
])('%s', (_, mine, expected) => expect(toInboxItem(row(mine), 'me', at(30))).toMatchObject(expected));

// The list starts empty, so my entry is added with the role from the membership row.
it('knows my role also in a group too large to list', () => {
  expect(toInboxItem(row({}), 'me', at(30))!.conversation.conv_members).toEqual([
    { user_id: 'me', role: 'admin', users: null },
  ]);
});

const person = (display_name: string | null, username: string | null = null) => [
  { user_id: 'me', users: { display_name: 'Me', username: 'me' } },
  { user_id: 'other', users: { display_name, username } },
];

// An empty group name stays empty, because only a missing one is replaced. A direct chat tries
// display name, then username, then 'Member'.
it.each([
  [{ type: 'saved', name: null, conv_members: [] }, 'Saved Messages'],
  [{ type: 'group', name: null, conv_members: [] }, 'Group'],
  [{ type: 'channel', name: null, conv_members: [] }, 'Channel'],
  [{ type: 'group', name: '', conv_members: [] }, ''],
  [{ type: 'dm', name: null, conv_members: person('éva') }, 'éva'],
  [{ type: 'dm', name: null, conv_members: person(null, 'zoe') }, 'zoe'],
  [{ type: 'dm', name: null, conv_members: person(null) }, 'Member'],
  [{ type: 'dm', name: null, conv_members: [] }, 'Member'],
])('%o is called "%s"', (conversation, name) => expect(getConvDisplayName(conversation, 'me')).toBe(name));
