import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Keys } from '../../server/access.ts';
import { fillChats } from './chats.ts';
import { makeWorld, type World } from './world.ts';

const areas = join(import.meta.dirname, 'areas');

/** Makes the people and their chats, then lets each file in `areas/` add its own things, in the order of their names. */
export async function fillDemo(
  url: string,
  keys: Keys,
  log: (line: string) => void = () => {},
): Promise<World> {
  log('Drawing people …');
  const world = await makeWorld(url, keys);
  log('Letting them talk …');
  await fillChats(world);
  for (const file of readdirSync(areas).sort()) {
    log(`Filling ${file.replace('.ts', '')} …`);
    const area: { fill(world: World): Promise<void> } = await import(pathToFileURL(join(areas, file)).href);
    await area.fill(world);
  }
  return world;
}
