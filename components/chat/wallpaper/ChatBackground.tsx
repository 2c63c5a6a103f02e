/*
 * Draws the layer behind a chat's messages from the colour scheme, the chat's own picture and its
 * wallpaper id. A picture takes the place of the gradient altogether, so the wallpaper's colours
 * and the night shade matter just where there is no picture.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';
import { useChat } from '@/components/chat/open/chatStore';
import { Picture } from '@/components/ui/pictures/Picture';
import { useTheme } from '@/lib/look/theme';
import { getWallpaper } from '@/lib/settings/wallpapers';

const DEFAULTS = { dark: ['#0F0E1C', '#151B29'], light: ['#E7ECF6', '#DFE8F2'] } as const;
const START = { x: 0, y: 0 };
const END = { x: 1, y: 1 };

/** Behind the messages: the chat's own picture, my wallpaper, or the app's soft ground. */
export function ChatBackground() {
  const { scheme } = useTheme();
  const picture = useChat((chat) => chat.visuals.background_image_url);
  const wallpaper = getWallpaper(useChat((chat) => chat.wallpaperId));
  // The default pair follows the scheme, while a chosen wallpaper shows the same stops by day and
  // by night. That is why the shade below leaves the default out.
  const colors = wallpaper.id === 'default' ? DEFAULTS[scheme] : wallpaper.colors;
  // A pale wallpaper keeps its tint at night, not its brightness.
  const isGlaring = scheme === 'dark' && !picture && wallpaper.id !== 'default' && !wallpaper.isDark;
  return (
    <View style={styles.ground}>
      {picture ? (
        <Picture url={picture} alt="" fallback={null} style={StyleSheet.absoluteFill} />
      ) : (
        <LinearGradient colors={colors} start={START} end={END} style={StyleSheet.absoluteFill} />
      )}
      {isGlaring && <View style={[StyleSheet.absoluteFill, styles.shade]} />}
    </View>
  );
}

/**
 * The ground takes no touches, so it cannot swallow a tap or a scroll.
 */
const styles = StyleSheet.create({
  ground: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  shade: { backgroundColor: 'rgba(10,12,24,0.82)' },
});
