import type { Ongoing } from './callService';

export type { Ongoing } from './callService';

// A browser keeps a call running and chooses its loudspeaker by itself.

export function initCallForegroundService(): void {}

const askBeforeLeaving = (event: Event) => event.preventDefault();

/** Closing the page ends the call, so the browser asks first. */
export function keepRunning(_ongoing: Ongoing): void {
  addEventListener('beforeunload', askBeforeLeaving);
}

export function beginCallAudio(_use: { speaker: boolean; picture: boolean }): void {}

export const hasEarpiece: boolean = false;

export function setSpeaker(_on: boolean): void {}

export function stopRunning(): void {
  removeEventListener('beforeunload', askBeforeLeaving);
}

/** Tells of a call that rings in a hidden page, by the name of its tab. Returns how to take that back. */
export function showRinging(title: string, body: string): () => void {
  const before = document.title;
  document.title = `${title} · ${body}`;
  return () => {
    document.title = before;
  };
}
