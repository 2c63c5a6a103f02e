/*
 * Checks that a chat's row yields only the facts that differ from the state already on screen.
 */
import { expect, test } from 'vitest';
import { createChatStore } from '@/components/chat/open/chatStore';
import { factsOfRow } from './factsOfRow';

const first = createChatStore({ id: 'g', title: 'Choir', convType: 'group' }).getState();
/**
 * A flag missing from the row is read as false, so the state must hold false too, or `policy`
 * would turn up in every result.
 */
const chat = { ...first, policy: { ...first.policy, restrict_saving: false } };
const row = { type: 'group', name: 'Choir', subscribers_visible: true } as const;

test.each([
  ['nothing but a new message', { last_message_preview: 'Hi' }, {}],
  ['a new name', { name: 'Night choir' }, { title: 'Night choir' }],
  [
    'colours',
    { theme_color: '#DB2777' },
    { visuals: { theme_color: '#DB2777', background_image_url: null, bubble_radius: null } },
  ],
  ['announcements only', { announce_only: true }, { adminsOnlyPost: true }],
  ['a description that was removed', { description: null }, {}],
])('%s', (_, change, facts) => expect(factsOfRow(chat, { ...row, ...change })).toEqual(facts));

// For a direct chat the title is left out whatever the row's name holds.
test('a direct chat keeps the name of its partner', () => {
  expect(factsOfRow(chat, { ...row, type: 'dm', name: null })).toEqual({});
});
