import { expect, test } from 'vitest';
import { lineStart, messageLine } from './messageLine';

test.each([
  [{ content: 'a\n  b ' }, 'a b', 'a b'],
  [{ content: ' ', media_type: 'image', media_url: 'x' }, '📷 Photo', '📷 Photo'],
  [{ content: 'Us', media_type: 'image', media_url: 'x' }, '📷 Photo', '📷 Us'],
  [{ content: '5', media_type: 'audio', media_url: 'x' }, '🎤 Voice message', '🎤 Voice message'],
  [{ media_type: 'file' }, '📎 File', '📎 File'],
  [{ media_type: 'file', media_name: 'lease.pdf' }, '📎 File', '📎 lease.pdf'],
  [{ content: '{"lat":1,"lng":2}', media_type: 'location' }, '📍 Location', '📍 Location'],
  [{ content: '{"name":"Al"}', media_type: 'contact', media_name: 'Al' }, '👤 Contact', '👤 Contact'],
  [{ content: 'Hi', media_type: 'constructor' }, 'Hi', 'Hi'],
])('%j', (fields, plain, detailed) => {
  const message = { content: null, media_type: null, media_url: null, ...fields };
  expect([messageLine(message), messageLine(message, { detail: true })]).toEqual([plain, detailed]);
});

test('a line is cut between characters', () => expect(lineStart('a😀😀', 4)).toBe('a😀'));
