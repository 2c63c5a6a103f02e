// How the bar of tabs and the row of stories give way while the list of chats scrolls. The functions marked as
// worklets run with the finger, on the display thread.

/** How much of the bar is pushed out of view, after the list has moved from one depth below the stories to another. */
export function slideBar(hidden: number, before: number, depth: number, height: number): number {
  'worklet';
  return Math.min(height, Math.max(0, hidden + depth - before));
}

/** Where the bar's top lies: below the stories while they show, else at the top, pushed out by what is hidden. */
export function barOffset(y: number, rail: number, hidden: number): number {
  'worklet';
  return Math.max(0, rail - y) - hidden;
}

interface Rest {
  y: number;
  /** Height of the stories above the chats; 0 without them. */
  rail: number;
  barHeight: number;
  hidden: number;
}

/** Where a list that came to rest still has to go, so that neither stories nor bar stand half in view. */
export function settleAt({ y, rail, barHeight, hidden }: Rest): number | null {
  if (y > 0 && y < rail) return y < rail / 2 ? 0 : rail;
  if (y <= rail || hidden <= 0.5 || hidden >= barHeight - 0.5) return null;
  return hidden > barHeight / 2 ? y + barHeight - hidden : Math.max(rail, y - hidden);
}
