/*
 * Checks what a visit holds after live events reach a message that a delivery has already listed.
 * Each case builds a fresh store with that single message, feeds in a live row or a deletion, and
 * reads the state back.
 */
import { expect, test } from 'vitest';
import { takeDeletion, takeDelivery, takeMessage } from './arrivals';
import { type ChatMessage, createChatStore } from './chatStore';
import { beginVisit } from './visit';

const SENT_AT = '2026-05-01T10:00:00+00:00';

/** A chat in which my text is listed since the backend took it; its live row is still to come. */
function afterDelivery() {
  const visit = beginVisit(createChatStore({ id: 'c' }));
  takeDelivery(visit, {
    id: 'm',
    conversationId: 'c',
    senderId: 'anna',
    content: 'Hello',
    replyToId: null,
    status: 'queued',
    createdAt: SENT_AT,
    serverCreatedAt: SENT_AT,
  });
  return visit;
}

test.each([{ expires_at: '2026-05-02T10:00:00+00:00' }, { expire_after_read_seconds: 5 }])(
  'my own text learns from its live row that it disappears: %o',
  async (end) => {
    const visit = afterDelivery();
    const row: ChatMessage = { ...visit.get().messages[0]!, ...end };
    // The id is already listed, so the row's end is merged into the held message and the answer is
    // false before any query for sender, poll or quote.
    expect(await takeMessage(visit, row)).toBe(false);
    expect(visit.get().messages).toMatchObject([end]);
  },
);

test('a message that is deleted leaves the selection', () => {
  const visit = afterDelivery();
  visit.set({ selecting: true, selectedIds: new Set(['m']) });
  takeDeletion(visit, 'm');
  expect(visit.get()).toMatchObject({ messages: [], selecting: false });
});
