/** The country of the phone's locale, "GB" for en-GB; `null` when it names none. */
export function deviceRegion(): string | null {
  return /[-_]([A-Z]{2})\b/.exec(Intl.DateTimeFormat().resolvedOptions().locale)?.[1] ?? null;
}
