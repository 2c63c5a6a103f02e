/*
 * Checks that both exported functions answer false for addresses that lead into the phone.
 */
import { expect, it, vi } from 'vitest';
import { saveRemoteMediaToGallery, shareRemoteFile } from './saveMedia';

// Every mocked step succeeds, so false can only come from the address check in bring.
vi.mock('@/platform/files', () => ({ downloadFile: async () => 'file:///cache/copy' }));
vi.mock('@/platform/gallery', () => ({ saveToGallery: async () => true }));
vi.mock('@/platform/share', () => ({ shareFile: async () => true }));

it.each(['file:///data/app/secret.db', 'content://contacts/1'])(
  'hands out nothing from %s',
  async (address) => {
    expect([await saveRemoteMediaToGallery(address), await shareRemoteFile(address)]).toEqual([false, false]);
  },
);
