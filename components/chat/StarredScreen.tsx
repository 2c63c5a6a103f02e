/*
 * Lists the signed-in user's starred messages page by page and opens the chat at the message that
 * is tapped. Each row works out its title and context from the chat's type and the sender, and
 * hides both sender and text when the chat is closed.
 */
import { useRouter } from 'expo-router';
import { MessageHit } from '@/components/message/bubbles/MessageHit';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { Screen } from '@/components/ui/Screen';
import { messageLine } from '@/lib/chat/messageLine';
import { useMyUserId } from '@/lib/user/session';
import { getStarredMessages, STARRED_PAGE_SIZE, type StarredItem } from '@/queries/chat/stars';
import { useIsChatClosed } from '@/services/chat/chatExtras';

const NO_STARS = {
  icon: 'star-outline',
  title: 'No starred messages',
  body: 'Long-press any message and tap Star to bookmark it for later',
} as const;

/** Every message that I starred, in all chats, the newest star first. */
export function StarredScreen() {
  // The screen counts on a signed-in user; the id goes unchecked into the query and the rows.
  const me = useMyUserId()!;
  // The cursor is the created_at of the last item loaded; the first page has none.
  const stars = usePages(
    ['stars'],
    (last?: StarredItem) => getStarredMessages(me, { before: last?.created_at }),
    STARRED_PAGE_SIZE,
  );
  // An item whose message is null draws nothing, though it still counts as part of its page.
  return (
    <Screen>
      <LoadedList
        load={stars}
        failure="Could not load your starred messages"
        empty={NO_STARS}
        row={({ message }: StarredItem) => message && <StarredRow message={message} me={me} />}
      />
    </Screen>
  );
}

function StarredRow({ message, me }: { message: NonNullable<StarredItem['message']>; me: string }) {
  const router = useRouter();
  const { id, conversation_id, conversations: chat, users: sender } = message;
  const isGroup = chat?.type === 'group' || chat?.type === 'channel';
  // My own name is no title for a direct chat: without one, the chat finds its own.
  const partner = message.sender_id === me ? null : sender?.display_name || sender?.username;
  const title = isGroup ? chat.name : partner;
  // The hook returns a test, which is then asked about this chat.
  const isClosed = useIsChatClosed()(conversation_id);

  // The title goes into the route only if there is one, so a direct chat with my own message opens
  // with just id and msg.
  return (
    <MessageHit
      person={isClosed ? null : sender}
      context={isGroup ? chat.name || 'Group' : 'Direct message'}
      text={isClosed ? 'Locked chat' : messageLine(message, { detail: true })}
      lines={2}
      at={message.created_at}
      icon="star"
      iconColor="#F59E0B"
      onPress={() =>
        router.push({
          pathname: '/chat/[id]',
          params: { id: conversation_id, msg: id, ...(title && { title }) },
        })
      }
    />
  );
}
