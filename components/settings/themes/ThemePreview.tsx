/*
 * Draws a small sample chat, one bubble from each side, in the colours of a theme config. The
 * wallpaper and the mode settle the look; the look gives the left bubble, its text and the default
 * ground, and the accent fills the right bubble. The picture is aria-hidden, so screen readers
 * pass over it.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, Text, View } from 'react-native';
import { radius, space, textOn, theme, type } from '@/lib/look/theme';
import { getWallpaper } from '@/lib/settings/wallpapers';
import type { ThemeConfig } from '@/queries/settings/themes';

// A picture of another look: its colours are its own, whatever scheme the app is in.
const LIGHT = { ground: ['#F4F3F8', '#F4F3F8'], bubble: '#FFFFFF', text: '#111827' } as const;
const DARK = { ground: ['#0B0B16', '#121224'], bubble: '#1F1F33', text: '#F3F4F6' } as const;

export function ThemePreview({ config, height }: { config: ThemeConfig; height: number }) {
  const wallpaper = getWallpaper(config.wallpaper);
  // A dark wallpaper wins over the mode: light with a dark wallpaper still gives DARK. The mode
  // system counts as light here, since only dark is tested.
  const look = config.mode === 'dark' || wallpaper.isDark ? DARK : LIGHT;
  const accent = config.accent ?? theme.purple;
  return (
    <LinearGradient
      aria-hidden
      colors={wallpaper.id === 'default' ? look.ground : wallpaper.colors}
      start={{ x: 0, y: 0 }}
      end={{ x: 1, y: 1 }}
      style={[styles.ground, { height }]}
    >
      <View style={[styles.bubble, { alignSelf: 'flex-start', backgroundColor: look.bubble }]}>
        <Text style={[type.small, { color: look.text }]}>Hey! 👋</Text>
      </View>
      <View style={[styles.bubble, { alignSelf: 'flex-end', backgroundColor: accent }]}>
        <Text style={[type.small, { color: textOn(accent) }]}>Love this look</Text>
      </View>
    </LinearGradient>
  );
}

const styles = StyleSheet.create({
  ground: { justifyContent: 'center', gap: space.s, padding: space.m, borderRadius: radius.s },
  bubble: { paddingHorizontal: space.m, paddingVertical: space.xs, borderRadius: radius.m },
});
