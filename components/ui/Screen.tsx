import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { READABLE_WIDTH, space, useTheme } from '@/lib/look/theme';
import { KeyboardAvoidingView, KeyboardAwareScrollView } from '@/platform/keyboard';

interface ScreenProps {
  children: ReactNode;
  /** Scrolls as a whole, keeping the focused field above the keyboard. Leave out around a list of its own. */
  scroll?: boolean;
  /**
   * For screens that fill the window, without a header: keeps clear of the status bar and the navigation area.
   * Below a header the stack does that.
   */
  top?: boolean;
  /** Margins at the sides. */
  padded?: boolean;
  /** The widest the content gets on a wide window. */
  width?: number;
  /** Stays below the scrolling content. */
  footer?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/**
 * The ground of a screen: its colour, the edges of the system and of its keyboard, and a column that stays readable on
 * wide windows.
 */
export function Screen({
  children,
  scroll = false,
  top = false,
  padded = scroll,
  width = READABLE_WIDTH,
  footer,
  style,
}: ScreenProps) {
  const { surface } = useTheme();
  const insets = useSafeAreaInsets();
  const column: ViewStyle = {
    width: '100%',
    maxWidth: width,
    alignSelf: 'center',
    paddingHorizontal: padded ? space.l : 0,
  };
  const edge = top ? insets.bottom : 0;
  const below = footer ? 0 : edge;
  return (
    <View
      style={[
        styles.ground,
        {
          backgroundColor: surface,
          paddingTop: top ? insets.top : 0,
          paddingBottom: scroll ? 0 : below,
          paddingLeft: insets.left,
          paddingRight: insets.right,
        },
      ]}
    >
      {scroll ? (
        <KeyboardAwareScrollView
          keyboardShouldPersistTaps="handled"
          bottomOffset={space.xl}
          style={styles.fill}
          contentContainerStyle={[column, styles.grow, { paddingBottom: below + space.xl }, style]}
        >
          {children}
        </KeyboardAwareScrollView>
      ) : (
        <KeyboardAvoidingView behavior="padding" style={[column, styles.fill, style]}>
          {children}
        </KeyboardAvoidingView>
      )}
      {footer && (
        <View style={[column, { paddingTop: space.m, paddingBottom: edge + space.m }]}>{footer}</View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1 },
  fill: { flex: 1 },
  grow: { flexGrow: 1 },
});
