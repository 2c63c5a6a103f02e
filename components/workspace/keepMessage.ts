/*
 * Turns something from a chat into a workspace entry: a message into a task, or a link into a
 * saved URL. Both paths build the row with a note on its origin, store it under an id obtained
 * through the shared `withId`, and then either show the error and stop or confirm with haptics and
 * an alert.
 */
import type { ImperativeRouter } from 'expo-router';
import { newIds } from '@/components/ui/load/useNewId';
import { showAlert } from '@/lib/feedback/alerts';
import { showError } from '@/lib/feedback/dialogs';
import { success } from '@/lib/feedback/haptics';
import { onUserChange } from '@/lib/user/userStore';
import { saveExternalUrl } from '@/queries/workspace/savedUrls';
import { createTaskFromMessage } from '@/queries/workspace/tasks';
import { type TaskMessage, taskTitleOf } from './tasks/taskWords';

/**
 * Shortens the title in the alert only; the task is stored with the full one.
 */
const TITLE_SHOWN = 80;

/**
 * Module state that outlives any screen, so it is replaced when the user changes and nothing it
 * holds carries over to the next one.
 */
let withId = newIds();
onUserChange(() => {
  withId = newIds();
});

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
  // An empty chat name falls back to "a chat", so the note still reads as a sentence.
  const task = { title, notes: `From ${sender} in ${chat || 'a chat'}`, due_at: null };
  const { error } = await withId(message.id, (id) => createTaskFromMessage(message.id, task, id));
  if (error) return showError('Could not add the task', error);
  success();
  showAlert('Added to your tasks', title.length > TITLE_SHOWN ? `${title.slice(0, TITLE_SHOWN)}…` : title, [
    { text: 'OK' },
    { text: 'Open tasks', onPress: () => router.push('/tasks') },
  ]);
}

export async function bookmarkLink(url: string, { sender, chat }: Origin) {
  const link = { url, title: null, tags: ['from-chat'], notes: `Shared by ${sender} in ${chat}` };
  const { error } = await withId(link, (id) => saveExternalUrl({ id, ...link }));
  if (error) return showError('Could not save', error);
  success();
  showAlert('Saved', 'Find it in the Saved URLs section.');
}
