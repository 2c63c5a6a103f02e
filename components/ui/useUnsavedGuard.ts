import { usePreventRemove } from 'expo-router';
import { confirmAction } from '@/lib/feedback/dialogs';

/**
 * Asks before an editor with unsaved typing is closed, in whatever way. Call the answer first to leave without the
 * question: after a save, or when the thing was deleted.
 */
export function useUnsavedGuard(hasUnsaved: boolean): () => void {
  return usePreventRemove(hasUnsaved, async ({ repeat }) => {
    const discards = await confirmAction({
      title: 'Unsaved changes',
      message: 'Leave without saving? Your latest typing will be lost.',
      cancel: 'Keep editing',
      action: 'Discard',
      destructive: true,
    });
    if (discards) repeat();
  });
}
