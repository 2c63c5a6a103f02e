import { type ReactNode, useRef } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { TopModal } from '@/components/ui/TopModal';
import { radius, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { KeyboardAvoidingView } from '@/platform/keyboard';

interface SheetProps {
  visible: boolean;
  /** A tap above the sheet, or the back button. */
  onClose: () => void;
  children: ReactNode;
  /** Stays when somebody taps above it; the back button still calls `onClose`. */
  sticky?: boolean;
  animation?: 'slide' | 'fade';
  /** Least space below the content; the system's navigation area is added where it is larger. */
  bottom?: number;
  style?: StyleProp<ViewStyle>;
}

/** The bottom sheet that every choice, picker and short form comes in. */
export function Sheet({
  visible,
  onClose,
  children,
  sticky,
  animation = 'slide',
  bottom = 16,
  style,
}: SheetProps) {
  const colors = useSurfaceColors();
  const { reduceMotion } = useTheme();
  const insets = useSafeAreaInsets();
  // While it slides away it shows what it showed: its owner may have let go of that already.
  const shown = useRef(children);
  if (visible) shown.current = children;
  return (
    <TopModal visible={visible} transparent animation={reduceMotion ? 'none' : animation} onClose={onClose}>
      <KeyboardAvoidingView behavior="padding" style={styles.layer}>
        <Pressable
          accessible={false}
          aria-hidden
          tabIndex={-1}
          onPress={sticky ? undefined : onClose}
          style={[styles.backdrop, colors.opaque]}
        />
        <View
          accessibilityViewIsModal
          style={[
            styles.sheet,
            {
              backgroundColor: colors.sheet,
              borderColor: colors.border,
              borderTopWidth: colors.dark ? StyleSheet.hairlineWidth : 0,
              paddingBottom: Math.max(insets.bottom + 6, bottom),
            },
            style,
          ]}
        >
          <SheetHandle />
          {shown.current}
        </View>
      </KeyboardAvoidingView>
    </TopModal>
  );
}

export function SheetHandle() {
  const { dark } = useSurfaceColors();
  return <View style={[styles.handle, { backgroundColor: dark ? '#4B5563' : '#D1D5DB' }]} />;
}

const styles = StyleSheet.create({
  layer: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.45)' },
  sheet: {
    width: '100%',
    maxWidth: 560,
    maxHeight: '88%',
    borderTopLeftRadius: radius.l,
    borderTopRightRadius: radius.l,
  },
  handle: { width: 36, height: 4, borderRadius: 2, alignSelf: 'center', marginTop: 10, marginBottom: 8 },
});
