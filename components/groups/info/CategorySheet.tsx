/*
 * Slides a panel up from the bottom over a dimmed backdrop, and down again when `visible` turns
 * false. Two things are kept apart: `visible` is what the owner wants, while `mounted` says
 * whether anything is rendered, and stays true until the way down has ended. One animated value,
 * `shown`, drives both the backdrop's opacity and the panel's position. The sheet never closes
 * itself: backdrop, close button and back layer call `onClose`, and the owner has to answer by
 * changing `visible`.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useIsFocused } from 'expo-router';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { IconButton } from '@/components/ui/IconButton';
import { SheetHandle } from '@/components/ui/Sheet';
import type { IconName } from '@/lib/look/icons';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { radius, space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import { OverFrame } from '@/platform/overFrame';
import { lowStrength } from '../lowStrength';

/**
 * Milliseconds. With reduced motion both give way to 0.
 */
const OPEN_MS = 220;
const CLOSE_MS = 170;

/**
 * `title`, `icon` and `color` are still drawn while the sheet slides away, so the owner should
 * keep them steady until then.
 */
interface CategorySheetProps {
  visible: boolean;
  onClose: () => void;
  title: string;
  icon: IconName;
  color: string;
  /** Leave out around a list of its own, which then fills the sheet. */
  scroll?: boolean;
  /** False while another screen lies above: its back button isn't for this sheet. */
  backActive?: boolean;
  children: ReactNode;
}

/**
 * A sheet that belongs to its screen, unlike `Sheet`, which lies above all of them: what it opens covers it, and on
 * the way back it is still there as it was left.
 */
export function CategorySheet(props: CategorySheetProps) {
  const { visible, onClose, title, icon, color, scroll = true, backActive = true, children } = props;
  const colors = useSurfaceColors();
  const { reduceMotion } = useTheme();
  const insets = useSafeAreaInsets();
  // 0 is closed and 1 is open. A sheet that is visible from its first render starts at 1 and so
  // stands there at once, without sliding in.
  const shown = useRef(new Animated.Value(visible ? 1 : 0)).current;
  // Outlasts `visible` on the way out, so that the content and its state remain until the panel
  // has gone.
  const [mounted, setMounted] = useState(visible);
  // Losing focus only hides the frame. It doesn't touch `mounted`, so scroll position and input in
  // the sheet are kept for the way back.
  const isFocused = useIsFocused();
  // Tied to `visible` and not to `mounted`: once closing has begun, the back button is no longer
  // for this sheet.
  useBackLayer(visible && backActive, onClose);

  useEffect(() => {
    // Has to come before the slide, as nothing is rendered until `mounted` is true. Closing is the
    // other way round: there the slide comes first.
    if (visible) setMounted(true);
    // A duration of 0 still runs through the same animation, so its end is reported and the sheet
    // is unmounted with reduced motion as well.
    const duration = reduceMotion ? 0 : visible ? OPEN_MS : CLOSE_MS;
    const easing = visible ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic);
    const slide = Animated.timing(shown, {
      toValue: visible ? 1 : 0,
      duration,
      easing,
      useNativeDriver: NATIVE_DRIVER,
    });
    // `finished` is false when the slide was stopped. A sheet opened again halfway through closing
    // therefore isn't unmounted by the slide it interrupted.
    slide.start(({ finished }) => finished && !visible && setMounted(false));
    // Stops the running slide before the next one starts, or when the component goes. The new
    // slide sets out from where the value stands, so turning round midway doesn't jump.
    return () => slide.stop();
  }, [visible, reduceMotion, shown]);

  if (!mounted) return null;
  // Turns the same value into a distance from the resting place: 600 down at 0, 300 at 0.5, none
  // at 1.
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [600, 0] });
  return (
    <OverFrame hidden={!isFocused}>
      <View style={[StyleSheet.absoluteFill, !visible && styles.leaving]}>
        <Animated.View style={[StyleSheet.absoluteFill, styles.backdrop, colors.opaque, { opacity: shown }]}>
          <Pressable accessible={false} aria-hidden tabIndex={-1} onPress={onClose} style={styles.fill} />
        </Animated.View>
        <KeyboardAvoidingView behavior="padding" style={styles.layer}>
          <Animated.View
            accessibilityViewIsModal
            role="dialog"
            aria-modal
            style={[
              styles.panel,
              !scroll && styles.tall,
              { backgroundColor: colors.sheet, transform: [{ translateY }] },
            ]}
          >
            <SheetHandle />
            <View style={styles.header}>
              <View style={[styles.icon, { backgroundColor: lowStrength(color, colors.dark).ground }]}>
                <Ionicons name={icon} size={20} color={lowStrength(color, colors.dark).icon} />
              </View>
              <Text
                accessibilityRole="header"
                numberOfLines={1}
                style={[styles.title, { color: colors.text }]}
              >
                {title}
              </Text>
              <IconButton
                icon="close"
                size={20}
                label="Close"
                onPress={onClose}
                style={[styles.close, { backgroundColor: colors.field }]}
              />
            </View>
            {scroll ? (
              <ScrollView
                keyboardShouldPersistTaps="handled"
                contentContainerStyle={[styles.body, { paddingBottom: insets.bottom + space.l }]}
              >
                {children}
              </ScrollView>
            ) : (
              <View style={styles.fill}>{children}</View>
            )}
          </Animated.View>
        </KeyboardAvoidingView>
      </View>
    </OverFrame>
  );
}

/**
 * `layer` lies over the backdrop and lets touches beside the panel through to it by `box-none`;
 * without that, a tap outside wouldn't close the sheet. `leaving` takes no touches at all, so a
 * sheet on its way out doesn't block the screen below. `tall` gives a fixed height, which a list
 * that fills the sheet needs, whereas `panel` alone grows with its content up to 88%.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  leaving: { pointerEvents: 'none' },
  backdrop: { backgroundColor: 'rgba(0,0,0,0.5)' },
  layer: { flex: 1, justifyContent: 'flex-end', alignItems: 'center', pointerEvents: 'box-none' },
  panel: {
    width: '100%',
    maxWidth: 680,
    maxHeight: '88%',
    borderTopLeftRadius: radius.l,
    borderTopRightRadius: radius.l,
    overflow: 'hidden',
  },
  tall: { height: '88%' },
  // The first section brings its own distance.
  body: { paddingHorizontal: space.l, marginTop: -space.l },
  header: { flexDirection: 'row', alignItems: 'center', gap: space.m, padding: space.l, paddingTop: 0 },
  icon: { width: 36, height: 36, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.title, fontWeight: '700', flex: 1 },
  close: {
    width: 34,
    height: 34,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
