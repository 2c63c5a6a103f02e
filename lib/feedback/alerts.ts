import { Alert } from 'react-native';
import { friendlyAlert } from '@/lib/backend/friendlyError';
import { onUserChange } from '@/lib/user/userStore';

export interface AlertButton {
  text?: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => unknown;
}

interface AlertOptions {
  /** The message is somebody's text: it shows as it is, also when it reads like an error. */
  verbatim?: boolean;
  cancelable?: boolean;
  onDismiss?: () => unknown;
}

export interface QueuedAlert {
  id: number;
  title: string;
  message?: string;
  buttons: AlertButton[];
  cancelable: boolean;
  onDismiss?: () => unknown;
}

export type DialogButtonKind = 'primary' | 'secondary' | 'cancel' | 'destructive';

let queue: readonly QueuedAlert[] = [];
let nextId = 1;
const listeners = new Set<() => void>();

function setQueue(next: readonly QueuedAlert[]): void {
  queue = next;
  for (const listener of [...listeners]) listener();
}

const onlyTells = ({ buttons, onDismiss }: QueuedAlert) =>
  !onDismiss && !buttons.some(({ onPress }) => onPress);

/** Shows a dialog of the app. Dialogs queue, also those raised before the app is on screen. */
export function showAlert(
  title?: string | null,
  message?: string | null,
  buttons?: AlertButton[],
  options?: AlertOptions,
): void {
  const words = options?.verbatim ? { title, message } : friendlyAlert(title ?? '', message ?? '');
  if (!words) return;
  const alert: QueuedAlert = {
    id: nextId++,
    title: words.title ?? '',
    message: words.message || undefined,
    buttons: buttons?.length ? buttons : [{ text: 'OK' }],
    cancelable: options?.cancelable !== false,
    onDismiss: options?.onDismiss,
  };
  // Writes that fail together have one thing to say.
  const isRepeat =
    onlyTells(alert) &&
    queue.some((other) => onlyTells(other) && other.title === alert.title && other.message === alert.message);
  if (!isRepeat) setQueue([...queue, alert]);
}

// What a dialog offers to do was meant for the person who has left. One that only tells something stays.
onUserChange(() => setQueue(queue.filter(({ buttons }) => !buttons.some((button) => button.onPress))));

// A library that raises the system's dialog gets the app's own as well.
(Alert as { alert: unknown }).alert = showAlert;

/** The waiting alerts; the first is the one on screen. */
export const alertQueue = {
  current: () => queue,
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  clear: () => setQueue([]),
};

/** Takes the alert off the screen and then runs the action. A second tap on the same alert does nothing. */
export function closeAlert(alert: QueuedAlert, action?: () => unknown): void {
  if (queue[0]?.id !== alert.id) return;
  setQueue(queue.slice(1));
  if (action) setTimeout(action, 30);
}

const CANCEL_WORDS = [
  'cancel',
  'not now',
  'later',
  'maybe later',
  'no',
  'no thanks',
  'close',
  'dismiss',
  'keep editing',
];
const CONFIRM_WORDS = ['ok', 'okay', 'got it', 'done'];
const LONG_LABEL = 12;

export const labelOf = (button: AlertButton) => button.text ?? 'OK';
const word = (text = '') => text.trim().toLowerCase();

function cancelButton(buttons: AlertButton[]): AlertButton | undefined {
  return (
    buttons.find((button) => button.style === 'cancel') ??
    buttons.find((button) => button.style !== 'destructive' && CANCEL_WORDS.includes(word(button.text)))
  );
}

/** The buttons as they stand on screen, each with its look. */
export function arrangeButtons(buttons: AlertButton[]): {
  stacked: boolean;
  buttons: { button: AlertButton; kind: DialogButtonKind }[];
} {
  const cancel = cancelButton(buttons);
  const others = buttons.filter((button) => button !== cancel);
  let primary: AlertButton | undefined;
  if (!others.some((button) => button.style === 'destructive')) {
    if (others.length === 1) primary = others[0];
    else if (others.length === 2 && !cancel) primary = others[1];
  }
  const stacked = buttons.length > 2 || buttons.some((button) => labelOf(button).length > LONG_LABEL);
  const order = !cancel ? others : stacked ? [...others, cancel] : [cancel, ...others];
  const kindOf = (button: AlertButton): DialogButtonKind => {
    if (button === cancel) return 'cancel';
    if (button.style === 'destructive') return 'destructive';
    return button === primary ? 'primary' : 'secondary';
  };
  return { stacked, buttons: order.map((button) => ({ button, kind: kindOf(button) })) };
}

/** A tap beside the dialog, or the back button: what cancelling means for this alert. */
export function dismissAlert(alert: QueuedAlert): void {
  if (!alert.cancelable) return;
  const only = alert.buttons.length === 1 ? alert.buttons[0] : undefined;
  const confirmsOnly = only && only.style !== 'destructive' && CONFIRM_WORDS.includes(word(labelOf(only)));
  const action =
    alert.onDismiss ?? (cancelButton(alert.buttons) ?? (confirmsOnly ? only : undefined))?.onPress;
  closeAlert(alert, action);
}
