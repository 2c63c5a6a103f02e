import { onUserChange } from '@/lib/user/userStore';
import { getChatNoticeFacts, getMyNoticeFacts, getPerson } from '@/queries/inbox/arrivals';

// What the rules of notifications need, held on the phone so that a busy chat costs no request for each message.
// The backend says when a setting, a mute or a block changes; names and contacts are asked again now and then.

const HELD_MS = 600_000;
const answers = new Map<string, { answer: Promise<unknown>; until: number }>();

function held<Answer>(key: string, ask: () => Promise<Answer>): Promise<Answer> {
  const known = answers.get(key);
  if (known && known.until > Date.now()) return known.answer as Promise<Answer>;
  const answer = ask();
  answers.set(key, { answer, until: Date.now() + HELD_MS });
  // The caller hears of the failure; the next one asks anew.
  answer.catch(() => answers.delete(key));
  return answer;
}

export const myFacts = () => held('me', getMyNoticeFacts);
export const chatFacts = (id: string) => held(`chat:${id}`, () => getChatNoticeFacts(id));
export const personFacts = (id: string) => held(`person:${id}`, () => getPerson(id));

export const forgetChatFacts = (id: string) => void answers.delete(`chat:${id}`);
export const forgetNoticeFacts = () => answers.clear();

onUserChange(forgetNoticeFacts);
