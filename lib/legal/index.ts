/*
 * Keeps the light list of legal documents apart from their long texts, so that titles and
 * summaries are at hand without loading the texts. The constants and legalEntry answer at once
 * from one index object, while loadLegalDocs imports the texts on demand and joins them to that
 * index by slug. The promise of that import is the only state here: callers share it, and a
 * failure clears it. From the parser only types are taken, which leave no import behind at run
 * time.
 */
import type { LegalDocument } from '@/lib/legal/parse';

export type { LegalBlock, LegalDocument, LegalSpan } from '@/lib/legal/parse';

/**
 * What a list or a link needs to know about a document before its text is loaded. The date stays
 * here: loadLegalDocs does not copy it into the LegalDocument.
 */
export interface LegalIndexEntry {
  /**
   * Joins three places that must agree: this entry, the key of the text in blocks, and links such
   * as "/privacy" inside the texts.
   */
  slug: string;
  title: string;
  summary: string;
  updated: string;
}

/**
 * Text for display, shared by the index and its entries. An entry can be given a date of its own
 * without touching the others.
 */
const UPDATED = '25 November 2026';

/**
 * The order of docs is also the order in which loadLegalDocs returns the documents. The
 * written-out type keeps revision optional, so it can be left out when it would equal the version.
 */
const index: { version: string; revision?: string; updated: string; docs: LegalIndexEntry[] } = {
  // Raising the version asks everybody to agree again; corrections of the text raise the revision alone.
  version: '2026-11-13',
  revision: '2026-11-25',
  updated: UPDATED,
  docs: [
    {
      slug: 'terms',
      title: 'Terms of Service',
      summary: 'The agreement between you and us for using Vantiro.',
      updated: UPDATED,
    },
    {
      slug: 'privacy',
      title: 'Privacy Policy',
      summary: 'What we collect, why, who sees it, and the choices you have.',
      updated: UPDATED,
    },
    {
      slug: 'guidelines',
      title: 'Community Guidelines',
      summary: "What is and isn't allowed on Vantiro.",
      updated: UPDATED,
    },
    {
      slug: 'enforcement',
      title: 'Account Suspension and Termination Policy',
      summary: 'When and how accounts are restricted, suspended or banned, and how to appeal.',
      updated: UPDATED,
    },
    {
      slug: 'disclaimer',
      title: 'Disclaimer and Limitation of Liability',
      summary: 'The limits of our responsibility for Vantiro.',
      updated: UPDATED,
    },
  ],
};

/** The version that people agree to. */
export const LEGAL_VERSION = index.version;
/**
 * Falls back to the version when no revision is set, so it has a value either way.
 */
export const LEGAL_REVISION = index.revision ?? index.version;
export const LEGAL_UPDATED = index.updated;
/**
 * The same array as index.docs, not a copy; readonly stops changes through this name at compile
 * time only.
 */
export const LEGAL_INDEX: readonly LegalIndexEntry[] = index.docs;

/**
 * Takes a slug without its slash: "privacy" finds its entry, "/privacy" gives null. A missing,
 * empty or unknown slug gives null too, so a value from outside can be passed in unchecked.
 */
export function legalEntry(slug?: string | null): LegalIndexEntry | null {
  return LEGAL_INDEX.find((entry) => entry.slug === slug) ?? null;
}

/**
 * Undefined until the first call and again after a failed one; otherwise the promise that callers
 * share.
 */
let loading: Promise<LegalDocument[]> | undefined;

/** The documents themselves, read when somebody first opens one. */
export function loadLegalDocs(): Promise<LegalDocument[]> {
  // The assignment happens before the import settles, so calls that come in the meantime wait for
  // the same import. A slug without a text gets an empty list of blocks instead of an error; the
  // counts in legal.test.ts are what would reveal it.
  loading ??= import('@/lib/legal/documents')
    .then(({ blocks }) =>
      index.docs.map(({ slug, title, summary }) => ({ slug, title, summary, blocks: blocks[slug] ?? [] })),
    )
    .catch((error) => {
      // Without this the rejected promise would stay in place, and each later call would fail
      // without trying again.
      loading = undefined;
      // Thrown again so that those already waiting see the failure; otherwise they would receive
      // undefined as if it were the documents.
      throw error;
    });
  // Callers get the same array, so a change that one makes to it is seen by the others.
  return loading;
}
