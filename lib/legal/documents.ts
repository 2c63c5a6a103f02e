/*
 * Parses the five legal texts once, when the module loads, and keeps the resulting blocks by slug.
 * All of them get the same `words`, so the support address and the site are set in one place. A
 * new text needs its import and an entry here.
 */
import { SITE, SUPPORT_EMAIL } from '@/lib/backend/config';
import disclaimer from '@/lib/legal/disclaimer';
import enforcement from '@/lib/legal/enforcement';
import guidelines from '@/lib/legal/guidelines';
import { type LegalBlock, parseLegal } from '@/lib/legal/parse';
import privacy from '@/lib/legal/privacy';
import terms from '@/lib/legal/terms';

/**
 * The keys are the names that the texts put in braces: `{contact}` in the disclaimer belongs to
 * `contact`. The values are Markdown links themselves, so a text writes just the name.
 */
const words = {
  contact: `[${SUPPORT_EMAIL}](mailto:${SUPPORT_EMAIL})`,
  site: `[our website](${SITE}/legal)`,
};

/** What each document says, by its slug. */
export const blocks: Record<string, LegalBlock[]> = {
  terms: parseLegal(terms, words),
  privacy: parseLegal(privacy, words),
  guidelines: parseLegal(guidelines, words),
  enforcement: parseLegal(enforcement, words),
  disclaimer: parseLegal(disclaimer, words),
};
