/*
 * Turns the online flag into a small card: amber while the connection is gone, green for a moment
 * once it returns. usePhase holds the timing and the closed flag, and OfflineNotice draws what it
 * reports. Closing the card only hides it, so the phase runs on underneath and the card can come
 * back with the good news. On Android the card also offers two shortcuts into the system settings.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '@/components/ui/Button';
import { IconButton } from '@/components/ui/IconButton';
import { useOnline } from '@/lib/backend/connectivity';
import { NO_INTERNET } from '@/lib/backend/friendlyError';
import { radius, space, theme, type, useTheme } from '@/lib/look/theme';
import { platformName } from '@/platform/device';
import { openSystemSettings } from '@/platform/intents';
import { MovingView } from '@/platform/motion';

/** A short gap, a lift or a change of cell, is nobody's concern. */
const OFFLINE_AFTER_MS = 1500;
/**
 * Counted from the moment the connection returns. An outage of 5000 ms shows amber at 1500, green
 * at 5000 and nothing from 6800 on.
 */
const BACK_SHOWS_MS = 1800;
const SLIDE_MS = 260;

/**
 * Only the Android buttons call this, as both arguments are Android settings actions. For "wifi"
 * the first one becomes "android.settings.WIFI_SETTINGS".
 */
function openNetworkSettings(kind: 'wifi' | 'data') {
  const screen = kind === 'wifi' ? 'WIFI_SETTINGS' : 'DATA_ROAMING_SETTINGS';
  return openSystemSettings(`android.settings.${screen}`, 'android.settings.WIRELESS_SETTINGS');
}

/**
 * Phases go from hidden to offline to back to hidden. "back" can only follow "offline", so a start
 * with a working connection shows nothing.
 */
function usePhase() {
  const online = useOnline();
  const [phase, setPhase] = useState<'hidden' | 'offline' | 'back'>('hidden');
  const [closed, setClosed] = useState(false);
  useEffect(() => {
    if (!online) {
      // Closing counts for one outage; the next one may show the card again.
      setClosed(false);
      const timer = setTimeout(() => setPhase('offline'), OFFLINE_AFTER_MS);
      // If the connection returns after, say, 1000 ms, this cancels the wait and the phase never
      // becomes "offline".
      return () => clearTimeout(timer);
    }
    // Reads the phase through the updater to keep it out of the dependencies. As a dependency it
    // would run the effect again on "back", which would then turn into "hidden" at once.
    setPhase((now) => (now === 'offline' ? 'back' : 'hidden'));
    const timer = setTimeout(() => setPhase('hidden'), BACK_SHOWS_MS);
    return () => clearTimeout(timer);
  }, [online]);
  // The closed flag matters only while offline, so "Back online" appears even to someone who hid
  // the amber card.
  return {
    phase,
    visible: phase === 'back' || (phase === 'offline' && !closed),
    close: () => setClosed(true),
  };
}

const slideIn = {
  animationName: {
    from: { opacity: 0, transform: [{ translateY: -24 }] },
    to: { opacity: 1, transform: [{ translateY: 0 }] },
  },
  animationDuration: SLIDE_MS,
  animationTimingFunction: 'ease-out',
} as const;

/**
 * "alternate" plays every second run backwards, so the icon swells and shrinks smoothly instead of
 * jumping from 1.08 to 0.92. One full beat takes 1800 ms.
 */
const pulse = {
  animationName: {
    from: { opacity: 0.55, transform: [{ scale: 0.92 }] },
    to: { opacity: 1, transform: [{ scale: 1.08 }] },
  },
  animationDuration: 900,
  animationDirection: 'alternate',
  animationIterationCount: 'infinite',
  animationTimingFunction: 'ease-in-out',
} as const;

/** Tells that the connection is gone, without being in the way. */
export default function OfflineNotice() {
  const { phase, visible, close } = usePhase();
  const current = useTheme();
  const insets = useSafeAreaInsets();
  // Goes by the phase and not by visible: a card that was closed stays mounted, so its opacity and
  // position can ease out and later in again. Until then inert, aria-hidden and the untouchable
  // style keep it from focus, screen readers and touches.
  if (phase === 'hidden') return null;

  const dark = current.scheme === 'dark';
  // Past the return above, false can only mean "back", so each choice below is between those two
  // phases.
  const offline = phase === 'offline';
  return (
    <View
      {...{ inert: !visible }}
      aria-hidden={!visible}
      style={[styles.layer, visible ? styles.touchable : styles.untouchable, { top: insets.top + 64 }]}
    >
      <MovingView
        accessibilityRole="alert"
        accessibilityLiveRegion="polite"
        style={[
          styles.card,
          {
            backgroundColor: current.surfaceElevated,
            borderColor: dark ? current.divider : 'transparent',
            opacity: visible ? 1 : 0,
            transform: [{ translateY: visible ? 0 : -24 }],
            transitionProperty: ['opacity', 'transform'],
            transitionDuration: SLIDE_MS,
            transitionTimingFunction: 'ease-out',
          },
          !current.reduceMotion && slideIn,
        ]}
      >
        <View style={styles.row}>
          <MovingView
            style={[styles.icon, offline ? [styles.amber, !current.reduceMotion && pulse] : styles.green]}
          >
            <Ionicons name={offline ? 'cloud-offline' : 'wifi'} size={20} color={theme.white} />
          </MovingView>
          <View style={styles.words}>
            <Text style={[styles.title, { color: current.text }]}>
              {offline ? NO_INTERNET : 'Back online'}
            </Text>
            {offline && (
              <Text style={[type.small, { color: current.textMuted }]}>
                Your chats and settings still work on this phone.
              </Text>
            )}
          </View>
          {offline && <IconButton icon="close" label="Hide" size={20} onPress={close} />}
        </View>
        {offline && platformName === 'android' && (
          <View style={styles.row}>
            <Button
              kind="secondary"
              label="Wi-Fi"
              style={styles.button}
              onPress={() => openNetworkSettings('wifi')}
            />
            <Button
              kind="secondary"
              label="Mobile data"
              style={styles.button}
              onPress={() => openNetworkSettings('data')}
            />
          </View>
        )}
      </MovingView>
    </View>
  );
}

/**
 * words takes the free width of its row, which pushes the close button to the edge; button does
 * the same for both shortcuts, so they share their row equally.
 */
const styles = StyleSheet.create({
  // From a style sheet: as a plain value browsers don't know "box-none", and "none" would stay.
  touchable: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  layer: { position: 'absolute', left: space.m, right: space.m, alignItems: 'center' },
  card: {
    width: '100%',
    maxWidth: 440,
    gap: space.m,
    padding: space.m,
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.18)',
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  words: { flex: 1, gap: 2 },
  title: { ...type.body, fontWeight: '700' },
  icon: {
    width: 36,
    height: 36,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  amber: { backgroundColor: '#F59E0B' },
  green: { backgroundColor: theme.online },
  button: { flex: 1 },
});
