import { useEffect } from 'react';
import { usePrefs } from '@/lib/settings/prefs';
import { useAppLockConfig } from '@/lib/user/appLock';
import { allowCapture, blockCapture } from '@/platform/screenCapture';

// Each reason has a hold of its own, so that the end of one does not undo another.
function useCaptureBlock(on: boolean, holder?: string) {
  useEffect(() => (on ? blockCapture(holder) : allowCapture(holder)), [on, holder]);
}

/** Keeps pictures of the screen from being taken: by the person's wish, or to hide a locked app's preview. */
export default function ScreenSecurityGuard() {
  const blocked = usePrefs().block_screenshots;
  const { enabled, hideInSwitcher } = useAppLockConfig();
  useCaptureBlock(blocked);
  useCaptureBlock(enabled && hideInSwitcher, 'app-lock');
  return null;
}
