import { InboxScreen } from '@/components/inbox/InboxScreen';
import { SelectChatPane } from '@/components/inbox/SelectChatPane';
import { useDesktopLayout } from '@/lib/useDesktopLayout';

/** The list of chats. Where it has a pane of its own, this place is the open chat's. */
export default function InboxRoute() {
  return useDesktopLayout() ? <SelectChatPane /> : <InboxScreen />;
}
