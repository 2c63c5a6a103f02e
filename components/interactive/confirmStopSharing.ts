import { confirmAction } from '@/lib/feedback/dialogs';

/** The backend forgets where a share ended, so its message leads to the place where it began. */
export const confirmStopSharing = (): Promise<boolean> =>
  confirmAction({
    title: 'Stop sharing live location?',
    message: 'People in this chat will only see where you were when you began.',
    action: 'Stop sharing',
    cancel: 'Keep sharing',
    destructive: true,
  });
