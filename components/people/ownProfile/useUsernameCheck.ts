/*
 * Takes a typed name through ever dearer tests: trimmed and lowercased, compared with the own
 * name, matched against the pattern, and looked up only after 350 ms without a change.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '@/lib/async/latest';
import { isUsernameAvailable } from '@/queries/people/users';

const PAUSE_MS = 350;
const USERNAME = /^[a-z0-9_.-]{3,30}$/;

export type UsernameCheckState = 'idle' | 'checking' | 'available' | 'taken' | 'invalid';

/** Tells while somebody types whether they can have that name. Their own one needs no check. */
export function useUsernameCheck(text: string, me: string, own: string): UsernameCheckState {
  const requests = useLatest();
  const [state, setState] = useState<UsernameCheckState>('idle');
  const name = text.trim().toLowerCase();

  useEffect(() => {
    const isLatest = requests.start();
    if (!name || name === own.toLowerCase()) return setState('idle');
    if (!USERNAME.test(name)) return setState('invalid');
    setState('checking');
    const timer = setTimeout(async () => {
      const free = await isUsernameAvailable(name, me);
      if (isLatest()) setState(free ? 'available' : 'taken');
    }, PAUSE_MS);
    // Clearing the timer stops a lookup that hasn't begun; one already sent is left to the
    // `isLatest` guard.
    return () => clearTimeout(timer);
  }, [name, me, own, requests]);

  return state;
}
