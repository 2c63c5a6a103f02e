import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useSurfaceColors } from '@/lib/look/theme';

/** How far something is, from 0 to 1. It turns green when it is complete, unless it has a colour of its own. */
export function ProgressBar(props: {
  value: number;
  label?: string;
  height?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
}) {
  const { value, label = 'Progress', height = 8, color, style } = props;
  const colors = useSurfaceColors();
  const part = Math.min(1, Math.max(0, value || 0));
  const percent = Math.round(part * 100);
  const backgroundColor = color ?? (part === 1 ? colors.success : colors.button);
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      style={[{ height, borderRadius: height / 2, backgroundColor: colors.tint, overflow: 'hidden' }, style]}
    >
      <View style={{ width: `${percent}%`, height, borderRadius: height / 2, backgroundColor }} />
    </View>
  );
}
