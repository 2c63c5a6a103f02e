import { newIds } from '@/components/ui/load/useNewId';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { createReminder } from '@/queries/interactive/reminders';

const MINUTE = 60_000;

/** Nine o'clock on the next day, in whole minutes from now. */
export function minutesToTomorrow(now = new Date()): number {
  const nine = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 9);
  return Math.max(1, Math.round((nine.getTime() - now.getTime()) / MINUTE));
}

const withId = newIds();

/** Asks when to be reminded of a message, and keeps the reminder. */
export function remindOf(me: string, message: { id: string }, title: string) {
  const remind = async (minutes: number) => {
    const due = new Date(Date.now() + minutes * MINUTE);
    const reminder = { title, due_at: due, target_kind: 'message' as const, target_id: message.id };
    // A second try soon after a lost answer means the same reminder, though its time has moved on a little.
    const stretch = Math.floor(due.getTime() / (10 * MINUTE));
    const { error } = await withId([message.id, stretch], (id) => createReminder(me, reminder, id));
    if (error) return showAlert('Could not set reminder', friendlyError(error.message));
    success();
    showAlert('Reminder set', `We'll ping you about this on ${due.toLocaleString()}.`);
  };
  showAlert('Remind me in…', undefined, [
    { text: '1 hour', onPress: () => remind(60) },
    { text: '4 hours', onPress: () => remind(240) },
    { text: 'Tomorrow 9am', onPress: () => remind(minutesToTomorrow()) },
    { text: 'Next week', onPress: () => remind(10_080) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
