/** The cost of a search grows with its length, and the backend refuses more. */
const LONGEST = 100;

/**
 * A pattern for `ilike` that finds `text` anywhere. People's own "%" and "_" are meant as they stand. "*" can't
 * be escaped on its way through the address, so it stands for any one character.
 */
export const containsPattern = (text: string): string =>
  `%${text
    .slice(0, LONGEST)
    .replace(/[\\%_]/g, '\\$&')
    .replace(/\*/g, '_')}%`;
