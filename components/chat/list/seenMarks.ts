import { userNotes } from '@/lib/user/notes';
import { onUserChange, userKv } from '@/lib/user/userStore';

/** The newest message of each chat that was on this phone's screen; the backend's read position can lag behind. */

const keyOf = (conversationId: string) => `tolvek:seen:${conversationId}`;
const marks = new Map<string, number>();

onUserChange(() => marks.clear());

/** Moves the mark forward to just after a message; never back. */
export function noteSeen(conversationId: string, createdAt: string): void {
  const mark = Date.parse(createdAt) + 1;
  if (Number.isNaN(mark) || (marks.get(conversationId) ?? 0) >= mark) return;
  marks.set(conversationId, mark);
  // Memory has it; after a restart the backend's position serves.
  store(conversationId, mark).catch(() => {});
}

async function store(conversationId: string, mark: number) {
  const stored = await readSeenMark(conversationId);
  if (stored && Date.parse(stored) >= mark) return;
  await userKv.setItem(keyOf(conversationId), new Date(mark).toISOString());
}

export const readSeenMark = (conversationId: string): Promise<string | null> =>
  userNotes.read(keyOf(conversationId));

/** For when messages are made unread again: the backend's position then counts alone. */
export async function forgetSeenMark(conversationId: string): Promise<void> {
  marks.delete(conversationId);
  await userKv.removeItem(keyOf(conversationId));
}
