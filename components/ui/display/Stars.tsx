/*
 * Draws the same row of stars in two ways: as a single picture with a spoken rating, or as a group
 * of radio buttons when `onChange` is given. The rating itself stays with the parent.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, View } from 'react-native';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';

const STARS = [1, 2, 3, 4, 5];

/** A rating out of five, to the half star. With `onChange` it is given, in whole ones. */
export function Stars(props: { value: number; size?: number; onChange?: (stars: number) => unknown }) {
  const { value, onChange, size = onChange ? 32 : 14 } = props;
  const colors = useSurfaceColors();
  // Doubling, rounding and halving gives steps of a half: 3.7 becomes 7.4, 7 and then 3.5, while
  // 3.75 becomes 4.
  const rounded = Math.round(value * 2) / 2;
  // With 3.5, the third star is full, the fourth is half because 3.5 is above 3, and the fifth is
  // empty.
  const star = (place: number) => (
    <Ionicons
      key={place}
      name={rounded >= place ? 'star' : rounded > place - 1 ? 'star-half' : 'star-outline'}
      size={size}
      color={rounded > place - 1 ? colors.star : colors.faint}
    />
  );
  // The spoken rating keeps one decimal, so it can be finer than the picture: 3.7 is said where
  // three and a half stars are drawn.
  if (!onChange) {
    return (
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel={`${Number(value.toFixed(1))} out of 5 stars`}
        style={styles.stars}
      >
        {STARS.map(star)}
      </View>
    );
  }
  // A choice is checked only on an exact match, so a value of 3.5 checks none.
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel="Rating" style={styles.stars}>
      {STARS.map((place) => (
        <Pressable
          key={place}
          accessibilityRole="radio"
          accessibilityLabel={countOf(place, 'star')}
          aria-checked={place === value}
          onPress={() => onChange(place)}
          style={styles.choice}
        >
          {star(place)}
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  stars: { flexDirection: 'row', alignItems: 'center', gap: 1 },
  choice: { padding: 6 },
});
