import { ctx as routeFiles } from 'expo-router/_ctx';

const keyOf = (file: string) => file.replace(/\.[tj]sx?$/, '');

/** Every route file of the app by its key, such as "./(app)/chat/[id]". A screen loads when it is asked for. */
export const ctx = Object.assign(
  (key: string): unknown => {
    const file = routeFiles.keys().find((name: string) => keyOf(name) === key);
    if (!file) throw new Error(`There is no route "${key}".`);
    return routeFiles(file);
  },
  {
    keys: (): string[] => routeFiles.keys().map(keyOf).sort(),
    resolve: (key: string): string => {
      throw new Error(`Route files have no module id to resolve ("${key}").`);
    },
  },
);

let names: Set<string> | undefined;

/**
 * Whether a screen is there, by its place in the routes folder: "(app)/calls", "(app)/chat/[id]". Menus and tabs
 * ask before they offer an entry, so that an entry appears by itself once its route file exists.
 */
export function hasRoute(name: string): boolean {
  names ??= new Set(ctx.keys().map((key) => key.slice('./'.length)));
  return names.has(name) || names.has(`${name}/index`) || names.has(`${name}/_layout`);
}
