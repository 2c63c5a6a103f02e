import { useRouter } from 'expo-router';
import { type ReactNode, useRef, useState } from 'react';
import { ChatLabelsSheet } from '@/components/inbox/labels/ChatLabelsSheet';
import { changeRow, chatName } from '@/components/inbox/open/inboxModel';
import { listInView, useInboxStore } from '@/components/inbox/open/inboxStore';
import type { InboxSession } from '@/components/inbox/open/openInbox';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { light, medium } from '@/lib/feedback/haptics';
import { shareTextFile } from '@/platform/share';
import {
  getConvDisplayName,
  type InboxItem,
  markAsUnread,
  setArchived,
  setConversationFolder,
  setMute,
  setPin,
} from '@/queries/chat/conversations';
import { markAsRead } from '@/queries/chat/readMarks';
import { exportChatText } from '@/services/chat/chatExport';
import {
  ALIAS_MAX,
  labelsForChat,
  peekChatExtras,
  setAliasLocal,
  setChatAlias,
} from '@/services/chat/chatExtras';
import type { ChatRowActions, ChatSwipeButton } from './rowActions';
import { useChatCleanup } from './useChatCleanup';

const MOST_PINS = 5;
const WEEK_MS = 604_800_000;
const MUTES = [
  { label: 'For 8 hours', icon: 'volume-mute-outline', time: 28_800_000 },
  { label: 'For 1 week', icon: 'volume-mute-outline', time: WEEK_MS },
  // A hundred years.
  { label: 'Forever', icon: 'volume-off-outline', time: 3_153_600_000_000 },
] as const;

const inFuture = (time: number) => new Date(Date.now() + time).toISOString();

/** What a long press and a swipe do with a chat, and the dialogs that they need. */
export function useChatActions(
  session: () => InboxSession | null,
  open: (item: InboxItem) => void,
): { actions: ChatRowActions; dialogs: ReactNode } {
  const router = useRouter();
  const sheet = useActionSheet();
  const inbox = useInboxStore();
  const [naming, setNaming] = useState<{ id: string; current: string; real: string } | null>(null);

  const [labelling, setLabelling] = useState<{ id: string; name: string } | null>(null);

  const nameFor = (item: InboxItem) => chatName(item, inbox.getState().me, peekChatExtras());
  const { confirmClear, confirmDeleteChat } = useChatCleanup(session);

  function show(id: string, shown: Partial<InboxItem>) {
    const { main, archive } = inbox.getState();
    const lists = changeRow({ main: main.rows, archive: archive.rows }, id, shown);
    inbox.setState({ main: { ...main, rows: lists.main }, archive: { ...archive, rows: lists.archive } });
  }

  /** Shows the change at once, stores it, and then shows what the backend really holds. */
  async function change(
    item: InboxItem,
    shown: Partial<InboxItem>,
    write: (me: string, id: string) => Promise<{ error: { message: string } | null }>,
  ) {
    const { id } = item.conversation;
    show(id, shown);
    const { error } = await write(inbox.getState().me, id);
    if (error) {
      // Without a line no read would put it right.
      show(id, Object.fromEntries(Object.entries(item).filter(([field]) => field in shown)));
      toast(friendlyError(error.message), 'error');
    }
    await session()?.loadInbox();
  }

  function togglePin(item: InboxItem) {
    const pins = listInView(inbox.getState()).rows.filter((row) => row.isPinned);
    if (!item.isPinned && pins.length >= MOST_PINS)
      return showAlert('Pin limit reached', 'You can pin up to 5 chats. Unpin one to add this.');
    light();
    const pinned_at = item.isPinned ? null : new Date().toISOString();
    return change(item, { pinned_at, isPinned: !item.isPinned }, (me, id) => setPin(me, id, pinned_at));
  }

  const mute = (item: InboxItem, muted_until: string | null) =>
    change(item, { muted_until, isMuted: muted_until !== null }, (me, id) => setMute(me, id, muted_until));

  function toggleMuteWeek(item: InboxItem) {
    light();
    return mute(item, item.isMuted ? null : inFuture(WEEK_MS));
  }

  function toggleRead(item: InboxItem) {
    light();
    const isUnread = !item.isUnread;
    return change(
      item,
      { isUnread, marked_unread: isUnread },
      isUnread ? markAsUnread : (_me, id) => markAsRead(id),
    );
  }

  function toggleArchive(item: InboxItem) {
    medium();
    const isArchived = !item.isArchived;
    return change(item, { isArchived }, (me, id) => setArchived(me, id, isArchived));
  }

  const moveTo = (item: InboxItem, folder_id: string | null) =>
    change(item, { folder_id }, (me, id) => setConversationFolder(me, id, folder_id));

  // ------------------------------------------------------------------------------------ sheets

  const openMutes = (item: InboxItem) =>
    sheet.show({
      title: 'Mute notifications',
      actions: MUTES.map(({ label, icon, time }) => ({
        label,
        icon,
        onPress: () => mute(item, inFuture(time)),
      })),
    });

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
    const { text, error } = await exportChatText(item.conversation.id, name, inbox.getState().me);
    if (error !== undefined) showAlert('Can’t export', error);
    // As a file: a long chat is more than the system passes on as a message.
    else await shareTextFile(text, { name: `${name} chat export.txt`, mimeType: 'text/plain' });
  }

  function handleLongPress(item: InboxItem) {
    const { me } = inbox.getState();
    const { conversation, isPinned, isMuted, isUnread, isArchived } = item;
    const { id, type, conv_members: members } = conversation;
    const alias = peekChatExtras().aliases[id];
    const labels = labelsForChat(peekChatExtras(), id);
    const isAdmin = members.some(({ user_id, role }) => user_id === me && role === 'admin');
    const ordinary = type !== 'saved';
    const entry = (
      shown: boolean,
      icon: ActionSheetAction['icon'],
      label: string,
      onPress: () => unknown,
      destructive = false,
    ): ActionSheetAction[] => (shown ? [{ icon, label, onPress, destructive }] : []);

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
          setNaming({ id, current: alias ?? '', real: getConvDisplayName(conversation, me) }),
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

  function swipeActionFor(kind: string, item: InboxItem): ChatSwipeButton | null {
    const { isArchived, isPinned, isMuted, isUnread } = item;
    switch (kind) {
      case 'archive':
        return {
          label: isArchived ? 'Unarchive' : 'Archive',
          icon: isArchived ? 'arrow-undo-outline' : 'archive-outline',
          color: isArchived ? '#10B981' : '#3B82F6',
          onPress: () => toggleArchive(item),
        };
      case 'pin':
        return {
          label: isPinned ? 'Unpin' : 'Pin',
          icon: isPinned ? 'pin' : 'pin-outline',
          color: '#F59E0B',
          onPress: () => togglePin(item),
        };
      case 'mute':
        return {
          label: isMuted ? 'Unmute' : 'Mute',
          icon: isMuted ? 'notifications-outline' : 'notifications-off-outline',
          color: '#6B7280',
          onPress: () => toggleMuteWeek(item),
        };
      case 'read':
        return {
          label: isUnread ? 'Read' : 'Unread',
          icon: isUnread ? 'mail-open-outline' : 'mail-unread-outline',
          color: '#2563EB',
          onPress: () => toggleRead(item),
        };
      case 'delete':
        return {
          label: 'Delete',
          icon: 'trash-outline',
          color: '#EF4444',
          onPress: () => confirmDeleteChat(item),
        };
      default:
        return null;
    }
  }

  async function saveAlias(text: string | null) {
    if (!naming) return;
    const { error } = await setChatAlias(inbox.getState().me, naming.id, text);
    if (error) return showAlert('Could not save the nickname', friendlyError(error.message));
    setAliasLocal(naming.id, text);
    setNaming(null);
  }

  const latest = useRef({ open, handleLongPress, swipeActionFor });
  latest.current = { open, handleLongPress, swipeActionFor };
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
      <TextPromptModal
        visible={naming !== null}
        title="Nickname for this chat"
        message="Only you see it, in your chat list and in the chat."
        initialValue={naming?.current}
        placeholder={naming?.real}
        maxLength={ALIAS_MAX}
        clearLabel={naming?.current ? 'Remove' : undefined}
        onSubmit={saveAlias}
        onClear={() => saveAlias(null)}
        onClose={() => setNaming(null)}
      />
    </>
  );
  return { actions, dialogs };
}
