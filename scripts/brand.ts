// Draws the app's pictures of itself from assets/mark.svg. Run it after changing that file (public/index.html holds a copy):
//   node scripts/brand.ts
import { readFileSync, writeFileSync } from 'node:fs';
import chromium from '@sparticuz/chromium';
import { chromium as browsers } from 'playwright-core';

const mark = readFileSync('assets/mark.svg', 'utf8');
const browser = await browsers.launch({
  executablePath: await chromium.executablePath(),
  args: [...chromium.args, '--disable-background-networking', '--disable-quic'],
});
const page = await browser.newPage();

/** `part`: how much of the square the mark fills; the system cuts round corners off icons. */
const draw = (type: string, size: number, part: number, background: string | null, picture = mark) =>
  page.evaluate(
    async ({ picture, type, size, part, background }) => {
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(picture)}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = size;
      const context = canvas.getContext('2d')!;
      if (background) {
        context.fillStyle = background;
        context.fillRect(0, 0, size, size);
      }
      const edge = (size * (1 - part)) / 2;
      context.drawImage(image, edge, edge, size * part, size * part);
      return canvas.toDataURL(type, 0.92);
    },
    { picture, type, size, part, background },
  );

const save = (file: string, address: string) =>
  writeFileSync(file, Buffer.from(address.slice(address.indexOf(',') + 1), 'base64'));

// Android paints notification icons in one colour by their shape alone: the letter becomes a hole.
const [bubble, ...letter] = [...mark.matchAll(/ d="([^"]+)"/g)].map((match) => match[1]);
const shape = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 360 360"><mask id="hole">
  <path fill="white" d="${bubble}"/><path fill="black" d="${letter.join(' ')}"/></mask>
  <rect width="360" height="360" fill="white" mask="url(#hole)"/></svg>`;

save('assets/notification-icon.png', await draw('image/png', 96, 0.9, null, shape));
save('assets/icon.png', await draw('image/png', 1024, 0.78, '#0D0D1A'));
save('assets/adaptive-icon.png', await draw('image/png', 1024, 0.52, null));
save('assets/splash-icon.png', await draw('image/png', 512, 0.9, null));
save('assets/favicon.png', await draw('image/png', 64, 1, null));
writeFileSync(
  'components/account/auth/brandMark.ts',
  `/** The mark as a picture inside the program, so that the first screen needs no file. Made by scripts/brand.ts. */
export const BRAND_MARK_URI =
  '${await draw('image/webp', 360, 1, null)}';
`,
);
await browser.close();
