/*
 * Draws values as columns on a common scale, with an optional target line across them and a row of
 * captions below. The scale is worked out first, and both the bars and the line are measured by
 * it. Since no figures are drawn, each column carries its label and value for screen readers.
 */
import { StyleSheet, View } from 'react-native';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { Words } from './Words';

interface BarsProps {
  /**
   * `null` and `undefined` mean that nothing was logged. A zero looks the same, but is read out as
   * a value.
   */
  values: readonly (number | null | undefined)[];
  /**
   * Matched to `values` by position, so both lists need the same order and length.
   */
  labels: readonly string[];
  /** The scale reaches at least this far. */
  max?: number;
  /** Drawn as a line; bars below it are paler. */
  target?: number;
  color?: string;
  /**
   * Of the columns alone; the captions come below it.
   */
  height?: number;
  /** A value as a screen reader says it. */
  format?: (value: number) => string;
}

/** A small bar chart without numbers. */
export function Bars({
  values,
  labels,
  max = 0,
  target = 0,
  color,
  height = 90,
  format = String,
}: BarsProps) {
  const colors = useSurfaceColors();
  // The 1 prevents a division by zero when there is nothing to show. Counting the target in keeps
  // its line inside the chart: with values 30 and 60, a target of 80 and a height of 90, the bars
  // are 33.75 and 67.5 high and the line lies at 90.
  const scale = Math.max(1, max, target, ...values.map((value) => value ?? 0));
  // Nothing and zero get a stub 3 high. Anything above is at least 4 high, so that 1 on a scale of
  // 100 doesn't vanish at 0.9.
  const look = (value?: number | null) =>
    value
      ? {
          height: Math.max(4, (value / scale) * height),
          backgroundColor: color ?? colors.button,
          opacity: value < target ? 0.55 : 1,
        }
      : { height: 3, backgroundColor: colors.border };
  // The captions are hidden from screen readers because the columns already say them.
  return (
    <View>
      <View style={[styles.columns, { height }]}>
        {values.map((value, index) => (
          <View
            key={index}
            accessible
            accessibilityRole="image"
            accessibilityLabel={`${labels[index] ?? ''}: ${typeof value === 'number' ? format(value) : 'nothing logged'}`}
            style={styles.column}
          >
            <View style={[styles.bar, look(value)]} />
          </View>
        ))}
        {target > 0 && (
          <View style={[styles.target, { bottom: (target / scale) * height, borderColor: colors.faint }]} />
        )}
      </View>
      <View aria-hidden style={styles.columns}>
        {labels.map((label, index) => (
          <Words key={index} kind="caption" center numberOfLines={1} style={styles.label}>
            {label}
          </Words>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', gap: 6 },
  column: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  bar: { width: '70%', borderRadius: 2, borderTopLeftRadius: 6, borderTopRightRadius: 6 },
  target: {
    position: 'absolute',
    left: 0,
    right: 0,
    borderTopWidth: 1,
    borderStyle: 'dashed',
    pointerEvents: 'none',
  },
  label: { flex: 1, marginTop: space.xs },
});
