import { useNavigation } from 'expo-router';
import { useEffect } from 'react';
import { InboxScreen } from '@/components/inbox/home/InboxScreen';
import { SelectChatPane } from '@/components/inbox/home/SelectChatPane';
import { whenIdle } from '@/lib/async/whenIdle';
import { useDesktopLayout } from '@/lib/look/useDesktopLayout';

/** The list of chats. Where it has a pane of its own, this place is the open chat's. */
export default function InboxRoute() {
  const navigation = useNavigation();
  // Put beneath a screen that a link opened, it is handed that screen's parameters, which would show in its address.
  useEffect(() => navigation.replaceParams(undefined), [navigation]);
  // A chat is what comes next: in a browser its code is there before the tap, whatever becomes of the line.
  useEffect(() => whenIdle(() => import('./chat/[id]').catch(() => {})), []);
  return useDesktopLayout() ? <SelectChatPane /> : <InboxScreen />;
}
