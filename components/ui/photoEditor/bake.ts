import type { ColorMatrix } from '@/platform/drawing';
import { writeCacheFile } from '@/platform/files';
import type { CompressionPlan } from '@/queries/upload';
import { EMPTY_EDITS, hasEdits, type PhotoEdits } from './edits';

const JPEG = 'image/jpeg';

async function bake(uri: string, matrix: ColorMatrix | null, edits: PhotoEdits, plan: CompressionPlan) {
  if (!matrix && !hasEdits(edits)) return uri;
  try {
    const { editedJpeg } = await import('./lateParts');
    const bytes = await editedJpeg(uri, matrix, edits, plan);
    return bytes?.length ? await writeCacheFile(`filtered-${Date.now()}.jpg`, bytes, JPEG) : uri;
  } catch {
    // The caller sees that the address is still the same.
    return uri;
  }
}

/** The address of a new JPEG with filter and edits in it; `uri` itself when there are none, or when that fails. */
export const bakePhotoEdits = (uri: string, matrix: ColorMatrix | null, edits: PhotoEdits): Promise<string> =>
  bake(uri, matrix, edits, { maxDim: 2560, quality: 92 });

/** The same for a filter alone, at the size of a story. */
export const bakePhotoFilter = (uri: string, matrix: ColorMatrix | null): Promise<string> =>
  bake(uri, matrix, EMPTY_EDITS, { maxDim: 1440, quality: 90 });

/** A picked file after its bake: whatever it was, it is a JPEG then, by type and by name. */
export function afterBake<File extends { uri: string; mimeType: string; name?: string | null }>(
  file: File,
  uri: string,
): File {
  if (uri === file.uri) return file;
  return { ...file, uri, mimeType: JPEG, name: file.name && `${file.name.replace(/\.\w+$/, '')}.jpg` };
}
