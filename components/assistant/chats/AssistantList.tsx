/*
 * Lists the user's conversations with the assistant, pinned ones first, and lets them be started,
 * renamed, pinned and deleted. Each change goes through a write and is then mirrored in the loaded
 * list, so the list isn't read again for it; pinning alone is shown before the answer. The
 * assistant's state governs whether new chats are offered and which card stands above the list.
 * Chats that exist can still be opened when it is unavailable.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Card } from '@/components/ui/display/Card';
import { Notice } from '@/components/ui/display/Notice';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { AI_NOT_SET_UP } from '@/queries/assistant/ai';
import {
  type AiConversationRow,
  createAiConversation,
  deleteAiConversation,
  listAiConversations,
  pinAiConversation,
  renameAiConversation,
} from '@/queries/assistant/chats';
import {
  CHATS_KEY,
  confirmDeleteChat,
  openAiSettings,
  pinEntry,
  RENAMING,
  useAssistantState,
} from './shared';

/**
 * Used as it stands when no chat can be started; the button is added only when the assistant is
 * ready.
 */
const NO_CHATS = {
  icon: 'sparkles-outline',
  title: 'Ask Vantiro AI anything',
  body: 'Private chats with the Vantiro assistant: ideas, plans, writing help and quick answers. Only you can see them.',
} as const;

/**
 * A title of null, '' or only spaces gives the fallback, which is why this uses || and not ??.
 */
const nameOf = ({ title }: AiConversationRow) => title?.trim() || 'New chat';
const open = (id: string) => router.push(`/assistant/${id}`);
/**
 * Sorts a copy, because sort would otherwise reorder the loaded list itself. A pinned chat counts
 * 1 and an unpinned one 0, so with a unpinned and b pinned the difference is 1 and b comes first.
 * Equal pins give 0, and then the later updated_at wins, compared as it stands without turning it
 * into a date.
 */
const pinnedFirst = (chats: AiConversationRow[]) =>
  [...chats].sort((a, b) => Number(b.pinned) - Number(a.pinned) || (a.updated_at < b.updated_at ? 1 : -1));

export function AssistantList() {
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const state = useAssistantState();
  const menu = useActionSheet();
  // Waits for a user id; until then the key holds an empty string and nothing is read.
  const chats = useLoad([...CHATS_KEY, me], () => listAiConversations(me), { enabled: !!me });
  const { write } = useWrite();
  const withId = useNewId();
  // The chat being renamed, which also tells whether the prompt is open: null means closed.
  const [renamed, setRenamed] = useState<AiConversationRow | null>(null);

  // Replaces the values of one chat in the loaded list and leaves the other rows as they are. An
  // id that isn't in the list changes nothing.
  const show = (id: string, values: Partial<AiConversationRow>) =>
    chats.change((all) => all.map((chat) => (chat.id === id ? { ...chat, ...values } : chat)));

  // Creates the chat and then opens it by the id in the answer, not by the one proposed. If the
  // write fails or the answer has no id, the list simply stays open.
  async function start() {
    const id = (
      await write('Could not start a chat', () => withId('chat', (newId) => createAiConversation(me, newId)))
    )?.value.data?.id;
    if (id) open(id);
  }

  // Turns the pin round from the value the row had when its menu was opened. The request and the
  // list use the same value, so they can't disagree.
  const pin = ({ id, pinned }: AiConversationRow) =>
    write('Could not update', () => pinAiConversation(id, !pinned), {
      key: id,
      // The row moves at once, because the rows are sorted by pin each time they are shown.
      atOnce: () => show(id, { pinned: !pinned }),
    });

  // The list changes only after the server has accepted the title. After a failure renamed stays
  // set, so the prompt remains open for another try.
  async function rename(title: string) {
    if (!renamed || !(await write('Could not rename', () => renameAiConversation(renamed.id, title)))) return;
    show(renamed.id, { title });
    setRenamed(null);
  }

  // Asks first, then deletes, and only then takes the row out. A refused or failed delete leaves
  // it in place. The key is the chat's id, the same as for pinning.
  async function remove({ id }: AiConversationRow) {
    if (
      (await confirmDeleteChat()) &&
      (await write('Could not delete', () => deleteAiConversation(id), { key: id }))
    )
      chats.change((all) => all.filter((chat) => chat.id !== id));
  }

  // Opened by a long press on the row and by its dots button, so the actions are also within reach
  // without the gesture.
  const showMenu = (chat: AiConversationRow) =>
    menu.show({
      title: nameOf(chat),
      actions: [
        { label: 'Rename', icon: 'create-outline', onPress: () => setRenamed(chat) },
        { ...pinEntry(chat.pinned), onPress: () => pin(chat) },
        { label: 'Delete', icon: 'trash-outline', destructive: true, onPress: () => remove(chat) },
      ],
    });

  // Both offers of a new chat, in the header and in the empty list, depend on 'ready'. The rows
  // don't, so older chats keep their menu and still open in the other states.
  return (
    <Screen>
      <ToolHeader
        action={state === 'ready' ? { icon: 'create-outline', label: 'New chat', onPress: start } : null}
      />
      <LoadedList
        load={chats}
        rows={pinnedFirst}
        spaced
        failure="Could not load your chats"
        empty={state === 'ready' ? { ...NO_CHATS, action: 'New chat', onAction: start } : NO_CHATS}
        header={<Unavailable state={state} />}
        row={(chat) => (
          <Card padded={false}>
            <Row
              icon="sparkles"
              title={nameOf(chat)}
              subtitle={formatInboxTime(chat.updated_at)}
              oneLine
              accessory={
                chat.pinned ? (
                  <Ionicons name="pin" aria-label="Pinned" size={16} color={colors.accent} />
                ) : null
              }
              onPress={() => open(chat.id)}
              onLongPress={() => showMenu(chat)}
              actions={
                <IconButton
                  icon="ellipsis-vertical"
                  label="Chat options"
                  size={20}
                  onPress={() => showMenu(chat)}
                />
              }
            />
          </Card>
        )}
      />
      <TextPromptModal
        {...RENAMING}
        visible={!!renamed}
        initialValue={renamed?.title ?? ''}
        onSubmit={rename}
        onClose={() => setRenamed(null)}
      />
    </Screen>
  );
}

/**
 * Explains above the list why no chat can be started, and shows nothing when one can. For
 * 'missing' there is only a notice, since the user has no setting that would help.
 */
function Unavailable({ state }: { state: ReturnType<typeof useAssistantState> }) {
  const colors = useSurfaceColors();
  if (state === 'ready') return null;
  if (state === 'missing') {
    return (
      <Notice
        tone="warning"
        title={AI_NOT_SET_UP}
        text="Whoever runs it can switch it on."
        style={styles.above}
      />
    );
  }
  // Reached for what is neither 'ready' nor 'missing'. Here the user can act, so the whole row
  // leads to the settings.
  return (
    <Card padded={false} style={[styles.above, { borderColor: colors.accent }]}>
      <Row
        icon="sparkles"
        title="AI features are turned off"
        subtitle="Turn them on in Settings → AI Assistant to chat with Vantiro AI."
        onPress={openAiSettings}
      />
    </Card>
  );
}

const styles = StyleSheet.create({ above: { marginBottom: space.m } });
