import { router } from 'expo-router';
import { useLoad } from '@/components/ui/load/useLoad';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { usePrefs } from '@/lib/settings/prefs';
import { isAiSetUp } from '@/queries/assistant/ai';

// What the list of chats and the open chat both do.

export const CHATS_KEY = ['assistant', 'chats'];

/** Whether I can talk to the assistant: "off" by my own switch, "missing" on a server without a model. */
export function useAssistantState(): 'ready' | 'off' | 'missing' {
  const isOn = usePrefs().ai_features_enabled;
  const setUp = useLoad(['assistant', 'set-up'], isAiSetUp, { enabled: isOn });
  if (!isOn) return 'off';
  return setUp.data === false ? 'missing' : 'ready';
}

export const openAiSettings = () => router.push('/(app)/settings/ai');

export const confirmDeleteChat = () =>
  confirmDestructive('Delete this chat?', 'The whole conversation with Vantiro AI is removed.');

export const pinEntry = (pinned: boolean) =>
  ({ label: pinned ? 'Unpin' : 'Pin to top', icon: 'pin-outline' }) as const;

export const RENAMING = { title: 'Rename chat', placeholder: 'Chat name', maxLength: 80, optional: true };
