/*
 * Turns a file's mime type into an icon, and a folder id into the chain of its parents or their
 * joined names.
 */
import type { IconName } from '@/lib/look/icons';
import type { DriveFolderRow } from '@/queries/workspace/drive';

/**
 * Also ends the walk when parent ids form a loop.
 */
const DEEPEST = 20;

/**
 * The first match wins, so the sheet pattern must stay above the document one: the xlsx type
 * contains both "sheet" and "officedocument".
 */
const ICONS: [RegExp, IconName][] = [
  [/^image\//, 'image-outline'],
  [/^video\//, 'videocam-outline'],
  [/^audio\//, 'musical-notes-outline'],
  [/^application\/pdf$/, 'document-text-outline'],
  [/zip|compressed|tar|rar/, 'archive-outline'],
  [/sheet|excel|csv/, 'grid-outline'],
  [/word|document|text/, 'document-outline'],
];

export const iconOfType = (mimeType: string | null): IconName =>
  ICONS.find(([pattern]) => pattern.test(mimeType ?? ''))?.[1] ?? 'attach-outline';

/** The folders from the top down to this one; none for the top level, or for a folder that is gone. */
export function trailTo(folderId: string | null, folders: readonly DriveFolderRow[]): DriveFolderRow[] {
  const trail: DriveFolderRow[] = [];
  let id = folderId;
  while (id && trail.length < DEEPEST) {
    const folder = folders.find((one) => one.id === id);
    // A missing ancestor ends the walk, and the folders already found below it are kept.
    if (!folder) break;
    trail.unshift(folder);
    id = folder.parent_id;
  }
  return trail;
}

/** "Work / Invoices / 2024" */
export const folderPath = (folderId: string, folders: readonly DriveFolderRow[]) =>
  trailTo(folderId, folders)
    .map(({ name }) => name)
    .join(' / ');
