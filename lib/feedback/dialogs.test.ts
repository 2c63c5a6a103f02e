/*
 * Checks which words of an error reach the user, and that a question resolves to true only through
 * the button that acts. The questions pass through the real alert queue, where the test plays the
 * user by dismissing or closing the first alert.
 */
import { expect, test, vi } from 'vitest';
import { alertQueue, closeAlert, dismissAlert } from './alerts';
import { confirmDestructive, errText } from './dialogs';

// Loading the alerts module assigns `Alert.alert`, so an empty object is enough to stand in for
// the library. Vitest moves these mocks above the imports, so they are in place before that
// happens.
vi.mock('react-native', () => ({ Alert: {} }));
vi.mock('@/lib/backend/connectivity', () => ({ isOnline: () => true }));

// The limit is exclusive: 199 characters still show, 200 give the fallback. An empty message and
// `null` fall back too, while a plain string counts as the message itself. `%#` puts the number of
// the case in the title instead of the long text.
test.each([
  [{ message: 'x'.repeat(199) }, 'x'.repeat(199)],
  [new Error('x'.repeat(200)), 'Other'],
  ['Refused', 'Refused'],
  [{ message: '' }, 'Other'],
  [null, 'Other'],
])('an error shows its own words only when they can be read (%#)', (error, text) =>
  expect(errText(error, 'Other')).toBe(text),
);

// The clock is real here, so each `await` lasts until the 30 ms before the action have passed. A
// dismissal finds the button with the style `cancel`, which answers false.
test('only the button that does it confirms', async () => {
  const dismissed = confirmDestructive('Delete trip?');
  dismissAlert(alertQueue.current()[0]!);
  expect(await dismissed).toBe(false);

  const confirmed = confirmDestructive('Delete trip?');
  const alert = alertQueue.current()[0]!;
  // "Delete" is the default label of the action. If no button had that text, no action would run
  // and the promise would never settle.
  closeAlert(alert, alert.buttons.find(({ text }) => text === 'Delete')?.onPress);
  expect(await confirmed).toBe(true);
});
