/*
 * Applies single changes to a chat row: the new fields go into the inbox store first, then to the
 * backend, and then the inbox is loaded again. The toggles work out the opposite of the item they
 * are given and hand it to change, which owns that order and the way back after an error. Both the
 * main and the archive list are updated together, so callers need not know which one holds the
 * chat.
 */
import { changeRow } from '@/components/inbox/open/inboxModel';
import { listInView, useInboxStore } from '@/components/inbox/open/inboxStore';
import type { InboxSession } from '@/components/inbox/open/openInbox';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { light, medium } from '@/lib/feedback/haptics';
import {
  type InboxItem,
  markAsUnread,
  setArchived,
  setConversationFolder,
  setMute,
  setPin,
} from '@/queries/chat/conversations';
import { markAsRead } from '@/queries/chat/readMarks';

/**
 * The alert in togglePin names this number in its text, so the two have to change together.
 */
const MOST_PINS = 5;
/**
 * 7 × 24 × 60 × 60 × 1000 milliseconds.
 */
const WEEK_MS = 604_800_000;
const MUTES = [
  { label: 'For 8 hours', icon: 'volume-mute-outline', time: 28_800_000 },
  { label: 'For 1 week', icon: 'volume-mute-outline', time: WEEK_MS },
  // A hundred years.
  { label: 'Forever', icon: 'volume-off-outline', time: 3_153_600_000_000 },
] as const;

const inFuture = (time: number) => new Date(Date.now() + time).toISOString();

/**
 * Derived from what the hook returns, so a function added there also becomes part of what
 * swipeButton demands.
 */
export type ChatChanges = ReturnType<typeof useChatChanges>;

/** Pins, mutes, marks, archives and files a chat of the list. */
export function useChatChanges(session: () => InboxSession | null) {
  const inbox = useInboxStore();
  const sheet = useActionSheet();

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
    // Only the fields that were changed go back to their old values. After a failed pin these are
    // pinned_at and isPinned; anything else that reached the row meanwhile stays.
    if (error) {
      // Without a line no read would put it right.
      show(id, Object.fromEntries(Object.entries(item).filter(([field]) => field in shown)));
      toast(friendlyError(error.message), 'error');
    }
    // Runs after success and failure alike. Without a session the reload is skipped and the row
    // stays as shown.
    await session()?.loadInbox();
  }

  function togglePin(item: InboxItem) {
    // Counts the pins of the list in view. With five there a sixth is refused before anything is
    // shown or stored, while unpinning passes at any count.
    const pins = listInView(inbox.getState()).rows.filter((row) => row.isPinned);
    if (!item.isPinned && pins.length >= MOST_PINS)
      return showAlert('Pin limit reached', 'You can pin up to 5 chats. Unpin one to add this.');
    light();
    // Taken once, so the row and the backend get the same time.
    const pinned_at = item.isPinned ? null : new Date().toISOString();
    return change(item, { pinned_at, isPinned: !item.isPinned }, (me, id) => setPin(me, id, pinned_at));
  }

  // Null lifts the mute; otherwise the value is the ISO time at which it ends.
  const mute = (item: InboxItem, muted_until: string | null) =>
    change(item, { muted_until, isMuted: muted_until !== null }, (me, id) => setMute(me, id, muted_until));

  function toggleMuteWeek(item: InboxItem) {
    light();
    return mute(item, item.isMuted ? null : inFuture(WEEK_MS));
  }

  function toggleRead(item: InboxItem) {
    light();
    const isUnread = !item.isUnread;
    // markAsRead takes just the chat id, hence the wrapper that drops the user id.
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

  const openMutes = (item: InboxItem) =>
    sheet.show({
      title: 'Mute notifications',
      actions: MUTES.map(({ label, icon, time }) => ({
        label,
        icon,
        // The end is reckoned from the press on the entry, not from the opening of the sheet.
        onPress: () => mute(item, inFuture(time)),
      })),
    });

  return { togglePin, mute, openMutes, toggleMuteWeek, toggleRead, toggleArchive, moveTo };
}
