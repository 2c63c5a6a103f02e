/*
 * Pins the exact wording of the statistics captions: singular and plural, the hour that wraps past
 * midnight, the earlier of two equal peaks, and hours without messages.
 */
import { expect, test } from 'vitest';
import { busiestHour, dayLabel, hourLabel, messagesSummary } from './statsWords';

test.each([
  [dayLabel('2026-03-05'), '5 Mar'],
  [hourLabel(23), '23:00–00:00'],
  [busiestHour([0, 4, 2, 4]), 'Busiest at 01:00–02:00'],
  [busiestHour([0, 0]), 'No messages yet'],
  [messagesSummary({ messages: 1, senders: 1 }), '1 message in 30 days from 1 person'],
  [messagesSummary({ messages: 1200, senders: 2 }), '1200 messages in 30 days from 2 people'],
])('%s', (text, expected) => expect(text).toBe(expected));
