/*
 * Lists the chats that have unsent text, with a way to open each chat or discard its draft. Drafts
 * hold only a chat id and text, so loading joins them with the user's inbox to get names and
 * pictures. Drafts of closed chats are filtered out on the screen, after loading.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { orFail } from '@/lib/backend/result';
import { useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { getConvDisplayName, getInboxOrNull } from '@/queries/chat/conversations';
import { knowChatLocks, useIsChatClosed } from '@/services/chat/chatExtras';
import { clearDraft, getAllDrafts } from '@/services/chat/drafts';

interface DraftRow {
  conversationId: string;
  text: string;
  name: string;
  type: string;
  avatarUrl: string | null;
}

/** The chats that hold something unsent. */
async function loadRows(me: string): Promise<DraftRow[]> {
  // The screen's filter depends on the chat locks. Going on without them could put the text of a
  // closed chat on the list, so the whole load fails instead.
  if (!(await knowChatLocks())) throw new Error('It could not be read.');
  const drafts = await getAllDrafts();
  // Without drafts there is nothing to join, which spares reading the inbox.
  if (!drafts.size) return [];
  // Indexed by id, so each draft finds its chat without a search through the inbox.
  const chats = new Map(
    (await orFail(getInboxOrNull(me))).map(({ conversation }) => [conversation.id, conversation]),
  );
  return [...drafts]
    .flatMap(([conversationId, text]) => {
      const chat = chats.get(conversationId);
      // A draft whose chat isn't in the inbox has no name to show, so it is left out but not
      // deleted.
      if (!chat) return [];
      // Only a direct chat borrows the picture of the other member. Other types, and partners
      // without a picture, use the chat's own.
      const partner = chat.type !== 'dm' ? null : chat.conv_members.find(({ user_id }) => user_id !== me);
      const avatarUrl = partner?.users?.avatar_url || chat.avatar_url;
      return { conversationId, text, name: getConvDisplayName(chat, me), type: chat.type, avatarUrl };
    })
    .sort((a, b) => a.name.localeCompare(b.name));
}

const NO_DRAFTS = {
  icon: 'document-text-outline',
  title: 'No drafts',
  body: 'Anything you type in a chat without sending shows up here.',
} as const;

export function DraftsScreen() {
  const router = useRouter();
  const { accent } = useSurfaceColors();
  const me = useMyUserId()!;
  const drafts = useLoad(['drafts'], () => loadRows(me));
  const { write } = useWrite();
  const isChatClosed = useIsChatClosed();

  // Clears the stored draft by its chat id, which is also the key of the write.
  const discardDraft = (id: string) =>
    write('Could not discard the draft', () => clearDraft(id), {
      key: id,
      // Takes the row out of the loaded list, so no reload is needed to see it go.
      atOnce: () => drafts.change((rows) => rows.filter((row) => row.conversationId !== id)),
    });

  const row = ({ conversationId: id, name, type, avatarUrl, text }: DraftRow) => (
    <Row
      title={name}
      oneLine
      leading={<ChatAvatar type={type} url={avatarUrl} name={name} size={46} />}
      actions={
        <IconButton
          icon="close-circle"
          label={`Discard the draft in ${name}`}
          onPress={() => discardDraft(id)}
        />
      }
      onPress={() => router.push({ pathname: '/chat/[id]', params: { id, title: name } })}
    >
      <Words kind="muted" numberOfLines={2}>
        <Text style={{ color: accent, fontWeight: '700' }}>Draft: </Text>
        {text}
      </Words>
    </Row>
  );

  // Filtering at each render, not in loadRows, lets the list follow the present state of the
  // locks.
  return (
    <Screen>
      <LoadedList
        load={drafts}
        rows={(all: DraftRow[]) => all.filter(({ conversationId }) => !isChatClosed(conversationId))}
        failure="Could not load your drafts"
        empty={NO_DRAFTS}
        row={row}
        keyOf={(draft) => draft.conversationId}
      />
    </Screen>
  );
}
