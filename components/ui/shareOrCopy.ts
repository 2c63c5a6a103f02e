import { toast } from '@/components/ui/Toast';
import { hasShareSheet, shareText } from '@/platform/share';

/** Hands a text to the share sheet. A browser without one copies it, which nobody would see unless told. */
export async function shareOrCopy(text: string): Promise<void> {
  const isDone = await shareText(text);
  if (hasShareSheet()) return;
  if (isDone) toast('Copied', 'success');
  else toast('Could not copy', 'error');
}
