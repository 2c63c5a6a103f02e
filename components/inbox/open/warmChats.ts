import { partnerOf } from '@/components/inbox/open/inboxModel';
import { getConvDisplayName, INBOX_PAGE_SIZE, type InboxItem } from '@/queries/chat/conversations';
import type { ChatFolder } from '@/queries/inbox/folders';
import { warmLinkPreviews } from '@/queries/message/linkPreviews';
import type { StoryGroup } from '@/queries/people/stories';
import { readCache, warmChatThreads, writeCache } from '@/services/chat/cache';
import { seedChatLook, warmChatLooks } from '@/services/chat/chatLook';
import { prefetchThreads } from '@/services/chat/prefetchThreads';
import { warmTranslations } from '@/services/message/translation';
import type { MyProfile } from './inboxStore';

// What the phone keeps ready: the list for its own next start, and the chats for being opened.

/** A snapshot keeps so many members of a large group: those that a row may name. */
const MEMBERS_KEPT = 8;

/** What the list painted last, so that the next start needs no answer for its first frame. */
interface InboxCache {
  items: InboxItem[];
  stories: StoryGroup[];
  folders: ChatFolder[];
  profile: MyProfile | null;
}

export const readSnapshot = (me: string) => readCache<InboxCache>(`inbox:${me}`);

export function writeSnapshot(me: string, list: InboxCache): void {
  const items = list.items.slice(0, INBOX_PAGE_SIZE).map((row) => forSnapshot(row, me));
  writeCache(`inbox:${me}`, { ...list, items });
}

/** Prepares what an opened chat paints first: its look, its newest messages, its previews and translations. */
export function prewarmChats(rows: InboxItem[], me: string): void {
  if (!me || !rows.length) return;
  const ids = rows.map((row) => row.conversation.id);
  for (const row of rows) seedChatLook(row.conversation.id, lookOf(row, me));
  const quietly = (work: Promise<unknown>) => work.catch(() => {});
  quietly(warmChatLooks(ids));
  quietly(warmLinkPreviews());
  quietly(warmTranslations());
  const first = rows.slice(0, 10).map(({ conversation }) => ({
    id: conversation.id,
    lastMessageAt: conversation.last_message_at,
  }));
  quietly(warmChatThreads(ids.slice(0, 15)).then(() => prefetchThreads(first, me)));
}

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

function lookOf(row: InboxItem, me: string): Parameters<typeof seedChatLook>[1] {
  const { conversation, wallpaper } = row;
  const { type, theme_color, background_image_url, bubble_radius, admins_only_post } = conversation;
  const isAdmin = conversation.conv_members.some(({ user_id, role }) => user_id === me && role === 'admin');
  return {
    wallpaperId: wallpaper,
    visuals: { theme_color, background_image_url, bubble_radius },
    avatarUrl: (type === 'dm' ? partnerOf(row, me)?.users?.avatar_url : conversation.avatar_url) ?? null,
    title: getConvDisplayName(conversation, me),
    ...((type === 'group' || type === 'channel') && {
      composer: {
        canPostInChannel: type === 'channel' && isAdmin,
        adminsOnlyPost: type === 'group' && !!admins_only_post,
        isAdmin,
      },
    }),
  };
}
