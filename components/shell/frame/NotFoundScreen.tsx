/*
 * Forwards a shared link to the screen it names, or explains that the address is dead. The address
 * is first reduced by sharedPath; if that changed it and inAppPath accepts the rest, the effect
 * replaces the route and nothing is drawn. In every other case the person gets a short message and
 * a button to the chats.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useAddress } from '@/components/shell/frame/useAddress';
import { Button } from '@/components/ui/Button';
import { Screen } from '@/components/ui/Screen';
import { space, theme, type, useTheme } from '@/lib/look/theme';
import { inAppPath, sharedPath } from '@/lib/navigation/links';

export function NotFoundScreen() {
  const router = useRouter();
  const current = useTheme();
  const address = useAddress();
  // Shared links carry "/app" before the screen's own path; a browser brings them here.
  const target = sharedPath(address);
  // An address that sharedPath left alone is not tried again, since replacing it with itself would
  // lead nowhere new.
  const shared = target === address ? null : inAppPath(target);

  // Navigation has to wait until the render is done. Replacing, not pushing, keeps the dead
  // address out of the history, so Back does not land on it.
  useEffect(() => {
    if (shared) router.replace(shared);
  }, [shared, router]);
  if (shared) return null;

  return (
    <Screen top padded style={styles.page}>
      <Ionicons name="unlink-outline" size={64} color={theme.purple} />
      <Text accessibilityRole="header" style={[styles.title, { color: current.text }]}>
        This link doesn’t lead anywhere
      </Text>
      <Text style={[styles.text, { color: current.textMuted }]}>
        It may be old, mistyped or cut short. Ask whoever sent it for a new one.
      </Text>
      <Button label="Go to chats" onPress={() => router.replace('/')} style={styles.button} />
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center', gap: space.m },
  title: { ...type.large, fontWeight: '700', textAlign: 'center' },
  text: { ...type.body, textAlign: 'center', maxWidth: 360 },
  button: { marginTop: space.m, minWidth: 180 },
});
