/*
 * Checks how a person's own and installed reactions are merged, and how picture lookups are
 * gathered into requests. `backend` supplies the two lists and records the ids of each picture
 * request.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { CustomReaction } from '@/queries/message/customReactions';

const backend = vi.hoisted(() => ({
  own: [] as unknown[],
  installed: [] as unknown[],
  asked: [] as string[][],
}));
vi.mock('@/platform/mediaPicker', () => ({}));
vi.mock('@/queries/message/customReactions', () => ({
  listMyReactions: async () => backend.own,
  listInstalledReactions: async () => backend.installed,
  getReactionPictures: async (ids: string[]) => {
    // One entry per request, so the length of `asked` tells how many were made.
    backend.asked.push(ids);
    return ids.map((id) => ({ id, name: 'Cat', image_url: `https://x.test/${id}` }));
  },
}));

const reaction = (id: string, owner_id: string): CustomReaction => ({
  id,
  owner_id,
  name: id,
  image_url: `https://x.test/${id}`,
  is_animated: false,
  is_public: true,
  created_at: '',
});
/**
 * Pads the number to twelve digits to give a well-formed id: 3 ends in `000000000003`.
 */
const idOf = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

beforeEach(() => {
  localStorage.clear();
  vi.resetModules();
  backend.asked = [];
});

it('lists what I made before what I took over, each once', async () => {
  const { listUsableReactions } = await import('./customReactions');
  backend.own = [reaction('a', 'me'), reaction('b', 'me')];
  // 'b' is in both lists and must keep its place among the own ones.
  backend.installed = [reaction('b', 'me'), reaction('c', 'ben')];
  expect((await listUsableReactions('me')).map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});

it('asks once for all pictures of a screen, and never for what is no id', async () => {
  const { lookUpGlyph, peekGlyph } = await import('./customReactions');
  // These lookups run without a pause between them, so they can share a request.
  for (let n = 0; n < 10; n++) lookUpGlyph(idOf(n));
  lookUpGlyph(idOf(3));
  lookUpGlyph('or 1=1');
  await vi.waitFor(() => expect(peekGlyph(idOf(9))?.name).toBe('Cat'));
  // One request with ten ids in the order asked: the repeated one and the malformed one are
  // absent.
  expect(backend.asked).toEqual([Array.from({ length: 10 }, (_, n) => idOf(n))]);
});
