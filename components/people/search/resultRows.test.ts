/*
 * Checks the order and presence of result rows, and the writer's name put before a message's text.
 * Both tables start from a fixed base and override only what a case is about.
 */
import { expect, test } from 'vitest';
import type { MessageSearchHit } from '@/queries/chat/search';
import { hitText, resultRows } from './resultRows';

const HIT: MessageSearchHit = {
  id: 'm',
  conversation_id: 'c',
  conv_type: 'group',
  chat_title: 'Choir',
  sender_id: 'ben',
  sender_name: 'Ben',
  other_user_id: null,
  content: 'Hi',
  created_at: '2026-01-01T00:00:00Z',
};
const BEN = { id: 'ben', username: 'ben', display_name: null, avatar_url: null, boosted: false };
/**
 * An answered search without any match. Spreading a case over it changes just the named fields, so
 * `{}` means that nothing was found.
 */
const NOTHING = {
  isSearch: true,
  searching: false,
  awaitsMessages: false,
  hasFailed: false,
  people: [],
  chats: [],
  messages: [],
};

test.each([
  ['nothing at all', {}, 'all', []],
  [
    'only a person',
    { people: [BEN] },
    'all',
    ['People', 'person', 'Messages', 'kinds', 'No messages match.'],
  ],
  ['nothing of a kind', {}, 'dm', ['Messages', 'kinds', 'No messages match in private chats.']],
  [
    'a newer search under way',
    { people: [BEN], messages: [HIT], searching: true },
    'all',
    ['People', 'person'],
  ],
  ['a kind on its way', { awaitsMessages: true }, 'dm', ['Messages', 'kinds']],
  ['a failure', { hasFailed: true }, 'dm', ['Messages', 'kinds']],
  ['a hit on two pages', { messages: [HIT, HIT] }, 'all', ['Messages', 'kinds', 'message']],
] as const)('the list with %s', (_, search, kind, rows) => {
  const shown = resultRows({ ...NOTHING, ...(search as object) }, kind);
  // Rows that carry text are compared by that text and the others by kind, so headings and notes
  // are checked word for word.
  expect(shown.map((row) => ('text' in row ? row.text : row.kind))).toEqual(rows);
});

// The reader is `me` throughout, so `ben` stands for somebody else's message.
test.each([
  ['group', 'ben', 'Ben: Hi'],
  ['group', 'me', 'You: Hi'],
  ['dm', 'me', 'You: Hi'],
  ['dm', 'ben', 'Hi'],
  ['channel', 'me', 'Hi'],
  ['saved', 'me', 'Hi'],
] as const)('a hit in a %s by %s reads %s', (conv_type, sender_id, text) => {
  expect(hitText({ ...HIT, conv_type, sender_id }, 'me')).toBe(text);
});
