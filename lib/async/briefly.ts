import { onUserChange } from '@/lib/user/userStore';

const HELD_MS = 5000;

/** Asks once for all who want to know the same within a few seconds: a busy chat asks with each of its messages. */
export function briefly<Args extends (string | null | undefined)[], Answer>(
  ask: (...args: Args) => Promise<Answer>,
): (...args: Args) => Promise<Answer> {
  const answers = new Map<string, Promise<Answer>>();
  onUserChange(() => answers.clear());
  return (...args) => {
    const key = args.join('|');
    let answer = answers.get(key);
    if (!answer) {
      answer = ask(...args);
      answers.set(key, answer);
      setTimeout(() => answers.delete(key), HELD_MS);
    }
    return answer;
  };
}
