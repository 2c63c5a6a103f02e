import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';

// The pictures of emoji come with two packages. Each becomes a file of its own, so that a browser fetches only
// those it shows: emoji/<set>/<code points>.svg.

interface PictureSet {
  icons: Record<string, { body: string }>;
  aliases?: Record<string, { parent: string }>;
  width: number;
  height: number;
}

const { resolve } = createRequire(import.meta.url);
const read = (file: string) => JSON.parse(readFileSync(resolve(file), 'utf8'));

/** The packages list no code point below U+0100, and no bare skin tone. */
const UNLISTED: Record<string, string> = {
  a9: 'copyright',
  ae: 'registered',
  '23-20e3': 'keycap-pound',
  '2a-20e3': 'keycap-asterisk',
  '1f3fb': 'light-skin-tone',
  '1f3fc': 'medium-light-skin-tone',
  '1f3fd': 'medium-skin-tone',
  '1f3fe': 'medium-dark-skin-tone',
  '1f3ff': 'dark-skin-tone',
};
for (let digit = 0; digit < 10; digit++) UNLISTED[`3${digit}-20e3`] = `keycap-${digit}`;

/** SVG texts by the code points that they show. */
function pictures(set: string): Map<string, string> {
  const { icons, aliases = {}, width, height }: PictureSet = read(`@iconify-json/${set}/icons.json`);
  const codes = { ...read(`@iconify-json/${set}/chars.json`), ...UNLISTED };
  const found = new Map<string, string>();
  for (const [code, name] of Object.entries<string>(codes)) {
    const icon = icons[name] ?? icons[aliases[name]?.parent ?? ''];
    if (!icon) continue;
    const size = `viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"`;
    found.set(code, `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${icon.body}</svg>`);
  }
  return found;
}

/** Who made the pictures and how they may be used, which has to be told along with them. */
function credit(set: string): string {
  const { name, author, license } = read(`@iconify-json/${set}/info.json`);
  return `${set}: ${name} by ${author.name} (${author.url}), ${license.title} (${license.url})\n`;
}

export function writeEmojiPictures(folder: string): void {
  const twemoji = pictures('twemoji');
  // Noto leaves out the flags.
  const noto = new Map([...twemoji, ...pictures('noto')]);
  for (const [set, files] of Object.entries({ twemoji, noto })) {
    mkdirSync(join(folder, set), { recursive: true });
    for (const [code, svg] of files) writeFileSync(join(folder, set, `${code}.svg`), svg);
  }
  writeFileSync(join(folder, 'credits.txt'), credit('twemoji') + credit('noto'));
}
