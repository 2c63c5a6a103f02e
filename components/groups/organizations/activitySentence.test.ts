/*
 * Reads four activity entries as the user 'me': an invitation, a join, a removal with no actor and
 * an unknown target, and an action that has no sentence of its own.
 */
import { expect, test } from 'vitest';
import { activitySentence } from './activitySentence';

const people = { b: { id: 'b', username: 'ben', display_name: null, avatar_url: null } };

test.each([
  ['invited', 'b', 'me', 'ben invited you as an admin'],
  ['joined', 'b', 'me', 'You joined'],
  ['removed', null, 'gone', 'Someone removed Member'],
  ['logo_changed', 'me', null, 'You: logo changed'],
])('%s by %s', (action, actor_id, target, sentence) => {
  const entry = { id: '1', action, actor_id, target, metadata: { role: 'admin' }, created_at: '' };
  expect(activitySentence(entry, 'me', people)).toBe(sentence);
});
