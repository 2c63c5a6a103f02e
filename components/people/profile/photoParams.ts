/** The photos that a viewer was opened with: a JSON list, else a single address. */
export function photosFrom({ url, urls }: { url?: string; urls?: string }): string[] {
  try {
    const list: unknown = JSON.parse(urls ?? '');
    const photos = Array.isArray(list) ? list.filter((one) => typeof one === 'string' && one) : [];
    if (photos.length) return photos;
  } catch {
    // Not a list; the single address may be there.
  }
  return url ? [url] : [];
}

/** Where a viewer of so many photos begins. */
export function startIndex(index: string | undefined, count: number): number {
  const wanted = Number.parseInt(index ?? '', 10) || 0;
  return Math.min(Math.max(0, wanted), Math.max(0, count - 1));
}
