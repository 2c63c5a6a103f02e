import { useEffect } from 'react';
import { InboxScreen } from '@/components/inbox/InboxScreen';
import { SelectChatPane } from '@/components/inbox/SelectChatPane';
import { useDesktopLayout } from '@/lib/useDesktopLayout';
import { whenIdle } from '@/lib/whenIdle';

/** The list of chats. Where it has a pane of its own, this place is the open chat's. */
export default function InboxRoute() {
  // A chat is what comes next: in a browser its code is there before the tap, whatever becomes of the line.
  useEffect(() => whenIdle(() => import('./chat/[id]').catch(() => {})), []);
  return useDesktopLayout() ? <SelectChatPane /> : <InboxScreen />;
}
