/*
 * Guards the start of the web build: the splash has to show while the scripts are still on their
 * way, and two libraries have to stay out of the scripts that index.html names.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { webFolder } from '../../server/build.ts';
import { startJourney } from '../support/journey.ts';

const { openApp, anna, stop } = await startJourney();
afterAll(stop);

test('the splash shows before any script has come, and leaves with the first screen', async () => {
  const { page, errors } = await openApp('/', { as: anna });
  const search = page.getByRole('button', { name: 'Search chats' });
  await search.waitFor();

  let release = () => {};
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/*.js', (route) => held.then(() => route.continue()));
  // Waits for the commit alone, since the load event would not come while the scripts are held
  // back.
  await page.reload({ waitUntil: 'commit' });
  await page.getByRole('img', { name: 'Vantiro logo' }).waitFor();
  release();
  await search.waitFor();
  expect(await page.locator('#splash').count()).toBe(0);
  expect(errors).toEqual([]);
});

test.each([
  ['animations', '[Reanimated]'],
  ['gestures', '[react-native-gesture-handler]'],
])('the library of %s comes later than the first script', (_, mark) => {
  const read = (path: string) => readFileSync(join(webFolder, path), 'utf8');
  const first = [...read('index.html').matchAll(/<script[^>]* src="([^"]+)"/g)].map(([, path]) => path!);
  const folder = '/_expo/static/js/web';
  const holders = readdirSync(join(webFolder, folder))
    .map((name) => `${folder}/${name}`)
    .filter((path) => path.endsWith('.js') && read(path).includes(mark));
  // Without a holder the next check would pass for want of anything to compare, for instance once
  // a library no longer carries its mark.
  expect(holders).not.toEqual([]);
  expect(holders.filter((path) => first.includes(path))).toEqual([]);
});
