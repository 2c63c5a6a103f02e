import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Native } from './native.ts';

const require = createRequire(import.meta.url);
const LIBRARY = '@shopify/react-native-skia/lib/commonjs/skia';
const FONT = '@expo/vector-icons/build/vendor/react-native-vector-icons/Fonts/Ionicons.ttf';

/** The one font here has no letters, but it has a full square. */
export const SQUARE = '\uF592';

/** The phone's drawing library, on the same engine built for Node. */
export async function loadGraphics() {
  const engine = await require('canvaskit-wasm/bin/full/canvaskit.js')();
  Object.assign(globalThis, { CanvasKit: engine });
  const types = require(`${LIBRARY}/types`);
  const Skia: Native = require(`${LIBRARY}/web`).JsiSkApi(engine);

  // A phone brings fonts of its own.
  const fonts = Skia.TypefaceFontProvider.Make();
  const face = Skia.Typeface.MakeFreeTypeFaceFromData(
    Skia.Data.fromBytes(readFileSync(require.resolve(FONT))),
  );
  fonts.registerFont(face, 'sans-serif');
  const makeParagraph = Skia.ParagraphBuilder.Make.bind(Skia.ParagraphBuilder);
  Skia.ParagraphBuilder.Make = (style: object) => {
    const builder = makeParagraph(style, fonts);
    const pushStyle = builder.pushStyle.bind(builder);
    // The engine takes only lists of its own world for lists, not those of the app's.
    builder.pushStyle = (look: object) => pushStyle(structuredClone(look));
    return builder;
  };

  /** A PNG in which `paint` has painted. */
  function png(width: number, height: number, paint: (canvas: Native) => void): Uint8Array {
    const surface = Skia.Surface.Make(width, height);
    paint(surface.getCanvas());
    return surface.makeImageSnapshot().encodeToBytes();
  }

  return {
    types,
    Skia,
    png,
    /** Red and green above, blue and nothing below. */
    quarters: (width: number, height: number, colors = ['#C80000', '#00C800', '#0000C8']) =>
      png(width, height, (canvas) => {
        const [w, h] = [width / 2, height / 2];
        for (const [index, color] of colors.entries()) {
          const paint = Skia.Paint();
          paint.setColor(Skia.Color(color));
          canvas.drawRect(Skia.XYWHRect((index % 2) * w, index > 1 ? h : 0, w, h), paint);
        }
      }),
    /** The size and the colours of an encoded picture. */
    look(bytes: Uint8Array | null) {
      const image = Skia.Image.MakeImageFromEncoded(Skia.Data.fromBytes(bytes));
      const [width, height]: [number, number] = [image.width(), image.height()];
      const form = { colorType: types.ColorType.RGBA_8888, alphaType: types.AlphaType.Unpremul };
      const pixels: Uint8Array = image.readPixels(0, 0, { width, height, ...form });
      return {
        size: [width, height],
        at(x: number, y: number) {
          const start = (Math.round(y) * width + Math.round(x)) * 4;
          return [...pixels.subarray(start, start + 3)];
        },
      };
    },
  };
}
