/*
 * Draws a row of small tiles, one per draft, to select or remove a draft, with a tile at the end
 * for adding more. The parent owns the drafts and the selection, and the strip reports positions
 * in the list back to it. Labels count from 1, while the callbacks get the index from 0.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet } from 'react-native';
import { Strip } from '@/components/people/profile/Strip';
import { AddTile, Removable } from '@/components/people/profile/tiles';
import { Words } from '@/components/ui/display/Words';
import { Picture } from '@/components/ui/pictures/Picture';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { voiceClock } from '@/lib/time/mediaClock';
import { MAX_STORY_ITEMS, type StoryDraft } from './storyDraft';

/** All that was picked, in small. While it is `locked` nothing comes or goes. */
export function DraftStrip(props: {
  drafts: StoryDraft[];
  selected: number;
  /**
   * Takes away the remove handlers and the add tile, but a tile can still be selected. The add
   * tile is also gone once `MAX_STORY_ITEMS` drafts are there.
   */
  locked: boolean;
  onSelect: (index: number) => void;
  onRemove: (index: number) => void;
  onAdd: () => unknown;
}) {
  const { drafts, selected, locked, onSelect, onRemove, onAdd } = props;
  const colors = useSurfaceColors();
  return (
    <Strip>
      {drafts.map(({ key, asset }, index) => (
        <Removable
          key={key}
          label={`Remove ${index + 1}`}
          onRemove={locked ? undefined : () => onRemove(index)}
        >
          <Pressable
            accessibilityRole="radio"
            accessibilityLabel={`${asset.isVideo ? 'Video' : 'Photo'} ${index + 1}`}
            aria-checked={index === selected}
            onPress={() => onSelect(index)}
            style={[
              styles.tile,
              styles.item,
              { backgroundColor: colors.fill, borderColor: index === selected ? colors.text : 'transparent' },
            ]}
          >
            {asset.isVideo ? (
              <>
                <Ionicons name="videocam" size={20} color={colors.text} />
                {!!asset.durationMs && <Words kind="caption">{voiceClock(asset.durationMs / 1000)}</Words>}
              </>
            ) : (
              <Picture url={asset.uri} alt="" style={StyleSheet.absoluteFill} />
            )}
          </Pressable>
        </Removable>
      ))}
      {drafts.length < MAX_STORY_ITEMS && !locked && (
        <AddTile label="Add more" onPress={onAdd} style={styles.tile} />
      )}
    </Strip>
  );
}

/**
 * Each draft's border is 2 wide whether selected or not, and only its colour changes, so selecting
 * one doesn't shift its content. `tile` also sizes the add tile, which keeps the row even.
 */
const styles = StyleSheet.create({
  tile: { width: 64, height: 64, borderRadius: radius.s },
  item: { alignItems: 'center', justifyContent: 'flex-end', borderWidth: 2, overflow: 'hidden' },
});
