/*
 * Pins down which texts pass as a calendar link and how much of a link stays visible once masked.
 */
import { expect, test } from 'vitest';
import { looksLikeCalendarLink, maskCalendarLink } from './calendarLink';

// Outer spaces and capitals pass; a host without a dot, an inner space or another scheme doesn't.
test.each([
  [' WEBCAL://cal.example.org/a.ics ', true],
  ['https://localhost/a.ics', false],
  ['https://example.org/a b.ics', false],
  ['ftp://example.org/a.ics', false],
])('%j is a link: %s', (text, is) => expect(looksLikeCalendarLink(text)).toBe(is));

// User, password, port and query must vanish from the result.
test.each([
  ['webcal://me:pw@example.org:8443/secret/basic.ics?key=1', 'example.org/…/basic.ics'],
  [`https://example.org/${'x'.repeat(6)}${'y'.repeat(24)}`, `example.org/…/${'y'.repeat(24)}`],
  ['https://example.org', 'example.org/…'],
  ['abcdefghijklmnopqrstuvwxyz0123', 'abcdefghijkl…wxyz0123'],
])('%s shows as %s', (link, shown) => expect(maskCalendarLink(link)).toBe(shown));
