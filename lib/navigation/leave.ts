import { type Href, router } from 'expo-router';

/** Goes back. A screen that a link opened has nothing behind it, and gives way to `home`. */
export const leave = (home: Href) => (router.canGoBack() ? router.back() : router.replace(home));
