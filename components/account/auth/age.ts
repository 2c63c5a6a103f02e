export const MIN_AGE = 18;

/** Whole years of age from the three texts of a date of birth; `null` when they name no past day. */
export function ageFromDob(year: string, month: string, day: string, now = new Date()): number | null {
  const [y, m, d] = [Number(year), Number(month), Number(day)];
  if (!y || !m || !d || y < 1900) return null;
  const born = new Date(y, m - 1, d);
  // The calendar moves 31 April to 1 May instead of refusing it.
  if (born.getFullYear() !== y || born.getMonth() !== m - 1 || born.getDate() !== d) return null;
  if (born > now) return null;
  const birthdayToCome = now.getMonth() < m - 1 || (now.getMonth() === m - 1 && now.getDate() < d);
  return now.getFullYear() - y - (birthdayToCome ? 1 : 0);
}
