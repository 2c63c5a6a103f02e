import Ionicons from '@expo/vector-icons/Ionicons';
import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { shortDate } from '@/components/chat/sharedMedia/sharedMediaRows';
import { Picture } from '@/components/ui/pictures/Picture';
import { a11yHint } from '@/lib/look/a11y';
import { theme as palette, useTheme } from '@/lib/look/theme';
import type { SharedMediaItem } from '@/queries/chat/sharedMedia';

/** One square of the grid of photos and videos. */
export const MediaTile = memo(
  function MediaTile(props: {
    item: SharedMediaItem;
    size: number;
    locked: boolean;
    onPress: (item: SharedMediaItem) => void;
    onLongPress: (item: SharedMediaItem) => void;
  }) {
    const { item, size, locked, onPress, onLongPress } = props;
    const theme = useTheme();
    const isVideo = item.media_type === 'video';
    return (
      <Pressable
        accessibilityRole="imagebutton"
        accessibilityLabel={`${isVideo ? 'Video' : 'Photo'}, ${shortDate(item.created_at)}`}
        accessibilityHint={a11yHint('Press and hold for more')}
        delayLongPress={350}
        onPress={() => onPress(item)}
        onLongPress={() => onLongPress(item)}
        style={[styles.tile, { width: size, height: size, backgroundColor: theme.surfaceMuted }]}
      >
        {isVideo ? (
          <View style={[StyleSheet.absoluteFill, styles.video]}>
            <Ionicons name="play-circle" size={38} color={palette.white} />
          </View>
        ) : (
          <Picture url={item.media_url} alt="" style={StyleSheet.absoluteFill} />
        )}
        {/* The picture itself is never touched, so that nothing offers to save it. */}
        {locked && <View style={StyleSheet.absoluteFill} />}
      </Pressable>
    );
  },
  (before, now) => before.item === now.item && before.size === now.size && before.locked === now.locked,
);

const styles = StyleSheet.create({
  tile: { overflow: 'hidden' },
  video: { alignItems: 'center', justifyContent: 'center', backgroundColor: palette.dark },
});
