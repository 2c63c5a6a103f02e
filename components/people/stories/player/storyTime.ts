export const PHOTO_STORY_MS = 5000;
const SHORTEST_REST_MS = 300;
const LIFE_MS = 86_400_000;

/** How much longer a photo stays that has had this share of its time. */
export const photoTimeLeft = (progress: number) =>
  Math.max(SHORTEST_REST_MS, Math.round(PHOTO_STORY_MS * (1 - progress)));

export function remainingLife(createdAt: string, now = Date.now()): string {
  const minutes = (Date.parse(createdAt) + LIFE_MS - now) / 60_000;
  if (minutes <= 0) return 'expired';
  return minutes >= 60
    ? `expires in ${Math.floor(minutes / 60)}h`
    : `expires in ${Math.max(1, Math.floor(minutes))}m`;
}

/** Where a video stands in its story; `null` while its length isn't known. All times are in seconds. */
export function clipState(
  { position, duration }: { position: number; duration: number },
  start: number,
  clipEnd: number | null,
): { progress: number; isOver: boolean } | null {
  const end = clipEnd ?? duration;
  if (end <= start) return null;
  return {
    progress: Math.min(1, Math.max(0, (position - start) / (end - start))),
    // The next report would come after the end.
    isOver: clipEnd !== null && position >= end - 0.15,
  };
}
