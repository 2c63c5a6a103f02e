import { recheckVisibility } from '@/queries/people/presence';
import { subscribeToSettingsChanges } from '@/queries/settings/changes';
import { takeChatLocks } from '@/services/chat/chatExtras';
import { forgetNoticeFacts, myFacts } from '@/services/notifications/noticeFacts';
import { loadPrefs } from '@/services/settings/prefsSync';

/** Several changes in a row are read once. */
const PAUSE_MS = 300;

/** Takes over what the person changes on their other devices. Returns how to stop. */
export function followSettings(me: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let calls = 0;
  const stop = subscribeToSettingsChanges(me, () => {
    calls++;
    forgetNoticeFacts();
    clearTimeout(timer);
    // The phone's copy stays in force until a read works. The facts are read now, or each member of a large group
    // would ask for theirs in the moment of its next message.
    timer = setTimeout(() => {
      Promise.allSettled([loadPrefs(), takeChatLocks(me, async () => (await myFacts()).lockedChats)]);
      // Who may see my last visit is not in the phone's copy. At a start it has just been asked.
      if (calls > 1) recheckVisibility();
    }, PAUSE_MS);
  });
  return () => {
    clearTimeout(timer);
    stop();
  };
}
