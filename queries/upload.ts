import { BACKEND_KEY, BACKEND_URL } from '@/lib/backend/config';
import { supabase } from '@/lib/backend/supabase';
import { getPrefs, mediaPickQuality } from '@/lib/settings/prefs';
import { deleteFile, fileSize, readBytes, uploadFile, writeCacheFile } from '@/platform/files';
import { encodeJpeg } from '@/platform/imageCodec';
import { randomBytes } from '@/platform/random';
import { VIEW_ONCE_BUCKET, viewOnceName } from '@/queries/chat/viewOnce';

const BUCKET = 'chat-media';
const MB = 1_048_576;
const LARGEST_MB = 50;
const PUBLIC_OBJECTS = `${BACKEND_URL}/storage/v1/object/public/`;

/** Exactly one of the two is set. */
export interface UploadResult {
  url: string | null;
  error: Error | null;
}

export interface CompressionPlan {
  /** Pixels of the longer side. */
  maxDim: number;
  /** JPEG quality from 0 to 100. */
  quality: number;
}

export type SendQuality = 'standard' | 'hd' | 'original';

/** What the bucket takes. Anything else goes up as a plain file, which no browser runs or shows. */
const ALLOWED: Record<string, string> = {
  image: 'jpeg png gif webp heic heif avif bmp',
  video: 'mp4 quicktime webm 3gpp 3gpp2 x-matroska mpeg x-m4v ogg x-msvideo',
  audio: 'mpeg mp3 mp4 m4a x-m4a aac x-aac ogg opus wav x-wav webm 3gpp amr flac x-flac',
  application: `pdf msword vnd.ms-excel vnd.ms-powerpoint
    vnd.openxmlformats-officedocument.wordprocessingml.document
    vnd.openxmlformats-officedocument.spreadsheetml.sheet
    vnd.openxmlformats-officedocument.presentationml.presentation
    vnd.oasis.opendocument.text vnd.oasis.opendocument.spreadsheet vnd.oasis.opendocument.presentation
    rtf zip x-zip-compressed vnd.rar x-rar-compressed x-7z-compressed gzip x-tar json epub+zip
    vnd.android.package-archive octet-stream`,
  text: 'plain csv markdown calendar vcard x-vcard',
};
const ALLOWED_TYPES = new Set(
  Object.entries(ALLOWED).flatMap(([kind, names]) => names.split(/\s+/).map((name) => `${kind}/${name}`)),
);

const EXTENSIONS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'video/quicktime': 'mov',
  'audio/mpeg': 'mp3',
  // With a "+" in its name the backend would not know the file again, and never remove it.
  'application/epub+zip': 'epub',
};

/** The type and the file extension that a file is stored with. */
export function uploadTypeFor(contentType: string): { type: string; ext: string } {
  const type = contentType.split(';')[0]!.trim().toLowerCase();
  if (!ALLOWED_TYPES.has(type)) return { type: 'application/octet-stream', ext: 'bin' };
  return { type, ext: EXTENSIONS[type] ?? type.split('/')[1]! };
}

const isPhoto = (contentType: string) => /^image\/(jpeg|jpg|png|webp|heic|heif|bmp)$/i.test(contentType);

/** How a photo shrinks by the person's settings; `null` leaves the file as it is. */
export function compressionPlanFor(contentType: string, size: number): CompressionPlan | null {
  const { keep_originals, compress_above_mb, low_data_mode, media_quality } = getPrefs();
  const threshold = Number(compress_above_mb);
  if (keep_originals || !(threshold > 0) || !isPhoto(contentType) || size <= threshold * MB) return null;
  if (low_data_mode || media_quality === 'data_saver') return { maxDim: 1600, quality: 70 };
  if (media_quality === 'high') return { maxDim: 3840, quality: 88 };
  return { maxDim: 2560, quality: 80 };
}

/** The same for a quality that was chosen for this one send. */
export function compressionPlanForQuality(
  contentType: string,
  size: number,
  quality: SendQuality,
): CompressionPlan | null {
  if (quality === 'original' || !isPhoto(contentType)) return null;
  if (quality === 'hd') return { maxDim: 4096, quality: 92 };
  if (getPrefs().keep_originals) return null;
  return (
    compressionPlanFor(contentType, size) ?? { maxDim: 4096, quality: Math.round(mediaPickQuality() * 100) }
  );
}

/** A smaller copy as JPEG; `null` when the picture can't be read. Give it back with `discardReencoded`. */
export async function reencodePhoto(
  uri: string,
  plan: CompressionPlan,
): Promise<{ uri: string; contentType: string } | null> {
  try {
    const bytes = await encodeJpeg(uri, plan);
    if (!bytes?.length) return null;
    const contentType = 'image/jpeg';
    return { uri: await writeCacheFile(`compressed-${Date.now()}.jpg`, bytes, contentType), contentType };
  } catch {
    return null;
  }
}

export function discardReencoded(uri: string) {
  // A copy that stays behind costs only room.
  deleteFile(uri).catch(() => {});
}

interface Prepared {
  uri: string;
  size: number;
  type: string;
  path: string;
  /** Removes the smaller copy, if one was made. */
  done(): void;
}

/** Finds out what to send: the file itself, or a smaller copy if that is worth it. */
async function prepare(
  folder: string,
  uri: string,
  contentType: string,
  quality?: SendQuality,
): Promise<Prepared> {
  const picked = { uri, size: await fileSize(uri), contentType, done: () => {} };
  const plan = quality
    ? compressionPlanForQuality(contentType, picked.size, quality)
    : compressionPlanFor(contentType, picked.size);
  const chosen = (plan && (await smallerCopy(picked, plan))) || picked;
  const { type, ext } = uploadTypeFor(chosen.contentType);
  // The bucket is public: whoever guesses a name sees the file.
  const name = Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('');
  return { uri: chosen.uri, size: chosen.size, done: chosen.done, type, path: `${folder}/${name}.${ext}` };
}

/** A photo made smaller by the plan, if it does get smaller. Its `done` removes the copy. */
export async function smallerCopy(picked: { uri: string; size: number }, plan: CompressionPlan) {
  const copy = await reencodePhoto(picked.uri, plan);
  if (!copy) return null;
  const size = await fileSize(copy.uri).catch(() => 0);
  const done = () => discardReencoded(copy.uri);
  if (size > 0 && size < picked.size) return { ...copy, size, done };
  done();
  return null;
}

const publicAddress = (path: string) => `${PUBLIC_OBJECTS}${BUCKET}/${path}`;

const failed = (error: unknown): UploadResult => ({
  url: null,
  error: error instanceof Error ? error : new Error('Upload failed'),
});

/** Prepares a file, checks its size, hands it to `send` and cleans up whatever happens. */
async function upload(
  file: [folder: string, uri: string, contentType: string, quality?: SendQuality],
  tooLarge: (megabytes: number) => string,
  send: (file: Prepared) => Promise<Error | null>,
  addressOf = publicAddress,
): Promise<UploadResult> {
  let prepared: Prepared | undefined;
  try {
    prepared = await prepare(...file);
    if (!prepared.size) return failed(new Error('File is empty or unreadable'));
    if (prepared.size > LARGEST_MB * MB) return failed(new Error(tooLarge(Math.round(prepared.size / MB))));
    const error = await send(prepared);
    return error ? failed(error) : { url: addressOf(prepared.path), error: null };
  } catch (error) {
    return failed(error);
  } finally {
    prepared?.done();
  }
}

/** Stores a local file under a random name in the person's folder and gives its public address. */
export const uploadChatMedia = (
  folder: string,
  uri: string,
  contentType: string,
  quality?: SendQuality,
): Promise<UploadResult> =>
  upload(
    [folder, uri, contentType, quality],
    (megabytes) => `File too large (${megabytes} MB). Max is ${LARGEST_MB} MB.`,
    async ({ uri, type, path }) => {
      const { error } = await supabase.storage
        .from(BUCKET)
        .upload(path, await readBytes(uri), { contentType: type, upsert: false, cacheControl: '3600' });
      return error;
    },
  );

/** The same, telling how far it is, from 0 to 1. It has no time limit: somebody is watching the bar. */
export const uploadChatMediaWithProgress = (
  folder: string,
  uri: string,
  contentType: string,
  onProgress?: (fraction: number) => void,
  quality?: SendQuality,
  signal?: AbortSignal,
  viewOnce = false,
): Promise<UploadResult> =>
  upload(
    [folder, uri, contentType, quality],
    () => `File too large (max ${LARGEST_MB} MB).`,
    async ({ uri, type, path }) => {
      const { data } = await supabase.auth.getSession();
      const token = data.session?.access_token;
      if (!token) return new Error('Not signed in');
      const headers = {
        Authorization: `Bearer ${token}`,
        apikey: BACKEND_KEY,
        'content-type': type,
        'x-upsert': 'false',
        'cache-control': `max-age=${viewOnce ? 0 : 3600}`,
      };
      const address = `${BACKEND_URL}/storage/v1/object/${viewOnce ? VIEW_ONCE_BUCKET : BUCKET}/${path}`;
      const status = await uploadFile(address, uri, headers, onProgress, signal).catch(() => 0);
      if (!status) return new Error('Upload network error');
      return status >= 200 && status < 300 ? null : new Error(`Upload failed (${status})`);
    },
    viewOnce ? viewOnceName : publicAddress,
  );

/** Whether an address points at a public file of our own. */
export const isOurMedia = (address?: string | null): boolean => !!address?.startsWith(PUBLIC_OBJECTS);

/** Lets the backend keep its own copy of a picture from the web. */
export async function imageFromLink(address: string): Promise<{ url: string | null; error: string | null }> {
  const { data, error } = await supabase.functions.invoke('image-from-link', { body: { url: address } });
  // The backend may know itself by another name than this phone does.
  const path = String(data?.url ?? '').split('/storage/v1/object/public/')[1];
  if (!error && path) return { url: PUBLIC_OBJECTS + path, error: null };
  const reply = await (error?.context as Response | undefined)?.json?.().catch(() => null);
  const text = typeof reply?.error === 'string' && reply.error;
  return { url: null, error: text || "Couldn't use that picture. Try another link." };
}
