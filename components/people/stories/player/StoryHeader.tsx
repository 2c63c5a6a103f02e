/*
 * Draws the top of the story player: one progress bar per story, and below them the author, the
 * age and remaining life of the story, and the buttons. Nothing here keeps state. The bars follow
 * the `Animated.Value` that the media component moves from 0 to 1, so the running bar advances
 * without rendering this again.
 */
import { Animated, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { IconButton } from '@/components/ui/IconButton';
import { space, theme, type } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import type { UserBrief } from '@/queries/people/people';
import type { StoryRow } from '@/queries/people/stories';
import { remainingLife } from './storyTime';

/**
 * Bars before `index` are full, the one at `index` grows, and later ones stay empty. With `index`
 * 1 of 3, the first is full, the second is running and the third is blank, and a screen reader
 * hears "Story 2 of 3".
 */
export function ProgressBars(props: { count: number; index: number; progress: Animated.Value }) {
  const { count, index, progress } = props;
  // Turns progress into a width, so 0.25 becomes 25%. The native driver can't animate widths,
  // which is why whatever drives this value must run with `useNativeDriver: false`.
  const running = progress.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] });
  return (
    <View accessible role="img" accessibilityLabel={`Story ${index + 1} of ${count}`} style={styles.bars}>
      {Array.from({ length: count }, (_, place) => (
        <View key={place} style={styles.bar}>
          {place < index && <View style={styles.played} />}
          {place === index && <Animated.View style={[styles.played, { width: running }]} />}
        </View>
      ))}
    </View>
  );
}

/**
 * The delete button exists only when `onDelete` is given, so the caller decides who may delete.
 * The name is cut to one line and may shrink, which leaves room for the close friends pill beside
 * it.
 */
export function StoryHeader(props: {
  author: UserBrief;
  story: StoryRow;
  forCloseFriends: boolean;
  onDelete?: () => unknown;
  onClose: () => unknown;
}) {
  const { author, story, forCloseFriends, onDelete, onClose } = props;
  const name = personName(author, 'User');
  return (
    <Line gap="m" style={styles.header}>
      <Avatar url={author.avatar_url} name={name} size={32} />
      <Column gap="xs" grow>
        <Line>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {forCloseFriends && (
            <View accessible role="img" accessibilityLabel="Shared with close friends">
              <Pill icon="star" label="Close friends" tone="success" />
            </View>
          )}
        </Line>
        <Text style={styles.age}>
          {formatInboxTime(story.created_at)} · {remainingLife(story.created_at)}
        </Text>
      </Column>
      {onDelete && (
        <IconButton icon="trash-outline" label="Delete story" color={theme.white} onPress={onDelete} />
      )}
      <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={onClose} />
    </Line>
  );
}

/**
 * `overflow: 'hidden'` on a bar clips the square-edged fill to the rounded corners. The negative
 * margin pulls the line with the age closer to the name.
 */
const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 3, paddingHorizontal: space.m, paddingTop: space.s },
  bar: { flex: 1, height: 3, borderRadius: 2, overflow: 'hidden', backgroundColor: 'rgba(255,255,255,0.35)' },
  played: { height: 3, backgroundColor: theme.white },
  header: { padding: space.m },
  name: { ...type.body, fontWeight: '700', color: theme.white, flexShrink: 1 },
  age: { ...type.caption, color: theme.white, marginTop: -space.xs },
});
