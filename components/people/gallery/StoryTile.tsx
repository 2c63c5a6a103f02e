/*
 * Draws one square of the story grid with corner badges for its state, and describes the same
 * state in words for screen readers. The presence of `onOptions` is what marks the viewer as the
 * owner.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { CLOSE_FRIENDS_GREEN, CornerBadge } from '@/components/people/profile/tiles';
import { Picture } from '@/components/ui/pictures/Picture';
import { a11yHint } from '@/lib/look/a11y';
import { radius } from '@/lib/look/theme';
import type { GalleryStoryRow } from '@/queries/people/gallery';
import { dayLabel } from './dayLabel';

/** A kept story in the grid. Only its owner has `onOptions`, and learns whom it was for. */
export function StoryTile(props: {
  story: GalleryStoryRow;
  onPress: () => unknown;
  onOptions?: () => unknown;
}) {
  const { story, onPress, onOptions } = props;
  const isVideo = story.media_type === 'video';
  // For anybody but the owner this stays false even if the row carries the audience, so neither
  // badge nor label gives it away.
  const isClose = !!onOptions && story.audience === 'close_friends';
  // False entries and an empty date are filtered out before joining, giving for example "Video
  // story, 5 Mar, close friends".
  const label = [
    `${isVideo ? 'Video' : 'Photo'} story`,
    dayLabel(story.created_at),
    story.gallery_hidden && 'hidden from your profile',
    isClose && 'close friends',
  ];
  // A video's address is not a picture, so it gets an icon in place of an image. The badges sit
  // outside the faded view and keep their full strength on a hidden story, each in its own corner
  // so that all three can show together.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label.filter(Boolean).join(', ')}
      accessibilityHint={a11yHint(onOptions ? 'Opens it. Press and hold for options' : 'Opens it')}
      delayLongPress={350}
      onPress={onPress}
      onLongPress={onOptions}
    >
      <View style={story.gallery_hidden && styles.hidden}>
        <Picture
          url={isVideo ? null : story.media_url}
          icon={isVideo ? 'videocam-outline' : undefined}
          alt=""
          style={galleryTile}
        />
      </View>
      {isVideo && <CornerBadge icon="play" style={styles.play} />}
      {isClose && <CornerBadge icon="star" color={CLOSE_FRIENDS_GREEN} style={styles.close} />}
      {story.gallery_hidden && <CornerBadge icon="eye-off" style={styles.eye} />}
    </Pressable>
  );
}

/**
 * Shared with the profile photos, so both tabs have the same tiles; the height follows from the
 * cell's width.
 */
export const galleryTile = { width: '100%', aspectRatio: 1, borderRadius: radius.s } as const;

const styles = StyleSheet.create({
  hidden: { opacity: 0.45 },
  play: { top: 6, right: 6 },
  close: { bottom: 6, left: 6 },
  eye: { bottom: 6, right: 6 },
});
