import { getMyFoldersOrNull } from '@/queries/inbox/folders';
import { getMyStart } from '@/queries/inbox/inbox';
import { getPersonMarks } from '@/queries/people/presence';
import { getActiveStories } from '@/queries/people/stories';
import { getAllDrafts } from '@/services/chat/drafts';
import { isSame, partnerOf } from './inboxModel';
import type { InboxRun } from './inboxRun';

// What stands around the rows. After a failed read each part stays as it is, so none of these throws.

export type MyStart = NonNullable<Awaited<ReturnType<typeof getMyStart>>>;

const orNull = <Answer>(question: PromiseLike<Answer>) => Promise.resolve(question).catch(() => null);

export async function loadStories({ get, set, ask }: InboxRun) {
  const isNewest = ask('stories');
  const stories = await orNull(getActiveStories(get().me));
  if (stories && isNewest() && !isSame(stories, get().stories)) set({ stories });
}

export async function loadFolders({ get, set }: InboxRun) {
  const folders = await orNull(getMyFoldersOrNull(get().me));
  if (folders && !isSame(folders, get().folders)) set({ folders });
}

export async function loadProfile({ get, set }: InboxRun): Promise<MyStart | null> {
  const start = await orNull(getMyStart(get().me));
  if (!start) return null;
  const { avatar_url, display_name, username, phone, cover_url } = start;
  set({ profile: { avatar_url, display_name, username, phone, cover_url } });
  return start;
}

export async function loadMarks({ get, set }: InboxRun) {
  const { me, main } = get();
  const partners = main.rows.flatMap((row) => partnerOf(row, me)?.user_id ?? []);
  const marks = partners.length ? await orNull(getPersonMarks(partners)) : new Map();
  if (marks && !isSame([...marks], [...get().marks])) set({ marks });
}

export async function loadDrafts({ get, set }: InboxRun) {
  const drafts = await orNull(getAllDrafts());
  if (drafts && !isSame([...drafts], [...get().drafts])) set({ drafts });
}
