import type { ImperativeRouter } from 'expo-router';

/** Goes back; a screen that was opened by a link has nothing behind it, and gives way to `home`. */
export const leave = (router: ImperativeRouter, home: string) =>
  router.canGoBack() ? router.back() : router.replace(home as never);
