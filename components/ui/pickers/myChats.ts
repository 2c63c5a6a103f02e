/*
 * Reads the inbox for the pickers in two shapes: chats that take my posts, and the people behind
 * my one-to-one chats. Both go through the same read and are cached by user id, and neither loads
 * until that id is known.
 */
import { useLoad } from '@/components/ui/load/useLoad';
import { useMyUserId } from '@/lib/user/session';
import { getConvDisplayName, getInboxOrNull, type InboxItem } from '@/queries/chat/conversations';
import { type UserBrief, withoutBots } from '@/queries/people/people';

type Conversation = InboxItem['conversation'];

export interface ChatChoice {
  id: string;
  name: string;
  type: Conversation['type'];
  avatarUrl: string | null;
}

/**
 * Counts inbox chats, not people: groups and channels among them use up places too.
 */
const PARTNERS_FROM = 100;

/**
 * Gives null or undefined when there is no partner, so callers must fall back.
 */
const partnerIn = (chat: Conversation, me: string) =>
  chat.type === 'dm' ? chat.conv_members.find(({ user_id }) => user_id !== me)?.users : null;

/** In a channel only those who run it can post. */
const takesPostsOf = (chat: Conversation, me: string) =>
  chat.type !== 'channel' ||
  chat.conv_members.some(({ user_id, role }) => user_id === me && (role === 'admin' || role === 'owner'));

async function readChats(me: string, limit?: number): Promise<Conversation[]> {
  const inbox = await getInboxOrNull(me, false, { limit });
  // Throwing makes a missing inbox a failed load rather than an empty list.
  if (!inbox) throw new Error('Could not load your chats');
  return inbox.map(({ conversation }) => conversation);
}

/** The chats that I can send to, in the order of the inbox. */
export function useChatChoices() {
  const me = useMyUserId() ?? '';
  const read = async (): Promise<ChatChoice[]> =>
    (await readChats(me))
      .filter((chat) => takesPostsOf(chat, me))
      .map((chat) => ({
        id: chat.id,
        name: getConvDisplayName(chat, me),
        type: chat.type,
        avatarUrl: partnerIn(chat, me)?.avatar_url ?? chat.avatar_url,
      }));
  return useLoad(['chat-choices', me], read, { enabled: !!me });
}

/** The people of my one-to-one chats, each once, in the order of the inbox. */
export function useChatPartners() {
  const me = useMyUserId() ?? '';
  const read = async (): Promise<UserBrief[]> => {
    const partners = (await readChats(me, PARTNERS_FROM)).flatMap((chat) => partnerIn(chat, me) ?? []);
    // A Map keeps a key where it was first set, so partners A, B, A come out as A, B.
    return withoutBots([...new Map(partners.map((partner) => [partner.id, partner])).values()]);
  };
  return useLoad(['chat-partners', me], read, { enabled: !!me });
}
