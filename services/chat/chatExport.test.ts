/*
 * Covers the export in two layers: `toExportText` gets messages, hidden ids and a fixed clock
 * directly, while `exportChatText` runs against mocked locks, protection and queries. Those mocks
 * read the shared `chat` object when they are called, so a test steers them by changing its
 * fields. Nothing resets these fields between tests.
 */
import { expect, it, vi } from 'vitest';
import type { ExportedMessage } from '@/queries/chat/messages';
import { exportChatText, toExportText } from '@/services/chat/chatExport';

vi.mock('@/lib/backend/supabase', () => ({}));
/**
 * Vitest lifts `vi.mock` above the imports, so what the factories refer to has to be lifted with
 * `vi.hoisted` too.
 */
const chat = vi.hoisted(() => ({
  closed: false,
  data: null as unknown,
  fails: null as { message: string } | null,
}));
vi.mock('@/services/chat/chatExtras', () => ({
  knowChatLocks: async () => true,
  isChatClosed: () => chat.closed,
}));
vi.mock('@/queries/chat/conversations', () => ({
  getProtection: async () => ({ data: chat.data, error: null }),
}));
vi.mock('@/queries/chat/messages', () => ({
  getAllMessagesForExport: async () => ({ data: [], error: null }),
  readHiddenMessageIds: async () => ({ data: [], error: chat.fails }),
}));
// Fixed strings keep the expected lines independent of the time zone and locale of the machine.
vi.mock('@/lib/time/time', () => ({ formatCalendarDate: () => '01/05/2026', formatClock: () => '10:00' }));

const now = Date.parse('2026-05-01T12:00:00Z');
const message = (part: Partial<ExportedMessage>): ExportedMessage => ({
  id: 'm',
  content: null,
  media_url: null,
  media_type: null,
  media_name: null,
  created_at: '2026-05-01T10:00:00+00:00',
  expires_at: null,
  view_once: false,
  users: { display_name: 'Anna', username: 'anna' },
  ...part,
});
const url = 'https://x/f';
/**
 * Ends in a newline because the export joins an empty third line after the rule. A message then
 * adds a newline of its own, which leaves one blank line between.
 */
const heading = `Vantiro chat export — Walks\n${'='.repeat(40)}\n`;

it.each([
  [{ content: 'hello' }, 'Anna: hello'],
  [{ media_url: url, media_type: 'image', content: ' a cat ' }, 'Anna: [Photo] a cat'],
  [{ media_url: url, media_type: 'image', content: '', view_once: true }, 'Anna: [View-once media]'],
  [{ media_url: url, media_type: 'image', content: 'secret', view_once: true }, 'Anna: [View-once media]'],
  [{ media_url: url, media_type: 'video' }, 'Anna: [Video]'],
  [{ media_url: url, media_type: 'file', media_name: 'plan.pdf' }, 'Anna: [File: plan.pdf]'],
  [{ media_url: url, media_type: 'file' }, 'Anna: [File: attachment]'],
  [{ media_type: 'location', content: '{"lat":1}' }, 'Anna: [Location]'],
  [{ media_type: 'contact', content: '{"name":"Ben"}' }, 'Anna: [Contact]'],
  [{ content: 'hi', users: { display_name: null, username: 'anna' } }, 'anna: hi'],
  [{ content: 'hi', users: null }, 'Unknown: hi'],
])('%o', (part, line) => {
  expect(toExportText('Walks', [message(part)], new Set(), now)).toBe(
    `${heading}\n[01/05/2026 10:00] ${line}`,
  );
});

// The two expiry times lie one second either side of `now`, noon UTC: 11:59:59 is gone, 12:00:01
// stays.
it('leaves out what I hid and what has expired', () => {
  const messages = [
    message({ id: 'hidden', content: 'x' }),
    message({ id: 'gone', content: 'x', expires_at: '2026-05-01T11:59:59Z' }),
    message({ id: 'stays', content: 'still here', expires_at: '2026-05-01T12:00:01Z' }),
  ];
  expect(toExportText('Walks', messages, new Set(['hidden']), now)).toBe(
    `${heading}\n[01/05/2026 10:00] Anna: still here`,
  );
  // With no messages the heading still comes out, alone.
  expect(toExportText('Walks', [], new Set(), now)).toBe(heading);
});

const PROTECTED = 'This chat is protected, so it can’t be exported.';
// The last column is the expected error; `undefined` means that the export went through. An
// admin's role lifts protection in a group but not in a direct chat, and an unknown role counts as
// no admin.
it.each([
  ['a direct chat', { type: 'dm', isProtected: false, role: 'member' }, undefined],
  ['a protected direct chat, by anybody', { type: 'dm', isProtected: true, role: 'admin' }, PROTECTED],
  ['a protected group, by a member', { type: 'group', isProtected: true, role: 'member' }, PROTECTED],
  ['a protected group, by an admin', { type: 'group', isProtected: true, role: 'admin' }, undefined],
  ['a protected group, by somebody unknown', { type: 'group', isProtected: true, role: null }, PROTECTED],
  ['a chat that cannot be read', null, 'Export failed'],
])('%s', async (_, data, error) => {
  chat.data = data;
  expect((await exportChatText('c', 'Walks', 'me')).error).toBe(error);
});

it('exports nothing by halves, and nothing behind a PIN', async () => {
  // The last row above left `data` at `null`, which would end the export before the hidden ids are
  // read.
  chat.data = { type: 'dm', isProtected: false, role: 'member' };
  chat.fails = { message: 'Connection lost' };
  // The messages themselves load here; failing to read which ones are hidden is enough to stop the
  // export.
  expect(await exportChatText('c', 'Walks', 'me')).toEqual({ error: 'Connection lost' });
  // `fails` is still set, so getting the PIN message also shows that the lock is checked before
  // those reads.
  chat.closed = true;
  expect((await exportChatText('c', 'Walks', 'me')).error).toMatch(/PIN/);
});
