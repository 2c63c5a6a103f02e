import { View, type ViewProps } from 'react-native';
import { LEFT_TO_RIGHT } from '@/platform/direction';

/** Keeps left and right in a mirrored layout: for single letters, a time line, and what a finger's way decides. */
export function Unmirrored({ style, ...view }: ViewProps) {
  return <View {...LEFT_TO_RIGHT} {...view} style={[LEFT_TO_RIGHT.style, style]} />;
}
