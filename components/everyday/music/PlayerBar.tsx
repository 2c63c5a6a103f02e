/*
 * The bar under a playlist that shows the current track, its progress and the controls. The track
 * comes from the player object, while the changing values come from the player's status store.
 * Buttons call straight back into the player, so the bar holds no playback state of its own.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { dotted } from '@/lib/text/words';
import { voiceClock } from '@/lib/time/mediaClock';
import type { PlaylistPlayer } from './usePlaylistPlayer';

export function PlayerBar({ player }: { player: PlaylistPlayer }) {
  const colors = useSurfaceColors();
  // Subscribes to the whole store, so the bar renders again whenever the position moves. It has to
  // stay above the early return, because hooks must run in the same order on each render.
  const { playing, loading, position, duration } = useStore(player.status);
  // Without a current track the bar takes up no space.
  if (!player.current) return null;
  const { title, artist } = player.current;

  // The duration can be 0 before it is known, and dividing by it would give NaN, so progress stays
  // at 0 until then. At position 30 of 120 the bar is filled to 0.25. While loading, a word
  // replaces the clock, as the times mean little yet.
  return (
    <View style={{ backgroundColor: colors.card }}>
      <ProgressBar
        label="Played"
        value={duration > 0 ? position / duration : 0}
        height={3}
        color={colors.button}
      />
      <Line gap="l" style={styles.bar}>
        <Column gap="xs" grow>
          <Words kind="title" numberOfLines={1}>
            {title}
          </Words>
          <Words kind="muted" numberOfLines={1}>
            {dotted(artist, loading ? 'Loading…' : `${voiceClock(position)} / ${voiceClock(duration)}`)}
          </Words>
        </Column>
        <IconButton
          icon={playing ? 'pause' : 'play'}
          label={playing ? 'Pause' : 'Play'}
          color={colors.onButton}
          onPress={player.toggle}
          style={[styles.play, { backgroundColor: colors.button }]}
        />
        <IconButton icon="close" label="Stop" onPress={player.stop} />
      </Line>
    </View>
  );
}

/**
 * Equal sides with a full radius make the play button a circle.
 */
const styles = StyleSheet.create({
  bar: { paddingHorizontal: space.l, paddingVertical: space.m },
  play: { width: 44, height: 44, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
