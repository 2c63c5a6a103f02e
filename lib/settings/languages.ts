/*
 * Holds the list of languages and turns a code, given or taken from the settings, into its English
 * name.
 */
import { getPrefs } from '@/lib/settings/prefs';

export interface LanguageEntry {
  code: string;
  name: string;
}

export const LANGUAGES: readonly LanguageEntry[] = [
  { code: 'en', name: 'English' },
  { code: 'sn', name: 'Shona' },
  { code: 'nd', name: 'Ndebele' },
  { code: 'zu', name: 'Zulu' },
  { code: 'xh', name: 'Xhosa' },
  { code: 'tn', name: 'Tswana' },
  { code: 'ny', name: 'Chichewa' },
  { code: 'sw', name: 'Swahili' },
  { code: 'af', name: 'Afrikaans' },
  { code: 'fr', name: 'French' },
  { code: 'pt', name: 'Portuguese' },
  { code: 'es', name: 'Spanish' },
  { code: 'de', name: 'German' },
  { code: 'ar', name: 'Arabic' },
  { code: 'zh', name: 'Chinese' },
  { code: 'hi', name: 'Hindi' },
];

/** The English name of a language code, with or without a region ("pt-BR"). */
export function languageName(code?: string | null): string {
  // "pt-BR" is cut to "pt" and gives Portuguese. An empty string does not become "en" here, but
  // matches no entry and so ends as English too.
  const base = (code ?? 'en').toLowerCase().split(/[-_]/)[0];
  return LANGUAGES.find((entry) => entry.code === base)?.name ?? 'English';
}

/**
 * Reads the setting at each call; a name kept from earlier does not follow a change.
 */
export function myLanguageName(): string {
  return languageName(getPrefs().app_language);
}
