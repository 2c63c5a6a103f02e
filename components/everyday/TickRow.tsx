/*
 * Draws one line of a list as a checkbox with its text, an optional note and an optional action
 * beside it. It keeps no state: a press only calls `onPress`, and the tick shows once the caller
 * passes a new `ticked`. The action stands outside the pressable, so using it doesn't tick the
 * line.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { a11yHint } from '@/lib/look/a11y';
import { space, useSurfaceColors } from '@/lib/look/theme';

/** Something on a list that is ticked off: packed, or bought. */
export function TickRow(props: {
  text: string;
  /** At the right: how much, or whose. */
  note?: string | null;
  ticked: boolean;
  /**
   * Stops the press and the long press, but not `action`, which has to be disabled by whoever
   * passes it.
   */
  disabled?: boolean;
  hint?: string;
  onPress: () => unknown;
  onLongPress?: () => unknown;
  action?: ReactNode;
}) {
  const { text, note, ticked, disabled, hint, onPress, onLongPress, action } = props;
  const colors = useSurfaceColors();
  return (
    <Line gap="m">
      <Pressable
        role="checkbox"
        aria-label={note ? `${text}, ${note}` : text}
        aria-checked={ticked}
        accessibilityHint={a11yHint(hint)}
        disabled={disabled}
        onPress={onPress}
        onLongPress={onLongPress}
        style={styles.row}
      >
        <Ionicons
          name={ticked ? 'checkmark-circle' : 'ellipse-outline'}
          size={24}
          color={ticked ? colors.success : colors.faint}
        />
        <Words
          numberOfLines={2}
          tone={ticked ? 'muted' : undefined}
          style={[styles.text, ticked && styles.done]}
        >
          {text}
        </Words>
        {!!note && (
          <Words kind="muted" numberOfLines={1} style={styles.note}>
            {note}
          </Words>
        )}
      </Pressable>
      {action}
    </Line>
  );
}

/**
 * The text takes the width that is left, and the note at most 40% of the line, so a long note is
 * cut off instead of squeezing out the text. The minimum height keeps a line of short text easy to
 * hit.
 */
const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 48 },
  text: { flex: 1 },
  done: { textDecorationLine: 'line-through' },
  note: { maxWidth: '40%' },
});
