/*
 * Checks the pure track helpers with plain values: where an address belongs, how typed links and
 * file names are tidied, what plays next and how a playlist reads when shared.
 */
import { expect, test } from 'vitest';
import { BACKEND_URL } from '@/lib/backend/config';
import { completeLink, playlistShareText, titleOfFile, trackAfter, trackSource } from './tracks';

// A service's name must start right after a dot or the slashes, so 'notspotify.com' is only 'web'.
// So is 'youtube.com' with no slash behind it.
test.each([
  ['https://music.YouTube.com/watch?v=1', 'youtube'],
  ['https://open.spotify.com/track/1', 'spotify'],
  ['https://on.soundcloud.com/1', 'soundcloud'],
  ['https://notspotify.com/1', 'web'],
  ['https://youtube.com', 'web'],
])('%s is from %s', (address, source) => expect(trackSource(address)).toBe(source));

test.each([
  [' //youtu.be/1 ', 'https://youtu.be/1'],
  ['HTTP://example.org/my song', 'HTTP://example.org/my%20song'],
  ['localhost/a.mp3', null],
  ['javascript:alert(1)', null],
])('the link %s', (typed, link) => expect(completeLink(typed)).toBe(link));

test('a file’s name becomes a title', () => expect(titleOfFile('my_song__final.mp3')).toBe('my song final'));

// 'link' and 'outside' each fail one half of `playsHere`, so 'first' skips both.
test('after a track comes the next of our own files, and nothing after the last', () => {
  const ours = `${BACKEND_URL}/storage/v1/object/public/chat-media/a/b.mp3`;
  const tracks = [
    { id: 'first', kind: 'file', track_url: ours },
    { id: 'link', kind: 'link', track_url: ours },
    { id: 'outside', kind: 'file', track_url: 'https://example.org/spy.mp3' },
    { id: 'last', kind: 'file', track_url: ours },
  ];
  expect(['first', 'last', 'removed'].map((id) => trackAfter(tracks, id)?.id)).toEqual([
    'last',
    undefined,
    undefined,
  ]);
});

// Seven tracks less the five named leave two to count.
test('a shared playlist names five tracks and counts the rest', () => {
  const tracks = [...'ABCDEFG'].map((title) => ({ title, artist: title === 'B' ? 'Bea' : null }));
  expect(playlistShareText({ id: '1', name: 'Mix' }, tracks).split('\n')).toEqual([
    '🎵 Mix · 7 tracks',
    '1. A',
    '2. B – Bea',
    '3. C',
    '4. D',
    '5. E',
    '…and 2 more',
    expect.stringMatching(/\/app\/music\/1$/),
  ]);
});
