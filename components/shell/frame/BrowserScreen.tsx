/*
 * Shows the address passed in the url parameter and waits for the user to open it in the browser
 * or cancel. Both buttons end in close, which leaves the screen.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useLocalSearchParams } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { touch } from '@/lib/look/a11y';
import { space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { openOutside } from '@/lib/navigation/links';
import { isWebLink } from '@/lib/navigation/webLinks';

/** Asks before an address from outside the app goes to the browser. */
export function BrowserScreen() {
  // A missing parameter becomes an empty string, so the trim below has text to work on.
  const { url = '' } = useLocalSearchParams<{ url?: string }>();
  const { surface } = useTheme();
  const colors = useSurfaceColors();
  const close = () => leave('/');
  // Tests and opens the same trimmed text. An address that isWebLink turns down is not opened, and
  // the screen closes just as it does after opening one.
  const open = () => {
    // Other schemes reach into the phone: files, apps, scripts.
    if (isWebLink(url.trim())) openOutside(url.trim());
    close();
  };
  return (
    <View style={[styles.screen, { backgroundColor: surface }]}>
      <Ionicons name="link" size={48} color={colors.accent} />
      <Text numberOfLines={3} style={[styles.address, { color: colors.dark ? colors.muted : colors.subtle }]}>
        {url}
      </Text>
      <Button label="Open in browser" icon="open-outline" onPress={open} style={styles.open} />
      <Pressable accessibilityRole="button" hitSlop={touch(10)} onPress={close}>
        <Text style={[type.body, { color: colors.muted }]}>Cancel</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xl, gap: space.l },
  address: { ...type.body, textAlign: 'center', width: '100%', maxWidth: 480 },
  open: { minWidth: 220 },
});
