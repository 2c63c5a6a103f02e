/*
 * Draws the two parts of a task's row, a round checkbox and its title. Neither keeps state: both
 * follow isDone, and a press is only passed on.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet } from 'react-native';
import { Words } from '@/components/ui/display/Words';
import { touch } from '@/lib/look/a11y';
import { useSurfaceColors } from '@/lib/look/theme';

/** The circle that marks a task done. */
export function Tickbox({ isDone, onPress }: { isDone: boolean; onPress: () => unknown }) {
  const colors = useSurfaceColors();
  // The label names what a press will do, while aria-checked tells how things stand now. The
  // hitSlop lets touches just outside the small icon count.
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={isDone ? 'Mark not done' : 'Mark done'}
      aria-checked={isDone}
      hitSlop={touch(10)}
      onPress={() => onPress()}
    >
      <Ionicons
        name={isDone ? 'checkmark-circle' : 'ellipse-outline'}
        size={24}
        color={isDone ? colors.success : colors.muted}
      />
    </Pressable>
  );
}

/** The title beside it. */
export function TaskTitle({ isDone, title }: { isDone: boolean; title: string }) {
  // When isDone is false the second style is false too, which a style array ignores.
  return (
    <Words
      tone={isDone ? 'muted' : undefined}
      numberOfLines={3}
      style={[styles.title, isDone && styles.done]}
    >
      {title}
    </Words>
  );
}

const styles = StyleSheet.create({
  title: { fontWeight: '600' },
  done: { textDecorationLine: 'line-through' },
});
