/*
 * Draws one scheduled message as a list row: a status icon, a preview of its content, the due
 * time, a repeat button and a cancel button. The row keeps no state: its look follows from the
 * message and two flags, and taps go straight to the parent's callbacks. A hold reason with a text
 * in the table below turns the row into a warning, and where sending is still possible it also
 * offers to send at once.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { touch } from '@/lib/look/a11y';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatScheduledFor, repeatLabel } from '@/lib/time/schedule';
import type { ScheduledMessageRow } from '@/queries/interactive/scheduled';

/**
 * Keyed by `hold_reason`. A reason without an entry here leaves the row looking like one that
 * simply waits, with neither a warning nor "Send now", so a new reason needs its text added.
 */
const HELD: Record<string, string> = {
  paused: 'Came due while scheduled jobs were paused. Send it now or cancel it.',
  cannot_post: "Can't be sent: you can no longer post in this chat.",
  failed: "Couldn't be sent.",
  suspended: 'Came due while your account was suspended. Send it now or cancel it.',
};

/**
 * Text wins over media, so a photo with a caption shows the caption. Trimming only tests for
 * visible text; what is returned keeps its spaces. A file without a name reads "📎 File", and blank
 * text without a known kind reads "(empty)".
 */
function scheduledPreview({ content, media_type: kind, media_name }: ScheduledMessageRow): string {
  if (content?.trim()) return content;
  if (kind === 'image') return '📷 Photo';
  if (kind === 'video') return '📹 Video';
  return kind === 'file' ? `📎 ${media_name || 'File'}` : '(empty)';
}

/** One message that waits for its time. */
export function ScheduledRow(props: {
  row: ScheduledMessageRow;
  /** Whether the backend sends scheduled messages for me at all. */
  isRunning: boolean;
  /**
   * Dims and disables "Send now" alone; repeat and cancel stay usable meanwhile.
   */
  isSending: boolean;
  onRepeat: () => void;
  onSendNow: () => void;
  onCancel: () => void;
}) {
  const { row, isRunning, isSending, onRepeat, onSendNow, onCancel } = props;
  const colors = useSurfaceColors();
  // Undefined when there is no reason or an unlisted one. This one value drives the icon, its
  // colour, the warning text and the "Send now" button.
  const held = HELD[row.hold_reason ?? ''];
  const repeat = repeatLabel(row.repeat);
  // `held` is tested before `isRunning`, so a held message shows the alert icon even while sending
  // is off. "Send now" needs both: a `paused` row with `isRunning` false shows its warning but no
  // button, and a `cannot_post` row never gets one.
  return (
    <View style={[styles.row, { borderBottomColor: colors.border }]}>
      <Ionicons
        name={held ? 'alert-circle' : isRunning ? 'time-outline' : 'pause-circle-outline'}
        size={22}
        color={held ? colors.warning : colors.muted}
      />
      <View style={styles.texts}>
        <Text numberOfLines={3} style={[type.body, { color: colors.text }]}>
          {scheduledPreview(row)}
        </Text>
        <Text style={[type.small, { color: colors.accent }]}>{formatScheduledFor(row.scheduled_for)}</Text>
        <Pressable
          onPress={onRepeat}
          hitSlop={touch(6)}
          accessibilityRole="button"
          accessibilityLabel={`Repeat: ${repeat ?? 'never'}`}
          style={[styles.repeat, { backgroundColor: repeat ? colors.tint : colors.field }]}
        >
          <Ionicons name="repeat" size={14} color={repeat ? colors.accent : colors.muted} />
          <Text style={[type.caption, { color: repeat ? colors.accent : colors.muted }]}>
            {repeat ?? 'Repeat: never'}
          </Text>
        </Pressable>
        {held && <Text style={[type.small, { color: colors.warning }]}>{held}</Text>}
        {held && row.hold_reason !== 'cannot_post' && isRunning && (
          <Pressable
            onPress={onSendNow}
            disabled={isSending}
            hitSlop={touch(6)}
            accessibilityRole="button"
            style={isSending && styles.dimmed}
          >
            <Text style={[styles.send, { color: colors.accent }]}>{isSending ? 'Sending…' : 'Send now'}</Text>
          </Pressable>
        )}
      </View>
      <IconButton
        icon="close"
        label="Cancel this message"
        size={22}
        color={colors.muted}
        onPress={onCancel}
      />
    </View>
  );
}

/**
 * `alignSelf` keeps the repeat button as wide as its label instead of stretching it over the
 * column.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: space.m,
    padding: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1, gap: space.xs },
  repeat: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    borderRadius: radius.full,
    paddingHorizontal: 10,
    paddingVertical: 4,
    marginVertical: 2,
  },
  send: { ...type.body, fontWeight: '700' },
  dimmed: { opacity: 0.5 },
});
