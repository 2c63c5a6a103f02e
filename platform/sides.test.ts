/*
 * Keeps the phone's and the browser's side of each module in step, partly by the compiler and
 * partly by two tests. The constraint `Browser extends Phone` turns a browser module that lacks an
 * export, or types it incompatibly, into a type error. Vitest strips types without checking them,
 * so that half shows only in a type check. The tests guard what the types can't see: a pair left
 * out of the union, and a pair whose file endings differ.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

// Everybody writes against the phone's side of a module. The compiler checks here that the browser's side can
// stand in for it.

type Fits<Phone, Browser extends Phone> = [Phone, Browser];

// biome-ignore lint/suspicious/noExportsInTest: only the compiler looks at it
export type BothSides =
  | Fits<typeof import('./appState'), typeof import('./appState.web')>
  | Fits<typeof import('./appearance'), typeof import('./appearance.web')>
  | Fits<typeof import('./audio'), typeof import('./audio.web')>
  | Fits<typeof import('./backButton'), typeof import('./backButton.web')>
  | Fits<typeof import('./callService'), typeof import('./callService.web')>
  | Fits<typeof import('./contacts'), typeof import('./contacts.web')>
  | Fits<typeof import('./device'), typeof import('./device.web')>
  | Fits<typeof import('./direction'), typeof import('./direction.web')>
  | Fits<typeof import('./drawing'), typeof import('./drawing.web')>
  | Fits<typeof import('./files'), typeof import('./files.web')>
  | Fits<typeof import('./gallery'), typeof import('./gallery.web')>
  | Fits<typeof import('./haptics'), typeof import('./haptics.web')>
  | Fits<typeof import('./iconFont'), typeof import('./iconFont.web')>
  | Fits<typeof import('./imageCache'), typeof import('./imageCache.web')>
  | Fits<typeof import('./imageCodec'), typeof import('./imageCodec.web')>
  | Fits<typeof import('./intents'), typeof import('./intents.web')>
  | Fits<typeof import('./keptFiles'), typeof import('./keptFiles.web')>
  | Fits<typeof import('./keyboard'), typeof import('./keyboard.web')>
  | Fits<typeof import('./keys'), typeof import('./keys.web')>
  | Fits<typeof import('./overFrame'), typeof import('./overFrame.web')>
  | Fits<typeof import('./gestures'), typeof import('./gestures.web')>
  | Fits<typeof import('./motion'), typeof import('./motion.web')>
  | Fits<typeof import('./kv'), typeof import('./kv.web')>
  | Fits<typeof import('./lateCode'), typeof import('./lateCode.web')>
  | Fits<typeof import('./localAuth'), typeof import('./localAuth.web')>
  | Fits<typeof import('./location'), typeof import('./location.web')>
  | Fits<typeof import('./network'), typeof import('./network.web')>
  | Fits<typeof import('./notifications'), typeof import('./notifications.web')>
  | Fits<typeof import('./qrCamera'), typeof import('./qrCamera.web')>
  | Fits<typeof import('./random'), typeof import('./random.web')>
  | Fits<typeof import('./readingOrder'), typeof import('./readingOrder.web')>
  | Fits<typeof import('./refresh'), typeof import('./refresh.web')>
  | Fits<typeof import('./rtc'), typeof import('./rtc.web')>
  | Fits<typeof import('./screenCapture'), typeof import('./screenCapture.web')>
  | Fits<typeof import('./share'), typeof import('./share.web')>
  | Fits<typeof import('./splash'), typeof import('./splash.web')>
  | Fits<typeof import('./startAddress'), typeof import('./startAddress.web')>
  | Fits<typeof import('./touch'), typeof import('./touch.web')>
  | Fits<typeof import('./video'), typeof import('./video.web')>;

it('compares every module that has a side for browsers', () => {
  const compared = readFileSync(import.meta.filename, 'utf8');
  // Looks in this folder alone, unlike the test below, which goes into subfolders too. The name
  // must end in ".web.ts" or ".web.tsx", so "x.web.test.ts" isn't asked for.
  const modules = readdirSync(import.meta.dirname).filter((name) => /\.web\.tsx?$/.test(name));
  // "share.web.ts" is looked for as './share.web' with both quotes, so a longer name that merely
  // contains it doesn't count. The search is over plain text: the imports in the union must keep
  // single quotes and leave out the ending.
  const missing = modules.filter((name) => !compared.includes(`'./${name.replace(/\.tsx?$/, '')}'`));
  expect(missing).toEqual([]);
});

// The bundler tries one ending after the other: beside "x.ts" it never finds "x.web.tsx".
it('gives both sides of a module the same ending', () => {
  // The names are paths relative to this folder, so both sides have to lie in the same subfolder
  // to match.
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  // "video.web.tsx" asks for "video.tsx"; a "video.ts" would not do. A module with only a phone's
  // side passes.
  const unpaired = files.filter(
    (name) => name.includes('.web.') && !files.includes(name.replace('.web.', '.')),
  );
  // A test may exist for the browser's side alone.
  expect(unpaired.filter((name) => !name.includes('.test.'))).toEqual([]);
});
