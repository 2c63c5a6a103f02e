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
