import { theme } from '@/lib/look/theme';

/** A category's colour as the ground of its icon, and the colour of the icon on that. */
export const lowStrength = (color: string, dark: boolean) => ({
  ground: `${color}${dark ? '33' : '1A'}`,
  icon: dark ? theme.white : color,
});
