import { hostOf } from '@/lib/text/hostOf';
import type { SavedUrlRow } from '@/queries/workspace/savedUrls';

/** An address as it was typed, with "https://" where it names no scheme. */
export function withScheme(text: string): string {
  const address = text.trim();
  return /^[a-z][a-z\d+.-]*:/i.test(address) ? address : `https://${address}`;
}

/** Mail addresses and phone numbers have no host, and show whole. */
export function visibleHost(address: string): string {
  const whole = withScheme(address);
  const host = hostOf(whole);
  return host && host !== whole ? host : address;
}

/** Other schemes reach into the phone, or would run in the browser. */
export const mayOpen = (address: string) => /^(https?|mailto|tel):/i.test(withScheme(address));

export const tagsOf = (text: string) =>
  text
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean);

export function matches({ title, url, tags, notes }: SavedUrlRow, search: string): boolean {
  const query = search.trim().toLowerCase();
  return [url, title, notes, ...tags].some((text) => text?.toLowerCase().includes(query));
}
