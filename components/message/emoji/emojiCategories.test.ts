/*
 * Checks the hand-written emoji lists and both ways of searching them.
 */
import { expect, it } from 'vitest';
import { EMOJI_CATEGORIES, emojisNamed, emojisOfCategories } from './emojiCategories';

it('holds each emoji once in a category, and nothing else', () => {
  const sizes = EMOJI_CATEGORIES.map(({ key, emojis }) => {
    expect(new Set(emojis).size, key).toBe(emojis.length);
    // With the `v` flag this property matches a whole sequence, joined emoji included, so the
    // anchors allow exactly one emoji.
    for (const emoji of emojis) expect(emoji, key).toMatch(/^\p{RGI_Emoji}$/v);
    return emojis.length;
  });
  // In the order of `EMOJI_CATEGORIES`; adding or removing an emoji changes its number here.
  expect(sizes).toEqual([103, 52, 32, 104, 114, 80, 122, 204, 166]);
});

it.each([
  ['Love ', ['hearts']],
  ['o', ['hearts', 'food', 'objects', 'symbols']],
  ['xyz', []],
])('finds the categories called %j', (search, keys) => {
  const expected = EMOJI_CATEGORIES.filter(({ key }) => keys.includes(key)).flatMap(({ emojis }) => emojis);
  expect(emojisOfCategories(search)).toEqual(expected);
});

// Results follow the category order, so the organ among the gestures precedes the red heart.
it.each([
  ['pizza', ['🍕']],
  ['Red hear', ['🫀', '❤️']],
  ['xyz', []],
])('finds the emoji called %j', async (search, expected) => {
  expect(await emojisNamed(search)).toEqual(expected);
});
