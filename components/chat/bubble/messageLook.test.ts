/*
 * Pins the exact output of four small display helpers: timer labels, countdown text, sender
 * colours and media width. The tables hold boundary cases, so a change in rounding or limits shows
 * up here.
 */
import { expect, test } from 'vitest';
import { senderColor } from '@/components/chat/bubble/senderColor';
import { disappearingLabel, shortTimerText } from '@/lib/chat/disappearing';
import { mediaWidthFor } from '@/lib/media/mediaWidth';

test.each([
  [0, 'Off'],
  [30, '30 seconds after reading'],
  [300, '5 minutes after reading'],
  [3600, '1 hour'],
  [7200, '2 hours'],
  [90_000, '1 day'],
  [50_000_000, '2 years'],
  [94_608_000, '3 years'],
  [45, '45 seconds'],
  [1, '1 second'],
])('a timer of %i seconds reads "%s"', (seconds, label) => expect(disappearingLabel(seconds)).toBe(label));

// Seconds round up and never go below zero: 60.4 counts as 61 and reads "1:01". Minutes are not
// turned into hours, so 3600 reads "60:00".
test.each([
  [-3, '0s'],
  [0.2, '1s'],
  [59, '59s'],
  [60, '1:00'],
  [60.4, '1:01'],
  [3600, '60:00'],
])('%d seconds left read "%s"', (seconds, text) => expect(shortTimerText(seconds)).toBe(text));

test('a person keeps one colour', () => {
  expect(senderColor(null, false)).toBe('#CC5049');
  // "a" has char code 97, and 97 % 7 = 6 picks the last dark colour.
  expect(senderColor('a', true)).toBe('#FF83B7');
  expect(senderColor('ab', false)).toBe('#309EBA');
});

test.each([
  [320, 211],
  [250, 200],
  [600, 340],
])('media on a window of %i is %i wide', (window, width) => expect(mediaWidthFor(window)).toBe(width));
