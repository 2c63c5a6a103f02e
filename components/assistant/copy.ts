/*
 * Copies a text and tells how it went: a toast on success, otherwise an alert that says what to do
 * by hand.
 */
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { copyText } from '@/platform/clipboard';

export async function copy(text: string, told: string) {
  if (await copyText(text)) toast(told, 'success');
  else showAlert('Could not copy', 'Select the text and copy it by hand.');
}
