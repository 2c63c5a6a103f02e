/*
 * Checks the rules that decide whether an arrival may disturb the person and how its banner is
 * worded. The functions are pure and take the time as an argument, so fixed dates and small
 * preference objects are enough. The tests go from quiet hours and mutes through keywords to
 * titles and previews.
 */
import { expect, test } from 'vitest';
import {
  type Arrival,
  describeMessage,
  describeVoiceChat,
  isMuted,
  isQuietTime,
  judgeWords,
  withinDndWindow,
} from './bannerRules';

/**
 * Without a zone the text is read as local time, which the window also uses, so results don't
 * depend on where the tests run.
 */
const at = (time: string) => new Date(`2024-05-01T${time}:00`);

// Minutes count from midnight: 1320 is 22:00 and 420 is 07:00. The start belongs to the window and
// the end doesn't, so equal ends never open it. One missing end switches it off.
test.each([
  [1320, 420, '23:30', true],
  [1320, 420, '06:59', true],
  [1320, 420, '07:00', false],
  [1320, 420, '21:59', false],
  [480, 1020, '08:00', true],
  [480, 1020, '17:00', false],
  [600, 600, '10:00', false],
  [null, 420, '06:00', false],
  [1320, null, '23:00', false],
])('do not disturb from %s to %s at %s: %s', (dnd_start_minute, dnd_end_minute, time, inside) => {
  expect(withinDndWindow({ dnd_start_minute, dnd_end_minute }, at(time))).toBe(inside);
});

test('calls and the quiet hours keep everything back only where the person wants it', () => {
  const night = { dnd_start_minute: 1320, dnd_end_minute: 420 };
  const strict = { ...night, notify_silent_on_dnd: true, notify_during_call: false };
  const open = { ...night, notify_silent_on_dnd: false, notify_during_call: true };
  expect(isQuietTime(strict, false, at('23:00'))).toBe(true);
  expect(isQuietTime(strict, true, at('12:00'))).toBe(true);
  expect(isQuietTime(strict, false, at('12:00'))).toBe(false);
  expect(isQuietTime(open, true, at('23:00'))).toBe(false);
});

test.each([
  [null, false],
  ['2024-05-01T09:59:00Z', false],
  ['2024-05-01T10:01:00Z', true],
])('muted until %s', (until, muted) => {
  expect(isMuted(until, new Date('2024-05-01T10:00:00Z'))).toBe(muted);
});

// Words match anywhere in the text, in any case, so "wholesale" contains "sale".
test.each([
  ['A big SALE today', 'muted'],
  ['wholesale', 'muted'],
  ['sale of the urgent kind', 'priority'],
  ['hello', 'plain'],
  [null, 'plain'],
])('%j is %s', (text, verdict) => {
  // The blank entries must be skipped, because every text contains an empty string and "hello"
  // would no longer be plain.
  const words = { muted_keywords: ' Sale, ,lottery', notify_priority_keywords: ['Urgent', ''] };
  expect(judgeWords(text, words)).toBe(verdict);
});

const message: Arrival = {
  id: 'm',
  conversation_id: 'c',
  sender_id: 's',
  content: 'Hello',
  media_type: null,
  media_url: null,
  client_metadata: null,
};
const ann = { display_name: 'Ann', username: 'ann', avatar_url: 'a.png' };
const all = {
  hide_notification_preview: false,
  notify_show_sender_name: true,
  notify_show_message_text: true,
  notify_show_avatar: true,
};
const group = { type: 'group', name: 'Club' };

// Each row changes the base message. Only a group with a name joins the title; a channel's name
// stays out.
test.each([
  [{}, group, all, 'Ann in Club', 'Hello', 'a.png'],
  [{}, { type: 'group', name: '' }, all, 'Ann', 'Hello', 'a.png'],
  [{}, { type: 'channel', name: 'News' }, all, 'Ann', 'Hello', 'a.png'],
  [{ media_type: 'audio', media_url: 'x' }, null, all, 'Ann', '🎤 Voice message', 'a.png'],
  [{ media_type: 'image', media_url: 'x' }, null, all, 'Ann', '📷 Photo', 'a.png'],
  [{}, group, { ...all, hide_notification_preview: true }, 'New message', '', null],
  [{}, group, { ...all, notify_show_sender_name: false }, 'New message', 'Hello', 'a.png'],
  [{}, group, { ...all, notify_show_message_text: false }, 'Ann in Club', '', 'a.png'],
])('%j in %j', (change, chat, prefs, title, preview, avatarUrl) => {
  expect(describeMessage({ ...message, ...change }, ann, chat, prefs)).toMatchObject({
    title,
    preview,
    avatarUrl,
  });
});

// The emoji takes two UTF-16 units, 80 and 81. Cutting by units at 80 would leave half of it, so
// the limit counts code points.
test('a long text ends with a whole character', () => {
  const content = `${'a'.repeat(79)}😀b`;
  expect(describeMessage({ ...message, content }, ann, null, all).preview).toBe(`${'a'.repeat(79)}😀`);
});

test('a voice chat without a title', () => {
  expect(describeVoiceChat(ann, null, ' ')).toEqual({
    title: '🎙️ Voice chat in your group',
    preview: 'Ann started a voice chat — tap to join',
  });
});
