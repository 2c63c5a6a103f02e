/*
 * Builds the callbacks that chat rows use for tap, long press and swipe, plus the label and
 * nickname dialogs that the long-press sheet can open. Changes to a row go to useChatChanges;
 * clearing, deleting and leaving go to useChatCleanup. The returned actions object stays the same
 * between renders, while a ref behind it is refilled on each render, so a call reaches the current
 * handlers. The caller has to render the returned dialogs, or the label and nickname entries of
 * the sheet open nothing.
 */
import { useRouter } from 'expo-router';
import { type ReactNode, useRef, useState } from 'react';
import { NicknamePrompt } from '@/components/chat/header/NicknamePrompt';
import { ChatLabelsSheet } from '@/components/inbox/labels/ChatLabelsSheet';
import { chatName } from '@/components/inbox/open/inboxModel';
import { useInboxStore } from '@/components/inbox/open/inboxStore';
import type { InboxSession } from '@/components/inbox/open/openInbox';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { showAlert } from '@/lib/feedback/alerts';
import { medium } from '@/lib/feedback/haptics';
import { shareTextFile } from '@/platform/share';
import { getConvDisplayName, type InboxItem } from '@/queries/chat/conversations';
import { exportChatText } from '@/services/chat/chatExport';
import { labelsForChat, peekChatExtras } from '@/services/chat/chatExtras';
import type { ChatRowActions } from './rowActions';
import { swipeButton } from './swipeButton';
import { useChatChanges } from './useChatChanges';
import { useChatCleanup } from './useChatCleanup';

/**
 * Gives a list of one action or an empty one, so that a sheet can spread it in place and a hidden
 * entry leaves no gap. Destructive is false unless the caller asks for it.
 */
const entry = (
  shown: boolean,
  icon: ActionSheetAction['icon'],
  label: string,
  onPress: () => unknown,
  destructive = false,
): ActionSheetAction[] => (shown ? [{ icon, label, onPress, destructive }] : []);

/** What a long press and a swipe do with a chat, and the dialogs that they need. */
export function useChatActions(
  session: () => InboxSession | null,
  open: (item: InboxItem) => void,
): { actions: ChatRowActions; dialogs: ReactNode } {
  const router = useRouter();
  const sheet = useActionSheet();
  const inbox = useInboxStore();
  // Null means that the dialog is closed. The names are stored along with the id, so an open
  // dialog keeps the name it was opened with even if the row changes meanwhile.
  const [naming, setNaming] = useState<{ id: string; real: string } | null>(null);
  const [labelling, setLabelling] = useState<{ id: string; name: string } | null>(null);

  // Reads the store and the extras at the moment of the call, so a sheet opened later shows a
  // nickname given since the last render.
  const nameFor = (item: InboxItem) => chatName(item, inbox.getState().me, peekChatExtras());
  const { confirmClear, confirmDeleteChat } = useChatCleanup(session);
  const changes = useChatChanges(session);
  const { togglePin, mute, openMutes, toggleRead, toggleArchive, moveTo } = changes;

  // The folders are read when the sheet opens. The one that holds the chat gets a tick, so a
  // folder "Work" with an emoji reads as tick, emoji, name. "No folder" stores null.
  const openFolders = (item: InboxItem) =>
    sheet.show({
      title: 'Move to folder',
      actions: [
        ...inbox.getState().folders.map(
          ({ id, emoji, name }): ActionSheetAction => ({
            label: `${item.folder_id === id ? '✓ ' : ''}${emoji ? `${emoji} ` : ''}${name}`,
            icon: 'folder-outline',
            onPress: () => moveTo(item, id),
          }),
        ),
        { label: 'No folder', icon: 'close-circle-outline', onPress: () => moveTo(item, null) },
        {
          label: 'Manage folders…',
          icon: 'settings-outline',
          onPress: () => router.push('/folders'),
        },
      ],
    });

  async function exportChat(item: InboxItem) {
    const name = nameFor(item);
    // The result carries either an error, which is shown, or the text, which is shared. The
    // undefined check lets even an empty error message count as a failure.
    const { text, error } = await exportChatText(item.conversation.id, name, inbox.getState().me);
    if (error !== undefined) showAlert('Can’t export', error);
    // As a file: a long chat is more than the system passes on as a message.
    else await shareTextFile(text, { name: `${name} chat export.txt`, mimeType: 'text/plain' });
  }

  // The sheet is built from the row as it was at the press. Its entries keep that item, so a
  // toggle chosen later flips the state that its label was made from.
  function handleLongPress(item: InboxItem) {
    const { me } = inbox.getState();
    const { conversation, isPinned, isMuted, isUnread, isArchived } = item;
    const { id, type, conv_members: members } = conversation;
    const alias = peekChatExtras().aliases[id];
    const labels = labelsForChat(peekChatExtras(), id);
    // Changes nothing but the wording of the last entry. Whether deletion for everyone is really
    // offered is decided in confirmDeleteChat, after asking for the owner.
    const isAdmin = members.some(({ user_id, role }) => user_id === me && role === 'admin');
    // Saved messages get no entries for pinning, a nickname or deletion; clearing their history
    // stays possible.
    const ordinary = type !== 'saved';
    medium();
    sheet.show({
      title: nameFor(item),
      actions: [
        ...entry(ordinary, isPinned ? 'pin' : 'pin-outline', isPinned ? 'Unpin' : 'Pin to top', () =>
          togglePin(item),
        ),
        ...entry(isMuted, 'notifications-outline', 'Unmute', () => mute(item, null)),
        ...entry(!isMuted, 'notifications-off-outline', 'Mute…', () => openMutes(item)),
        ...entry(
          true,
          isUnread ? 'mail-open-outline' : 'mail-unread-outline',
          isUnread ? 'Mark as read' : 'Mark as unread',
          () => toggleRead(item),
        ),
        ...entry(
          true,
          isArchived ? 'arrow-undo-outline' : 'archive-outline',
          isArchived ? 'Unarchive' : 'Archive',
          () => toggleArchive(item),
        ),
        ...entry(true, 'folder-outline', 'Move to folder…', () => openFolders(item)),
        ...entry(
          true,
          'pricetag-outline',
          labels.length ? `Labels: ${labels.map(({ name }) => name).join(', ')}` : 'Add labels…',
          () => setLabelling({ id, name: nameFor(item) }),
        ),
        ...entry(ordinary, 'create-outline', alias ? `Nickname: ${alias}` : 'Give it a nickname…', () =>
          setNaming({ id, real: getConvDisplayName(conversation, me) }),
        ),
        ...entry(true, 'share-outline', 'Export chat', () => exportChat(item)),
        ...entry(true, 'trash-bin-outline', 'Clear history', () => confirmClear(item), true),
        ...entry(
          ordinary,
          'trash-outline',
          type === 'dm' ? 'Delete chat' : `Leave ${type}${isAdmin ? ' or delete it' : ''}`,
          () => confirmDeleteChat(item),
          true,
        ),
      ],
    });
  }

  // The swipe buttons take their toggles from the same changes object as the sheet, so both ways
  // share one store-and-reload path.
  const swipeActionFor = (kind: string, item: InboxItem) =>
    swipeButton(kind, item, { ...changes, confirmDeleteChat });

  const latest = useRef({ open, handleLongPress, swipeActionFor });
  // Refilled while rendering, so the handlers are current before a row can call them. Without this
  // line the rows would keep running the closures of the first render.
  latest.current = { open, handleLongPress, swipeActionFor };
  // The initializer runs once, which keeps the object identical for the rows. Each function looks
  // into latest.current when called; passing latest.current.open itself would freeze the first
  // one.
  const [actions] = useState<ChatRowActions>(() => ({
    open: (item) => latest.current.open(item),
    longPress: (item) => latest.current.handleLongPress(item),
    swipeButton: (kind, item) => latest.current.swipeActionFor(kind, item),
  }));

  const dialogs = (
    <>
      <ChatLabelsSheet
        visible={labelling !== null}
        userId={inbox.getState().me}
        conversationId={labelling?.id ?? null}
        chatName={labelling?.name ?? ''}
        onClose={() => setLabelling(null)}
      />
      <NicknamePrompt
        visible={naming !== null}
        me={inbox.getState().me}
        conversationId={naming?.id ?? ''}
        realName={naming?.real ?? ''}
        message="Only you see it, in your chat list and in the chat."
        onClose={() => setNaming(null)}
      />
    </>
  );
  return { actions, dialogs };
}
