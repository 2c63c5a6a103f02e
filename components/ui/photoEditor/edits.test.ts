/*
 * Checks the editor's arithmetic without rendering a view: turning, cropping, mapping between
 * screen and photo, and renaming after a bake. Drags are driven as `TouchLayer` drives them, with
 * distances from the first touch and then `end`. The cases share their fixtures, which works
 * because the functions under test return new records instead of changing those they get.
 */
import { describe, expect, it } from 'vitest';
import { afterBake } from './bake';
import { cropDrag, strokeDrag, textDrag } from './drags';
import {
  type CropRect,
  cropToAspect,
  dragCorner,
  type EditStroke,
  EMPTY_EDITS,
  fitView,
  hasEdits,
  resetCrop,
  rotateEditsCW,
  toImage,
  toScreen,
  withCrop,
} from './edits';

const box = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });
const WHOLE = box(0, 0, 4000, 3000);
const TEXT = { id: 't', text: 'Hi', color: '#FFFFFF', size: 90, x: 300, y: 700 };
const EDITS = {
  rotation: 0,
  crop: box(100, 200, 1000, 500),
  strokes: [{ color: '#111111', width: 9, points: [{ x: 10, y: 20 }] }],
  texts: [TEXT],
};

it('turns all that lies on the photo with it, and back', () => {
  // A turn takes x, y to h - y, x. With a height of 3000 the point 10, 20 lands on 2980, 10, and
  // the crop's left edge on 3000 - (200 + 500) = 2300.
  const turned = rotateEditsCW(EDITS, 3000);
  expect(turned).toMatchObject({
    rotation: 90,
    crop: box(2300, 100, 500, 1000),
    strokes: [{ points: [{ x: 2980, y: 10 }] }],
    texts: [{ x: 2300, y: 300 }],
  });
  // The height before each further turn: the sides swap every time, so 4000 comes first.
  expect([4000, 3000, 4000].reduce(rotateEditsCW, turned)).toEqual(EDITS);
  expect(resetCrop(turned, 4000, 3000)).toEqual({ ...EDITS, crop: null });
});

it('takes a blank text and a crop of everything for no edit', () => {
  expect(hasEdits({ ...EMPTY_EDITS, texts: [{ ...TEXT, text: '  ' }] })).toBe(false);
  // Being 0.3 off is within the half pixel that `withCrop` allows; the whole pixel below is not.
  expect(hasEdits(withCrop(EMPTY_EDITS, box(0.3, 0, 3999.7, 3000), 4000, 3000))).toBe(false);
  expect(hasEdits(withCrop(EMPTY_EDITS, box(1, 0, 3999, 3000), 4000, 3000))).toBe(true);
});

it('maps between the view and the photo', () => {
  // The width decides: (540 - 2 * 20) / 1000 gives a scale of 0.5. The crop is then 250 high,
  // which leaves 275 above it.
  const fit = fitView(540, 800, EDITS.crop, 20);
  expect(toScreen(fit, 100, 200)).toEqual({ x: 20, y: 275 });
  expect(toImage(fit, 520, 525)).toEqual({ x: 1100, y: 700 });
});

// In the last row the middle of the crop would put the square at x 1500, but 3000 wide it must
// stop at 1000.
it.each([
  [WHOLE, 1, box(500, 0, 3000, 3000)],
  [WHOLE, 16 / 9, box(0, 375, 4000, 2250)],
  [box(2000, 0, 2000, 3000), 1, box(1000, 0, 3000, 3000)],
])('gives %j the shape %d', (crop, ratio, expected) => {
  expect(cropToAspect(crop, ratio, 4000, 3000)).toEqual(expected);
});

// The last two rows are the limits with a ratio: 2000 is all the room below the fixed corner, and
// at 2:1 the width stays at 200 so that the height keeps the minimum of 100.
it.each([
  ['tl', -5000, 100, null, box(0, 1100, 2000, 900)],
  ['br', -5000, -5000, null, box(1000, 1000, 100, 100)],
  ['tr', 200, -10, 1, box(1000, 800, 1200, 1200)],
  ['bl', -10, 400, 1, box(600, 1000, 1400, 1400)],
  ['br', 5000, 0, 1, box(1000, 1000, 2000, 2000)],
  ['br', -5000, 0, 2, box(1000, 1000, 200, 100)],
] as const)('drags the corner %s by %d, %d with the ratio %s', (corner, dx, dy, ratio, expected) => {
  expect(dragCorner(box(1000, 1000, 1000, 1000), corner, dx, dy, ratio, 4000, 3000, 100)).toEqual(expected);
});

describe('a finger', () => {
  // Scale 0.5 without margins: one point on the screen is two pixels of the photo.
  const fit = fitView(2000, 1500, WHOLE);

  // On the screen the frame runs from 500 to 1000 both ways. The first touch is about 28 from its
  // corner, within the reach of 34; the last is 40 away and outside.
  it.each([
    ['near a corner resizes', 520, 520, box(1200, 1000, 800, 1000)],
    ['inside moves', 750, 750, box(1200, 1000, 1000, 1000)],
    ['outside does nothing', 460, 500, undefined],
  ])('%s', (_, x, y, expected) => {
    let crop: CropRect | undefined;
    cropDrag({ x, y }, fit, box(1000, 1000, 1000, 1000), null, (to) => (crop = to))?.move(100, 0);
    expect(crop).toEqual(expected);
  });

  it('draws as wide as the brush looks, without its trembling, and keeps a stroke that is cut short', () => {
    const done: EditStroke[] = [];
    const drag = strokeDrag(
      { x: 10, y: 10 },
      fit,
      { color: 'red', px: 9 },
      { grow() {}, done: (one) => done.push(one) },
    );
    // Steps are measured from the last point kept: 1 is too short, 5 is kept, and 6 is only 1
    // further.
    for (const dx of [1, 5, 6]) drag.move(dx, 0);
    drag.end?.(false);
    expect(done).toEqual([
      {
        color: 'red',
        width: 18,
        points: [
          { x: 20, y: 20 },
          { x: 30, y: 20 },
        ],
      },
    ]);
  });

  // Once past the slack of 6 it stays a move, so coming back to 1 still reports 300 + 1 / 0.5 =
  // 302 and is no tap.
  it.each([
    [[5], true, ['tap']],
    [[5], false, []],
    [[7, 1], true, [314, 302]],
  ])('on a text, moved by %j and lifted: %s', (steps, lifted, expected) => {
    const seen: unknown[] = [];
    const drag = textDrag(TEXT, fit, { move: ({ x }) => seen.push(x), tap: () => seen.push('tap') });
    for (const dx of steps) drag.move(dx, 0);
    drag.end?.(lifted);
    expect(seen).toEqual(expected);
  });
});

it('calls a file a JPEG only once it is baked', () => {
  const picked = { uri: 'a', mimeType: 'image/png', name: 'plan.v2.png' };
  expect(afterBake(picked, 'a')).toEqual(picked);
  expect(afterBake(picked, 'b')).toEqual({ uri: 'b', mimeType: 'image/jpeg', name: 'plan.v2.jpg' });
});
