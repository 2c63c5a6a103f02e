import type { ReactNode } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Button, type ButtonProps } from '@/components/ui/Button';
import { TopModal } from '@/components/ui/TopModal';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { KeyboardAvoidingView } from '@/platform/keyboard';

/** The surface of every dialog. */
export function DialogCard({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const colors = useSurfaceColors();
  return (
    <View
      accessibilityViewIsModal
      style={[
        styles.card,
        {
          backgroundColor: colors.sheet,
          borderColor: colors.border,
          boxShadow: `0 12px 32px rgba(0, 0, 0, ${colors.dark ? 0.5 : 0.18})`,
        },
        style,
      ]}
    >
      {children}
    </View>
  );
}

/** A button of a dialog: quiet unless told otherwise. */
export function DialogButton({ kind = 'secondary', ...props }: ButtonProps) {
  return <Button kind={kind} {...props} />;
}

/** A dimmed screen with its content in the middle, above everything, clear of the keyboard. */
export function DialogLayer({
  visible,
  onDismiss,
  sticky,
  children,
}: {
  visible: boolean;
  /** A tap beside the content, or the back button. */
  onDismiss: () => void;
  /** Stays when somebody taps beside it; the back button still calls `onDismiss`. */
  sticky?: boolean;
  children: ReactNode;
}) {
  const { dark, opaque } = useSurfaceColors();
  return (
    <TopModal visible={visible} transparent animation="fade" onClose={onDismiss}>
      <KeyboardAvoidingView behavior="padding" style={styles.layer}>
        <Pressable
          accessible={false}
          aria-hidden
          tabIndex={-1}
          onPress={sticky ? undefined : onDismiss}
          style={[
            StyleSheet.absoluteFill,
            { backgroundColor: dark ? 'rgba(0,0,0,0.6)' : 'rgba(17,24,39,0.45)' },
            opaque,
          ]}
        />
        {children}
      </KeyboardAvoidingView>
    </TopModal>
  );
}

const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xl },
  card: {
    width: '100%',
    maxWidth: 400,
    alignSelf: 'center',
    borderRadius: radius.l,
    borderWidth: StyleSheet.hairlineWidth,
    padding: space.xl - 4,
  },
});
