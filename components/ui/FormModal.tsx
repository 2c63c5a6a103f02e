import { type ReactNode, useRef } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Frame } from '@/components/ui/Frame';
import { TopModal } from '@/components/ui/TopModal';
import { touch } from '@/lib/look/a11y';
import { space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { KeyboardAwareScrollView } from '@/platform/keyboard';

interface FormModalProps {
  visible: boolean;
  title: string;
  /** The button at the left, or the back button. */
  onClose: () => void;
  closeLabel?: string;
  /** While the form is being sent it can't be closed: that would not call it back. */
  busy?: boolean;
  /** At the right of the title. */
  action?: ReactNode;
  /** Stays below the form: the button that sends it. */
  footer?: ReactNode;
  children: ReactNode;
}

/** A form over the whole screen, above what it belongs to. */
export function FormModal({
  visible,
  title,
  onClose,
  closeLabel = 'Cancel',
  busy,
  action,
  footer,
  children,
}: FormModalProps) {
  const theme = useTheme();
  const colors = useSurfaceColors();
  const insets = useSafeAreaInsets();
  return (
    <TopModal visible={visible} onClose={() => !busy && onClose()}>
      <Frame>
        <View style={[styles.ground, { backgroundColor: theme.surface, paddingTop: insets.top }]}>
          <View style={[styles.header, { borderBottomColor: theme.divider }]}>
            <Pressable
              onPress={onClose}
              disabled={busy}
              hitSlop={touch(10)}
              accessibilityRole="button"
              style={[styles.side, busy && styles.dimmed]}
            >
              <Text style={[type.row, { color: colors.accent }]}>{closeLabel}</Text>
            </Pressable>
            <Text accessibilityRole="header" numberOfLines={1} style={[styles.title, { color: theme.text }]}>
              {title}
            </Text>
            <View style={[styles.side, styles.end]}>{action}</View>
          </View>
          <KeyboardAwareScrollView
            keyboardShouldPersistTaps="handled"
            bottomOffset={space.xl}
            style={styles.fill}
            contentContainerStyle={styles.content}
          >
            {children}
          </KeyboardAwareScrollView>
          {footer && (
            <View style={[styles.footer, { paddingBottom: Math.max(insets.bottom, space.m) }]}>{footer}</View>
          )}
        </View>
      </Frame>
    </TopModal>
  );
}

/** The name of a part of a form. */
export function FormLabel({ text }: { text: string }) {
  const colors = useSurfaceColors();
  return (
    <Text accessibilityRole="header" style={[styles.label, { color: colors.muted }]}>
      {text.toUpperCase()}
    </Text>
  );
}

/** For lists of fields: focuses the field of a row that is only about to be drawn. */
export function useRowFocus() {
  const fields = useRef(new Map<number, { focus(): void } | null>());
  return {
    refFor: (index: number) => (field: { focus(): void } | null) => {
      fields.current.set(index, field);
    },
    focus: (index: number) => fields.current.get(index)?.focus(),
    focusSoon: (index: number) => setTimeout(() => fields.current.get(index)?.focus(), 50),
  };
}

const styles = StyleSheet.create({
  ground: { flex: 1 },
  fill: { flex: 1 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: 54,
    paddingHorizontal: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  side: { minWidth: 64 },
  dimmed: { opacity: 0.45 },
  end: { alignItems: 'flex-end' },
  title: { ...type.title, fontWeight: '700', flex: 1, textAlign: 'center' },
  content: {
    padding: space.l,
    paddingBottom: space.xxl,
  },
  footer: {
    paddingHorizontal: space.l,
    paddingTop: space.s,
  },
  label: {
    ...type.label,
    marginTop: space.xl,
    marginBottom: space.s,
  },
});
