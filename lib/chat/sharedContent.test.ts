import { expect, test } from 'vitest';
import { ago, decodeSharedContact, decodeSharedLocation, encodeSharedLocation } from './sharedContent';

test.each([
  ['', null],
  ['{broken', null],
  ['null', null],
  ['{}', null],
  ['{"name":5}', null],
  ['{"name":"A"}', { name: 'A' }],
  ['{"name":"A","phone":{"x":1},"username":["b"],"user_id":"u1"}', { name: 'A', user_id: 'u1' }],
])('contact %s', (content, contact) => expect(decodeSharedContact(content)).toEqual(contact));

test.each([
  ['{"lat":"1","lng":2}', null],
  ['{"lat":1,"lng":2}', { lat: 1, lng: 2 }],
  ['{"lat":1,"lng":2,"label":{},"live":"s1"}', { lat: 1, lng: 2, live: 's1' }],
])('place %s', (content, place) => expect(decodeSharedLocation(content)).toEqual(place));

test('a place is written without blanks, in its own order', () => {
  expect(encodeSharedLocation({ lat: 1.5, lng: 2, label: 'Home' })).toBe(
    '{"lat":1.5,"lng":2,"label":"Home"}',
  );
});

test.each([
  [59, 'just now'],
  [90, '2 min ago'],
  [3570, '1 h ago'],
])('%i seconds ago reads "%s"', (seconds, text) => {
  const now = Date.parse('2024-05-15T12:00:00Z');
  expect(ago(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});
