/*
 * Checks how a message is sorted into bubble parts and how its corners are rounded. Each row of
 * the table lays a few changes over one plain text message and compares only the parts it names,
 * so it says nothing about the others. A separate test pins the four radii of one's own bubble.
 */
import { expect, test } from 'vitest';
import { type BubbleFacts, bubbleCorners, bubbleParts } from './bubbleLayout';

/**
 * An incoming text without extras. A row that sets no `content` keeps 'hello', which is how the
 * file gets its caption.
 */
const facts: BubbleFacts = {
  mediaType: null,
  mediaUrl: null,
  content: 'hello',
  isMine: false,
  viewOnce: false,
  viewed: false,
  hasPoll: false,
  hasReply: false,
  isForwarded: false,
  showsForwardCount: false,
  hasThread: false,
  hasLook: false,
  emojiCount: 0,
};
/**
 * The null matters: with 'hello' left in place the photo would have a caption, and its time would
 * be 'inline' instead of 'overlay'.
 */
const photo = { mediaType: 'image', mediaUrl: 'https://a/b.jpg', content: null };

// A link moves the time of a plain text to 'card', yet leaves it 'inline' under a photo, because
// `bubbleParts` applies that rule only without a picture.
test.each<[string, Partial<BubbleFacts>, Partial<ReturnType<typeof bubbleParts>>]>([
  ['a text ends with its time', {}, { text: true, meta: 'inline' }],
  ['a text with an Arabic letter', { content: 'hi م' }, { meta: 'card' }],
  ['a text with a link', { content: 'see HTTPS://a.bc' }, { meta: 'card' }],
  ['two emoji', { content: '😀😀', emojiCount: 2 }, { jumbo: 2, meta: 'bare' }],
  ['two emoji as a reply', { emojiCount: 2, hasReply: true }, { jumbo: 2, meta: 'card' }],
  ['a look', { hasLook: true, emojiCount: 1 }, { look: true, jumbo: 0, meta: 'card' }],
  ['a photo', photo, { media: 'photo', text: false, meta: 'overlay' }],
  ['a photo with a thread', { ...photo, hasThread: true }, { meta: 'card' }],
  ['a photo with a caption and link', { ...photo, content: 'x http://a' }, { text: true, meta: 'inline' }],
  ['a view-once photo to open', { ...photo, viewOnce: true }, { closedMedia: true, media: null }],
  ['my view-once photo', { ...photo, viewOnce: true, isMine: true }, { closedMedia: false, media: 'photo' }],
  [
    'my view-once photo, opened',
    { ...photo, viewOnce: true, isMine: true, viewed: true },
    { closedMedia: true, media: null },
  ],
  ['a voice message', { mediaType: 'audio', mediaUrl: 'x', content: '12' }, { media: 'audio', text: false }],
  ['a file with a caption', { mediaType: 'file', mediaUrl: 'x' }, { media: 'file', text: true, jumbo: 0 }],
  ['a contact', { mediaType: 'contact', content: '{"name":"A"}' }, { media: 'contact', text: false }],
  ['a checklist', { content: '☑️ Trip' }, { media: 'checklist', text: false, meta: 'card' }],
  ['a poll', { content: '📊 When?', hasPoll: true }, { media: 'poll', text: false }],
  ['a paid post', { content: '🔒 Teaser' }, { paid: true, text: true, meta: 'card' }],
  ['nothing at all', { content: '  ' }, { text: false, meta: 'card' }],
])('%s', (_name, change, parts) => expect(bubbleParts({ ...facts, ...change })).toMatchObject(parts));

test('the corners on the sender’s side follow the run', () => {
  // Without a style or radius the full radius is 16. Not being first makes the top right min(16,
  // 6) = 6, and the tail makes the bottom right 4, whatever `last` says.
  const corners = bubbleCorners({ isMine: true, first: false, last: true, hasTail: true });
  expect(corners).toEqual({
    borderTopLeftRadius: 16,
    borderTopRightRadius: 6,
    borderBottomLeftRadius: 16,
    borderBottomRightRadius: 4,
  });
});
