/*
 * Shows one notice at a time, sliding in over the app and leaving after a while or at a tap.
 * `toast` is a plain function, so code outside React can call it; it reaches the mounted
 * `ToastProvider` through the module variable `target`. The provider keeps the message in state,
 * its position in an animated value and the pending hide in a timer. A newer message replaces the
 * current one at once; there is no queue.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { friendlyError } from '@/lib/backend/friendlyError';
import type { IconName } from '@/lib/look/icons';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { radius, space, theme, type, useTheme } from '@/lib/look/theme';

type ToastType = 'info' | 'success' | 'error';

/**
 * `time` is in milliseconds and counts from the call, so the slide-in is part of it.
 */
const LOOKS: Record<ToastType, { background: string; icon: IconName; time: number }> = {
  success: { background: '#10B981', icon: 'checkmark-circle', time: 2800 },
  error: { background: '#EF4444', icon: 'alert-circle', time: 4200 },
  info: { background: '#6366F1', icon: 'information-circle', time: 2800 },
};
/**
 * The vertical shift while out of view; 0 is the resting place.
 */
const HIDDEN = -120;

type Show = (message: string | null | undefined, kind?: ToastType) => void;

let target: Show | null = null;

/** A short notice at the top of the screen, from any code. Nothing happens before the app is on screen. */
export const toast: Show = (message, kind = 'info') => target?.(message, kind);

export function ToastProvider({ children }: { children: ReactNode }) {
  const [shown, setShown] = useState<{ kind: ToastType; message: string } | null>(null);
  const [offset] = useState(() => new Animated.Value(HIDDEN));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const { reduceMotion } = useTheme();
  // Held in a ref so that `show` and `hide` read the current setting without being made anew when
  // it changes.
  const calm = useRef(reduceMotion);
  calm.current = reduceMotion;
  const insets = useSafeAreaInsets();

  const { show, hide } = useMemo(() => {
    const hide = () => {
      clearTimeout(timer.current);
      // The message is removed only after a complete slide-out. If a new one interrupts it,
      // `finished` is false and the new message stays.
      Animated.timing(offset, {
        toValue: HIDDEN,
        duration: calm.current ? 0 : 200,
        useNativeDriver: NATIVE_DRIVER,
      }).start(({ finished }) => finished && setShown(null));
    };
    const show: Show = (message, kind = 'info') => {
      // An empty message leaves a notice that is already showing as it is.
      if (!message) return;
      setShown({ kind, message: friendlyError(message) });
      // Setting the value also stops a slide-out that is under way.
      offset.setValue(calm.current ? 0 : HIDDEN);
      if (!calm.current) {
        Animated.spring(offset, { toValue: 0, friction: 9, useNativeDriver: NATIVE_DRIVER }).start();
      }
      // Without this the older timer would cut the new notice short: an info shown 3000 ms after
      // an error would go at 4200 instead of 5800.
      clearTimeout(timer.current);
      timer.current = setTimeout(hide, LOOKS[kind].time);
    };
    return { show, hide };
  }, [offset]);

  useEffect(() => {
    target = show;
    return () => {
      // Clears the slot only if it is still this provider's, so one that mounted later keeps its
      // own.
      if (target === show) target = null;
      clearTimeout(timer.current);
    };
  }, [show]);

  const look = shown && LOOKS[shown.kind];
  return (
    <>
      {children}
      {shown && look && (
        <Animated.View style={[styles.place, { top: insets.top + 8, transform: [{ translateY: offset }] }]}>
          <Pressable
            accessibilityRole="alert"
            accessibilityLiveRegion="polite"
            onPress={hide}
            style={[styles.toast, { backgroundColor: look.background }]}
          >
            <Ionicons name={look.icon} size={20} color={theme.white} />
            <Text numberOfLines={3} style={styles.message}>
              {shown.message}
            </Text>
          </Pressable>
        </Animated.View>
      )}
    </>
  );
}

/**
 * `place` spans the window, but `box-none` lets touches beside the notice through to the app.
 */
const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    left: 12,
    right: 12,
    zIndex: 100,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  toast: {
    width: '100%',
    maxWidth: 520,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderRadius: radius.m,
    boxShadow: '0 6px 16px rgba(0, 0, 0, 0.25)',
  },
  message: { ...type.body, fontSize: 14, fontWeight: '600', color: theme.white, flex: 1 },
});
