import { expect, test, vi } from 'vitest';
import { uploadChatMedia } from '@/queries/upload';
import { uploadPhotos } from './photos';

vi.mock('@/platform/mediaPicker', () => ({}));
vi.mock('@/queries/upload', () => ({
  uploadChatMedia: vi.fn(async (_folder: string, uri: string) =>
    uri === 'huge'
      ? { url: null, error: new Error('Too large') }
      : { url: `https://ours/${uri}`, error: null },
  ),
}));

test('stored photos are kept as they are, and the first failure ends the upload', async () => {
  // The capitals in the first address show that the check for stored photos ignores case.
  const photos = ['HTTPS://ours/old', 'new', 'huge', 'later'].map((uri) => ({ uri, mimeType: 'image/jpeg' }));
  expect(await uploadPhotos('anna', photos)).toEqual({
    urls: ['HTTPS://ours/old', 'https://ours/new'],
    error: 'Too large',
  });
  // The calls are for "new" and "huge"; "later" is never tried.
  expect(uploadChatMedia).toHaveBeenCalledTimes(2);
});
