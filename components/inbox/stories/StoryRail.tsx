/*
 * Draws the horizontal strip of round cells above the chat list. The groups are split into my own
 * and those of others, and online people without a story are added behind them, so that one person
 * does not appear twice. Each cell combines a Cell for press and caption with a picture, which
 * sits in a Ring if there is a story and in a plain box of equal size if not. Opening and creating
 * stories goes through the router, while a press on an online person runs the handler that came
 * with them.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { RailPerson } from '@/components/inbox/open/inboxModel';
import { Avatar } from '@/components/ui/Avatar';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { StoryGroup } from '@/queries/people/stories';

/** With its margin; the list of chats starts this far down. */
export const STORY_RAIL_HEIGHT = 108;

/**
 * "Ana Maria" becomes "Ana". The fallback is for the type checker, as split with a separator gives
 * at least one piece.
 */
const firstWord = (name: string) => name.split(' ')[0] ?? name;
/**
 * A user without a usable name is shown as a question mark.
 */
const nameOf = ({ user }: StoryGroup) => personName(user, '?');

/** My own story, people with stories, then partners who are online. */
export function StoryRail(props: {
  groups: StoryGroup[];
  currentUserId: string;
  myAvatarUrl: string | null;
  myDisplayName: string | null;
  online?: RailPerson[];
  /** On somebody else’s story, which takes the press that the rail around it would get. */
  onLongPress: () => void;
}) {
  const { groups, currentUserId, myAvatarUrl, myDisplayName, online = [] } = props;
  const router = useRouter();
  const theme = useTheme();
  const mine = groups.find(({ user }) => user.id === currentUserId);
  // Compares by reference, which works because mine comes from this same array. Without a story of
  // mine nothing is filtered out.
  const others = groups.filter((group) => group !== mine);
  // Somebody online who has a story is left out here and gets the green dot on the story cell
  // instead.
  const withoutStory = online.filter(({ id }) => !others.some(({ user }) => user.id === id));

  const openStories = (userId: string) =>
    router.push({ pathname: '/(app)/stories/[userId]', params: { userId } });
  // Also the long press on my own cell, so a further story can be added when a tap would open the
  // present one.
  const create = () => router.push('/(app)/story-create');

  return (
    <View style={[styles.rail, { borderBottomColor: theme.divider }]}>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
        <Cell
          caption="Your story"
          onPress={mine ? () => openStories(currentUserId) : create}
          onLongPress={create}
        >
          {mine ? (
            <Ring isNew={mine.hasUnviewed}>
              <Avatar url={myAvatarUrl} name={myDisplayName ?? 'You'} size={56} />
            </Ring>
          ) : (
            <View style={styles.plain}>
              <Avatar url={myAvatarUrl} name={myDisplayName ?? 'You'} size={60} />
              <View style={styles.add}>
                <Ionicons name="add" size={14} color={palette.white} />
              </View>
            </View>
          )}
        </Cell>
        {others.map((group) => (
          <Cell
            key={group.user.id}
            caption={firstWord(nameOf(group))}
            onPress={() => openStories(group.user.id)}
            onLongPress={props.onLongPress}
          >
            <Ring isNew={group.hasUnviewed}>
              <Avatar url={group.user.avatar_url} name={nameOf(group)} size={56} />
            </Ring>
            {online.some(({ id }) => id === group.user.id) && <OnlineDot />}
          </Cell>
        ))}
        {withoutStory.map((person) => (
          <Cell key={person.id} caption={firstWord(person.name)} onPress={person.onPress}>
            <View style={styles.plain}>
              <Avatar url={person.avatarUrl} name={person.name} size={60} />
            </View>
            <OnlineDot />
          </Cell>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The caption doubles as the accessibility label. The children have a View of their own, so that
 * badges placed absolutely sit at the corner of the picture and not of the whole cell with its
 * text.
 */
function Cell(props: {
  caption: string;
  onPress?: () => void;
  /**
   * Left out for online people without a story, whose cells answer a tap only.
   */
  onLongPress?: () => void;
  children: ReactNode;
}) {
  const { caption, onPress, onLongPress, children } = props;
  const theme = useTheme();
  return (
    <Pressable
      onPress={onPress}
      onLongPress={onLongPress}
      accessibilityRole="button"
      accessibilityLabel={caption}
      style={styles.cell}
    >
      <View>{children}</View>
      <Text style={[styles.caption, { color: theme.text }]} numberOfLines={1}>
        {caption}
      </Text>
    </Pressable>
  );
}

/**
 * Two discs, one on the other: 68 wide outside and 62 inside leave a band of 3, and the avatar of
 * 56 leaves another 3 of surface colour between band and picture.
 */
function Ring({ isNew, children }: { isNew: boolean; children: ReactNode }) {
  const theme = useTheme();
  const inside = <View style={[styles.inside, { backgroundColor: theme.surface }]}>{children}</View>;
  // A seen story keeps its band in flat grey, at the same size, so nothing moves when it changes
  // from new to seen.
  if (!isNew) return <View style={[styles.ring, { backgroundColor: '#D1D5DB' }]}>{inside}</View>;
  return (
    <LinearGradient
      colors={palette.gradientColors}
      start={palette.gradientStart}
      end={palette.gradientEnd}
      style={styles.ring}
    >
      {inside}
    </LinearGradient>
  );
}

/**
 * The border has the colour of the background, which makes the dot look cut out of the picture.
 */
function OnlineDot() {
  const theme = useTheme();
  return <View style={[styles.online, { borderColor: theme.surface }]} />;
}

/**
 * Height and top margin add up to STORY_RAIL_HEIGHT: 98 + 10 = 108. Changing one without the other
 * would shift the start of the list. The plain box is as large as the ring, so the captions stay
 * on one line.
 */
const styles = StyleSheet.create({
  rail: {
    height: STORY_RAIL_HEIGHT - 10,
    marginTop: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  strip: { paddingHorizontal: 12, gap: 14 },
  cell: { width: 72, alignItems: 'center' },
  caption: { fontSize: 12, maxWidth: 70, marginTop: 3 },
  ring: { width: 68, height: 68, borderRadius: 34, alignItems: 'center', justifyContent: 'center' },
  inside: { width: 62, height: 62, borderRadius: 31, alignItems: 'center', justifyContent: 'center' },
  plain: { width: 68, height: 68, alignItems: 'center', justifyContent: 'center' },
  add: {
    position: 'absolute',
    right: 2,
    bottom: 2,
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    borderColor: palette.white,
    backgroundColor: palette.purple,
    alignItems: 'center',
    justifyContent: 'center',
  },
  online: {
    position: 'absolute',
    right: 2,
    bottom: 2,
    width: 16,
    height: 16,
    borderRadius: 8,
    borderWidth: 3,
    backgroundColor: palette.online,
  },
});
