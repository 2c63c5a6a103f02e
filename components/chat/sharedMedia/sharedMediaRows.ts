/*
 * Turns a flat list of shared items into the rows of a sectioned list, and holds the date and tile
 * arithmetic that goes with it. Items are walked once in the order given, so they must come sorted
 * by time, or a month would get more than one heading. Months travel as keys such as "2026-12",
 * which monthLabel turns into a heading and endOfMonth into a moment to page back from.
 */
import { linksIn } from '@/lib/navigation/webLinks';
import type { SharedKind, SharedMediaItem } from '@/queries/chat/sharedMedia';

export type SharedRow =
  | { kind: 'month'; key: string; label: string }
  | { kind: 'tiles'; key: string; items: SharedMediaItem[] }
  | { kind: 'item'; key: string; item: SharedMediaItem; url?: string };

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

/** "2026-12", by this phone's calendar. */
function monthKey(iso: string): string {
  const date = new Date(iso);
  return `${date.getFullYear()}-${String(date.getMonth() + 1).padStart(2, '0')}`;
}

export function monthLabel(key: string): string {
  // "2026-05" gives index 4, May. A month number outside 1 to 12 falls back to January.
  const [year, month] = key.split('-');
  return `${MONTHS[Number(month) - 1] ?? MONTHS[0]} ${year}`;
}

/** The first moment after a month: what was shared before it goes back from that month's end. */
export function endOfMonth(key: string): string {
  const [year, month] = key.split('-').map(Number);
  // Date counts months from zero, so the key's own number already names the following month.
  // December's 12 rolls over: "2026-12" gives 1 January 2027, local time.
  return new Date(year!, month!, 1).toISOString();
}

/** "5 Dec 2026" */
export function shortDate(iso: string): string {
  const date = new Date(iso);
  return `${date.getDate()} ${MONTHS[date.getMonth()]!.slice(0, 3)} ${date.getFullYear()}`;
}

export const columnsFor = (width: number) => (width >= 900 ? 6 : width >= 600 ? 4 : 3);

/**
 * Gaps lie only between tiles, one fewer than the columns. For 600, 4 and 2 that is 594 / 4 =
 * 148.5, rounded down to 148 so the tiles can't outgrow the width.
 */
export const tileSize = (width: number, columns: number, gap: number) =>
  Math.floor((width - gap * (columns - 1)) / columns);

/** What was shared, under the names of its months. */
export function sharedRows(items: SharedMediaItem[], kind: SharedKind, columns: number): SharedRow[] {
  const rows: SharedRow[] = [];
  let month = '';
  // The tile row being filled. It is already in `rows`, so items pushed here later show up there
  // too; a new month sets it to null, so that no row spans two months.
  let tiles: SharedMediaItem[] | null = null;
  for (const item of items) {
    const key = monthKey(item.created_at);
    if (key !== month) {
      month = key;
      tiles = null;
      rows.push({ kind: 'month', key, label: monthLabel(key) });
    }
    if (kind === 'media') {
      if (!tiles || tiles.length === columns) {
        tiles = [];
        rows.push({ kind: 'tiles', key: item.id, items: tiles });
      }
      tiles.push(item);
    } else if (kind === 'link') {
      // One message can give several rows, so the key joins the item's id with the address.
      for (const url of linksIn(item.content))
        rows.push({ kind: 'item', key: `${item.id} ${url}`, item, url });
    } else rows.push({ kind: 'item', key: item.id, item });
  }
  return rows;
}
