/*
 * Pins down the suggested usernames for ordinary names, stray signs, names without usable letters
 * and overlong names.
 */
import { expect, test } from 'vitest';
import { suggestUsername } from './words';

// In the last case 23 letters and one underscore fill the 24 places that are kept, hence the
// double underscore before "bot".
test.each([
  ['Family Helper', 'family_helper_bot'],
  ['  ¡Robot!', 'robot'],
  ['***', ''],
  ['abcdefghijklmnopqrstuvw xyz', 'abcdefghijklmnopqrstuvw__bot'],
])('the name "%s" suggests "%s"', (name, username) => expect(suggestUsername(name)).toBe(username));
