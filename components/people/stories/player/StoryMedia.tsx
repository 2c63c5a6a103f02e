/*
 * Shows the photo or video of a story, moves the shared progress value from 0 to 1 and calls
 * `onEnd` when it is over. A photo is timed by an animation on that value, while a video sets it
 * from the status reports of the player. Both stop while `paused` is true and carry on from where
 * they were. The end is remembered per mount, hence the new key for another showing.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { ownMedia } from '@/lib/media/ownMedia';
import { Video, type VideoHandle, type VideoStatus } from '@/platform/video';
import type { StoryRow } from '@/queries/people/stories';
import { clipState, photoTimeLeft } from './storyTime';

const BROKEN_STAYS_MS = 3000;

interface Props {
  story: StoryRow;
  /** Run from 0 to 1 while it plays. */
  progress: Animated.Value;
  paused: boolean;
  onEnd: () => void;
}

/** Plays one story once. To play it again it gets another key. */
export const StoryMedia = (props: Props) =>
  props.story.media_type === 'image' ? <StoryPhoto {...props} /> : <StoryVideo {...props} />;

function StoryPhoto({ story, progress, paused, onEnd }: Props) {
  // Calls the latest `onEnd` without making it a dependency, which would restart the animation on
  // each render of the parent.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (paused) return;
    // Stopping hands over the value reached, and from it comes the time left, so a photo resumed
    // halfway doesn't start its full time again.
    progress.stopAnimation((reached) => {
      const duration = photoTimeLeft(reached);
      Animated.timing(progress, {
        toValue: 1,
        duration,
        easing: Easing.linear,
        useNativeDriver: false,
      }).start(({ finished }) => finished && end());
    });
    // Stopping ends the animation with `finished` false, so a pause or an unmount doesn't count as
    // the end.
    return () => progress.stopAnimation();
  }, [progress, paused]);
  return (
    <Picture url={story.media_url} alt={story.caption ?? 'Story'} contentFit="contain" style={styles.media} />
  );
}

function StoryVideo({ story, progress, paused, onEnd }: Props) {
  const video = useRef<VideoHandle>(null);
  const hasEnded = useRef(false);
  const [isBroken, setBroken] = useState(false);
  // Clip times are stored in milliseconds and the player works in seconds: 30000 becomes 30. A
  // story without a clip starts at 0.
  const start = (story.clip_start_ms ?? 0) / 1000;

  function finish() {
    // The end can be reported by the player, by the clip's end time or by the timer for broken
    // videos. Only the first counts, or a story would be skipped.
    if (hasEnded.current) return;
    hasEnded.current = true;
    video.current?.pause();
    onEnd();
  }

  function follow(status: VideoStatus) {
    setBroken(!!status.failed);
    // A player that isn't ready yet forgets where it was sent.
    if (!status.loading && !status.failed && status.position < start - 0.5) video.current?.seek(start);
    const state = clipState(status, start, story.clip_end_ms === null ? null : story.clip_end_ms / 1000);
    if (state) progress.setValue(state.progress);
    if (state?.isOver) finish();
  }

  useEffect(() => {
    if (start > 0) video.current?.seek(start);
  }, [start]);

  useEffect(() => {
    // A video that has ended isn't started again when the pause is lifted.
    if (paused) video.current?.pause();
    else if (!hasEnded.current) video.current?.play();
  }, [paused]);

  const skip = useEffectEvent(finish);
  useEffect(() => {
    // A pause cancels the timer, and afterwards the full three seconds start anew. A status
    // without a failure cancels it too.
    if (!isBroken || paused) return;
    const timer = setTimeout(() => skip(), BROKEN_STAYS_MS);
    return () => clearTimeout(timer);
  }, [isBroken, paused]);

  return (
    <Video
      ref={video}
      uri={ownMedia(story.media_url)}
      fit="contain"
      statusEvery={0.2}
      onStatus={follow}
      onEnd={finish}
      style={styles.media}
    />
  );
}

const styles = StyleSheet.create({ media: { ...StyleSheet.absoluteFill, backgroundColor: 'transparent' } });
