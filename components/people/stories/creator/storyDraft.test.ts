/*
 * Checks how long videos are cut up, which item is selected after a removal, what polls are
 * accepted, and how posting resumes after a failure. The queries for uploading, posting and
 * withdrawing are mocked, so the last test can compare the exact calls that `postDrafts` makes
 * over two attempts.
 */
import { expect, test, vi } from 'vitest';
import { withdrawStory } from '@/queries/people/stories';
import { postStory } from '@/queries/people/storyStickers';
import { uploadChatMediaWithProgress } from '@/queries/upload';
import { postDrafts } from './postDrafts';
import { checkPoll, selectionAfterRemoval, storyCount, toDraft, videoParts } from './storyDraft';

vi.mock('@/queries/people/stories', () => ({
  withdrawStory: vi.fn(async () => ({ data: null, error: null })),
}));
vi.mock('@/queries/people/storyStickers', () => ({ postStory: vi.fn() }));
vi.mock('@/queries/upload', () => ({
  uploadChatMediaWithProgress: vi.fn(async (_me: string, uri: string) => ({
    url: `stored/${uri}`,
    error: null,
  })),
}));

test.each([
  [undefined, []],
  [33, []],
  [33.5, [30, 33.5]],
  [62, [30, 62]],
  [65, [30, 60, 65]],
  [272, [30, 60, 90, 120, 150, 180, 210, 240, 272]],
  [302, [30, 60, 90, 120, 150, 180, 210, 240, 270, 300]],
])('a video of %s seconds has stories that end at %j', (seconds, ends) => {
  // `undefined` is passed on as it is, to reach the default duration. At 62 seconds the last 2 are
  // too short for a part of their own and join the one before, which ends at 62; at 65 the last 5
  // stand alone. At 302 the limit of ten parts cuts off the end.
  expect(videoParts(seconds && seconds * 1000).map(({ end }) => end / 1000)).toEqual(ends);
});

test.each([
  [2, 2, 3, 1],
  [2, 0, 3, 1],
  [0, 1, 3, 0],
  [0, 0, 1, 0],
])('with %i selected, removing %i of %i selects %i', (selected, removed, count, next) => {
  // With the last of three items selected and removed, index 2 no longer exists, so the answer is
  // 1.
  expect(selectionAfterRemoval(selected, removed, count)).toBe(next);
});

test.each([
  [' ', ['Yes', 'No'], { fault: ['Add a question', expect.any(String)] }],
  ['Tea?', ['Yes', ' '], { fault: ['Add options', expect.any(String)] }],
  ['Tea?', ['Yes', 'yes '], { fault: ['Options repeat', expect.any(String)] }],
  [' Tea? ', ['Yes', '', ' No'], { poll: { question: 'Tea?', options: ['Yes', 'No'] } }],
])('the poll %j with %j', (question, options, outcome) =>
  expect(checkPoll({ question, options })).toEqual(outcome),
);

test('after a failure in the middle of a long video, the next attempt posts only the rest', async () => {
  const item = (uri: string, durationMs?: number) =>
    toDraft({ uri, durationMs, isVideo: !!durationMs, mimeType: '', width: 1, height: 1, fileName: null });
  const drafts = [item('a'), { ...item('b', 65_000), caption: 'Hello' }, item('c')];
  const posted: string[] = [];
  // Counts down with each call: the first two pass, the third throws, and from then on the value
  // is negative, so the second attempt meets no failure.
  let failAt = 2;
  vi.mocked(postStory).mockImplementation(async (_me, media, caption) => {
    if (failAt-- === 0) throw new Error('No room.');
    posted.push(`${media.url} ${media.clipStartMs ?? '-'} ${caption ?? ''}`.trim());
    return 'id';
  });

  const first = await postDrafts('me', drafts, 'everyone', () => {});
  expect(first.error).toBe('1 of 3 were posted. No room.');
  expect([storyCount(drafts), storyCount(first.left)]).toEqual([5, 3]);
  expect(await postDrafts('me', first.left, 'everyone', () => {})).toEqual({ left: [], error: null });
  expect(posted).toEqual([
    'stored/a -',
    'stored/b 0 Hello',
    'stored/b 30000',
    'stored/b 60000',
    'stored/c -',
  ]);
  // One upload per item over both attempts: the second takes the address of 'b' from `sent`. The
  // id withdrawn is the last argument of the third `postStory` call, the one that threw.
  expect(uploadChatMediaWithProgress).toHaveBeenCalledTimes(3);
  // The one that failed may have arrived all the same.
  expect(withdrawStory).toHaveBeenCalledExactlyOnceWith(vi.mocked(postStory).mock.calls[2]!.at(-1));
});
