/*
 * Fills the pane with a gradient badge and two centred texts, and hides the stack's header while
 * it is shown. It takes no props and keeps no state; the theme is its only input.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { Stack } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { theme as palette, radius, space, type, useTheme } from '@/lib/look/theme';

/** Beside the list of chats, until one is chosen. */
export function SelectChatPane() {
  // Two sources of colour: this one follows the theme in use and paints background and texts,
  // while the imported `palette` is a fixed object and paints the badge.
  const theme = useTheme();
  return (
    <View style={[styles.pane, { backgroundColor: theme.surfaceMuted }]}>
      <Stack.Screen options={{ headerShown: false }} />
      <LinearGradient
        colors={palette.gradientColors}
        start={palette.gradientStart}
        end={palette.gradientEnd}
        style={styles.badge}
      >
        <Ionicons name="chatbubbles" size={44} color={palette.white} />
      </LinearGradient>
      <Text style={[styles.title, { color: theme.text }]}>Select a chat to start messaging</Text>
      <Text style={[styles.line, { color: theme.textMuted }]}>
        Your chats are on the left. Calls, voice chats and rooms keep going in a small window while you chat
        with others.
      </Text>
    </View>
  );
}

/**
 * Created once, when the module loads, so colours that depend on the current theme can't stand
 * here and are added inline.
 */
const styles = StyleSheet.create({
  pane: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xl, gap: space.m },
  badge: {
    width: 96,
    height: 96,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.s,
  },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  line: { ...type.body, textAlign: 'center', maxWidth: 420 },
});
