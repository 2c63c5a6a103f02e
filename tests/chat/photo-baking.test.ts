/*
 * Bakes edits into photos with `editedJpeg` and reads single pixels of the result. Pictures are
 * put into the `files` map under a plain name, which the mocked `readBytes` looks up in place of a
 * path. The drawing module is the real one from the platform folder, running on the Skia objects
 * that `graphics` supplies. `quarters` makes the test pictures, and `look` opens the result to
 * give its size and colours.
 */
import { expect, it, vi } from 'vitest';
import { editedJpeg } from '@/components/ui/photoEditor/drawEdits';
import { EMPTY_EDITS } from '@/components/ui/photoEditor/edits';
import { filterByKey, PHOTO_FILTERS } from '@/components/ui/photoEditor/filters';

// The phone's side of the drawing, on the same engine built for Node.

const files = vi.hoisted(() => new Map<string, Uint8Array>());
// Vitest moves `vi.mock` calls above the imports, so what their factories use, `files` and
// `graphics`, has to come from `vi.hoisted`.
vi.mock('@/platform/files', () => ({ readBytes: async (uri: string) => files.get(uri) }));
vi.mock('@/platform/imageCodec', async (original) => ({
  ...(await original()),
  encodeJpeg: async () => null,
}));
vi.mock('@/platform/drawing', () => vi.importActual('../../platform/drawing.tsx'));
const graphics = await vi.hoisted(async () => (await import('../support/phone/graphics.ts')).loadGraphics());
vi.mock('@shopify/react-native-skia', () => ({ ...graphics.types, Skia: graphics.Skia }));
const { quarters, look } = graphics;

const PLAN = { maxDim: 2560, quality: 92 };

/**
 * A precision of -1 allows a difference of less than 10 / 2 = 5 per channel, which leaves room for
 * the losses of JPEG.
 */
const about = (...color: number[]) => color.map((part) => expect.closeTo(part, -1));

it('bakes a photo that is turned, cropped, filtered and drawn on', async () => {
  files.set('photo', quarters(800, 600));
  // Turned by 90°, the 800 × 600 photo is 600 × 800 with its middle at (300, 400). The crop starts
  // at (200, 300), so the four colours meet at (100, 100) of the result. Strokes are given in the
  // turned photo too: the dot at (250, 500) lands on (50, 200).
  const edits = {
    rotation: 90,
    crop: { x: 200, y: 300, w: 300, h: 400 },
    strokes: [
      { color: '#FACC15', width: 20, points: [250, 350, 450].map((x) => ({ x, y: 600 })) },
      { color: '#111111', width: 40, points: [{ x: 250, y: 500 }] },
    ],
    texts: [],
  };
  const { size, at } = look(await editedJpeg('photo', filterByKey('fade').matrix, edits, PLAN));
  expect(size).toEqual([300, 400]);
  expect([at(50, 50), at(200, 50), at(200, 200), at(50, 380)]).toEqual([
    about(22, 22, 202),
    about(202, 22, 22),
    about(22, 202, 22),
    about(255, 255, 255),
  ]);
  // The strokes keep their exact colours, so the filter applies to the photo alone. The dot is 40
  // wide and reaches 20 from its centre; 35 below it the photo shows again.
  expect([at(150, 300), at(50, 200), at(50, 235)]).toEqual([
    about(250, 204, 21),
    about(17, 17, 17),
    about(255, 255, 255),
  ]);
});

it.each([
  [180, [2560, 1920], about(255, 255, 255)],
  [270, [1920, 2560], about(0, 200, 0)],
])('brings 12 megapixels, turned by %d°, down to size', async (rotation, expected, corner) => {
  // Made for the first row and used again for the second, as drawing 12 megapixels takes time. The
  // longer side shrinks from 4000 to 2560, a factor of 0.64, which makes 1920 of 3000.
  files.set('large', files.get('large') ?? quarters(4000, 3000));
  const { size, at } = look(await editedJpeg('large', null, { ...EMPTY_EDITS, rotation }, PLAN));
  expect([size, at(0, 0)]).toEqual([expected, corner]);
});

it.each(PHOTO_FILTERS)('keeps the middle tones apart with $label', async ({ matrix }) => {
  files.set('greys', quarters(80, 60, ['#505050', '#808080', '#B0B0B0']));
  const { at } = look(await editedJpeg('greys', matrix, EMPTY_EDITS, PLAN));
  const [dark, middle, light] = [at(20, 15), at(60, 15), at(20, 45)].map(([, green]) => green!);
  // The greys are 80, 128 and 176, so 48 apart. A filter may narrow both gaps, but not to 30 or
  // less.
  expect(Math.min(middle! - dark!, light! - middle!)).toBeGreaterThan(30);
});

it('refuses what is no picture', async () => {
  files.set('broken', new Uint8Array([1, 2, 3]));
  await expect(editedJpeg('broken', null, EMPTY_EDITS, PLAN)).rejects.toThrow('Not a picture');
});
