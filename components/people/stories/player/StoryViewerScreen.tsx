/*
 * Loads one person's active stories and plays them in turn, with header, stickers and footer
 * around the media. `StoryViewerScreen` owns the list and leaves when it is empty; `Player` owns
 * the position, the typed texts and the reasons to pause. Each move to a story makes a new
 * "showing", a string that keys the media, creates a fresh progress value and outdates an earlier
 * hold. When the media reports its end, `forward` moves on or leaves after the last story.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { router, useIsFocused } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { Animated, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SCRIM } from '@/components/people/profile/tiles';
import { useLeave } from '@/components/people/stories/useLeave';
import { IconButton } from '@/components/ui/IconButton';
import { Waiting } from '@/components/ui/load/Loaded';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { useDockSession } from '@/lib/calls/callDock';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { DarkTheme, radius, space, theme, type } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { useUserStore } from '@/lib/user/userStore';
import type { UserBrief } from '@/queries/people/people';
import { getActiveStories, type StoryRow, viewStory, withdrawStory } from '@/queries/people/stories';
import { getStoryExtras } from '@/queries/people/storyStickers';
import { incomingCall } from '@/services/calls/incomingCalls';
import { ReplyBar, ViewsBar } from './StoryFooter';
import { ProgressBars, StoryHeader } from './StoryHeader';
import { StoryMedia } from './StoryMedia';
import { StoryPoll, StoryQuestion } from './StoryStickers';

/** The stories of one person, one after the other. It closes when there are none, or none left. */
export function StoryViewerScreen({ userId }: { userId: string }) {
  const me = useMyUserId() ?? '';
  const leave = useLeave();
  // No group becomes `null`, to tell it from `undefined`, which means there is no data yet. Only
  // the former may close the screen.
  const group = useLoadOnce(
    ['stories', me, userId],
    async () => (await getActiveStories(me, userId))[0] ?? null,
  );
  const isEmpty = group.data !== undefined && !group.data?.stories.length;

  const close = useEffectEvent(leave);
  useEffect(() => {
    if (isEmpty) close();
  }, [isEmpty]);

  // Takes the story out of the loaded list without fetching again. When it was the last one,
  // `isEmpty` turns true and the effect above closes the screen.
  const drop = (id: string) =>
    group.change((now) => now && { ...now, stories: now.stories.filter((story) => story.id !== id) });

  return (
    <DarkTheme>
      <StatusBar style="light" />
      <Screen top>
        {group.data && !isEmpty ? (
          <Player
            key={userId}
            me={me}
            author={group.data.user}
            stories={group.data.stories}
            onDeleted={drop}
          />
        ) : (
          <>
            <IconButton
              icon="close"
              label="Close"
              size={28}
              color={theme.white}
              onPress={leave}
              style={styles.close}
            />
            <Waiting load={group} failure="Could not load these stories" />
          </>
        )}
      </Screen>
    </DarkTheme>
  );
}

/** Neither another screen nor a call lies over this one. */
function useIsInView(): boolean {
  const { session, minimized } = useDockSession();
  const ringing = useUserStore(incomingCall);
  // A ringing call stops the story, and so does an open one unless it is minimized.
  return useIsFocused() && !ringing && (!session || minimized);
}

function Player(props: {
  me: string;
  author: UserBrief;
  stories: StoryRow[];
  onDeleted: (id: string) => void;
}) {
  const { me, author, stories, onDeleted } = props;
  const leave = useLeave();
  const isInView = useIsInView();
  const { write } = useWrite();
  const extras = useLoadOnce(['story-extras'], () =>
    getStoryExtras(
      stories.map(({ id }) => id),
      me,
    ),
  );
  // `wanted` is the position asked for, which may lie past the end after a deletion. `turn` grows
  // with each move, so that the same story can be shown again from its start.
  const [{ wanted, turn }, setPlace] = useState({ wanted: 0, turn: 0 });
  // One text for all the stories: a reply left unsent also pauses the next story. Answers are kept
  // per story and pause only their own.
  const [reply, setReply] = useState('');
  /** What is typed into each question, by story. */
  const [answers, setAnswers] = useState<Record<string, string>>({});
  const [answered, setAnswered] = useState<string[]>([]);
  /** The showing that somebody stopped; the next one runs again. */
  const [held, setHeld] = useState<string | null>(null);

  // After deleting the second of three, index 1 shows what was the third. After deleting the
  // third, 2 is cut to 1 and the story before it appears.
  const index = Math.min(wanted, stories.length - 1);
  // There is always a story here, because the parent renders the player only for a list that isn't
  // empty.
  const story = stories[index]!;
  const showing = `${story.id} ${turn}`;
  // A new value for each showing puts the running bar back at 0. An animation still ending on the
  // old value can't move the new one.
  const progress = useMemo(() => new Animated.Value(0), [showing]);
  const isMine = author.id === me;
  const poll = extras.data?.polls[story.id];
  const question = extras.data?.questions[story.id];
  const answer = answers[story.id] ?? '';

  // A view that isn't counted leaves the ring coloured, and no more.
  useEffect(() => {
    // Depends on the story and not on `turn`, so replaying doesn't record another view. The count
    // is reloaded only once the view has been recorded.
    viewStory(me, story.id).then(() => reloadAll(['story-view-count', story.id]));
  }, [me, story.id]);

  // Going back from the first story asks for -1, which becomes 0 with a new `turn`: the first
  // story starts over.
  const goTo = (place: number) => setPlace({ wanted: Math.max(0, place), turn: turn + 1 });
  const forward = () => (index + 1 < stories.length ? goTo(index + 1) : leave());
  // Remembers which showing was stopped rather than a plain yes or no. Moving on changes
  // `showing`, so the next story runs without anybody releasing the hold.
  const hold = (stop: boolean) => setHeld(stop ? showing : null);
  const openViewers = () =>
    router.push({ pathname: '/(app)/story-viewers/[storyId]', params: { storyId: story.id } });
  // `onViewers` is what tells the stickers that the story is mine. For others it stays undefined,
  // and they can vote and answer.
  const sticker = { me, onHold: hold, onViewers: isMine ? openViewers : undefined };

  async function remove() {
    // Or another story would show behind the question, or the player close under it.
    hold(true);
    const sure = await confirmDestructive('Delete story', 'This cannot be undone.');
    // The story leaves the list only once it has been withdrawn. After a refusal or an error it
    // stays, and the line below lets it play on.
    if (sure && (await write('Could not delete', () => withdrawStory(story.id)))) onDeleted(story.id);
    hold(false);
  }

  // The media pauses for any of three reasons: this showing is held, something lies over the
  // screen, or there is unsent text. Typed text pauses by itself, so clearing it lets the story go
  // on unless a hold is in place.
  return (
    <View style={styles.stage}>
      <StoryMedia
        key={showing}
        story={story}
        progress={progress}
        paused={held === showing || !isInView || (reply + answer).trim() !== ''}
        onEnd={forward}
      />
      <LinearGradient colors={[SCRIM, 'transparent']}>
        <ProgressBars count={stories.length} index={index} progress={progress} />
        <StoryHeader
          author={author}
          story={story}
          forCloseFriends={extras.data?.audience[story.id] === 'close_friends'}
          onDelete={isMine ? remove : undefined}
          onClose={leave}
        />
      </LinearGradient>
      <View style={styles.zones}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Previous story"
          onPress={() => goTo(index - 1)}
          style={styles.back}
        />
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Next story"
          onPress={forward}
          style={styles.forward}
        />
        <StickerLayer key={story.id}>
          {poll && (
            <StoryPoll
              {...sticker}
              poll={poll}
              myVote={extras.data?.myVotes[poll.id]}
              onVoted={(option) =>
                extras.change((now) => ({ ...now, myVotes: { ...now.myVotes, [poll.id]: option } }))
              }
            />
          )}
          {question && (
            <StoryQuestion
              {...sticker}
              question={question}
              text={answer}
              onChange={(text) => setAnswers((now) => ({ ...now, [story.id]: text }))}
              answered={answered.includes(question.id)}
              onAnswered={() => setAnswered((ids) => [...ids, question.id])}
            />
          )}
        </StickerLayer>
      </View>
      {!!story.caption && <Text style={styles.caption}>{story.caption}</Text>}
      {isMine ? (
        <ViewsBar storyId={story.id} onPress={openViewers} />
      ) : (
        <ReplyBar
          me={me}
          author={author}
          story={story}
          text={reply}
          onChange={setReply}
          onFocus={() => hold(true)}
          onDone={leave}
        />
      )}
    </View>
  );
}

/** On a small screen, or above the keyboard, the stickers move up and then scroll. */
const StickerLayer = ({ children }: { children: ReactNode }) => (
  <View style={styles.layer}>
    <View style={styles.headroom} />
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={styles.scroller}
      contentContainerStyle={styles.stickers}
    >
      {children}
    </ScrollView>
  </View>
);

/**
 * The sticker layer covers the two tap zones, and `box-none` lets taps beside the stickers through
 * to them. The headroom above the stickers has a huge `flexShrink`, so when height is short it
 * gives way first, and only then does the scroller shrink and scroll. The zones split the width 35
 * to 65 in favour of going forward.
 */
const styles = StyleSheet.create({
  close: { alignSelf: 'flex-end', margin: space.m },
  stage: { flex: 1 },
  zones: { flex: 1, flexDirection: 'row' },
  back: { flex: 35 },
  forward: { flex: 65 },
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    paddingBottom: space.s,
    pointerEvents: 'box-none',
  },
  headroom: { height: 48, flexShrink: 1000, pointerEvents: 'none' },
  scroller: { flexGrow: 0 },
  stickers: { gap: space.m },
  caption: {
    ...type.body,
    alignSelf: 'center',
    marginHorizontal: space.l,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.m,
    overflow: 'hidden',
    textAlign: 'center',
    color: theme.white,
    backgroundColor: SCRIM,
  },
});
