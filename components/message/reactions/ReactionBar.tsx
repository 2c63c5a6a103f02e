/*
 * Draws one badge for each group of equal reactions. `reactionGroups` gathers the rows and marks
 * the groups of the current user; a press hands that mark to `onToggle` together with the emoji,
 * and the caller does the rest. The bar keeps no state, so new rows simply give new badges.
 * Preferences and theme decide how a badge looks and whether it springs in.
 */
import { useEffect, useRef } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { type ReactionGroup, reactionGroups } from '@/components/message/reactions/reactionGroups';
import { touch } from '@/lib/look/a11y';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import type { ReactionRow } from '@/queries/message/reactions';
import { spokenReaction } from '@/services/message/customReactions';
import { ReactionGlyph } from './ReactionGlyph';

interface ReactionBarProps {
  reactions?: readonly Pick<ReactionRow, 'emoji' | 'user_id' | 'is_super'>[] | null;
  currentUserId: string;
  onToggle: (emoji: string, mine: boolean) => void;
  onLongPress: () => void;
  alignment?: 'left' | 'right';
}

/**
 * Shorter than React Native's usual 500 ms for a long press.
 */
const HOLD_MS = 300;

/** The reactions under a message, equal ones together. */
export function ReactionBar(props: ReactionBarProps) {
  const { reactions, currentUserId, onToggle, onLongPress, alignment = 'left' } = props;
  // Covers null and undefined as well as an empty list. Returning early is fine here because this
  // component calls no hooks.
  if (!reactions?.length) return null;
  return (
    <View style={[styles.bar, alignment === 'right' && styles.right]}>
      {reactionGroups(reactions, currentUserId).map((group) => (
        <Badge
          key={group.emoji}
          group={group}
          onPress={() => onToggle(group.emoji, group.mine)}
          onLongPress={onLongPress}
        />
      ))}
    </View>
  );
}

/**
 * Shows a group's glyph and its count. A count of 1 is neither shown nor spoken; a higher one is
 * still spoken when the preference hides it from sight.
 */
function Badge(props: { group: ReactionGroup; onPress: () => void; onLongPress: () => void }) {
  const { emoji, count, mine, isSuper } = props.group;
  const theme = useTheme();
  const colors = useSurfaceColors();
  const prefs = usePrefs();
  // Preferences count as on unless they are exactly false, so one that isn't set leaves the
  // animation on. Reduced motion turns it off in any case.
  const scale = useEntrance(prefs.animated_reactions !== false && !theme.reduceMotion);
  // When super reactions are turned off, such a group is drawn and read out like an ordinary one.
  const stands = isSuper && prefs.super_reactions_enabled !== false;
  return (
    <Animated.View style={{ transform: [{ scale }] }}>
      <Pressable
        onPress={props.onPress}
        onLongPress={props.onLongPress}
        delayLongPress={HOLD_MS}
        hitSlop={touch(2)}
        accessibilityRole="button"
        accessibilityLabel={`${stands ? 'Super reaction' : 'Reaction'} ${count > 1 ? `${count} ` : ''}${spokenReaction(emoji)}${mine ? ', yours' : ''}`}
        style={[
          styles.badge,
          { backgroundColor: theme.surfaceElevated, borderColor: theme.divider },
          mine && { backgroundColor: theme.purpleTint, borderColor: theme.purple },
          stands && styles.super,
        ]}
      >
        <ReactionGlyph emoji={emoji} size={stands ? 15 : 13} />
        {count > 1 && prefs.reaction_count_visible !== false && (
          <Text style={[styles.count, { color: mine ? colors.accent : theme.textMuted }]}>{count}</Text>
        )}
      </Pressable>
    </Animated.View>
  );
}

/** Springs to its full size once. */
function useEntrance(isAnimated: boolean) {
  // The start value counts at the first render only: 0.4 has room to grow, 1 stands at once. The
  // ref keeps the same value afterwards, so a changed count doesn't make the badge spring again.
  const scale = useRef(new Animated.Value(isAnimated ? 0.4 : 1)).current;
  useEffect(() => {
    const spring = Animated.spring(scale, {
      toValue: 1,
      friction: 4,
      tension: 120,
      useNativeDriver: NATIVE_DRIVER,
    });
    // The effect runs on mounting only. Badges are keyed by emoji, so one springs again only if
    // its group vanished and came back.
    if (isAnimated) spring.start();
    // Ends a spring that is still moving when the badge goes away.
    return () => spring.stop();
  }, []);
  return scale;
}

/**
 * The radius of 13 is half of the least height of 26, which makes the ends of a badge round.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginVertical: 4 },
  right: { justifyContent: 'flex-end' },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 26,
    borderWidth: 1,
    borderRadius: 13,
    paddingHorizontal: 8,
  },
  super: { borderWidth: 1.5, borderColor: '#F59E0B' },
  count: { ...type.caption, fontWeight: '600', fontVariant: ['tabular-nums'] },
});
