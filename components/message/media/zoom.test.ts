/*
 * Checks the arithmetic of the viewer with plain numbers and no gestures: fitting, edges,
 * pinching, closing and fading.
 */
import { expect, it } from 'vitest';
import { boundScale, closes, DOUBLE_TAP_SCALE, fade, fitted, held, underFingers } from './zoom';

const box = { width: 400, height: 800 };
/**
 * The factor is the smaller of 400 / 1600 and 800 / 900, so 0.25, which gives 400 by 225.
 */
const photo = fitted({ width: 1600, height: 900 }, box);

it('fits a photo into its box, or takes the box where the photo tells no size', () => {
  expect(photo).toEqual({ width: 400, height: 225 });
  expect(fitted({ width: 0, height: 0 }, box)).toEqual(box);
  expect(fitted(null, box)).toEqual(box);
});

it('keeps an enlarged photo at the edges of its box', () => {
  // The same formula as in the double tap: 20 gives -180 * -1.5 = 270. The edge is at (1000 - 400)
  // / 2 = 300, so the 330 for -20 is cut.
  const x = (tapped: number) => (tapped - box.width / 2) * (1 - DOUBLE_TAP_SCALE);
  expect(held(x(20), photo.width, box.width, DOUBLE_TAP_SCALE)).toBe(270);
  expect(held(x(-20), photo.width, box.width, DOUBLE_TAP_SCALE)).toBe(300);
  // Still lower than the box: it stays in the middle.
  expect(held(500, photo.height, box.height, DOUBLE_TAP_SCALE)).toBe(0);
});

it('keeps under the fingers what they took hold of', () => {
  const from = { focus: 50, offset: 10, scale: 2 };
  // The point of the picture under the fingers: (50 - 10) / 2 = 20. At scale 3 it lies 60 from the
  // picture's middle, so the offset must be 20.
  const grabbed = (from.focus - from.offset) / from.scale;
  const offset = underFingers(from, 80, 3);
  expect(offset + grabbed * 3).toBe(80);
  expect([boundScale(0.1), boundScale(3), boundScale(9)]).toEqual([0.6, 3, 6]);
});

it('closes after a long way or a quick flick down, and fades on the way', () => {
  // Either more than 120 of way or a speed above 1200 is enough.
  expect([closes(100, 300), closes(130, 0), closes(20, 1300)]).toEqual([false, true, true]);
  expect([fade(0, 1), fade(100, 1), fade(390, 1), fade(300, 2)]).toEqual([1, 0.75, 0.35, 1]);
});
