import { useEffect, useState } from 'react';
import { atMost } from '@/lib/async/atMost';
import { isOnline } from '@/lib/backend/connectivity';
import { myLanguageName } from '@/lib/settings/languages';
import { getPrefs } from '@/lib/settings/prefs';
import { recentCache } from '@/lib/user/recentCache';
import { removeItem } from '@/platform/kv';
import { translateMessage } from '@/queries/assistant/ai';

// Translations of received messages, made by the backend: each message once, two at a time.

const OLD_KEY = 'zelko:translations:v1';
const SHORTEST = 2;
const LONGEST = 4000;

/** An empty text means that the backend had nothing to show. */
const translations = recentCache<string, [string, string]>({
  key: 'zelko:translations:v2',
  most: 800,
  store: (key, text) => [key, text],
  revive: (pair) => pair,
});
const inFlight = new Map<string, Promise<string | null>>();
const inTurn = atMost(2);

let cleaned = false;

export function warmTranslations(): Promise<void> {
  if (!cleaned) {
    cleaned = true;
    // Tried again at the next start.
    removeItem(OLD_KEY).catch(() => {});
  }
  return translations.warm();
}

const translateIncomingOn = (): boolean =>
  getPrefs().translate_incoming && getPrefs().ai_features_enabled !== false;

/** Whether there is anything in a text to translate. */
export function isTranslatable(messageId: string, text: string | null | undefined): boolean {
  const trimmed = text?.trim() ?? '';
  return (
    trimmed.length >= SHORTEST &&
    trimmed.length <= LONGEST &&
    !/^https?:\/\/\S+$/i.test(trimmed) &&
    /\p{L}\p{M}*\p{L}/u.test(trimmed) &&
    !messageId.startsWith('temp')
  );
}

/** A short name for a text, so that an edited message is translated anew. */
export function textHash(text: string): string {
  let hash = 5381;
  for (let index = 0; index < text.length; index++) hash = (hash * 33 + text.charCodeAt(index)) >>> 0;
  return hash.toString(36);
}

function translate(key: string, messageId: string, language: string): Promise<string | null> {
  const running = inFlight.get(key);
  if (running) return running;
  const request = inTurn(async () => {
    const text = await translateMessage(messageId, language);
    if (text !== null) translations.set(key, text);
    return text;
  }).finally(() => inFlight.delete(key));
  inFlight.set(key, request);
  return request;
}

/** A received text in my language; `null` while there is none to show. */
export function useIncomingTranslation(messageId: string, text: string | null | undefined): string | null {
  const wanted = translateIncomingOn() && isTranslatable(messageId, text);
  const language = wanted ? myLanguageName() : '';
  const key = wanted ? `${language}|${messageId}|${textHash(text!.trim())}` : '';
  const [shown, setShown] = useState<{ key: string; text: string | null }>({ key: '', text: null });

  useEffect(() => {
    if (!key || translations.has(key)) return;
    let gone = false;
    const show = (translation: string | null | undefined) => {
      if (!gone) setShown({ key, text: translation ?? null });
    };
    warmTranslations()
      .then(() => {
        if (gone) return;
        if (translations.has(key)) return show(translations.get(key));
        if (isOnline()) return translate(key, messageId, language).then(show);
      })
      // The message stays as it was written.
      .catch(() => {});
    return () => {
      gone = true;
    };
  }, [key, messageId, language]);

  if (!key) return null;
  return translations.get(key) || (shown.key === key && shown.text) || null;
}
