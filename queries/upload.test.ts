/*
 * Checks which type a file is stored with, how far a photo shrinks, which sizes are refused and
 * how failures are worded. The settings, files, encoder and storage are replaced by mocks that
 * share one `phone` object and read it when called. A test therefore sets its fields first, runs
 * the real upload code, and then looks at the result, at `phone.stored` and at `phone.files`.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import { fitWithin } from '@/platform/imageCodec';
import {
  compressionPlanFor,
  compressionPlanForQuality,
  imageFromLink,
  isOurMedia,
  type SendQuality,
  uploadChatMedia,
  uploadChatMediaWithProgress,
  uploadTypeFor,
} from '@/queries/upload';

const MB = 1_048_576;

/**
 * Vitest moves `vi.mock` above the imports, so the object that the mocks use has to be hoisted
 * with them; an ordinary constant would not be set yet.
 */
const phone = vi.hoisted(() => ({
  prefs: {} as Partial<UserPrefs>,
  /** Files on the phone by address, with their size. */
  files: {} as Record<string, number>,
  encoded: 0,
  stored: [] as { path: string; type: string; size: number }[],
  status: 200,
  invoked: {} as unknown,
}));
// The 0.85 is where the quality of 85 in the "standard" cases comes from.
vi.mock('@/lib/settings/prefs', async () => {
  const { DEFAULT_PRIVACY } = await import('@/lib/settings/userPrefs');
  return { getPrefs: () => ({ ...DEFAULT_PRIVACY, ...phone.prefs }), mediaPickQuality: () => 0.85 };
});
// The session needs some token, or the upload with a progress bar ends with "Not signed in" before
// it sends anything.
vi.mock('@/lib/backend/supabase', () => ({
  supabase: {
    auth: { getSession: async () => ({ data: { session: { access_token: 't' } } }) },
    storage: {
      from: () => ({
        upload: async (path: string, body: Uint8Array, { contentType }: { contentType: string }) => {
          phone.stored.push({ path, type: contentType, size: body.length });
          return { error: null };
        },
      }),
    },
    functions: { invoke: async () => phone.invoked },
  },
}));
vi.mock('@/platform/files', () => ({
  fileSize: async (uri: string) => phone.files[uri] ?? 0,
  // Only the length is imitated, because neither the upload code nor the storage mock reads more
  // of the bytes.
  readBytes: async (uri: string) => ({ length: phone.files[uri] }),
  // The name serves as the address of the copy, so a copy that is not removed shows up as a second
  // key in `phone.files`.
  writeCacheFile: async (name: string) => {
    phone.files[name] = phone.encoded;
    return name;
  },
  deleteFile: async (uri: string) => void delete phone.files[uri],
  uploadFile: async (address: string, uri: string, headers: Record<string, string>) => {
    phone.stored.push({ path: address, type: headers['content-type']!, size: phone.files[uri]! });
    return phone.status;
  },
}));
// The rest of the module stays real, since `fitWithin` is tested below. An `encoded` of 0 stands
// for a picture that can't be read.
vi.mock('@/platform/imageCodec', async (original) => ({
  ...(await original<object>()),
  encodeJpeg: async () => (phone.encoded ? { length: phone.encoded } : null),
}));

beforeEach(() => {
  // The fields are replaced inside the same object, because the mocks hold on to it. `invoked` is
  // left out; each link case sets its own.
  Object.assign(phone, { prefs: {}, files: { photo: 3 * MB }, encoded: 0, stored: [], status: 200 });
});

// Parameters and capitals are dropped before the lookup. A listed type without an extension of its
// own uses its second half, as with `vnd.ms-excel`; `image/jpg` is not listed and so becomes a
// plain file.
it.each([
  ['IMAGE/PNG; charset=utf-8', 'image/png', 'png'],
  ['image/jpeg', 'image/jpeg', 'jpg'],
  ['video/quicktime', 'video/quicktime', 'mov'],
  ['application/vnd.ms-excel', 'application/vnd.ms-excel', 'vnd.ms-excel'],
  ['image/jpg', 'application/octet-stream', 'bin'],
  ['text/html', 'application/octet-stream', 'bin'],
  ['image/svg+xml', 'application/octet-stream', 'bin'],
])('stores %s as %s', (given, type, ext) => expect(uploadTypeFor(given)).toEqual({ type, ext }));

describe('how a photo shrinks', () => {
  // The limit decides first: 3 MB is above 2 and gets a plan, 1.5 MB is not. Saving data and the
  // media quality only choose between plans after that, and kept originals rule out a plan
  // altogether.
  it.each([
    ['above the limit', { compress_above_mb: 2 }, 3, { maxDim: 2560, quality: 80 }],
    ['below it', { compress_above_mb: 2 }, 1.5, null],
    ['saving data', { compress_above_mb: 2, low_data_mode: true }, 3, { maxDim: 1600, quality: 70 }],
    ['in high quality', { compress_above_mb: 2, media_quality: 'high' }, 3, { maxDim: 3840, quality: 88 }],
    ['with originals kept', { compress_above_mb: 2, keep_originals: true }, 3, null],
    ['by default', {}, 40, null],
  ] as [string, Partial<UserPrefs>, number, object | null][])('%s', (_, prefs, megabytes, plan) => {
    phone.prefs = prefs;
    expect(compressionPlanFor('image/jpeg', megabytes * MB)).toEqual(plan);
  });

  // The choice for one send goes before the settings: "hd" shrinks even with originals kept,
  // "original" ignores the limit. "standard" follows the settings, and falls back to 4096 pixels
  // where they give no plan for the size.
  it.each([
    ['hd', { keep_originals: true }, { maxDim: 4096, quality: 92 }],
    ['original', { compress_above_mb: 1 }, null],
    ['standard', {}, { maxDim: 4096, quality: 85 }],
    ['standard', { keep_originals: true }, null],
    ['standard', { compress_above_mb: 1 }, { maxDim: 2560, quality: 80 }],
  ] as [SendQuality, Partial<UserPrefs>, object | null][])('sent as %s with %j', (quality, prefs, plan) => {
    phone.prefs = prefs;
    expect(compressionPlanForQuality('image/png', 3 * MB, quality)).toEqual(plan);
    // GIF is not among the photo types, so it gets no plan at any quality.
    expect(compressionPlanForQuality('image/gif', 3 * MB, quality)).toBeNull();
  });

  // 4000 × 3000 within 2560 scales by 0.64 to 2560 × 1920. A smaller picture is not enlarged, and
  // 9000 × 2 keeps a height of 1 where 0.2 would round to 0.
  it.each([
    [4000, 3000, 2560, 2560, 1920],
    [500, 300, 1600, 500, 300],
    [9000, 2, 900, 900, 1],
  ])('%s × %s within %s', (width, height, most, w, h) =>
    expect(fitWithin(width, height, most)).toEqual({ width: w, height: h }),
  );
});

describe('an upload', () => {
  it('takes the smaller copy, under a name nobody can guess, and cleans up', async () => {
    // The copy of 1 MB beats the photo of 3 MB, so the type and extension are those of the copy,
    // not of the PNG.
    phone.encoded = MB;
    const { url, error } = await uploadChatMedia('ann', 'photo', 'image/png', 'standard');
    expect(error).toBeNull();
    expect(phone.stored).toEqual([
      { path: expect.stringMatching(/^ann\/[0-9a-f]{32}\.jpg$/), type: 'image/jpeg', size: MB },
    ]);
    expect(url).toBe(`http://localhost/storage/v1/object/public/chat-media/${phone.stored[0]!.path}`);
    // The upload doesn't wait for the deletion. This holds right away because the mock deletes as
    // soon as it is called.
    expect(Object.keys(phone.files)).toEqual(['photo']);
  });

  it.each([
    ['larger', 4 * MB],
    ['unreadable', 0],
  ])('sends the photo as it is when the copy is %s', async (_, encoded) => {
    // A copy of 4 MB is written, found larger than 3 MB and removed again; with 0 no copy is
    // written at all.
    phone.encoded = encoded;
    await uploadChatMedia('ann', 'photo', 'image/png', 'standard');
    expect(phone.stored[0]).toMatchObject({ type: 'image/png', size: 3 * MB });
    expect(Object.keys(phone.files)).toEqual(['photo']);
  });

  it('refuses what is empty or too large before asking anybody', async () => {
    phone.files = { film: 60 * MB, empty: 0, full: 50 * MB };
    const errorOf = async (answer: Promise<{ error: Error | null }>) => (await answer).error?.message;
    expect(await errorOf(uploadChatMedia('ann', 'film', 'video/mp4'))).toBe(
      'File too large (60 MB). Max is 50 MB.',
    );
    expect(await errorOf(uploadChatMediaWithProgress('ann', 'film', 'video/mp4'))).toBe(
      'File too large (max 50 MB).',
    );
    expect(await errorOf(uploadChatMedia('ann', 'empty', 'video/mp4'))).toBe('File is empty or unreadable');
    expect(phone.stored).toEqual([]);
    // Exactly 50 MB still passes, as only more than that is refused. It comes after the check of
    // `stored`, because this one does get stored.
    expect(await errorOf(uploadChatMedia('ann', 'full', 'video/mp4'))).toBeUndefined();
  });

  it('with a progress bar tells what the storage answered', async () => {
    phone.status = 403;
    const { url, error } = await uploadChatMediaWithProgress('ann', 'photo', 'image/png');
    expect([url, error?.message]).toEqual([null, 'Upload failed (403)']);
  });
});

// The first address names another host; its path is put behind our own address, so it counts as
// our media. A reply that isn't JSON, or an error without a reply, gets the general wording.
it.each([
  [{ data: { url: 'http://127.0.0.1:1/storage/v1/object/public/chat-media/a/b.png' }, error: null }, null],
  [{ data: null, error: { context: Response.json({ error: 'Too large' }, { status: 400 }) } }, 'Too large'],
  [
    { data: null, error: { context: new Response('<html>') } },
    "Couldn't use that picture. Try another link.",
  ],
  [{ data: null, error: { message: 'offline' } }, "Couldn't use that picture. Try another link."],
])('words a link that gives %#', async (answer, error) => {
  phone.invoked = answer;
  const result = await imageFromLink('https://example.com/a.png');
  expect(result.error).toBe(error);
  expect(isOurMedia(result.url)).toBe(error === null);
});
