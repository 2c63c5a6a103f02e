/*
 * Runs a search while the text is being typed and gathers people, public chats and my messages
 * into one state. The trimmed text must settle before it is asked. People and chats load together,
 * while messages come in pages that also depend on `kind`. The flags tell whether what is shown
 * belongs to the current text, and `onSearched` is called when all of it has arrived.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useLoad } from '@/components/ui/load/useLoad';
import { usePages } from '@/components/ui/load/usePages';
import { useSettled } from '@/components/ui/load/useSettled';
import { unwrap } from '@/lib/backend/result';
import {
  MESSAGE_SEARCH_PAGE,
  type MessageSearchHit,
  type MessageSearchKind,
  searchMyMessages,
  searchPublicChats,
} from '@/queries/chat/search';
import { boostedAmong } from '@/queries/commerce/boosts';
import { searchUsers } from '@/queries/people/people';
import { useIsChatClosed } from '@/services/chat/chatExtras';

const SHORTEST = 2;

/** Boosted people first. */
async function findPeople(query: string) {
  const people = (await unwrap(searchUsers(query))) ?? [];
  // The people are what was asked for; their order may fail.
  const boosted = await boostedAmong(people.map(({ id }) => id)).catch(() => new Set<string>());
  // The sort is stable, so within the boosted and the others the order of `searchUsers` remains:
  // A, B*, C, D* becomes B*, D*, A, C.
  return people
    .map((person) => ({ ...person, boosted: boosted.has(person.id) }))
    .sort((a, b) => Number(b.boosted) - Number(a.boosted));
}

/** One source that fails leaves the other. */
async function findPeopleAndChats(query: string) {
  const [people, chats] = await Promise.all([
    findPeople(query).catch(() => null),
    searchPublicChats(query).catch(() => null),
  ]);
  return { query, people: people ?? [], chats: chats ?? [], isWhole: !!people && !!chats };
}

/** People, public chats and my messages for a text as it is typed. `onSearched` hears once of each search. */
export function useSearch(
  text: string,
  kind: MessageSearchKind,
  onSearched: (query: string, hits: number) => void,
) {
  const query = text.trim();
  const isSearch = query.length >= SHORTEST;
  const settled = useSettled(isSearch ? query : '');
  // Text that gets too short stops the search at once, without waiting for `settled` to catch up.
  const asked = isSearch ? settled : '';
  const enabled = asked !== '';
  const found = useLoad(['search', asked], () => findPeopleAndChats(asked), { enabled, keepShown: true });
  const messages = usePages(
    ['search-messages', asked, kind],
    (last?: MessageSearchHit) => searchMyMessages(asked, kind, last?.created_at),
    MESSAGE_SEARCH_PAGE,
    { enabled },
  );

  const isChatClosed = useIsChatClosed();

  const { people = [], chats = [], isWhole = true } = (enabled && found.data) || {};
  // `keepShown` leaves the previous result in place during a load, so the query stored with it
  // shows whether it is still the old one.
  const searching = isSearch && (asked !== query || found.data?.query !== asked);
  const awaitsMessages = enabled && !messages.data && !messages.error;
  const isAnswered = isSearch && !searching && !awaitsMessages;

  const told = useRef('');
  const tell = useEffectEvent(() =>
    onSearched(asked, people.length + chats.length + (messages.data?.length ?? 0)),
  );
  // A change of `kind` makes `isAnswered` go false and true again for the same text, and `told`
  // stops a second report. Emptying the search resets it, so the same text counts anew.
  useEffect(() => {
    if (!asked) told.current = '';
    if (!isAnswered || told.current === asked) return;
    told.current = asked;
    tell();
  }, [isAnswered, asked]);

  return {
    isSearch,
    searching,
    awaitsMessages,
    people,
    chats,
    messages: (messages.data ?? []).filter((hit) => !isChatClosed(hit.conversation_id)),
    more: messages.more,
    hasFailed: isAnswered && (!isWhole || !!messages.error),
    reload: () => Promise.all([found.reload(), messages.reload()]),
  };
}

export type Search = ReturnType<typeof useSearch>;
