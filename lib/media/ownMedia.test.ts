/*
 * Runs ownMedia over a table of addresses: storage paths end up on BACKEND_URL, addresses on the
 * phone stay as they are, and the rest become empty.
 */
import { expect, test } from 'vitest';
import { BACKEND_URL } from '@/lib/backend/config';
import { ownMedia } from './ownMedia';

const FILE = '/storage/v1/object/public/chat-media/a/b.jpg';
const SIGNED = '/storage/v1/object/sign/drive/a/b.jpg?token=a.b-c_d';

// A path segment must start with a word character or hyphen, which rules out '..' and '%2e%2e'.
test.each([
  [BACKEND_URL + FILE, BACKEND_URL + FILE],
  [BACKEND_URL + SIGNED, BACKEND_URL + SIGNED],
  [`https://spy.test${FILE}`, BACKEND_URL + FILE],
  [`https://spy.test?${FILE}`, BACKEND_URL + FILE],
  ['file:///cache/a.jpg', 'file:///cache/a.jpg'],
  ['blob:http://localhost/1', 'blob:http://localhost/1'],
  ['https://spy.test/a.jpg', ''],
  [`//spy.test${FILE}`, ''],
  [`/\\spy.test${FILE}`, ''],
  [`${BACKEND_URL}/storage/v1/object/public/../../../../auth/v1/verify`, ''],
  [`${BACKEND_URL}/storage/v1/object/public/%2e%2e/x`, ''],
  ['view-once:', ''],
  [null, ''],
])('%s is fetched from "%s"', (address, fetched) => {
  expect(ownMedia(address)).toBe(fetched);
});
