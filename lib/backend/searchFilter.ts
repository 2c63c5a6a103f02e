import { containsPattern } from '@/lib/backend/containsPattern';

/** The either-or filter that finds a typed text in one of the columns; `null` when nothing is typed. */
export function searchFilter(text: string, columns: string[]): string | null {
  const words = text.trim().replace(/[%,()]/g, ' ');
  if (!words) return null;
  // Without commas, brackets and quotes nothing typed can change the condition. A quote stands for any one sign.
  const pattern = containsPattern(words).replaceAll('"', '_');
  return columns.map((column) => `${column}.ilike.${pattern}`).join(',');
}
