/*
 * Reads and changes the rows of `chat_folders`, one row for each tab. Names are trimmed before
 * they are written. Renaming, recolouring, a new emoji and a new position all go through
 * `updateFolder`, which touches one row by its id.
 */
import { changed, made } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** A tab of my list of chats. */
export interface ChatFolder {
  id: string;
  name: string;
  position: number;
  color?: string | null;
  emoji?: string | null;
}

export const FOLDER_EMOJIS = [
  '💬',
  '👤',
  '👥',
  '📢',
  '⭐',
  '❤️',
  '💼',
  '🏠',
  '🎓',
  '🎮',
  '🎵',
  '⚽',
  '✈️',
  '💰',
  '🛒',
  '📚',
  '🍔',
  '💡',
  '🔥',
  '🎉',
  '🙏',
  '🐶',
  '🌍',
  '🤖',
] as const;

export const FOLDER_COLORS = [
  '#9333EA',
  '#F472B6',
  '#3B82F6',
  '#10B981',
  '#F59E0B',
  '#EF4444',
  '#06B6D4',
  '#A855F7',
] as const;

/** My folders in the order of their tabs, or `null` when they could not be read. */
export async function getMyFoldersOrNull(me: string): Promise<ChatFolder[] | null> {
  // Folders with the same `position` are ordered by `created_at`, so ties don't shuffle between
  // reads.
  const { data } = await supabase
    .from('chat_folders')
    .select('id, name, position, color, emoji')
    .eq('user_id', me)
    .order('position')
    .order('created_at');
  // An empty list means no folders; `null` means the read failed, so a caller can keep the tabs it
  // has.
  return data;
}

/** The new folder comes last. */
export const createFolder = (me: string, id: string, name: string, emoji: string | null = null) =>
  made(supabase.from('chat_folders').insert({ id, user_id: me, name: name.trim(), emoji }));

/**
 * An update that matches no row is no error to Supabase. Selecting `id` returns the rows that were
 * hit, so `changed` gets an empty list in that case.
 */
const updateFolder = async (folderId: string, change: Partial<ChatFolder>) =>
  changed(supabase.from('chat_folders').update(change).eq('id', folderId).select('id'));

export const renameFolder = (folderId: string, name: string) => updateFolder(folderId, { name: name.trim() });

export const setFolderColor = (folderId: string, color: string | null) => updateFolder(folderId, { color });

export const setFolderEmoji = (folderId: string, emoji: string | null) => updateFolder(folderId, { emoji });

/**
 * Moves this folder alone; the others keep their numbers, so a new order needs a call for each
 * folder that moves.
 */
export const setFolderPosition = (folderId: string, position: number) => updateFolder(folderId, { position });

/** Its chats stay, outside any folder. */
export const deleteFolder = async (folderId: string) =>
  supabase.from('chat_folders').delete().eq('id', folderId);
