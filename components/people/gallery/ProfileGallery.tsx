/*
 * Renders the gallery of a profile: kept stories read page by page, and profile photos handed in
 * by the caller. The chosen tab and the fold live in one state, and together with what exists they
 * decide which tiles are built, how many are shown and what the button below does. Owners also get
 * a hint and a long-press menu, which works on the same paged load, so hiding or deleting a story
 * changes this grid directly. Without anything to show, the whole section vanishes.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { openPhotos } from '@/components/people/profile/personLinks';
import { Button } from '@/components/ui/Button';
import { Column } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { type Pages, usePages } from '@/components/ui/load/usePages';
import { Picture } from '@/components/ui/pictures/Picture';
import { FieldLabel } from '@/components/ui/TextField';
import { viewerRoute } from '@/lib/media/viewerRoute';
import {
  GALLERY_PAGE_SIZE,
  type GalleryStoryRow,
  getShowStoryGallery,
  listStoryGallery,
} from '@/queries/people/gallery';
import { dayLabel } from './dayLabel';
import { galleryTile, StoryTile } from './StoryTile';
import { useStoryOptions } from './useStoryOptions';

/**
 * Three full rows, as the grid is three cells wide.
 */
const FOLDED = 9;
/**
 * `as const` keeps the keys as literals, so the `key` that reaches `onChange` can be typed as one
 * of the two.
 */
const TABS = [
  { key: 'stories', label: 'Stories' },
  { key: 'photos', label: 'Profile photos' },
] as const;

interface Props {
  userId: string;
  /**
   * Decides on the hint, the long-press menu and whether the download permission of a story is
   * ignored.
   */
  isOwner: boolean;
  /** Addresses of the profile photos. */
  photos?: string[];
  /**
   * Goes in front of the date in the viewer's title; without it the date stands alone.
   */
  name?: string;
  /** In the form it stands also while it is empty, to say what will come. */
  variant?: 'profile' | 'form';
}

/** The stories that somebody keeps on their profile, and their profile photos. */
export function ProfileGallery({ userId, isOwner, photos = [], name, variant = 'profile' }: Props) {
  // Each page continues from the `created_at` of the last row so far; the first call has no such
  // row and passes undefined.
  const kept = usePages(
    ['gallery', userId],
    (last?: GalleryStoryRow) => listStoryGallery(userId, last?.created_at),
    GALLERY_PAGE_SIZE,
  );
  const showOptions = useStoryOptions(kept);
  // Tab and fold are set together, so changing the tab always folds the grid again.
  const [{ tab, unfolded }, setView] = useState({ tab: 'stories', unfolded: false });
  const stories = kept.data ?? [];
  // Only a failure with no stories in hand counts, so an error that comes while rows are there
  // leaves them on screen without a notice.
  const hasFailed = !kept.data && !!kept.error;
  // While the first page loads and there are no photos, both variants render nothing; the form
  // appears once the answer is in, even an empty one. This return has to stay below the hooks,
  // which must run on every render.
  if (!stories.length && !photos.length && !hasFailed && !(variant === 'form' && kept.data)) return null;

  // Without stories the photos show even though `tab` still says 'stories'. This value, not `tab`,
  // is therefore what the rest of the render goes by.
  const showsPhotos = photos.length > 0 && (tab === 'photos' || !stories.length);
  // The last argument is true just for somebody else's story whose `allow_download` is off; owners
  // are not held to that setting.
  const view = (story: GalleryStoryRow) =>
    router.push(
      viewerRoute(
        {
          uri: story.media_url,
          type: story.media_type === 'video' ? 'video' : 'image',
          title: [name, dayLabel(story.created_at)].filter(Boolean).join(' · '),
        },
        !isOwner && !story.allow_download,
      ),
    );
  // Each tile gets its key here, and the grid below reads `tile.key` again for the cell wrapped
  // around it. `index` is the position in the full `photos` array, so a tap opens the right photo
  // whether the grid is folded or not.
  const tiles = showsPhotos
    ? photos.map((url, index) => (
        <Pressable
          key={url}
          accessibilityRole="button"
          accessibilityLabel="Profile photo"
          onPress={() => openPhotos(photos, index)}
        >
          <Picture url={url} alt="" style={galleryTile} />
        </Pressable>
      ))
    : stories.map((story) => (
        <StoryTile
          key={story.id}
          story={story}
          onPress={() => view(story)}
          onOptions={isOwner ? () => showOptions(story) : undefined}
        />
      ));

  // With 14 stories and no further page, 9 tiles show above "Show all (14)". The button also
  // stands under fewer tiles as long as more pages remain, or those stories could not be reached.
  // Photos arrive complete, so they never get `more`.
  return (
    <View>
      {variant === 'form' ? <FieldLabel text="Gallery" /> : <SectionLabel>Gallery</SectionLabel>}
      <Column gap="s">
        {stories.length > 0 && photos.length > 0 && (
          <Tabs
            tabs={TABS}
            value={showsPhotos ? 'photos' : 'stories'}
            onChange={(key) => setView({ tab: key, unfolded: false })}
          />
        )}
        {hasFailed && (
          <Notice tone="muted" text="Could not load the stories." action="Try again" onAction={kept.reload} />
        )}
        {isOwner && !showsPhotos && !hasFailed && <OwnerHint me={userId} hasStories={stories.length > 0} />}
        <View style={styles.grid}>
          {(unfolded ? tiles : tiles.slice(0, FOLDED)).map((tile) => (
            <View key={tile.key} style={styles.cell}>
              {tile}
            </View>
          ))}
        </View>
        {(tiles.length > FOLDED || (!showsPhotos && kept.more.isThere)) && (
          <MoreButton
            count={tiles.length}
            unfolded={unfolded}
            more={!showsPhotos && kept.more.isThere ? kept.more : undefined}
            onToggle={() => setView({ tab, unfolded: !unfolded })}
          />
        )}
      </Column>
    </View>
  );
}

function OwnerHint({ me, hasStories }: { me: string; hasStories: boolean }) {
  // Compared with false on purpose: while the setting is loading or could not be read the value is
  // undefined, and the hint must not claim that the gallery is private.
  const isPrivate = useLoad(['gallery-shown', me], () => getShowStoryGallery(me)).data === false;
  return (
    <Words kind="muted">
      {isPrivate
        ? 'Only you can see these. Turn on Show my past stories on my profile in Settings → Privacy to share them.'
        : hasStories
          ? 'Your stories with a photo or video stay here after they expire, for the same people who could see them. Press and hold for options.'
          : 'Your stories with a photo or video will stay here after they expire.'}
    </Words>
  );
}

/** `more` is there while further pages are. */
function MoreButton(props: {
  count: number;
  unfolded: boolean;
  more?: Pages<unknown>['more'];
  onToggle: () => void;
}) {
  const { count, unfolded, more, onToggle } = props;
  // Once unfolded, the button reads one page after another, and "Show less" appears only when none
  // remain.
  if (unfolded && more)
    return <Button small kind="link" label="Show more" busy={more.isReading} onPress={more.ask} />;
  // While pages remain the count covers just what has been read, so the label leaves the number
  // out.
  return (
    <Button
      small
      kind="link"
      label={unfolded ? 'Show less' : more ? 'Show all' : `Show all (${count})`}
      onPress={onToggle}
    />
  );
}

/**
 * Each cell's padding of 2 makes gaps of 4 between tiles, and the negative margin takes the outer
 * 2 back so the grid lines up with what is around it. A width of 33.33% keeps three cells just
 * under the full row, so the third doesn't wrap.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', margin: -2 },
  cell: { width: '33.33%', padding: 2 },
});
