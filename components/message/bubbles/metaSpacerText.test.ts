/*
 * Checks the blanks that `metaSpacerText` builds for a row with all its marks set.
 */
import { expect, test } from 'vitest';
import { metaSpacerText } from './metaSpacerText';

test('the spacer stands for every item of the row and breaks at its first blank only', () => {
  const spacer = metaSpacerText({
    time: '14:05',
    editedText: ' · edited 14:06',
    readTimer: { seconds: 300 },
    important: true,
    bookmarked: true,
    starred: true,
    ticks: 'sent',
  });
  // Makes the blanks readable: '-' for a no-break space, '8' for a figure space.
  const readable = spacer.replaceAll('\u00A0', '-').replaceAll('\u2007', '8');
  expect(spacer.slice(1)).not.toContain(' ');
  expect(readable).toBe(' --88-88-88-8888888-888888-8-888888-888888-88-');
});
