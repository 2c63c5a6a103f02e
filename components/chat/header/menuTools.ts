import type { ImperativeRouter } from 'expo-router';
import type { ChatStore } from '@/components/chat/open/chatStore';
import type { ActionSheetSpec } from '@/components/ui/ActionSheet';

/** What the menu of a chat needs around it. */
export interface MenuTools {
  chat: ChatStore;
  router: ImperativeRouter;
  show: (spec: ActionSheetSpec) => void;
}
