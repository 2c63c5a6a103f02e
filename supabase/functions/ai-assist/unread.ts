import { spendAllowance } from './allowance.ts';
import { askModel } from './model.ts';

const TASK = 'Sum up these unread chat messages in one sentence of at most 25 words, in their language.';
const LONGEST = 300;

/** The body of a notification, for pushes and the app's own alike. It counts against its reader's allowance. */
export async function sumUpUnread(readerId: string, unread: string): Promise<string> {
  await spendAllowance(readerId, unread.length);
  return (await askModel(TASK, unread)).slice(0, LONGEST);
}
