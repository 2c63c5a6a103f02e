import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { SearchBox } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { type ChatChoice, useChatChoices } from './myChats';

const MOST_SHOWN = 60;

interface ChatPickerProps {
  title?: string;
  /** What is going to be sent. */
  preview?: string;
  /** Until it has ended the chat's row says "Sending…", and no other can be picked. */
  onPick: (chat: ChatChoice) => unknown;
  onClose: () => void;
}

/** Picks one of the chats that one can send to. Its owner closes it. */
export function ChatPicker({ visible, ...picker }: ChatPickerProps & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={picker.onClose} style={styles.sheet}>
      <Chats {...picker} />
    </Sheet>
  );
}

/** Picks a chat, has its owner send something there, and tells how that went. */
export function ShareToChatSheet({
  title = 'Share to a chat',
  subject,
  onSend,
  ...picker
}: Omit<ChatPickerProps, 'onPick'> & {
  visible: boolean;
  /** What is sent. After a failure, the same again to the same chat is a second try and gets the same `messageId`. */
  subject: unknown;
  /** Throws, or answers with an `error`, when it was not sent. */
  onSend: (conversationId: string, messageId: string) => PromiseLike<unknown>;
}) {
  const { write } = useWrite();
  const withId = useNewId();
  const send = async (chat: ChatChoice) => {
    const sendOnce = () => withId([chat.id, subject], (id) => onSend(chat.id, id));
    if (!(await write('Could not send', sendOnce))) return;
    picker.onClose();
    showAlert('Sent', `Shared with ${chat.name}.`);
  };
  return <ChatPicker {...picker} title={title} onPick={send} />;
}

function Chats({ title = 'Send to a chat', preview, onPick, onClose }: ChatPickerProps) {
  const colors = useSurfaceColors();
  const chats = useChatChoices();
  const { write, busy, isBusy } = useWrite();
  const [text, setText] = useState('');
  const query = text.trim().toLowerCase();
  const matching = (chats.data ?? []).filter(({ name }) => name.toLowerCase().includes(query));

  const row = (chat: ChatChoice) => (
    <Row
      key={chat.id}
      title={chat.name}
      oneLine
      accessibilityLabel={`Send to ${chat.name}`}
      leading={<ChatAvatar type={chat.type} url={chat.avatarUrl} name={chat.name} size={40} />}
      accessory={
        isBusy(chat.id) ? (
          <Words kind="muted">Sending…</Words>
        ) : (
          <Ionicons name="send" size={18} color={colors.accent} />
        )
      }
      disabled={busy}
      onPress={() => write('Could not send', async () => void (await onPick(chat)), { key: chat.id })}
    />
  );

  return (
    <SheetBody title={title} onClose={onClose} scroll={false} padded={false}>
      {!!preview && (
        <Notice tone="muted" icon="share-outline" text={preview} numberOfLines={2} style={styles.inset} />
      )}
      <SearchBox placeholder="Search chats" value={text} onChangeText={setText} style={styles.inset} />
      <ScrollView keyboardShouldPersistTaps="handled">
        <Loaded load={chats} failure="Could not load your chats" label="Loading chats…">
          {(all) =>
            matching.length ? (
              matching.slice(0, MOST_SHOWN).map(row)
            ) : (
              <Words tone="muted" center style={styles.nothing}>
                {all.length ? 'No chats match.' : 'You have no chats yet.'}
              </Words>
            )
          }
        </Loaded>
      </ScrollView>
    </SheetBody>
  );
}

const styles = StyleSheet.create({
  // Of one height, so that the search stays in its place while the list changes.
  sheet: { height: 620 },
  inset: { marginHorizontal: space.l, marginBottom: space.s },
  nothing: { padding: space.xxl },
});
