import { useSurfaceColors } from '@/lib/look/theme';

/** What a colour says. */
export type Tone = 'accent' | 'success' | 'warning' | 'danger' | 'muted';

/** The colour of a tone's words, and the pale ground that they stand on. */
export function useTone(tone: Tone): { color: string; ground: string } {
  const colors = useSurfaceColors();
  if (tone === 'accent') return { color: colors.onTint, ground: colors.tint };
  if (tone === 'muted') return { color: colors.subtle, ground: colors.fill };
  return { color: colors[tone], ground: colors[`${tone}Tint`] };
}
