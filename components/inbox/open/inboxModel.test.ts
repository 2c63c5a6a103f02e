import { describe, expect, test } from 'vitest';
import {
  type Arrival,
  activeTab,
  changeRow,
  chatParams,
  countMessage,
  countTabs,
  describeRow,
  inboxTabs,
  isSame,
  keepSame,
  type ListStates,
  livePreviewText,
  NO_STATE,
  onlinePeople,
  shownRows,
  takeMessage,
  withArrivals,
} from '@/components/inbox/open/inboxModel';
import type { ConversationType, InboxItem } from '@/queries/chat/conversations';
import type { LiveMessage } from '@/queries/inbox/inbox';

const ME = 'me';
const person = (id: string, name = id) => ({
  user_id: id,
  role: 'member',
  users: { id, display_name: name, username: id, avatar_url: null },
});

interface Wanted extends Partial<Omit<InboxItem, 'conversation'>> {
  type?: ConversationType;
  at?: string | null;
  preview?: string;
  members?: ReturnType<typeof person>[];
}

/** A chat named after its id. Times are minutes of one hour. */
function chat(id: string, { type = 'group', at = '00', preview = 'before', members, ...more }: Wanted = {}) {
  const item = {
    conversation: {
      id,
      type,
      name: type === 'dm' ? null : id,
      last_message_at: at && `T${at}`,
      last_message_preview: preview,
      last_message_sender_id: null,
      conv_members: members ?? [person(ME), person('ben', 'Ben Arthur Okafor')],
    },
    pinned_at: null,
    folder_id: null,
    marked_unread: false,
    isUnread: false,
    isMuted: false,
    isPinned: !!more.pinned_at,
    isArchived: false,
    hasUnreadMention: false,
    ...more,
  };
  return item as unknown as InboxItem;
}

const message = (conversation_id: string, at: string, more: Partial<LiveMessage> = {}): LiveMessage => ({
  id: `${conversation_id}-${at}`,
  conversation_id,
  created_at: `T${at}`,
  sender_id: 'ben',
  is_system: false,
  media_type: null,
  media_url: null,
  content: 'Hello',
  ...more,
});
const arrival = (conversation: string, at: string, counts = true): Arrival => ({
  message: message(conversation, at),
  counts,
});
const ids = (rows: InboxItem[]) => rows.map((row) => row.conversation.id).join(' ');
const extras = { userId: ME, aliases: {}, labels: [], links: {}, locked: [], priority: [] };

describe('a message that arrives live', () => {
  test.each<[string, Partial<LiveMessage>]>([
    ['📎 File', { media_type: 'file', media_url: 'u', content: 'a caption' }],
    ['🎤 Voice message', { media_type: 'audio', content: '12' }],
    ['📹 Video', { media_type: 'video', media_url: 'u' }],
    ['📍 Live location', { media_type: 'location', content: '{"live":"x"}' }],
    ['📍 Location', { media_type: 'location', content: '{"lat":1,"label":"live music"}' }],
    ['👤 Contact', { media_type: 'contact', content: '{}' }],
    ['📷 Photo', { media_type: 'image', media_url: 'u', content: 'a caption' }],
    ['x'.repeat(80), { content: 'x'.repeat(200) }],
    ['x'.repeat(79), { content: `${'x'.repeat(79)}🌻` }],
    ['', { content: null }],
  ])('reads %j in the list', (text, more) => {
    expect(livePreviewText(message('a', '01', more))).toBe(text);
  });

  const saved = chat('saved', { type: 'saved', at: null });
  const old = chat('old', { pinned_at: 'T05' });
  const rows = [
    saved,
    chat('new', { pinned_at: 'T10' }),
    old,
    chat('a', { at: '09' }),
    chat('b', { at: '08' }),
  ];
  test.each([
    ['an ordinary chat, below the pinned ones', 'b', 'saved new old b a'],
    ['the older of two pinned chats, above the other', 'old', 'saved old new a b'],
    ['the saved chat, which stays first', 'saved', 'saved new old a b'],
    ['a chat that isn’t listed, which changes nothing', 'elsewhere', 'saved new old a b'],
  ])('moves %s', (_, id, order) => {
    expect(ids(takeMessage(rows, arrival(id, '20')))).toBe(order);
  });

  test('lifts a pinned chat only until the list is read anew', () => {
    expect(ids(withArrivals(takeMessage(rows, arrival('old', '20')), []))).toBe('saved new old a b');
  });

  test('makes the row unread unless it is my own or the chat is open', () => {
    const take = (row: InboxItem, counts: boolean) => takeMessage([row], arrival('a', '20', counts))[0];
    expect(take(chat('a'), true)).toMatchObject({
      isUnread: true,
      conversation: { last_message_at: 'T20', last_message_preview: 'Hello', last_message_sender_id: 'ben' },
    });
    expect(take(chat('a', { isUnread: true }), false)?.isUnread).toBe(false);
    expect(take(chat('a', { isUnread: true, marked_unread: true }), false)?.isUnread).toBe(true);
  });

  test.each(['09', '10'])('changes nothing when the row is as new already (%s)', (at) => {
    const known = [chat('b', { at: '11' }), chat('a', { at: '10' })];
    expect(takeMessage(known, arrival('a', at))).toBe(known);
  });

  test('is put on top of a page that was asked for before it came', () => {
    const page = [chat('b', { at: '09' }), chat('a', { at: '08' })];
    expect(ids(withArrivals(page, [arrival('b', '09'), arrival('a', '10')]))).toBe('a b');
  });
});

describe('unread messages', () => {
  const counted = (...arrivals: Arrival[]) =>
    arrivals.reduce<ListStates>(
      countMessage,
      new Map([['a', { ...NO_STATE, unread: 3, reactions: 1, removed: true, countedTo: 'T10' }]]),
    );

  test('are counted on top of the backend’s number, each once', () => {
    expect(counted(arrival('a', '10'), arrival('a', '11'), arrival('a', '12')).get('a')).toMatchObject({
      unread: 5,
      reactions: 1,
      removed: false,
    });
    expect(counted(arrival('new', '01')).get('new')?.unread).toBe(1);
  });

  test('are not raised by what I write or see, which still brings a hidden preview back', () => {
    expect(counted(arrival('a', '11', false)).get('a')).toMatchObject({ unread: 3, removed: false });
    expect(counted(arrival('new', '01', false)).has('new')).toBe(false);
  });
});

test('rows that say the same stay the same, so that only others are drawn again', () => {
  const before = [chat('a'), chat('b')];
  const id = (row: InboxItem) => row.conversation.id;
  expect(keepSame(before, structuredClone(before), id)).toBe(before);
  const next = keepSame(before, [chat('b', { isMuted: true }), chat('a')], id);
  expect(next[1]).toBe(before[0]);
  expect(next[0]?.isMuted).toBe(true);
  expect(isSame({ list: [1, { deep: null }] }, { list: [1, { deep: null }] })).toBe(true);
  expect(isSame({ a: undefined }, { b: 1 })).toBe(false);
  expect(isSame([], {})).toBe(false);
});

test('a change of my own shows at once, in the list where it belongs', () => {
  const lists = {
    main: [chat('a', { at: '02' }), chat('b', { at: '01' })],
    archive: [chat('c', { isArchived: true })],
  };
  expect(ids(changeRow(lists, 'b', { pinned_at: 'T03', isPinned: true }).main)).toBe('b a');
  const { main, archive } = changeRow(lists, 'a', { isArchived: true });
  expect([ids(main), ids(archive)]).toEqual(['b', 'a c']);
});

describe('tabs', () => {
  const label = { id: 'work', name: 'Work', color: null, position: 0, created_at: '' };
  const notes = { ...extras, labels: [label], links: { team: ['work'], quiet: ['work'] } };
  const folders = [{ id: 'f', name: 'Family', position: 0, emoji: '🏠', color: '#123456' }];
  const rows = [
    chat('saved', { type: 'saved', isUnread: true }),
    chat('team', { isUnread: true }),
    chat('ann', {
      type: 'dm',
      isUnread: true,
      folder_id: 'f',
      members: [person('ann', 'Ann Lee'), person(ME)],
    }),
    chat('quiet', { isUnread: true, isMuted: true }),
    chat('gone', { isUnread: true }),
    chat('news', { type: 'channel' }),
  ];
  const states: ListStates = new Map([['gone', { ...NO_STATE, removed: true }]]);

  test('count unread chats that ask for attention', () => {
    const tabs = inboxTabs(folders, notes, countTabs(rows, states, notes));
    expect(tabs.map(({ key, label, count }) => `${key} ${label} ${count}`)).toEqual([
      'all All 2',
      'unread Unread 2',
      'groups Groups 1',
      'dms DMs 1',
      'folder:f 🏠 Family 1',
      'label:work Work 1',
    ]);
    expect(activeTab({ base: 'dms', place: 'label:work' }, tabs)).toBe('label:work');
    expect(activeTab({ base: 'dms', place: 'label:deleted' }, tabs)).toBe('dms');
  });

  const context = { me: ME, states, extras: { ...notes, aliases: { news: 'Ferry times' } } };
  test.each([
    ['all', '', false, 'team ann quiet news'],
    ['all', '', true, 'team ann news'],
    ['unread', '', false, 'team ann quiet'],
    ['groups', '', false, 'team quiet'],
    ['dms', '', false, 'ann'],
    ['folder:f', '', false, 'ann'],
    ['label:work', '', false, 'team quiet'],
    // A search looks everywhere, by name and by nickname.
    ['dms', ' QUI ', true, 'quiet'],
    ['dms', 'lee', false, 'ann'],
    ['groups', 'ferry', false, 'news'],
    ['all', 'messages', false, 'saved'],
    ['all', 'gone', false, ''],
  ])('%s, searching %j, without muted ones: %s', (tab, query, hideMuted, expected) => {
    expect(ids(shownRows(rows, { query, hideMuted }, tab, context))).toBe(expected);
  });
});

describe('what a row says of its newest message', () => {
  const last = (senderId: string | null, more = {}) => ({ senderId, system: false, read: false, ...more });
  const describe = (item: InboxItem, meta = last('ben'), more = {}, notes = extras) => {
    const state = { ...NO_STATE, ...more };
    const { senderName, tick } = describeRow(item, { me: ME, state, extras: notes, last: meta, draft: 'x' });
    return [senderName, tick];
  };
  const dm = chat('d', { type: 'dm' });
  test.each([
    ['somebody in a group, by the first name', describe(chat('g')), ['Ben', null]],
    ['somebody who has left', describe(chat('g'), last('gone')), [null, null]],
    ['me in a group', describe(chat('g'), last(ME)), ['You', 'sent']],
    ['me, read by the other', describe(dm, last(ME, { read: true })), [null, 'read']],
    ['the app', describe(chat('g'), last(ME, { system: true })), [null, null]],
    ['me in a channel', describe(chat('c', { type: 'channel' }), last(ME)), [null, null]],
    [
      'a message that is hidden from me',
      describe(chat('g'), last(ME), { previewHidden: true }),
      [null, null],
    ],
    [
      'a chat with a PIN',
      describe(chat('g'), last(ME), {}, { ...extras, locked: ['g'] as never }),
      [null, null],
    ],
  ])('%s', (_, said, expected) => expect(said).toEqual(expected));

  test('a chat with a PIN keeps its draft to itself', () => {
    const notes = { ...extras, locked: ['g'] };
    const row = { me: ME, state: undefined, last: undefined, draft: 'secret' };
    expect(describeRow(chat('g'), { ...row, extras: notes }).draft).toBeUndefined();
    expect(describeRow(chat('g'), { ...row, extras }).draft).toBe('secret');
  });
});

test('a chat opens under its own name, a direct one with the partner', () => {
  expect(chatParams(chat('d', { type: 'dm' }), ME)).toEqual({
    id: 'd',
    title: 'Ben Arthur Okafor',
    otherUserId: 'ben',
  });
  expect(chatParams(chat('d', { type: 'dm', members: [person(ME)] }), ME).otherUserId).toBe('');
  expect(chatParams(chat('g'), ME)).toEqual({ id: 'g', title: 'g', convType: 'group' });
});

test('people who are online are listed once, in the order of the chats', () => {
  const rows = [chat('1', { type: 'dm' }), chat('2'), chat('3', { type: 'dm' })];
  expect(onlinePeople(rows, new Set(['ben', 'ann', ME]), ME)).toEqual([
    { id: 'ben', name: 'Ben Arthur Okafor', avatarUrl: null },
  ]);
});
