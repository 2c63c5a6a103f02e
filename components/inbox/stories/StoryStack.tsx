/*
 * Draws up to three small overlapping avatars as one button. stackEntries picks and orders the
 * people, reducing story groups and online people to one common Entry shape, and StoryStack turns
 * each entry into a ring, a picture and its badges. The same props as for the full rail come in,
 * but individual avatars have no press of their own.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { Pressable, StyleSheet, View } from 'react-native';
import type { RailPerson } from '@/components/inbox/open/inboxModel';
import { Avatar } from '@/components/ui/Avatar';
import { touch } from '@/lib/look/a11y';
import { theme as palette } from '@/lib/look/theme';
import type { StoryGroup } from '@/queries/people/stories';

interface Entry {
  id: string;
  url: string | null;
  name: string;
  /**
   * Null stands for no story. The ring is then drawn in the gap colour, so it disappears while the
   * entry keeps its size.
   */
  ring: 'unseen' | 'seen' | null;
  online?: boolean;
  add?: boolean;
}

interface StackInput {
  groups: StoryGroup[];
  currentUserId: string;
  myAvatarUrl: string | null;
  myDisplayName: string | null;
  online?: RailPerson[];
}

const ringOf = (group: StoryGroup) => (group.hasUnviewed ? 'unseen' : 'seen');

/** At most two others, people with something new first, and always me. */
function stackEntries(input: StackInput): Entry[] {
  const { groups, currentUserId, myAvatarUrl, myDisplayName, online = [] } = input;
  // Compared by reference below, so that my group is kept out of the others.
  const mine = groups.find(({ user }) => user.id === currentUserId);
  // filter makes a new array, so the sort leaves the groups of the store alone. Unseen minus seen
  // gives 1 or -1, and equal ones keep their order since the sort is stable.
  const others = groups
    .filter((group) => group !== mine)
    .sort((a, b) => Number(b.hasUnviewed) - Number(a.hasUnviewed))
    .map((group): Entry => {
      const { id, avatar_url: url, display_name, username } = group.user;
      const isOnline = online.some((person) => person.id === id);
      return { id, url, name: display_name || username || '?', ring: ringOf(group), online: isOnline };
    });
  // Fills free places with online people, and stops at once if two or more others have stories.
  // People with a story are skipped, as they are in the list already, and so am I.
  for (const { id, avatarUrl: url, name } of online) {
    if (others.length >= 2) break;
    const hasStory = groups.some(({ user }) => user.id === id);
    if (!hasStory && id !== currentUserId) others.push({ id, url, name, ring: null, online: true });
  }
  // With a story the picture and name come from the group; without one they come from the profile
  // values passed in.
  const me: Entry = mine
    ? {
        id: currentUserId,
        url: mine.user.avatar_url,
        name: mine.user.display_name ?? 'You',
        ring: ringOf(mine),
      }
    : {
        id: currentUserId,
        url: myAvatarUrl,
        name: myDisplayName ?? 'You',
        ring: null,
        add: true,
      };
  // The cut is needed because the stories alone can exceed two. With A seen, B unseen and C seen,
  // the sort gives B, A, C and the result is B, A, me.
  return [...others.slice(0, 2), me];
}

/** The story rail in small, for the header while the rail is out of sight. */
export function StoryStack({
  gapColor,
  onPress,
  ...input
}: StackInput & { gapColor: string; onPress: () => void }) {
  // The entries take zIndex 3, 2 and 1 from left to right, so each lies over the next one and
  // mine, the last, is at the bottom.
  return (
    <Pressable
      onPress={onPress}
      hitSlop={touch(10)}
      accessibilityRole="button"
      accessibilityLabel="Show stories"
      style={styles.stack}
    >
      {stackEntries(input).map((entry, position) => (
        <View key={entry.id} style={[styles.entry, position > 0 && styles.over, { zIndex: 3 - position }]}>
          <LinearGradient
            colors={
              entry.ring === 'unseen'
                ? palette.gradientColors
                : entry.ring
                  ? ['#9CA3AF', '#9CA3AF']
                  : [gapColor, gapColor]
            }
            start={palette.gradientStart}
            end={palette.gradientEnd}
            style={styles.ring}
          >
            <View style={[styles.inside, { backgroundColor: gapColor }]}>
              <Avatar url={entry.url} name={entry.name} size={24} />
            </View>
          </LinearGradient>
          {entry.add && (
            <View style={[styles.add, { borderColor: gapColor }]}>
              <Ionicons name="add" size={9} color={palette.white} />
            </View>
          )}
          {entry.online && <View style={[styles.online, { borderColor: gapColor }]} />}
        </View>
      ))}
    </Pressable>
  );
}

/**
 * Each entry after the first moves 11 to the left, so three of 32 take 32 + 21 + 21 = 74. Ring 32,
 * inside 28 and avatar 24 leave 2 for the band and 2 for the gap.
 */
const styles = StyleSheet.create({
  stack: { flexDirection: 'row', alignItems: 'center' },
  entry: { width: 32, height: 32 },
  over: { marginLeft: -11 },
  ring: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
  inside: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  add: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 15,
    height: 15,
    borderRadius: 8,
    borderWidth: 1.5,
    backgroundColor: palette.purple,
    alignItems: 'center',
    justifyContent: 'center',
  },
  online: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: 11,
    height: 11,
    borderRadius: 6,
    borderWidth: 2,
    backgroundColor: palette.online,
  },
});
