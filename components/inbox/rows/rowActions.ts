import type { IconName } from '@/lib/look/icons';
import type { ChatSwipeKind } from '@/lib/settings/chatSwipe';
import type { InboxItem } from '@/queries/chat/conversations';

export interface ChatSwipeButton {
  label: string;
  icon: IconName;
  color: string;
  onPress: () => void;
}

/** The same for all rows and as long as the list lives, so that no row is drawn again for it. */
export interface ChatRowActions {
  open: (item: InboxItem) => void;
  longPress: (item: InboxItem) => void;
  swipeButton: (kind: ChatSwipeKind, item: InboxItem) => ChatSwipeButton | null;
}
