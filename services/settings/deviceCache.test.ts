/*
 * Runs the real cleanup code against a phone held in memory, where a map of paths plays the cache
 * folder and the chat cache only reports a size and notes the limits it is given. Each cleanup
 * test fills the map, calls the code and looks at which paths are left. The table at the end
 * checks how sizes are written.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { formatBytes } from '@/lib/text/amounts';
import {
  clearAllDeviceMedia,
  clearMediaOlderThan,
  deviceCacheUsage,
  enforceCacheLimit,
} from '@/services/settings/deviceCache';

const MB = 1_048_576;

/**
 * Vitest lifts the mocks above the imports, so what they share has to be hoisted with them.
 */
const phone = vi.hoisted(() => ({
  /** Path → age in hours and size in MB; -1 for a folder. */
  files: {} as Record<string, [age: number, size: number]>,
  chatBytes: 0,
  trimmed: [] as number[],
}));
vi.mock('@/services/chat/cache', () => ({
  chatCacheUsage: async () => ({ bytes: phone.chatBytes, chats: 1 }),
  trimChatCache: async (limit: number) => {
    phone.trimmed.push(limit);
    return 0;
  },
}));
vi.mock('@/platform/files', () => ({
  cacheFolder: () => 'cache',
  listFolder: async (folder: string) => {
    // Builds one folder level from flat paths: 'cache/Camera/a.jpg' shows up in 'cache' as
    // 'Camera', once however many files it holds, and as a folder because that path has no entry
    // itself.
    const inside = Object.entries(phone.files).filter(([path]) => path.startsWith(`${folder}/`));
    const names = new Set(inside.map(([path]) => path.slice(folder.length + 1).split('/')[0]!));
    return [...names].map((name) => {
      const file = phone.files[`${folder}/${name}`];
      const modifiedMs = file ? Date.now() - file[0] * 3_600_000 : 0;
      return {
        uri: `${folder}/${name}`,
        name,
        isFolder: !file,
        size: (file?.[1] ?? 0) * 1_048_576,
        modifiedMs,
      };
    });
  },
  deleteFile: async (uri: string) => void delete phone.files[uri],
}));

const left = () => Object.keys(phone.files).map((path) => path.slice('cache/'.length));

beforeEach(() => Object.assign(phone, { files: {}, chatBytes: 0, trimmed: [] }));

it("counts and deletes the app's own copies and nothing else", async () => {
  phone.files = {
    'cache/SAVE-1.jpg': [1, 1],
    'cache/compressed-2.jpg': [1, 1],
    'cache/settings.db': [1, 1],
    'cache/WebView/file-1': [1, 1],
    'cache/Camera/a.jpg': [1, 1],
    'cache/Camera/1/2/3/deep.jpg': [1, 1],
    'cache/Camera/1/2/3/4/deeper.jpg': [1, 1],
  };
  // Two top files match by prefix, in upper case too, and two lie under Camera. Folder 4 is one
  // level too deep to be opened.
  expect(await deviceCacheUsage()).toMatchObject({ mediaFiles: 4, mediaBytes: 4 * MB });
  expect(await clearAllDeviceMedia()).toEqual({ files: 4, bytes: 4 * MB });
  expect(left()).toEqual(['settings.db', 'WebView/file-1', 'Camera/1/2/3/4/deeper.jpg']);
});

it('clears by age, and never what was just written', async () => {
  phone.files = { 'cache/Camera/6': [6 * 24, 1], 'cache/Camera/8': [8 * 24, 1], 'cache/Camera/new': [0, 1] };
  // Zero days means no cleanup, not everything.
  expect(await clearMediaOlderThan(0)).toEqual({ files: 0, bytes: 0 });
  await clearMediaOlderThan(7);
  expect(left()).toEqual(['Camera/6', 'Camera/new']);
  await clearAllDeviceMedia();
  expect(left()).toEqual(['Camera/new']);
});

describe('a limit', () => {
  it('takes the oldest media first and leaves the chats alone if that is enough', async () => {
    phone.files = { 'cache/Camera/b': [2, 40], 'cache/Camera/a': [3, 50], 'cache/Camera/new': [0, 60] };
    phone.chatBytes = MB;
    // 151 MB against 101: without the oldest 50 it fits exactly, so 'b' stays.
    expect(await enforceCacheLimit(101)).toBe(50 * MB);
    expect(left()).toEqual(['Camera/b', 'Camera/new']);
    expect(phone.trimmed).toEqual([]);
  });

  it('trims the chats when all media is new', async () => {
    phone.files = { 'cache/Camera/new': [0, 95] };
    phone.chatBytes = 10 * MB;
    await enforceCacheLimit(100);
    // The new 95 MB can't go, which leaves 5 of the 100 for chats.
    expect(phone.trimmed).toEqual([5 * MB]);
  });
});

it.each([
  [1023, '1023 B'],
  [1536, '2 KB'],
  [5 * MB, '5.0 MB'],
  [15 * MB, '15 MB'],
  [2.5 * 1024 * MB, '2.5 GB'],
])('%s bytes read as %s', (bytes, text) => expect(formatBytes(bytes)).toBe(text));
