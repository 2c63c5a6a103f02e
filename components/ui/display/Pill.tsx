import Ionicons from '@expo/vector-icons/Ionicons';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type } from '@/lib/look/theme';
import { type Tone, useTone } from './tones';

/** A state or a tag in a word or two. It can't be pressed: that is a chip. */
export function Pill(props: { label: string; icon?: IconName; tone?: Tone; style?: StyleProp<ViewStyle> }) {
  const { label, icon, tone = 'accent', style } = props;
  const { color, ground } = useTone(tone);
  // The outer row keeps it as wide as its words in a column, and leaves its place in a row to that row.
  return (
    <View style={[styles.place, style]}>
      <View style={[styles.pill, { backgroundColor: ground }]}>
        {icon && <Ionicons name={icon} size={12} color={color} />}
        <Text numberOfLines={1} style={[styles.label, { color }]}>
          {label}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flexDirection: 'row', maxWidth: '100%' },
  pill: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.s,
    paddingVertical: 3,
    borderRadius: radius.full,
  },
  label: { ...type.caption, fontWeight: '600', flexShrink: 1 },
});
