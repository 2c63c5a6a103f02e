import { showAlert } from '@/lib/feedback/alerts';

const LONGEST_MESSAGE = 200;

/** An error's own words, unless it has none or more than anybody would read. */
export function errText(error: unknown, fallback = 'Something went wrong. Please try again.'): string {
  const message = error && typeof error === 'object' && 'message' in error ? error.message : error;
  return typeof message === 'string' && message && message.length < LONGEST_MESSAGE ? message : fallback;
}

/** The title names what failed: "Could not join the course". */
export const showError = (title: string, error?: unknown): void => showAlert(title, errText(error));

interface Question {
  title: string;
  message?: string;
  /** The button that does it: "Delete". */
  action: string;
  destructive?: boolean;
  cancel?: string;
}

/** Asks before something is done. A tap beside the dialog means no. */
export const confirmAction = ({ title, message, action, destructive, cancel = 'Cancel' }: Question) =>
  new Promise<boolean>((answer) =>
    showAlert(title, message, [
      { text: cancel, style: 'cancel', onPress: () => answer(false) },
      { text: action, style: destructive ? 'destructive' : 'default', onPress: () => answer(true) },
    ]),
  );

export const confirmDestructive = (title: string, message?: string, action = 'Delete') =>
  confirmAction({ title, message, action, destructive: true });
