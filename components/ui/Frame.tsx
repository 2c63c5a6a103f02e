import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { READABLE_WIDTH, useTheme } from '@/lib/look/theme';

/** How far the app's column stands from each side of the window. */
export const useFrameMargin = () => Math.max(0, (useWindowDimensions().width - READABLE_WIDTH) / 2);

/** The app's column in a wide window, for the screens and for every page that lies over them. */
export function Frame({ children, fillsWindow = false }: { children: ReactNode; fillsWindow?: boolean }) {
  const { surface, surfaceMuted, divider } = useTheme();
  const isColumn = useFrameMargin() > 0 && !fillsWindow;
  return (
    <View style={[styles.fill, { backgroundColor: surfaceMuted }]}>
      <View
        style={[styles.fill, { backgroundColor: surface, borderColor: divider }, isColumn && styles.column]}
      >
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  column: {
    width: READABLE_WIDTH,
    alignSelf: 'center',
    borderLeftWidth: StyleSheet.hairlineWidth,
    borderRightWidth: StyleSheet.hairlineWidth,
  },
});
