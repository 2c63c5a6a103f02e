/** One character as people see it: a flag, an emoji with its skin tone, a letter with its accents. */
const FIRST_CHARACTER = /^(?:\p{RI}\p{RI}|\P{M}[\p{M}\p{EMod}]*(?:\u200D\P{M}[\p{M}\p{EMod}]*)*)/u;

/** What stands in the place of a missing picture. */
export const initialOf = (name?: string | null): string =>
  FIRST_CHARACTER.exec(name?.trim() ?? '')?.[0].toUpperCase() ?? '?';
