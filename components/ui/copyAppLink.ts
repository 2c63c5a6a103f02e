import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { appLink } from '@/lib/navigation/links';
import { copyText } from '@/platform/clipboard';

/** Copies the public link of a place in the app; where the clipboard refuses, it is shown to be read. */
export async function copyAppLink(path: string, told = 'Link copied'): Promise<void> {
  const link = appLink(path);
  if (await copyText(link)) toast(told, 'success');
  else showAlert('Link', link);
}
