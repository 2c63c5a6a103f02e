/*
 * Draws the demo's pictures as SVG text and turns them into JPEG bytes. `landscape`, `portrait`
 * and `stillLife` take their variety from `randomFrom`, so the same input gives the same drawing,
 * and hand the shapes to `svg`. `paint` then renders any number of drawings in one browser page
 * and returns them in the order given, which `makeWorld` relies on when it picks photos by their
 * place.
 */
import { createRequire } from 'node:module';
import { openBrowser } from '../../tests/support/browser.ts';

// Pictures for the demo world, drawn from a few numbers.

/** The same numbers for the same seed, from 0 to 1. */
export function randomFrom(seed: number): () => number {
  let state = seed * 2_654_435_761;
  return () => {
    // `Math.imul` and `| 0` keep the state within 32 bits. The added constant gets seed 0 going,
    // which would otherwise stay at 0 for good; its first number is about 0.618.
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0;
    // `>>> 0` drops the sign, so the result is at least 0 and always below 1.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32;
  };
}

/**
 * The size is given in full because `paint` reads it off the loaded image to size its canvas.
 */
const svg = (width: number, height: number, inside: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${inside}</svg>`;

/** Hills under a sky; the hour is one of morning, noon, evening and night. */
export function landscape(seed: number, width = 1200, height = 900): string {
  const random = randomFrom(seed);
  // Seeds 0 to 3 go through the four skies and 4 starts again, so the seed has to be a whole
  // number from 0 up.
  const [sky, glow, sun, hill] = [
    ['#8ec5fc', '#fde7c3', '#fff6d8', 145],
    ['#3f8efc', '#cfe9ff', '#ffffff', 115],
    ['#5b4b8a', '#ff9966', '#ffd9a0', 265],
    ['#0b1b3f', '#34508c', '#e8eefc', 215],
  ][seed % 4] as [string, string, string, number];
  // From the farthest ridge to the nearest: each starts lower, rises less and is darker. At height
  // 900 the bases are 450, 540, 630, 720 and 810, and lightness falls from 62% to 18%.
  const ridges = Array.from({ length: 5 }, (_, row) => {
    const base = height * (0.5 + row * 0.1);
    const points = Array.from({ length: 9 }, (_, i) => {
      const lift = random() * height * (0.22 - row * 0.03);
      return [(i * width) / 8, base - lift] as const;
    });
    const line = points
      .slice(1)
      .map(([x, y], i) => {
        // `slice(1)` shifts the places by one, so `points[i]` is the point before this one. Both
        // handles lie halfway across, level with their own ends, so the curve is flat at each
        // point and the pieces join without a kink.
        const [px, py] = points[i]!;
        const middle = (px + x) / 2;
        return `C${middle},${py} ${middle},${y} ${x},${y}`;
      })
      .join(' ');
    const colour = `hsl(${hill + row * 6} ${22 + row * 6}% ${62 - row * 11}%)`;
    return `<path d="M0,${points[0]![1]} ${line} V${height} H0Z" fill="${colour}"/>`;
  });
  // Drawn last from the stream but painted before the ridges, so that hills can cover the sun.
  const [x, y] = [width * (0.2 + random() * 0.6), height * (0.15 + random() * 0.22)];
  return svg(
    width,
    height,
    `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset=".65" stop-color="${glow}"/></linearGradient></defs>
    <rect width="100%" height="100%" fill="url(#s)"/>
    <circle cx="${x}" cy="${y}" r="130" fill="${sun}" opacity=".25"/><circle cx="${x}" cy="${y}" r="62" fill="${sun}"/>
    ${ridges.join('')}`,
  );
}

const SKIN = ['#f3d0b5', '#e0ac85', '#c68863', '#9a6244', '#6b4330'];
const HAIR = ['#2b1d16', '#5a3825', '#a8652f', '#d9b36c', '#3a3a44', '#8c8c96'];

/** Somebody from the shoulders up, before a colour. */
export function portrait(seed: number, long: boolean): string {
  // The shift by 40 gives a portrait other numbers than the landscape of the same seed.
  const random = randomFrom(seed + 40);
  const pick = (from: string[]) => from[Math.floor(random() * from.length)]!;
  const [skin, hair, hue] = [pick(SKIN), pick(HAIR), Math.round(random() * 360)];
  // Later shapes cover earlier ones: long hair has to come before shoulders and face to hang
  // behind them.
  return svg(
    480,
    480,
    `<rect width="480" height="480" fill="hsl(${hue} 55% 72%)"/>
    ${long ? `<path d="M128,215 C120,70 360,70 352,215 L364,350 H116Z" fill="${hair}"/>` : ''}
    <path d="M60,480 C70,370 160,345 240,345 S410,370 420,480Z" fill="hsl(${(hue + 170) % 360} 45% 42%)"/>
    <path d="M202,290 h76 v62 c0,46 -76,46 -76,0Z" fill="${skin}"/>
    <ellipse cx="240" cy="222" rx="84" ry="100" fill="${skin}"/>
    <path d="M152,215 C140,95 340,95 328,215 C318,160 280,150 240,152 S162,160 152,215Z" fill="${hair}"/>
    <circle cx="210" cy="226" r="8" fill="#26262e"/><circle cx="270" cy="226" r="8" fill="#26262e"/>
    <path d="M210,268 Q240,292 270,268" stroke="#26262e" stroke-width="7" fill="none" stroke-linecap="round"/>`,
  );
}

/** A thing on a table before a plain wall, by the name of its emoji: "camera", "tomato". */
export function stillLife(thing: string): string {
  const { icons } = createRequire(import.meta.url)('@iconify-json/noto/icons.json');
  if (!icons[thing]) throw new Error(`There is no picture of ${thing}.`);
  // The hue hangs on the letters alone: "tent" adds up to 443, which is then the seed.
  const hue = Math.round(
    randomFrom([...thing].reduce((sum, letter) => sum + letter.charCodeAt(0), 0))() * 360,
  );
  // Small enough to stay whole in a square as well as in a wide band.
  return svg(
    1200,
    900,
    `<rect width="1200" height="900" fill="hsl(${hue} 45% 86%)"/>
    <rect y="600" width="1200" height="300" fill="hsl(${hue} 35% 76%)"/>
    <ellipse cx="600" cy="680" rx="260" ry="26" fill="#000" opacity=".1"/>
    <svg x="360" y="210" width="480" height="480" viewBox="0 0 128 128">${icons[thing].body}</svg>`,
  );
}

/** Turns drawings into JPEG files. */
export async function paint(drawings: string[]): Promise<Uint8Array[]> {
  const browser = await openBrowser();
  try {
    const page = await browser.newPage();
    const pictures = [];
    for (const drawing of drawings) {
      // This function runs inside the page and can't see variables out here, so the drawing is
      // passed in and the picture comes back as text.
      const address = await page.evaluate(async (source) => {
        const image = new Image();
        // Encoded because the `#` of a colour would otherwise end the address.
        image.src = `data:image/svg+xml,${encodeURIComponent(source)}`;
        // Size and content are there only once the image is decoded.
        await image.decode();
        const canvas = document.createElement('canvas');
        [canvas.width, canvas.height] = [image.width, image.height];
        canvas.getContext('2d')!.drawImage(image, 0, 0);
        return canvas.toDataURL('image/jpeg', 0.85);
      }, drawing);
      pictures.push(new Uint8Array(Buffer.from(address.split(',')[1]!, 'base64')));
    }
    return pictures;
  } finally {
    // Runs after a failed drawing too, so that no browser is left open.
    await browser.close();
  }
}
