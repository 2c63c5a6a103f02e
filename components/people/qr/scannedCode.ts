import { inAppPath } from '@/lib/navigation/links';

export type ScannedCode = { kind: 'screen'; path: string } | { kind: 'link' | 'text'; text: string };

/** What the text of a code stands for. */
export function readCode(text: string): ScannedCode {
  const person = /^(?:ombrivane|tolvek):user:([\da-f-]{8,})$/i.exec(text)?.[1];
  const path = person ? `/user/${person}` : inAppPath(text);
  if (path) return { kind: 'screen', path };
  return { kind: /^https?:\/\/\S+$/i.test(text) ? 'link' : 'text', text };
}

const SAME_CODE_REST_MS = 2500;

/** Lets one code through at a time, and the same one again only a while after it was let go. */
export function codeGate(now = Date.now) {
  let held: string | null = null;
  let last = { text: '', at: 0 };
  return {
    take(text: string): boolean {
      if (held !== null || !text || (text === last.text && now() - last.at < SAME_CODE_REST_MS)) return false;
      held = text;
      return true;
    },
    letGo() {
      if (held !== null) last = { text: held, at: now() };
      held = null;
    },
  };
}
