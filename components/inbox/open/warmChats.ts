import { partnerOf } from '@/components/inbox/open/inboxModel';
import { getConvDisplayName, type InboxItem } from '@/queries/chat/conversations';
import { warmLinkPreviews } from '@/queries/message/linkPreviews';
import { warmChatThreads } from '@/services/chat/cache';
import { seedChatLook, warmChatLooks } from '@/services/chat/chatLook';
import { prefetchThreads } from '@/services/chat/prefetchThreads';
import { warmTranslations } from '@/services/message/translation';

/** Prepares what an opened chat paints first: its look, its newest messages, its previews and translations. */
export function prewarmChats(rows: InboxItem[], me: string): void {
  if (!me || !rows.length) return;
  const ids = rows.map((row) => row.conversation.id);
  for (const row of rows) seedChatLook(row.conversation.id, lookOf(row, me));
  // What is not ready is read when the chat opens.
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

function lookOf(row: InboxItem, me: string): Parameters<typeof seedChatLook>[1] {
  const { conversation, wallpaper } = row;
  const { type, theme_color, background_image_url, bubble_radius, admins_only_post } = conversation;
  const isAdmin = conversation.conv_members.some(({ user_id, role }) => user_id === me && role === 'admin');
  return {
    wallpaperId: wallpaper,
    kind: { convType: type, otherUserId: type === 'dm' ? partnerOf(row, me)?.user_id : undefined },
    // A kept list may be older than the protection, so only the chat itself says that there is none.
    ...(conversation.restrict_saving && { restrictSaving: true }),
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
