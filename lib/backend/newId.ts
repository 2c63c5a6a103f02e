import { peekMyUserId } from '@/lib/user/session';
import { uuid } from '@/platform/random';

/** An id for a new row. It ends like its maker's own, which is how the backend knows that it is nobody else's. */
export const newId = () => uuid().slice(0, 24) + (peekMyUserId() ?? uuid()).slice(24);

/** Hands out the same id for the same content, until making a row under it has worked. */
export function keepingIds() {
  let tried: { content: string; id: string } | null = null;
  return async <T>(typed: unknown, make: (id: string) => PromiseLike<T>): Promise<T> => {
    const content = JSON.stringify([peekMyUserId(), typed]);
    if (tried?.content !== content) tried = { content, id: newId() };
    const mine = tried;
    const answer = await make(mine.id);
    const failed = typeof answer === 'object' && answer && 'error' in answer && answer.error;
    if (!failed && tried === mine) tried = null;
    return answer;
  };
}
