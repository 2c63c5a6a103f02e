import { applyThemePrefs } from '@/lib/look/theme';
import { setWallpaperEverywhere } from '@/queries/chat/conversations';
import { installTheme, parseThemeConfig, type ThemeRow } from '@/queries/settings/themes';
import { savePrefs } from '@/services/settings/prefsSync';

/** Without a theme it is the default look. The colours change in any case; only the wallpaper can fail. */
export async function applyTheme(me: string, theme: ThemeRow | null, { wallpaperEverywhere = false }) {
  const { accent, mode, wallpaper } = parseThemeConfig(theme?.config);
  const look = { accent_color_pref: accent, dark_mode_pref: mode };
  applyThemePrefs(look);
  await Promise.all([
    savePrefs({ ...look, active_theme_id: theme?.id ?? null }),
    theme && installTheme(me, theme.id),
  ]);
  if (!wallpaperEverywhere) return { error: null };
  return setWallpaperEverywhere(me, wallpaper === 'default' ? null : wallpaper);
}
