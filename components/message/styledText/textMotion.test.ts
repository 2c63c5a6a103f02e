/*
 * Checks the arithmetic behind moving and recoloured texts: curves at chosen places in the loop,
 * reveal plans, colour rows and star positions. The expected numbers are fixed because a changed
 * constant would make two phones draw the same message differently.
 */
import { expect, it } from 'vitest';
import {
  breathe,
  fadeOut,
  fireLayers,
  glitchOn,
  glitchShift,
  hashText,
  heartbeat,
  hop,
  mixHex,
  revealed,
  revealPlan,
  shineLayers,
  sparkleSpots,
  twinkle,
  wobble,
} from './textMotion';

/**
 * The table below finds its functions by these names.
 */
const curves = { breathe, fadeOut, glitchOn, heartbeat, hop, revealed, twinkle, wobble };

// In `wobble` 0.125 is the top of the first swing, sin(π/2) * 0.6. In `revealed` 0.3 is half of
// the way to 0.6, so 5 of 10 units show.
it.each([
  ['hop', [0], 0],
  ['hop', [0.5], 1],
  ['hop', [1], 0],
  ['wobble', [0.125], 0.6],
  ['heartbeat', [0.125], 1],
  ['heartbeat', [0.375], 0],
  ['heartbeat', [0.625], 0.7],
  ['breathe', [0.5], 1],
  ['glitchOn', [0.1], 1],
  ['glitchOn', [0.15], 0],
  ['revealed', [0.5, 7, 0], 7],
  ['revealed', [0.3, 10, 0.6], 5],
  ['revealed', [0.9, 10, 0.6], 10],
  ['fadeOut', [0.7, 1], 1],
  ['fadeOut', [0.9, 0.8], 0.5],
  ['twinkle', [0.25, 0], 1],
  ['twinkle', [0.75, 0], 0],
  ['twinkle', [0, 0.25], 1],
] as const)('%s of %j is %d', (name, args, expected) => {
  // Compared with a tolerance, since sines leave tiny remainders: sin(π) isn't exactly 0.
  expect((curves[name] as (...given: number[]) => number)(...args)).toBeCloseTo(expected, 10);
});

it('gives each layer of a glitch a shift of its own', () => {
  expect([1, 2, 3, 4, 5].map((salt) => glitchShift(0, salt))).toEqual([0, 1, -1, 0, 1]);
});

// Ten typed letters take 10 * 75 = 750 ms, and with 500 ms of rest the loop lasts 1250, so the
// reveal ends at 0.6. Forty would take 3000 and are held to 2600; speed 0 counts as 0.1.
it.each([
  [10, 'type', true, 1, { cycle: 1250, revealEnd: 0.6, fadeStart: 1 }],
  [10, 'write', true, 1, { cycle: 1850, revealEnd: 1050 / 1850, fadeStart: 1550 / 1850 }],
  [40, 'type', true, 1, { cycle: 3100, revealEnd: 2600 / 3100, fadeStart: 1 }],
  [1, 'type', true, 1, { cycle: 1100, revealEnd: 600 / 1100, fadeStart: 1 }],
  [5, 'type', false, 1, { cycle: 1350, revealEnd: 850 / 1350, fadeStart: 1 }],
  [10, 'type', true, 0, { cycle: 8000, revealEnd: 7500 / 8000, fadeStart: 1 }],
] as const)('plans to show %d units (%s, letters: %s) at speed %d', (units, mode, perLetter, speed, plan) => {
  expect(revealPlan(units, mode, perLetter, speed)).toEqual(plan);
});

// `#abc` is read as `#aabbcc`, and shares outside 0 to 1 are clamped.
it.each([
  ['#abc', '#ffffff', 0.5, '#d5dde6'],
  ['#A16207', '#FACC15', 1, '#facc15'],
  ['#A16207', '#FACC15', 2, '#facc15'],
  ['#A16207', '#FACC15', -1, '#a16207'],
])('mixes %s and %s at %d', (a, b, f, expected) => {
  expect(mixHex(a, b, f)).toBe(expected);
});

// At row 5 of 10 the centre of the band lies at (pieces - 1) / 2, so of 7 pieces number 3 has the
// full band colour.
it('lets a band of light cross the text, which begins and ends in its own colour', () => {
  for (const pieces of [1, 7, 36]) {
    const layers = shineLayers(pieces, 10, '#000000', '#ffffff');
    expect(layers).toHaveLength(11);
    for (const row of [layers[0]!, layers[10]!]) expect(new Set(row)).toEqual(new Set(['#000000']));
    expect(layers[5]![(pieces - 1) / 2] ?? '#ffffff').toBe('#ffffff');
  }
});

it('burns the same way for the same seed, and in a closed loop', () => {
  const palette = ['a', 'b', 'c', 'd', 'e'];
  const layers = fireLayers(20, 6, palette, 5);
  expect(layers).toHaveLength(7);
  expect(layers[6]).toEqual(layers[0]);
  expect(layers[1]).not.toEqual(layers[0]);
  expect(fireLayers(20, 6, palette, 5)).toEqual(layers);
  // Seed 0 is replaced by 1.
  expect(fireLayers(20, 6, palette, 0)).toEqual(fireLayers(20, 6, palette, 1));
});

it('places the same stars for the same text on every phone', () => {
  expect(hashText('')).toBe(2166136261);
  expect(hashText('abc')).toBe(440920331);
  // Even stars sit at the top, from 0 to 18 percent, and odd ones at the bottom, from 64 to 86.
  expect(sparkleSpots('abc', 4).map(({ x, y }) => [x, y])).toEqual([
    [21, 8],
    [32, 78],
    [57, 7],
    [87, 66],
  ]);
});
