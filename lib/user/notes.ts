import { userKv } from '@/lib/user/userStore';
import * as kv from '@/platform/kv';

// Small things that the phone notes: a hint was seen, a filter was chosen, a job has run. The app does without any of
// them, at the price of a hint shown or a job run once more, so a store that fails is no error here.

const notesIn = (store: Pick<typeof kv, 'getItem' | 'setItem'>) => ({
  read: (key: string): Promise<string | null> => store.getItem(key).catch(() => null),
  write: (key: string, value: string): Promise<void> => store.setItem(key, value).catch(() => {}),
});

/** For the phone, whoever uses it. */
export const phoneNotes = notesIn(kv);

/** For the person signed in; they go with them. */
export const userNotes = notesIn(userKv);
