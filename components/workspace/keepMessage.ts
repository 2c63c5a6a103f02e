import type { ImperativeRouter } from 'expo-router';
import { showAlert } from '@/lib/feedback/alerts';
import { showError } from '@/lib/feedback/dialogs';
import { success } from '@/lib/feedback/haptics';
import { saveExternalUrl } from '@/queries/workspace/savedUrls';
import { createTaskFromMessage } from '@/queries/workspace/tasks';
import { type TaskMessage, taskTitleOf } from './tasks/taskWords';

const TITLE_SHOWN = 80;

/** Who wrote a message and where, as I know them. */
interface Origin {
  sender: string;
  chat: string;
}

export async function addMessageToTasks(
  message: TaskMessage & { id: string },
  { sender, chat }: Origin,
  router: ImperativeRouter,
) {
  const title = taskTitleOf(message);
  const { error } = await createTaskFromMessage(message.id, {
    title,
    notes: `From ${sender} in ${chat || 'a chat'}`,
    due_at: null,
  });
  if (error) return showError('Could not add the task', error);
  success();
  showAlert('Added to your tasks', title.length > TITLE_SHOWN ? `${title.slice(0, TITLE_SHOWN)}…` : title, [
    { text: 'OK' },
    { text: 'Open tasks', onPress: () => router.push('/tasks') },
  ]);
}

export async function bookmarkLink(url: string, { sender, chat }: Origin) {
  const { error } = await saveExternalUrl({
    url,
    title: null,
    tags: ['from-chat'],
    notes: `Shared by ${sender} in ${chat}`,
  });
  if (error) return showError('Could not save', error);
  success();
  showAlert('Saved', 'Find it in the Saved URLs section.');
}
