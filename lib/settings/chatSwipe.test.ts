/*
 * Feeds `parseChatSwipe` missing, valid, unknown and unparsable text; a side without a known
 * choice gets its default.
 */
import { expect, test } from 'vitest';
import { parseChatSwipe } from '@/lib/settings/chatSwipe';

test.each([
  [null, 'archive', 'pin'],
  ['{"left":"read","right":"none"}', 'read', 'none'],
  ['{"left":"explode"}', 'archive', 'pin'],
  ['not json', 'archive', 'pin'],
])('the stored swipe %s offers %s and %s', (stored, left, right) => {
  expect(parseChatSwipe(stored)).toEqual({ left, right });
});
