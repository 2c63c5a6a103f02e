/*
 * Covers the app while it is locked or in the background, and asks for authentication only in the
 * first case. The parent owns both flags: a successful attempt merely calls onUnlock, and the
 * cover goes once the parent has cleared them.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GateWindow } from '@/components/shell/gates/GateWindow';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { radius, space, theme, type } from '@/lib/look/theme';
import { authenticate } from '@/lib/user/appLock';

type Props = {
  /** Only the phone's owner gets past the cover. */
  locked: boolean;
  /** The app is in the background: the cover hides it from the list of recent apps. */
  away: boolean;
  /**
   * Called after a successful authentication only; a failed one leaves everything as it is.
   */
  onUnlock: () => void;
};

export default function LockScreen({ locked, away, onUnlock }: Props) {
  // Either flag is enough for the cover. With away alone it appears without prompt or button; with
  // both set, locked decides and the prompt runs.
  if (!locked && !away) return null;
  return (
    <GateWindow>
      <LockBody prompt={locked} onUnlock={onUnlock} />
    </GateWindow>
  );
}

function LockBody({ prompt, onUnlock }: { prompt: boolean; onUnlock: () => void }) {
  // Shared by the automatic prompt and the button, so someone who cancels the first can try again
  // by hand.
  const tryAuth = async () => {
    if (await authenticate()) onUnlock();
  };
  // Runs when the body mounts locked, and again when a cover that was up for away alone becomes
  // locked. tryAuth is new on each render, so listing it as a dependency would bring up the prompt
  // after every re-render.
  useEffect(() => {
    if (prompt) tryAuth();
  }, [prompt]);

  return (
    <View style={styles.page}>
      <LinearGradient
        colors={theme.gradientColors}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={styles.ring}
      >
        <View style={styles.badge}>
          <Ionicons name="lock-closed" size={48} color={theme.white} />
        </View>
      </LinearGradient>
      <Text accessibilityRole="header" style={styles.title}>
        Vantiro is locked
      </Text>
      <Words kind="muted" style={styles.text}>
        Use your fingerprint, Face ID, or device passcode to unlock.
      </Words>
      {prompt && <Button label="Unlock" icon="finger-print" onPress={tryAuth} style={styles.button} />}
    </View>
  );
}

/**
 * The ring's padding of 3 lets the gradient show around the badge, which fills the remaining 120 -
 * 2 × 3 = 114 points.
 */
const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    padding: space.xl,
    backgroundColor: theme.dark,
  },
  ring: { width: 120, height: 120, borderRadius: radius.full, padding: 3, marginBottom: space.m },
  badge: {
    flex: 1,
    borderRadius: radius.full,
    backgroundColor: theme.darkCard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.large, fontWeight: '700', color: theme.white, textAlign: 'center' },
  text: { ...type.body, textAlign: 'center', maxWidth: 320 },
  button: { marginTop: space.l, minWidth: 180 },
});
