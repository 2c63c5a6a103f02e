/** The parts that are there, as one line. */
export const dotted = (...parts: (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ');

/** What was typed into an optional field, as it is stored. */
export const orNull = (typed: string) => typed.trim() || null;
