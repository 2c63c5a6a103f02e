/*
 * Draws moods as a row of radio buttons of equal width. The choice belongs to the caller: a tap
 * passes the mood's key to `onChange`, and the mark moves only when that key comes back as
 * `value`.
 */
import { Pressable, StyleSheet } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';

export function MoodPicker(props: {
  moods: { key: string; emoji: string; label: string }[];
  /**
   * A `key` from `moods`. When it is undefined or matches none of them, no mood is marked.
   */
  value?: string;
  /**
   * Also called for the mood that is already chosen, so a caller can treat a second tap as taking
   * it back.
   */
  onChange: (mood: string) => void;
}) {
  const { moods, value, onChange } = props;
  const colors = useSurfaceColors();
  return (
    <Line gap="xs">
      {moods.map(({ key, emoji, label }) => (
        <Pressable
          key={key}
          role="radio"
          aria-label={label}
          aria-checked={key === value}
          onPress={() => onChange(key)}
          style={[styles.mood, key === value && { backgroundColor: colors.tint }]}
        >
          <Words style={styles.emoji}>{emoji}</Words>
          <Words kind="caption" tone={key === value ? 'accent' : undefined}>
            {label}
          </Words>
        </Pressable>
      ))}
    </Line>
  );
}

const styles = StyleSheet.create({
  mood: { flex: 1, alignItems: 'center', paddingVertical: space.s, borderRadius: radius.m },
  emoji: { fontSize: 28, lineHeight: 38 },
});
