import { getCurrentUser } from '@/lib/user/session';
import { INBOX_PAGE_SIZE, type InboxItem } from '@/queries/chat/conversations';
import type { ChatListState } from '@/queries/inbox/chatState';
import type { ChatFolder } from '@/queries/inbox/folders';
import type { StoryGroup } from '@/queries/people/stories';
import { readCache, writeCache } from '@/services/chat/cache';
import type { ListStates } from './inboxModel';
import type { InboxRun } from './inboxRun';
import type { MyProfile } from './inboxStore';

/** A snapshot keeps so many members of a large group: those that a row may name. */
const MEMBERS_KEPT = 8;

/** What the list painted last, so that the next start needs no answer for its first frame. */
interface InboxCache {
  items: InboxItem[];
  stories: StoryGroup[];
  folders: ChatFolder[];
  profile: MyProfile | null;
}

export async function paintFromSnapshot({ get, set, isAnswered }: InboxRun): Promise<void> {
  const me = (await getCurrentUser()).data.user?.id;
  if (!me) return;
  const [cache, states] = await Promise.all([
    readCache<InboxCache>(`inbox:${me}`),
    readCache<[string, ChatListState][]>(`inbox-state:${me}`),
  ]);
  // Whatever the backend has brought meanwhile is newer.
  const now = get();
  if (states?.length && !isAnswered('states')) set({ states: new Map(states) });
  if (!cache) return;
  const { items, stories, folders, profile } = cache;
  const isWaiting = now.main.status !== 'loaded' && !now.main.rows.length && items.length > 0;
  set({
    me: now.me || me,
    ...(isWaiting && { main: { ...now.main, rows: items, hasMore: items.length === INBOX_PAGE_SIZE } }),
    stories: now.stories.length ? now.stories : stories,
    folders: now.folders.length ? now.folders : folders,
    profile: now.profile ?? profile,
  });
}

export function keepSnapshot({ get, isOpen }: InboxRun): void {
  const { me, main, stories, folders, profile } = get();
  if (!isOpen() || !profile) return;
  const items = main.rows.slice(0, INBOX_PAGE_SIZE).map((row) => forSnapshot(row, me));
  writeCache(`inbox:${me}`, { items, stories, folders, profile } satisfies InboxCache);
}

export const keepStates = (me: string, states: ListStates) => writeCache(`inbox-state:${me}`, [...states]);

/** Large groups would fill the phone's snapshot with people whom no row names. */
function forSnapshot(row: InboxItem, me: string): InboxItem {
  const { conv_members: members, last_message_sender_id: sender } = row.conversation;
  if (members.length <= MEMBERS_KEPT) return row;
  const named = members.filter(({ user_id }) => user_id === me || user_id === sender);
  const others = members.filter((member) => !named.includes(member));
  const kept = new Set([...named, ...others.slice(0, MEMBERS_KEPT - named.length)]);
  return {
    ...row,
    conversation: { ...row.conversation, conv_members: members.filter((member) => kept.has(member)) },
  };
}
