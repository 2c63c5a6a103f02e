import type { ReactNode } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { a11yHint, touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { useTheme } from '@/lib/look/theme';

/** An icon to press. It is named for people who hear the screen, and larger to the finger than to the eye. */
export function IconButton(props: {
  icon: IconName;
  label: string;
  hint?: string;
  onPress: () => unknown;
  onLongPress?: () => unknown;
  size?: number;
  color?: string;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}) {
  const { icon, label, hint, onPress, onLongPress, size = 22, color, disabled, style } = props;
  const theme = useTheme();
  return (
    <Pressable
      onPress={onPress}
      onLongPress={onLongPress}
      disabled={disabled}
      hitSlop={touch(8)}
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={a11yHint(hint)}
      style={({ pressed }) => [style, disabled ? { opacity: 0.3 } : pressed && { opacity: 0.6 }]}
    >
      <Arrow name={icon} size={size} color={color ?? theme.textMuted} />
    </Pressable>
  );
}

/** The same at the right end of a screen's coloured header. */
export const HeaderIcon = (props: {
  icon: IconName;
  label: string;
  onPress: () => unknown;
  disabled?: boolean;
}) => <IconButton {...props} size={25} color="#FFFFFF" style={{ marginRight: 14 }} />;

/** Several of them side by side. */
export const HeaderIcons = ({ children }: { children: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>{children}</View>
);
