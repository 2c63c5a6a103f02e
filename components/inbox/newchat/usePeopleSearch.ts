import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '@/lib/async/latest';
import { searchUsers, type UserBrief } from '@/queries/people/people';

const SHORTEST = 2;

/** People by name as it is typed, without `except`. Only the answer to the newest text shows. */
export function usePeopleSearch(pauseMs = 0, except?: string | null) {
  const requests = useLatest();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [text, setText] = useState('');
  const [people, setPeople] = useState<UserBrief[]>([]);
  const [searching, setSearching] = useState(false);

  useEffect(() => () => clearTimeout(timer.current), []);

  const search = useCallback(
    (next: string) => {
      setText(next);
      clearTimeout(timer.current);
      const isLatest = requests.start();
      const query = next.trim();
      setSearching(query.length >= SHORTEST);
      if (query.length < SHORTEST) return setPeople([]);
      timer.current = setTimeout(async () => {
        const { data } = await searchUsers(query);
        if (!isLatest()) return;
        setPeople((data ?? []).filter(({ id }) => id !== except));
        setSearching(false);
      }, pauseMs);
    },
    [pauseMs, except, requests],
  );

  const foundNobody = !people.length && !searching && text.trim().length >= SHORTEST;
  return { text, search, people, searching, foundNobody };
}
