import { readPages } from '@/lib/backend/pages';
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { fileSize, readBytes } from '@/platform/files';
import { randomBytes } from '@/platform/random';
import { compressionPlanFor, smallerCopy } from '@/queries/upload';

const DRIVE_BUCKET = 'drive';
const MB = 1_048_576;
export const DRIVE_MAX_FILE = 10 * MB;
export const DRIVE_QUOTA = 50 * MB;
const LINK_SECONDS = 3600;

export interface DriveFileRow {
  id: string;
  user_id: string;
  folder_id: string | null;
  name: string;
  mime_type: string | null;
  size_bytes: number;
  /** A path in the bucket; `fileLink` makes an address of it. */
  url: string;
  /** "shared" from the first share on, also when none is left. */
  visibility: string;
  created_at: string;
  updated_at: string;
}

export interface DriveFolderRow {
  id: string;
  parent_id: string | null;
  name: string;
}

/** A file on the phone, chosen for upload. */
export interface DrivePick {
  uri: string;
  name: string;
  mimeType: string;
  size?: number;
}

const FILE_COLUMNS =
  'id, user_id, folder_id, name, mime_type, size_bytes, url, visibility, created_at, updated_at';

const bucket = () => supabase.storage.from(DRIVE_BUCKET);

// Folders

/** All of mine, by name. */
export const listAllFolders = (): Promise<DriveFolderRow[]> =>
  unwrap(
    readPages((from, to) =>
      supabase.from('user_folders').select('id, parent_id, name').order('name').order('id').range(from, to),
    ),
  );

export const createFolder = (name: string, parentId: string | null, id: string) =>
  made(supabase.from('user_folders').insert({ id, name: name.trim(), parent_id: parentId }));

export const renameFolder = (folderId: string, name: string) =>
  changed(supabase.from('user_folders').update({ name: name.trim() }).eq('id', folderId).select('id'));

/** The folders in it go too; the files in all of them move to the top level. */
export const deleteFolder = (folderId: string) =>
  changed(supabase.from('user_folders').delete().eq('id', folderId).select('id'));

// Files

export const getDriveUsage = async () => Number(await unwrap(supabase.rpc('drive_used_bytes')));

/** My files in all folders, the last changed first. The quota keeps them few. */
export const listFiles = (me: string): Promise<DriveFileRow[]> =>
  unwrap(
    readPages((from, to) =>
      supabase
        .from('user_files')
        .select(FILE_COLUMNS)
        .eq('user_id', me)
        .order('updated_at', { ascending: false })
        .range(from, to),
    ),
  );

const updateFile = (fileId: string, change: { name: string } | { folder_id: string | null }) =>
  changed(
    supabase
      .from('user_files')
      .update({ ...change, updated_at: new Date().toISOString() })
      .eq('id', fileId)
      .select('id'),
  );

export const renameFile = (fileId: string, name: string) => updateFile(fileId, { name: name.trim() });

export const moveFile = (fileId: string, folderId: string | null) =>
  updateFile(fileId, { folder_id: folderId });

/** The content first: a row that stays can be deleted again, content without a row could not. */
export async function deleteFile({ id, url }: DriveFileRow) {
  await unwrap(bucket().remove([url]));
  return changed(supabase.from('user_files').delete().eq('id', id).select('id'));
}

/** An address that opens the file for an hour; `null` when there is no such file for me. */
export async function fileLink({ url, name }: DriveFileRow, download = false): Promise<string | null> {
  const { data, error } = await bucket().createSignedUrl(url, LINK_SECONDS);
  if (error && !/not found/i.test(error.message)) throw error;
  return data && data.signedUrl + (download ? `&download=${encodeURIComponent(name)}` : '');
}

// Sharing

/** The newest share first. */
export async function listSharedWithMe(me: string): Promise<DriveFileRow[]> {
  const shares = await unwrap(
    supabase
      .from('user_file_shares')
      .select(`user_files(${FILE_COLUMNS})`)
      .eq('shared_with', me)
      .order('created_at', { ascending: false }),
  );
  return shares.flatMap(({ user_files: file }) => file ?? []);
}

/** The ids of the people who may open a file of mine. */
export async function listFileShares(fileId: string): Promise<string[]> {
  const shares = await unwrap(
    supabase.from('user_file_shares').select('shared_with').eq('file_id', fileId).order('created_at'),
  );
  return shares.map((share) => share.shared_with);
}

export const shareFileWith = (fileId: string, userId: string) =>
  supabase
    .from('user_file_shares')
    .upsert({ file_id: fileId, shared_with: userId }, { ignoreDuplicates: true });

/** By the owner, or by that person, to drop it from their list. */
export const unshareFile = (fileId: string, userId: string) =>
  changed(
    supabase
      .from('user_file_shares')
      .delete()
      .match({ file_id: fileId, shared_with: userId })
      .select('file_id'),
  );

// Uploading

/** What of a name may stand in a path; its end is kept, for the extension. */
export const safeName = (name: string) =>
  name
    .normalize('NFKD')
    .replace(/[^\w. -]+/g, '')
    .replace(/ +/g, '_')
    .slice(-60) || 'file';

/** Why a file of this size is not taken, if it isn't. */
export function uploadRefusal(size: number, usedBytes: number): string | null {
  if (!size) return 'This file is empty or could not be read.';
  if (size > DRIVE_MAX_FILE)
    return `Files can be up to ${DRIVE_MAX_FILE / MB} MB. This one is ${(size / MB).toFixed(1)} MB.`;
  if (usedBytes + size > DRIVE_QUOTA)
    return `Not enough space. Drive holds ${DRIVE_QUOTA / MB} MB per person; delete something to make room.`;
  return null;
}

/** What is stored of a pick: itself, or of a large photo a smaller copy. */
async function contentOf({ uri, name: picked, mimeType }: DrivePick) {
  const type = mimeType || 'application/octet-stream';
  const name = picked.slice(0, 200) || 'File';
  const size = await fileSize(uri);
  const plan = compressionPlanFor(type, size);
  const copy = plan && (await smallerCopy({ uri, size }, plan));
  if (!copy) return { uri, size, type, name, done: () => {} };
  const asJpeg = `${name.replace(/\.[^.]+$/, '').slice(0, 196)}.jpg`;
  return { ...copy, type: copy.contentType, name: copy.contentType === type ? name : asJpeg };
}

/** Throws in words for people. A second try with the same `id` stores no second file. */
export async function uploadDriveFile(
  me: string,
  pick: DrivePick,
  folderId: string | null,
  usedBytes: number,
  id: string,
): Promise<DriveFileRow> {
  const { uri, size, type, name, done } = await contentOf(pick);
  const chance = Array.from(randomBytes(6), (byte) => (byte % 36).toString(36)).join('');
  const path = `${me}/${Date.now()}-${chance}-${safeName(name)}`;
  try {
    const refusal = uploadRefusal(size, usedBytes);
    if (refusal) throw new Error(refusal);
    const { error } = await bucket().upload(path, await readBytes(uri), { contentType: type, upsert: false });
    if (error && /row-level security|unauthorized|403/i.test(error.message))
      throw new Error('Drive is full right now. Delete some files and try again.');
    if (error) throw error;
  } finally {
    done();
  }

  const { data, error } = await supabase
    .from('user_files')
    .insert({ id, folder_id: folderId, name, url: path, mime_type: type })
    .select(FILE_COLUMNS)
    .single();
  if (data) return data;
  // Only the answer may have been lost, and then the row needs its content. Where even that can't be found out, the
  // content stays: the backend clears away what no row names.
  const stored = await unwrap(supabase.from('user_files').select(FILE_COLUMNS).eq('id', id).maybeSingle());
  if (stored?.url !== path) await bucket().remove([path]);
  if (!stored) throw error;
  return stored;
}
