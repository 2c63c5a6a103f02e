import { type ChatState, type ChatStore, mutedHere } from '@/components/chat/open/chatStore';
import { wordsOf } from '@/lib/chat/messageLine';
import type { MessageRow } from '@/queries/chat/messages';

/** What was found last: rows ask for it with every change of the chat. */
let last: { messages: unknown; hidden: unknown; muted: unknown; query: string; ids: string[] } | null = null;

const containing = (messages: MessageRow[], query: string) =>
  messages.filter((message) => wordsOf(message).toLowerCase().includes(query));

/** The loaded messages that contain what is searched for, oldest first. */
export function searchMatches(chat: ChatState): string[] {
  const query = chat.searchText.trim().toLowerCase();
  if (!query) return [];
  const { messages, hiddenIds: hidden } = chat;
  const muted = mutedHere(chat);
  if (last?.messages !== messages || last.query !== query || last.hidden !== hidden || last.muted !== muted) {
    const ids = containing(messages, query)
      .filter(({ id, sender_id: by }) => !hidden.has(id) && !muted.has(by ?? ''))
      .map(({ id }) => id);
    last = { messages, hidden, muted, query, ids };
  }
  return last.ids;
}

/** The message found that is being looked at. */
export const searchHit = (chat: ChatState): string | null =>
  chat.searchOpen ? (searchMatches(chat)[chat.searchIndex] ?? null) : null;

export const closeSearch = (chat: ChatStore) =>
  chat.setState({ searchOpen: false, searchText: '', searchIndex: 0 });

/** Goes to the next older or newer match, around the ends. */
export function stepSearch(chat: ChatStore, step: 1 | -1) {
  const state = chat.getState();
  const matches = searchMatches(state);
  if (!matches.length) return;
  const searchIndex = (state.searchIndex + step + matches.length) % matches.length;
  chat.setState({ searchIndex });
  state.list?.scrollTo(matches[searchIndex]!, 0.5);
}

/** Opens the search with a tag, at its newest message. */
export function searchHashtag(chat: ChatStore, tag: string) {
  chat.setState({ searchOpen: true, searchText: tag, searchIndex: 0 });
  chat.setState({ searchIndex: Math.max(0, searchMatches(chat.getState()).length - 1) });
}
