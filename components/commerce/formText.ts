export const digitsOnly = (text: string) => text.replace(/\D/g, '');

/** What is stored of a field that may stay empty. */
export const trimmedOrNull = (text: string) => text.trim() || null;
