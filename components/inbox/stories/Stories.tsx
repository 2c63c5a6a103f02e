/*
 * Shows stories and online people in two sizes: the full rail above the chats and a small stack in
 * the header. Both draw from useStories, which gathers its data from the inbox store and keeps its
 * result stable, so the memoized elements are rebuilt only when something they show has changed.
 * Presses read the store again at that moment.
 */
import { useMemo, useRef } from 'react';
import { Pressable } from 'react-native';
import { isSame, onlinePeople, partnerOf, type RailPerson } from '@/components/inbox/open/inboxModel';
import { useInbox, useInboxStore } from '@/components/inbox/open/inboxStore';
import { confirmAction } from '@/lib/feedback/dialogs';
import { useTheme } from '@/lib/look/theme';
import { MovingView, type SharedNumber, useAnimatedStyle } from '@/platform/motion';
import type { InboxItem } from '@/queries/chat/conversations';
import { STORY_RAIL_HEIGHT, StoryRail } from './StoryRail';
import { StoryStack } from './StoryStack';

/** What rail and stack show alike. Messages that change nothing of it give the same list. */
function useStories() {
  const rows = useInbox((inbox) => inbox.main.rows);
  const online = useInbox((inbox) => inbox.online);
  const me = useInbox((inbox) => inbox.me);
  const groups = useInbox((inbox) => inbox.stories);
  const profile = useInbox((inbox) => inbox.profile);
  // Holds the last list handed out. Rows change with each new message; if the people come out the
  // same, the old array is returned and the memo below keeps its object too.
  const shown = useRef<RailPerson[]>([]);
  const people = useMemo(() => {
    const next = onlinePeople(rows, online, me);
    if (!isSame(next, shown.current)) shown.current = next;
    return shown.current;
  }, [rows, online, me]);
  return useMemo(
    () => ({
      groups,
      online: people,
      currentUserId: me,
      myAvatarUrl: profile?.avatar_url ?? null,
      myDisplayName: profile?.display_name ?? null,
    }),
    [groups, people, me, profile],
  );
}

/** The stories above the chats, with the people who are online. */
export function Stories({ onOpenChat }: { onOpenChat: (item: InboxItem) => void }) {
  const inbox = useInboxStore();
  const stories = useStories();

  const openChatWith = (userId: string) => {
    const { main, me } = inbox.getState();
    // Searches the main list for the chat whose partner is this person. Without such a row the
    // press does nothing.
    const item = main.rows.find((row) => partnerOf(row, me)?.user_id === userId);
    if (item) onOpenChat(item);
  };
  // Changes the store alone: the groups are copied with hasUnviewed off, and nothing is sent from
  // here.
  const markSeen = () =>
    inbox.setState(({ stories: groups }) => ({
      stories: groups.map((group) => ({ ...group, hasUnviewed: false })),
    }));
  const askToMarkSeen = async () => {
    const isSure = await confirmAction({ title: 'Mark all stories as seen?', action: 'Mark all seen' });
    if (isSure) markSeen();
  };

  // The handlers kept from an earlier render read rows and user id through getState, so they find
  // chats that arrived since.
  return useMemo(
    () => (
      <Pressable
        accessible={false}
        tabIndex={-1}
        delayLongPress={500}
        onLongPress={stories.groups.length ? askToMarkSeen : undefined}
      >
        <StoryRail
          {...stories}
          onLongPress={askToMarkSeen}
          online={stories.online.map((person) => ({ ...person, onPress: () => openChatWith(person.id) }))}
        />
      </Pressable>
    ),
    [stories],
  );
}

/** The same in small, in the top bar. It fades in while the rail leaves. */
export function HeaderStories({ offset, onPress }: { offset: SharedNumber; onPress: () => void }) {
  const stories = useStories();
  const { surface } = useTheme();
  // Stays at 0 for the first half of the rail's height and then rises to 1. With a height of 108,
  // an offset of 54 gives 0, 81 gives 0.5 and 108 gives 1; the clamp holds the ends when the list
  // is pulled down or scrolled further.
  const fading = useAnimatedStyle(() => ({
    opacity: Math.min(1, Math.max(0, (2 * offset.value) / STORY_RAIL_HEIGHT - 1)),
  }));
  return useMemo(
    () => (
      <MovingView style={fading}>
        <StoryStack {...stories} gapColor={surface} onPress={onPress} />
      </MovingView>
    ),
    [stories, surface, onPress, fading],
  );
}
