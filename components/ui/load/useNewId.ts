import { useState } from 'react';
import { newId } from '@/lib/backend/newId';
import { peekMyUserId } from '@/lib/user/session';

export type WithId = ReturnType<typeof useNewId>;

/**
 * For making a row once, also when the answer gets lost and the person tries again: the same content is sent under
 * the same id until it has worked. The writer goes through `made`, and its table's id has the default
 * `public.new_id()`, which keeps people from naming the ids of others.
 *
 *     const withId = useNewId();
 *     await write('Could not post', () => withId(text, (id) => addComment(proposal, me, text, id)));
 */
export const useNewId = () => useState(newIds)[0];

/** The same outside a component. */
export function newIds() {
  let tried: { content: string; id: string } | null = null;
  return async <T>(typed: unknown, make: (id: string) => PromiseLike<T>): Promise<T> => {
    const content = JSON.stringify([peekMyUserId(), typed]);
    if (tried?.content !== content) tried = { content, id: newId() };
    const answer = await make(tried.id);
    const failed = typeof answer === 'object' && answer && 'error' in answer && answer.error;
    if (!failed) tried = null;
    return answer;
  };
}
