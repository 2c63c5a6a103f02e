import type { ChatFacts, Person } from '@/lib/chat/bannerRules';
import { onUserChange } from '@/lib/user/userStore';
import type { InboxItem } from '@/queries/chat/conversations';
import { getChatNoticeFacts, getMyNoticeFacts, getPerson } from '@/queries/inbox/arrivals';

// What the rules of notifications need, held on the phone so that a busy chat costs no request for each message.
// The backend says when a setting, a mute or a block changes; names come from the list of chats, and
// what that doesn't hold is asked again now and then.

const HELD_MS = 600_000;
const answers = new Map<string, { answer: Promise<unknown>; until: number }>();

function held<Answer>(key: string, ask: () => Promise<Answer>, holdMs = HELD_MS): Promise<Answer> {
  const known = answers.get(key);
  if (known && known.until > Date.now()) return known.answer as Promise<Answer>;
  const answer = ask();
  answers.set(key, { answer, until: Date.now() + holdMs });
  // The caller hears of the failure; the next one asks anew.
  answer.catch(() => answers.delete(key));
  return answer;
}

const lists = new Set<() => InboxItem[]>();

/** A list of chats lends its rows until the returned function is called. */
export function knowChats(rows: () => InboxItem[]): () => void {
  lists.add(rows);
  return () => void lists.delete(rows);
}

const listedChats = () => [...lists].flatMap((rows) => rows().map((row) => row.conversation));

export const myFacts = () => held('me', getMyNoticeFacts, Number.POSITIVE_INFINITY);

/** Whether the partner of a direct chat is a stranger only the backend knows: it is asked when `strangersMatter`. */
export async function chatFacts(id: string, strangersMatter = false): Promise<ChatFacts | null> {
  const listed = listedChats().find((chat) => chat.id === id);
  if (!listed || (strangersMatter && listed.type === 'dm'))
    return held(`chat:${id}`, () => getChatNoticeFacts(id));
  const { mutedChats, lockedChats } = await myFacts();
  const { type, name } = listed;
  return {
    type,
    name,
    mutedUntil: mutedChats[id] ?? null,
    locked: lockedChats.includes(id),
    withStranger: false,
  };
}

export async function personFacts(id: string): Promise<Person | null> {
  const listed = listedChats()
    .flatMap((chat) => chat.conv_members)
    .find((member) => member.user_id === id && member.users);
  return listed?.users ?? held(`person:${id}`, () => getPerson(id));
}

export const forgetChatFacts = (id: string) => void answers.delete(`chat:${id}`);
export const forgetNoticeFacts = () => answers.clear();

onUserChange(forgetNoticeFacts);
