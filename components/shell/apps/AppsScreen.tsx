/*
 * Shows the app's tools as tiles under section headings, with a search field above them. The query
 * and the measured width are the only state: each render passes the query to searchApps for the
 * sections and the width to tileGrid for the tile size. Typing therefore filters at once, and
 * pressing a tile pushes its route.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { type AppTile, searchApps, tileGrid } from '@/components/shell/apps/apps';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { a11yHint } from '@/lib/look/a11y';
import { radius, space, type, useTheme } from '@/lib/look/theme';

/** The launcher of the app's tools. */
export function AppsScreen() {
  const colors = useTheme();
  const router = useRouter();
  // On a wide window the screen is a column, so its own width counts.
  const window = useWindowDimensions();
  // Starts with the window width, so the first render has a usable size, until onLayout reports
  // the real one. The 24 added there gives back what tileGrid takes off: a measured 336 becomes
  // 360, which makes tiles of 112.
  const [width, setWidth] = useState(window.width);
  const [query, setQuery] = useState('');
  const sections = searchApps(query);
  const { tileWidth } = tileGrid(width);
  return (
    <Screen scroll width={960} style={styles.content}>
      <Stack.Screen options={{ title: 'Apps' }} />
      <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width + 24)} />
      <TextField icon="search" placeholder="Find an app" value={query} onChangeText={setQuery} clearable />
      {sections.length === 0 && (
        <Text style={[styles.nothing, { color: colors.textMuted }]}>No app matches “{query.trim()}”.</Text>
      )}
      {sections.map((section) => (
        <View key={section.title}>
          <Text accessibilityRole="header" style={[styles.heading, { color: colors.textMuted }]}>
            {section.title.toUpperCase()}
          </Text>
          <View style={styles.tiles}>
            {section.tiles.map((tile) => (
              <Tile key={tile.route} tile={tile} width={tileWidth} onPress={() => router.push(tile.route)} />
            ))}
          </View>
        </View>
      ))}
    </Screen>
  );
}

/**
 * The two digits added to the tile colour are its opacity, 33 for about 20 % in the dark and 1A
 * for about 10 % otherwise.
 */
function Tile({ tile, width, onPress }: { tile: AppTile; width: number; onPress: () => void }) {
  const { scheme, text, white } = useTheme();
  const dark = scheme === 'dark';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={tile.label}
      accessibilityHint={a11yHint(tile.blurb)}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, { width, opacity: pressed ? 0.6 : 1 }]}
    >
      <View style={[styles.icon, { backgroundColor: `${tile.color}${dark ? '33' : '1A'}` }]}>
        <Ionicons name={tile.icon} size={26} color={dark ? white : tile.color} />
      </View>
      <Text numberOfLines={2} style={[styles.label, { color: text }]}>
        {tile.label}
      </Text>
    </Pressable>
  );
}

/**
 * The 12 on each side of content is the 24 that tileGrid takes off, so change them together. The
 * tiles have no gap between them, since one could push the last tile of a full row onto the next
 * line.
 */
const styles = StyleSheet.create({
  content: { paddingHorizontal: 12, paddingTop: 12 },
  nothing: { ...type.body, textAlign: 'center', marginTop: space.xxl },
  heading: { ...type.label, marginTop: 18, marginLeft: space.s },
  tiles: { flexDirection: 'row', flexWrap: 'wrap' },
  tile: { alignItems: 'center', gap: 6, paddingTop: space.m, paddingHorizontal: space.xs },
  icon: { width: 56, height: 56, borderRadius: radius.m + 4, alignItems: 'center', justifyContent: 'center' },
  label: { ...type.caption, fontWeight: '500', textAlign: 'center' },
});
