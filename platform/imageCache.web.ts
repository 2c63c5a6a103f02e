/** Fetches pictures that will soon be shown; the browser keeps them. Failures don't matter. */
export function prefetchImages(urls: string[]): void {
  if (typeof Image === 'undefined') return;
  for (const url of urls) new Image().src = url;
}
