/*
 * Turns typed text into a people search: the text settles for a pause, is looked up, and the
 * result is filtered for display.
 */
import { useState } from 'react';
import { useLoad } from '@/components/ui/load/useLoad';
import { useSettled } from '@/components/ui/load/useSettled';
import { searchUsers, withoutBots } from '@/queries/people/people';

const SHORTEST = 2;

async function findPeople(query: string, bots: boolean) {
  const { data, error } = await searchUsers(query);
  if (error) throw error;
  return bots ? (data ?? []) : withoutBots(data ?? []);
}

/** People by name as it is typed, without `except`, and bots only if asked. Only the answer to the newest text shows. */
export function usePeopleSearch(pauseMs = 0, except?: string | null, { bots = false } = {}) {
  const [text, search] = useState('');
  const query = text.trim();
  const isSearch = query.length >= SHORTEST;
  const asked = useSettled(query, pauseMs);

  // The settled text lags behind the typed one, so its length is checked separately; a short one
  // gives an empty list without a request.
  const isAsked = asked.length >= SHORTEST;
  const found = useLoad(
    ['people-search', asked, bots],
    async () => (isAsked ? findPeople(asked, bots) : []),
    {
      keepShown: true,
    },
  );
  const people = isSearch ? (found.data ?? []).filter(({ id }) => id !== except) : [];
  // Typing "ann" after "an" counts as searching at once, before the pause ends and the read
  // begins.
  const searching = isSearch && (asked !== query || found.isReading);
  const foundNobody = isSearch && !searching && !people.length;
  return { text, search, isSearch, found, people, searching, foundNobody };
}
