/*
 * Turns a swipe setting and a chat row into the description of one button, whose press hands that
 * row to one of the callbacks passed in. It holds no state and calls no hooks, so it can run
 * outside rendering. Label, icon and colour follow the flags of the item as it was when the button
 * was asked for.
 */
import type { InboxItem } from '@/queries/chat/conversations';
import type { ChatSwipeButton } from './rowActions';

import type { ChatChanges } from './useChatChanges';

type Doings = ChatChanges & { confirmDeleteChat: (item: InboxItem) => unknown };

/** The button under a row for what the settings have put on that side. */
export function swipeButton(kind: string, item: InboxItem, doings: Doings): ChatSwipeButton | null {
  const { toggleArchive, togglePin, toggleMuteWeek, toggleRead, confirmDeleteChat } = doings;
  const { isArchived, isPinned, isMuted, isUnread } = item;
  switch (kind) {
    case 'archive':
      // The texts name what the press will do, not how the chat stands: an archived chat gets
      // "Unarchive" in green.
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
      // One press mutes for a week or lifts the mute, without the sheet of durations.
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
      // kind is a plain string here, so a value without a case above gives no button.
      return null;
  }
}
