/*
 * Shows the sheet, dialog or modal that the chat store's sheet field names. ChatSheets reads that
 * field, picks a small wrapper by its kind, and the wrapper turns store state into the props of
 * the component that draws it. Closing sets the field back to null, while the last sheet stays
 * mounted with visible false so that it can animate out. The message inside a sheet is the one
 * held when it was opened, so wrappers that need later changes look it up in the store again by
 * id.
 */
import { useRouter } from 'expo-router';
import { useRef } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { ChatLabelsSheet } from '@/components/inbox/labels/ChatLabelsSheet';
import { ReactionDetailsModal } from '@/components/message/reactions/ReactionDetailsModal';
import { ScheduleVoiceChatModal } from '@/components/rooms/liveChats/ScheduleVoiceChatModal';
import { TipGiftModal } from '@/components/rooms/TipGiftModal';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { DialogButton, DialogCard, DialogLayer } from '@/components/ui/Dialog';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { applySkinTone } from '@/lib/settings/emojiStyle';
import { getPrefs, usePrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { setWallpaper } from '@/queries/chat/conversations';
import { countMessagesFrom } from '@/queries/chat/messages';
import { useChatExtras } from '@/services/chat/chatExtras';
import { rememberChatLook } from '@/services/chat/chatLook';
import { DeleteMessagesSheet } from './actions/DeleteMessagesSheet';
import { type DeleteChoice, deleteChosen, excerptOf } from './actions/deleteMessages';
import { EditHistoryModal } from './actions/EditHistoryModal';
import { MessageActionSheet } from './actions/MessageActionSheet';
import { MessageReadersModal } from './actions/MessageReadersModal';
import { messageActions } from './actions/messageActions';
import { canDeleteForEveryone, moderationOf } from './actions/messageRights';
import { runMessageAction } from './actions/runMessageAction';
import { SelectTextSheet } from './actions/SelectTextSheet';
import { toggleReaction } from './actions/toggleReaction';
import { NicknamePrompt } from './header/NicknamePrompt';
import { DateSheet } from './list/DateSheet';
import { ChatPinSetupModal, type PinMode } from './lock/ChatPinSetupModal';
import { type ChatMessage, type ChatSheet, useChat, useChatStore } from './open/chatStore';
import { ThreadView } from './ThreadView';
import { WallpaperPicker } from './wallpaper/WallpaperPicker';

/** In case the setting holds none. */
const QUICK_REACTIONS = ['❤️', '😂', '👍', '😮', '😢', '🙏'];

/**
 * Spread into the sheet components. Visible turns false while the sheet is still mounted, so a
 * wrapper may render after closing and must still have its data.
 */
interface Open {
  visible: boolean;
  onClose: () => void;
}

/** Whatever is open above the chat. */
export function ChatSheets() {
  const chat = useChatStore();
  const sheet = useChat((state) => state.sheet);
  // What is still to be seen while it slides out.
  const last = useRef<ChatSheet | null>(null);
  // Written during the render, so a new sheet is shown in this same pass. A null leaves the ref
  // alone: after a report sheet closes, shown is still that report and visible is false.
  if (sheet) last.current = sheet;
  const shown = last.current;
  if (!shown) return null;

  // The comparison in onClose is by object identity, not by kind. If the action sheet has just put
  // a delete sheet in the store, a late onClose of the action sheet finds a different object and
  // leaves it open.
  const open: Open = {
    visible: !!sheet,
    // An action may have opened the next sheet already.
    onClose: () => chat.getState().sheet === shown && chat.setState({ sheet: null }),
  };
  switch (shown.kind) {
    case 'actions':
      return <Actions {...open} message={shown.message} />;
    case 'delete':
      return <Delete {...open} messages={shown.messages} />;
    // The current version goes along with the id, as content and edit time.
    case 'history': {
      const { id, content, edited_at } = shown.message;
      return (
        <EditHistoryModal {...open} messageId={id} currentContent={content} currentEditedAt={edited_at} />
      );
    }
    case 'reactions':
      return <Reactions {...open} message={shown.message} />;
    case 'readers':
      return <Readers {...open} message={shown.message} />;
    // Both kinds open the same modal, and the kind itself is the tab it starts on.
    case 'tip':
    case 'gift':
      return <Tip {...open} message={shown.message} tab={shown.kind} />;
    case 'liveChat':
      return <ScheduleVoiceChatModal {...open} conversationId={chat.getState().conversationId} />;
    case 'report':
      return <Report {...open} message={shown.message} />;
    // This sheet takes no visible flag. Null text is what tells it to close, so the text is held
    // back as soon as the store's sheet is gone.
    case 'text':
      return <SelectTextSheet text={sheet ? shown.text : null} onClose={open.onClose} />;
    case 'dates':
      return <DateSheet {...open} />;
    case 'wallpaper':
      return <Wallpaper {...open} />;
    case 'rules':
      return <Rules {...open} />;
    case 'nickname':
      return <Nickname {...open} />;
    case 'labels':
      return <Labels {...open} />;
    case 'pin':
      return <PinSetup {...open} mode={shown.mode} />;
    case 'thread':
      return <Thread {...open} message={shown.message} />;
  }
}

/**
 * The held message is a fallback for one that has left the store's list while the sheet is open or
 * sliding out.
 */
function Actions({ message: held, visible, onClose }: Open & { message: ChatMessage }) {
  const chat = useChatStore();
  const router = useRouter();
  const prefs = usePrefs();
  // Stars, pins and protection may change while the sheet is open.
  const state = useChat((now) => now);
  const message = state.messages.find(({ id }) => id === held.id) ?? held;
  // An empty list falls back like an absent one, so the row of emojis is not left blank.
  const quick = prefs.quick_reactions?.length ? prefs.quick_reactions : QUICK_REACTIONS;
  // Tells toggleReaction whether the user already has this emoji on the message. A super reaction
  // passes false there even if a plain one with the same emoji exists.
  const react = (emoji: string, isSuper: boolean) => {
    // Emojis are compared as exact strings, so 👍 and 👍🏽 count as two different reactions.
    const mine = message.reactions?.some((row) => row.emoji === emoji && row.user_id === state.me) ?? false;
    toggleReaction(chat, message.id, emoji, mine && !isSuper, isSuper);
  };
  // Super reactions are dropped only when the setting is exactly false, so an unset preference
  // leaves them on. The button for more emojis replaces the sheet in the store instead of closing
  // this one first.
  return (
    <MessageActionSheet
      visible={visible}
      onClose={onClose}
      emojis={quick.map((emoji) => applySkinTone(emoji))}
      onEmoji={(emoji) => react(emoji, false)}
      onSuperEmoji={prefs.super_reactions_enabled === false ? undefined : (emoji) => react(emoji, true)}
      onMore={() => chat.setState({ sheet: { kind: 'emoji', message } })}
      actions={messageActions(state, message).map((action) => ({
        ...action,
        // Gets the live message, not the held one, so an action on a message starred meanwhile
        // sees its new state.
        onPress: () => runMessageAction(action.key, message, { chat, router }),
      }))}
    />
  );
}

/**
 * Works on one message or a whole selection. Rights are worked out again from the current state at
 * each render.
 */
function Delete({ messages, visible, onClose }: Open & { messages: ChatMessage[] }) {
  const chat = useChatStore();
  const state = useChat((now) => now);
  const { write, busy } = useWrite();
  const { conversationId } = state;
  // May yield nothing. The sender id is then undefined, which keeps the count below from loading,
  // and that is what makes the non-null assertion in the loader hold.
  const moderation = moderationOf(state, messages);
  const senderId = moderation?.senderId;
  // The sheet does without the number until it is there.
  const total = useLoadOnce(
    ['messagesFrom', conversationId, senderId],
    () => countMessagesFrom(conversationId, senderId!),
    { enabled: !!senderId },
  );

  // The sheet closes only on a truthy result. After a failure, or when deleteChosen gives a falsy
  // value, it stays open with the same messages for another try.
  const confirm = async (choice: DeleteChoice) => {
    const done = await write('Could not delete', () => deleteChosen(chat, messages, choice));
    if (done?.value) onClose();
  };
  // One message without the right is enough to take away deleting for everyone, since the choice
  // applies to the whole selection.
  return (
    <DeleteMessagesSheet
      visible={visible}
      onClose={onClose}
      count={messages.length}
      canDeleteForEveryone={messages.every((message) => canDeleteForEveryone(state, message))}
      moderation={moderation}
      totalFromSender={total.data ?? null}
      busy={busy}
      onConfirm={confirm}
    />
  );
}

function Reactions({ message, ...open }: Open & { message: ChatMessage }) {
  // Follows the store, so reactions that arrive while the modal is open appear in it. The empty
  // array is added outside the selector because a new array made inside would differ by identity
  // on each run.
  const reactions = useChat(
    (state) => state.messages.find(({ id }) => id === message.id)?.reactions ?? message.reactions,
  );
  return <ReactionDetailsModal {...open} reactions={reactions ?? []} />;
}

function Readers({ message, ...open }: Open & { message: ChatMessage }) {
  const conversationId = useChat((state) => state.conversationId);
  // A chat counts as direct when the store has another user's id. Otherwise dm is null and the
  // modal gets no partner's read time.
  const isDirect = useChat((state) => !!state.otherUserId);
  const partnerLastRead = useChat((state) => state.partnerLastRead);
  const receipts = useChat((state) => state.readSettings.receipts);
  // Either setting is enough to turn receipts off. The preference counts as on while it is unset,
  // because only an explicit false matches.
  const receiptsOff = !receipts || getPrefs().show_others_read_receipts === false;
  return (
    <MessageReadersModal
      {...open}
      conversationId={conversationId}
      messageCreatedAt={message.created_at}
      senderId={message.sender_id}
      dm={isDirect ? { partnerLastRead, receiptsOff } : null}
    />
  );
}

function Report({ message, ...open }: Open & { message: ChatMessage }) {
  const conversationId = useChat((state) => state.conversationId);
  const me = useChat((state) => state.me);
  // A report needs a reporter, so nothing is shown while the user's id is empty.
  if (!me) return null;
  return (
    <ReportModal
      {...open}
      reporterId={me}
      target={{ userId: message.sender_id, messageId: message.id, conversationId }}
      targetLabel="message"
      excerpt={excerptOf(message)}
    />
  );
}

function Tip({ message, tab, ...open }: Open & { message: ChatMessage; tab: 'tip' | 'gift' }) {
  const conversationId = useChat((state) => state.conversationId);
  // Without a sender there is nobody to receive the tip or gift.
  if (!message.sender_id) return null;
  return (
    <TipGiftModal
      {...open}
      recipientId={message.sender_id}
      recipientName={personName(message.users)}
      conversationId={conversationId}
      initialTab={tab}
    />
  );
}

/**
 * Applies the choice before it is saved and takes it back if saving fails.
 */
function Wallpaper(open: Open) {
  const chat = useChatStore();
  const currentId = useChat((state) => state.wallpaperId);
  const select = async (id: string) => {
    // Read when the user picks, so the save and the remembered look are for the same conversation
    // throughout, even across the await.
    const { me, conversationId } = chat.getState();
    // The picker's 'default' is stored as null, meaning no wallpaper of its own for this chat.
    const chosen = id === 'default' ? null : id;
    // The open chat and its remembered look have to change together, both when applying and when
    // undoing. Otherwise they would disagree on the wallpaper.
    const show = (wallpaperId: string | null) => {
      chat.setState({ wallpaperId });
      rememberChatLook(conversationId, { wallpaperId });
    };
    show(chosen);
    open.onClose();
    const { error } = await setWallpaper(me, conversationId, chosen);
    if (!error) return;
    // The closure still has the id from the render in which the user picked. Going from a to b,
    // the store shows b at once, and an error puts a back.
    show(currentId);
    showAlert('Could not save the wallpaper', friendlyError(error.message));
  };
  return <WallpaperPicker {...open} currentId={currentId} onSelect={select} />;
}

function Rules({ visible, onClose }: Open) {
  const colors = useSurfaceColors();
  const rules = useChat((state) => state.rules);
  return (
    <DialogLayer visible={visible} onDismiss={onClose}>
      <DialogCard>
        <Text accessibilityRole="header" style={[type.title, styles.title, { color: colors.text }]}>
          Group rules
        </Text>
        <ScrollView style={styles.rules}>
          <Text selectable style={[type.body, { color: colors.subtle }]}>
            {rules}
          </Text>
        </ScrollView>
        <DialogButton label="Got it" kind="primary" onPress={onClose} />
      </DialogCard>
    </DialogLayer>
  );
}

/**
 * The title from the store is passed as the real name, without looking up an alias as the labels
 * and PIN sheets do.
 */
function Nickname(open: Open) {
  const id = useChat((state) => state.conversationId);
  const me = useChat((state) => state.me);
  const title = useChat((state) => state.title);
  return (
    <NicknamePrompt
      {...open}
      me={me}
      conversationId={id}
      realName={title}
      message="Only you see it, in your chat list and here."
    />
  );
}

function Labels(open: Open) {
  const id = useChat((state) => state.conversationId);
  const me = useChat((state) => state.me);
  const title = useChat((state) => state.title);
  // Aliases are kept by conversation id. A missing or empty one gives way to the chat's title
  // below.
  const alias = useChatExtras().aliases[id];
  return <ChatLabelsSheet {...open} userId={me} conversationId={id} chatName={alias || title} />;
}

function PinSetup({ visible, onClose, mode }: Open & { mode: PinMode }) {
  const id = useChat((state) => state.conversationId);
  const title = useChat((state) => state.title);
  const alias = useChatExtras().aliases[id];
  // Closes in either case, but confirms the lock only if something changed in 'set' mode.
  // Cancelling, or finishing in another mode, shows no alert.
  const close = (changed: boolean) => {
    onClose();
    if (!changed || mode !== 'set') return;
    showAlert(
      'Chat locked',
      'You’ll need the PIN (or your device lock) to open this chat. Its notifications won’t show who wrote or what.',
    );
  };
  return (
    <ChatPinSetupModal
      visible={visible}
      mode={mode}
      conversationId={id}
      chatName={alias || title}
      onClose={close}
    />
  );
}

function Thread({ message, ...open }: Open & { message: ChatMessage }) {
  const conversationId = useChat((state) => state.conversationId);
  const me = useChat((state) => state.me);
  // The key remounts the view when a different message's thread opens, so no state of the previous
  // thread carries over.
  return (
    <ThreadView
      key={message.id}
      {...open}
      rootMessage={message}
      conversationId={conversationId}
      currentUserId={me}
    />
  );
}

/**
 * Without growth, short rules keep the card small. Long ones scroll within 400 points, which
 * leaves the button below them in reach.
 */
const styles = StyleSheet.create({
  title: { fontWeight: '700', marginBottom: space.m },
  rules: { flexGrow: 0, maxHeight: 400, marginBottom: space.l },
});
