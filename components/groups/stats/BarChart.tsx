/*
 * Draws a row of tappable bars with a caption above and axis labels below. Figures become heights
 * on one scale shared by the whole chart. The index of the tapped bar is the only state: it picks
 * the caption and dims the other bars, and a second tap clears it.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { useSurfaceColors } from '@/lib/look/theme';

export interface ChartColumn {
  /** What the caption says while it is chosen. */
  text: string;
  up: number;
  /** Drawn below the line. */
  down?: number;
}

/** Bars that tell their figures when tapped. With a `downColor` the line is in the middle. */
export function BarChart(props: {
  columns: ChartColumn[];
  color: string;
  downColor?: string;
  /** The caption while no bar is chosen. */
  summary: string;
  /**
   * Each label is also its React key, so labels must differ within one chart.
   */
  axis: string[];
}) {
  const { columns, color, downColor, summary, axis } = props;
  const colors = useSurfaceColors();
  const [chosen, setChosen] = useState<number | null>(null);
  const room = downColor ? 64 : 120;
  // Up and down figures share this scale, so equal figures get equal heights in both halves. The 1
  // keeps it finite when there are no columns.
  const scale = Math.max(1, ...columns.flatMap(({ up, down = 0 }) => [up, down]));
  // Zero draws nothing, while a tiny figure still gets 2 points so that it can be seen. With room
  // 120 and scale 10, a 5 is 58.5 high and a 10 is 117, 3 short of the top.
  const heightOf = (value = 0) => value && Math.max(2, (value / scale) * (room - 3));

  return (
    <Column gap="s">
      <Words kind="muted" accessibilityLiveRegion="polite">
        {(chosen !== null && columns[chosen]?.text) || summary}
      </Words>
      <View style={styles.plot}>
        <View style={[styles.line, { top: room, backgroundColor: colors.border }]} />
        {columns.map(({ text, up, down }, index) => (
          <Pressable
            key={index}
            accessibilityRole="button"
            accessibilityLabel={text}
            onPress={() => setChosen(index === chosen ? null : index)}
            style={[styles.column, chosen !== null && chosen !== index && styles.dim]}
          >
            <View style={[styles.above, { height: room }]}>
              <View style={[styles.up, { height: heightOf(up), backgroundColor: color }]} />
            </View>
            {downColor && (
              <View style={{ height: room }}>
                <View style={[styles.down, { height: heightOf(down), backgroundColor: downColor }]} />
              </View>
            )}
          </Pressable>
        ))}
      </View>
      <View aria-hidden style={styles.axis}>
        {axis.map((label) => (
          <Words key={label} kind="caption">
            {label}
          </Words>
        ))}
      </View>
    </Column>
  );
}

/**
 * The margin of 1 under the upper half is where the line lies, so neither bar covers it.
 */
const styles = StyleSheet.create({
  plot: { flexDirection: 'row', gap: 2 },
  line: { position: 'absolute', left: 0, right: 0, height: 1 },
  column: { flex: 1 },
  dim: { opacity: 0.35 },
  above: { justifyContent: 'flex-end', marginBottom: 1 },
  up: { borderTopLeftRadius: 3, borderTopRightRadius: 3 },
  down: { borderBottomLeftRadius: 3, borderBottomRightRadius: 3 },
  axis: { flexDirection: 'row', justifyContent: 'space-between' },
});
