/*
 * Checks the dialog queue with a fake clock: how buttons are arranged, that alerts wait their
 * turn, and what a tap beside a dialog does. The tests put alerts in through `showAlert`, read
 * them from `alertQueue.current()` and close them by hand, so no dialog is drawn. The queue
 * belongs to the imported module and is shared by the tests, which is why it is emptied after each
 * one. An action runs only after a short timer, so a test must run the timers before it looks for
 * the effect.
 */
import { Alert } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type AlertButton,
  alertQueue,
  arrangeButtons,
  closeAlert,
  dismissAlert,
  showAlert,
} from '@/lib/feedback/alerts';

// `closeAlert` puts the action off by 30 ms. The fake clock lets a test look at the moment between
// closing and acting, and then skip the wait.
beforeEach(() => vi.useFakeTimers());
// The order matters. Waiting actions run while the clock is still fake, then the queue is emptied,
// which also removes an alert that such an action raised, and only then does real time return.
afterEach(() => {
  vi.runAllTimers();
  alertQueue.clear();
  vi.useRealTimers();
});

/**
 * Puts the layout, the order and the look of the buttons into one string, so that a row of the
 * table can state all three: "row: No cancel, Yes primary".
 */
const labels = (buttons: AlertButton[]) => {
  const { stacked, buttons: arranged } = arrangeButtons(buttons);
  return `${stacked ? 'stack' : 'row'}: ${arranged.map(({ button, kind }) => `${button.text} ${kind}`).join(', ')}`;
};

// The cancel button stands first in a row and last in a stack, whatever its place in the input.
// Two buttons stack when a label has more than 12 characters, as "Thirteen char" has with 13;
// three stack at any length. A destructive button leaves no primary one beside it. It isn't taken
// for the cancel button by its word either, so "Close" stays destructive in the row with "Back".
test.each<[AlertButton[], string]>([
  [[{ text: 'OK' }], 'row: OK primary'],
  [[{ text: 'No' }, { text: 'Yes' }], 'row: No cancel, Yes primary'],
  [[{ text: 'Yes' }, { text: 'No' }], 'row: No cancel, Yes primary'],
  [[{ text: 'Delete', style: 'destructive' }, { text: 'Keep' }], 'row: Delete destructive, Keep secondary'],
  [[{ text: 'Skip' }, { text: 'Continue' }], 'row: Skip secondary, Continue primary'],
  [
    [{ text: 'One' }, { text: 'Two' }, { text: 'Three' }],
    'stack: One secondary, Two secondary, Three secondary',
  ],
  [
    [{ text: 'Cancel' }, { text: 'One' }, { text: 'Two' }],
    'stack: One secondary, Two secondary, Cancel cancel',
  ],
  [[{ text: 'Cancel' }, { text: 'Thirteen char' }], 'stack: Thirteen char primary, Cancel cancel'],
  [[{ text: 'Close', style: 'destructive' }, { text: 'Back' }], 'row: Close destructive, Back secondary'],
])('%j stands as "%s"', (buttons, expected) => expect(labels(buttons)).toBe(expected));

// Importing the alerts module replaces `Alert.alert`, so the first alert enters the same queue as
// the second.
test('alerts wait for each other, and each action runs once, after its alert has gone', () => {
  const action = vi.fn();
  Alert.alert('First', 'raised by a library', [{ text: 'Go', onPress: action }]);
  showAlert('Second');
  const [first] = alertQueue.current();
  closeAlert(first!, first!.buttons[0]!.onPress);
  // The second call stands for a double tap. "Second" now heads the queue and its id differs from
  // that of `first`, so nothing happens. Without that comparison this call would close "Second"
  // unseen and run the action twice.
  closeAlert(first!, first!.buttons[0]!.onPress);
  expect(alertQueue.current().map((alert) => alert.title)).toEqual(['Second']);
  expect(action).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(action).toHaveBeenCalledOnce();
});

// A `null` means that the alert closes and no button's action runs. "Retry" stands alone but isn't
// a word of confirmation, and with "Delete" and "Keep" neither counts as cancel. `as const` keeps
// the style a literal that fits the type of a button.
test.each([
  ['the cancel button', [{ text: 'Cancel' }, { text: 'Save' }], 'Cancel'],
  ['a mere confirmation', [{ text: 'Got it' }], 'Got it'],
  ['never the way forward', [{ text: 'Retry' }], null],
  ['nothing without a way out', [{ text: 'Delete', style: 'destructive' as const }, { text: 'Keep' }], null],
])('a tap beside the dialog means %s', (_name, buttons, expected) => {
  const pressed: string[] = [];
  showAlert(
    'Sure?',
    null,
    buttons.map((button) => ({ ...button, onPress: () => pressed.push(button.text) })),
  );
  dismissAlert(alertQueue.current()[0]!);
  vi.runAllTimers();
  expect(pressed).toEqual(expected ? [expected] : []);
  // The dialog goes in all four cases, also when nothing was pressed.
  expect(alertQueue.current()).toEqual([]);
});

// `onDismiss` takes the place of the cancel button's action; the two don't run one after the
// other. With `cancelable: false` the dismissal ends before it reaches the queue, so the alert is
// still there.
test('an alert that must be answered stays, and `onDismiss` comes before the cancel button', () => {
  showAlert('Answer', '', [], { cancelable: false });
  dismissAlert(alertQueue.current()[0]!);
  expect(alertQueue.current()).toHaveLength(1);
  // "Answer" would otherwise stay at the head, and the next dismissal would meet it instead of
  // "Leave".
  alertQueue.clear();

  const onDismiss = vi.fn();
  const onPress = vi.fn();
  showAlert('Leave', '', [{ text: 'Cancel', onPress }], { onDismiss });
  dismissAlert(alertQueue.current()[0]!);
  vi.runAllTimers();
  expect(onDismiss).toHaveBeenCalledOnce();
  expect(onPress).not.toHaveBeenCalled();
});
