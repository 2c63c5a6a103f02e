/*
 * Draws one pressable row that sums up the archived chats: an archive icon in a circle, a title, a
 * pill with the unread number and a line of names. It holds no state; everything comes in through
 * props, and a press goes straight to the caller. The pill and the names each disappear when there
 * is nothing to say. Colours for the hover and the pill come from the chat rows, so that both
 * kinds of row look alike in one list.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { a11yHint, isHovered } from '@/lib/look/a11y';
import { theme as palette, radius, space, useTheme } from '@/lib/look/theme';
import { hoverOf, mutedPill } from './ChatRow';

/** Stands for all archived chats at the top of the list. */
export const ArchivedChatsRow = memo(function ArchivedChatsRow(props: {
  /**
   * Spoken in the accessibility label but not drawn.
   */
  count: number;
  /**
   * At 0 both the pill and the spoken part are left out. Above 99 the pill says "99+", while the
   * label still speaks the exact number.
   */
  unread: number;
  /** The first archived chats, joined by commas. */
  names: string;
  compact: boolean;
  /**
   * Compared by reference by `memo`, so a new function on each draw of the parent would draw this
   * row anew too.
   */
  onPress: () => void;
}) {
  const { count, unread, names, compact, onPress } = props;
  const theme = useTheme();
  const dark = theme.scheme === 'dark';
  // Smaller than its slot of 46 or 54, which is as wide as a chat's picture, so the titles of both
  // kinds of row start at the same place.
  const circle = compact ? 40 : 46;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Archived chats, ${count}${unread ? `, ${unread} unread` : ''}`}
      accessibilityHint={a11yHint('Opens your archived chats')}
      onPress={onPress}
      android_ripple={{ color: dark ? 'rgba(255,255,255,0.08)' : 'rgba(0,0,0,0.06)' }}
      style={(state) => [styles.row, { height: compact ? 54 : 60 }, isHovered(state) && hoverOf(theme)]}
    >
      <View style={[styles.slot, { width: compact ? 46 : 54 }]}>
        <View
          style={[
            styles.circle,
            { width: circle, height: circle, backgroundColor: dark ? '#3A4054' : '#A8AFB8' },
          ]}
        >
          <Ionicons name="archive" size={circle * 0.46} color={palette.white} />
        </View>
      </View>
      <View style={[styles.text, { borderBottomColor: theme.divider }]}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[styles.title, { color: theme.text }]}>
            Archived chats
          </Text>
          {unread > 0 && (
            <View style={[styles.pill, { backgroundColor: mutedPill(dark) }]}>
              <Text allowFontScaling={false} style={styles.count}>
                {unread > 99 ? '99+' : unread}
              </Text>
            </View>
          )}
        </View>
        {names !== '' && (
          <Text numberOfLines={1} style={[styles.names, { color: theme.textMuted }]}>
            {names}
          </Text>
        )}
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingLeft: space.l, overflow: 'hidden' },
  slot: { alignItems: 'center' },
  circle: { borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  text: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    justifyContent: 'center',
    paddingRight: space.l,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  title: { flex: 1, fontSize: 16, lineHeight: 21, fontWeight: '600' },
  names: { fontSize: 14, lineHeight: 19 },
  pill: {
    height: 22,
    minWidth: 22,
    paddingHorizontal: 6,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  count: { color: palette.white, fontSize: 13, fontWeight: '600' },
});
