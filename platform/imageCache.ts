import { Image } from 'expo-image';

/** Fetches pictures that will soon be shown. Failures don't matter. */
export function prefetchImages(urls: string[]): void {
  if (urls.length) Image.prefetch(urls).catch(() => {});
}
