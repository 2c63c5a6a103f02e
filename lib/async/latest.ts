import { useEffect, useState } from 'react';

/**
 * Only the latest answer counts. Take a check before asking, look at it when the answer is there:
 *
 *     const isLatest = search.start();
 *     const people = await searchPeople(text);
 *     if (isLatest()) setPeople(people);
 */
export function latest() {
  let newest = 0;
  return {
    /** Begins a request and outdates all earlier ones. */
    start(): () => boolean {
      const mine = ++newest;
      return () => mine === newest;
    },
    /** Outdates every request that is still out. */
    cancel() {
      newest++;
    },
  };
}

/** The same for a component; answers that come after it has gone are late too. */
export function useLatest() {
  const [requests] = useState(latest);
  useEffect(() => requests.cancel, [requests]);
  return requests;
}
