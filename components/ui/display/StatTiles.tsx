/*
 * Lays figures out as cards that wrap into rows and stretch to fill them. The number of columns
 * sets only the smallest width of a card; wrapping and growing do the rest.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { Card } from './Card';
import type { Tone } from './tones';
import { Words } from './Words';

interface Stat {
  /**
   * Also the key in the list, so two stats can't share one.
   */
  label: string;
  /**
   * Numbers are grouped in the manner of the locale; a string is shown as it comes.
   */
  value: string | number;
  icon?: IconName;
  tone?: Tone;
  onPress?: () => unknown;
}

/** A few figures at a glance: up to three side by side, four as a square. */
export function StatTiles(props: {
  stats: readonly Stat[];
  columns?: 2 | 3 | 4;
  style?: StyleProp<ViewStyle>;
}) {
  // Four would leave one alone under three, hence two columns for them.
  const { stats, columns = stats.length === 4 ? 2 : 3, style } = props;
  const colors = useSurfaceColors();
  // The width asked for is that of one column more than wanted, to leave room for the gaps. Three
  // columns ask for 25% each: a fourth card and the gaps no longer fit, so it wraps. Five stats
  // make a row of three and a wider pair below.
  return (
    <View style={[styles.tiles, style]}>
      {stats.map(({ label, value, icon, tone, onPress }) => (
        <Card
          key={label}
          onPress={onPress}
          padded={false}
          style={{ flexGrow: 1, flexBasis: `${100 / (columns + 1)}%` }}
        >
          <View style={styles.tile}>
            {icon && <Ionicons name={icon} size={18} color={colors[tone ?? 'accent']} />}
            <Words kind="heading" tone={tone} center>
              {typeof value === 'number' ? value.toLocaleString() : value}
            </Words>
            <Words kind="caption" center>
              {label}
            </Words>
          </View>
        </Card>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  tile: { alignItems: 'center', gap: 2, paddingVertical: space.m, paddingHorizontal: space.s },
});
