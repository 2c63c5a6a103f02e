/*
 * Draws the small line of marks, read timer, time and tick for a bubble, in colours that suit the
 * surface it lies on. `MetaSpacer` turns the same kind of info into transparent text, which takes
 * up room without being seen or read out. Only the read timer has state: it redraws itself as it
 * counts down and leaves the rest of the line alone.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { metaSpacerText } from '@/components/message/bubbles/metaSpacerText';
import { shortTimerText } from '@/lib/chat/disappearing';
import { useSurfaceColors, useTheme } from '@/lib/look/theme';

/**
 * `overlay` brings its own dark pill and white text, so that it stays legible on whatever lies
 * beneath.
 */
type BubbleTone = 'mine' | 'theirs' | 'overlay';

export type BubbleMetaInfo = {
  /** The sending time as a clock text. */
  time: string;
  /** The edited note, tappable in a chat, and the same as plain text for its spacing. */
  edited?: ReactNode;
  editedText?: string | null;
  /** `endsAt` is known once the message has been read. */
  readTimer?: { seconds: number; endsAt?: number | null } | null;
  important?: boolean;
  bookmarked?: boolean;
  starred?: boolean;
  /**
   * Null or missing draws no tick, `sent` one check mark and `read` two.
   */
  ticks?: 'sent' | 'read' | null;
};

const COLORS = {
  mine: { flag: '#FECACA', bookmark: '#BFDBFE', star: '#FDE68A', read: '#7DE3FF' },
  overlay: { flag: '#FCA5A5', bookmark: '#93C5FD', star: '#FCD34D', read: '#7DE3FF' },
  theirs: { flag: '#EF4444', bookmark: '#3B82F6', star: '#F59E0B', read: '#3B82F6' },
};

/**
 * Without `endsAt` it shows the full duration, which hasn't begun to run. With it, a time in
 * milliseconds, it shows the seconds left: an end 12,500 ms ahead gives 12.5.
 */
function ReadTimer({ seconds, endsAt, color }: { seconds: number; endsAt?: number | null; color: string }) {
  // The number itself is never read; changing it makes the text be worked out again.
  const [, redraw] = useState(0);
  useEffect(() => {
    // A timer that hasn't started has nothing to count, so it needs no interval.
    if (!endsAt) return;
    // Each tick reads the clock anew instead of subtracting, so late ticks add up to no error.
    // Four a second keep the shown second close to the real one.
    const timer = setInterval(() => redraw((count) => count + 1), 250);
    return () => clearInterval(timer);
  }, [endsAt]);
  const text = shortTimerText(endsAt ? (endsAt - Date.now()) / 1000 : seconds);
  const label = endsAt ? `Disappears in ${text}` : `Disappears ${text} after it's read`;
  return (
    <View style={styles.timer} accessible accessibilityLabel={label}>
      <Ionicons name={endsAt ? 'flame' : 'timer-outline'} size={11} color={color} />
      <Text style={[styles.time, { color, marginLeft: 2 }]}>{text}</Text>
    </View>
  );
}

/** Marks, time, edited note and tick at the corner of a bubble. */
export function BubbleMeta(props: {
  info: BubbleMetaInfo;
  tone: BubbleTone;
  mutedColor: string;
  style?: StyleProp<ViewStyle>;
}) {
  const { info, tone, mutedColor, style } = props;
  const colors = COLORS[tone];
  const { opaque } = useSurfaceColors();
  // High contrast replaces the translucent white with a solid one on my own bubbles.
  const mine = useTheme().highContrast ? '#FFFFFF' : 'rgba(255,255,255,0.75)';
  const color = { theirs: mutedColor, mine, overlay: '#FFFFFF' }[tone];
  // `box-none` lets taps between the items through to what lies beneath, while the edited note
  // still gets its own. The caller's `style` comes last and so wins.
  return (
    <View
      style={[styles.row, tone === 'overlay' && [styles.pill, opaque], { pointerEvents: 'box-none' }, style]}
    >
      {info.important && <Ionicons name="flag" size={11} color={colors.flag} style={styles.mark} />}
      {info.bookmarked && <Ionicons name="bookmark" size={11} color={colors.bookmark} style={styles.mark} />}
      {info.starred && <Ionicons name="star" size={11} color={colors.star} style={styles.mark} />}
      {info.readTimer && <ReadTimer {...info.readTimer} color={color} />}
      <Text style={[styles.time, { color }]} numberOfLines={1}>
        {info.time}
        {info.edited}
      </Text>
      {info.ticks && (
        <Ionicons
          name={info.ticks === 'read' ? 'checkmark-done' : 'checkmark'}
          size={14}
          color={info.ticks === 'read' ? colors.read : color}
          style={styles.tick}
          accessibilityLabel={info.ticks === 'read' ? 'Read' : 'Sent'}
        />
      )}
    </View>
  );
}

/**
 * Hidden from screen readers, as `BubbleMeta` already tells them the same. The font size equals
 * that of the time; change both together or the reserved width no longer fits.
 */
export function MetaSpacer({ info }: { info: BubbleMetaInfo }) {
  return (
    <Text style={styles.spacer} aria-hidden importantForAccessibility="no">
      {metaSpacerText(info)}
    </Text>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  pill: { backgroundColor: 'rgba(0,0,0,0.45)', borderRadius: 10, paddingHorizontal: 7, paddingVertical: 2 },
  mark: { marginRight: 3 },
  timer: { flexDirection: 'row', alignItems: 'center', marginRight: 4 },
  time: { fontSize: 11, lineHeight: 14 },
  tick: { marginLeft: 2 },
  spacer: { fontSize: 11, color: 'transparent' },
});
