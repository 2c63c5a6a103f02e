/*
 * Draws one track of a playlist as a row with its number, a badge for its source and a menu. The
 * row keeps no playback state of its own: it compares its track with the player's current one, and
 * a press hands the track to the player, which starts it, pauses or resumes it, or opens its link.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, View } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { Row } from '@/components/ui/Row';
import type { IconName } from '@/lib/look/icons';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { dotted } from '@/lib/text/words';
import type { PlaylistTrackRow } from '@/queries/everyday/music';
import { type TrackSource, trackSource } from './tracks';
import type { PlaylistPlayer } from './usePlaylistPlayer';

/** The services keep their own colours. */
const SOURCES: Record<TrackSource | 'file', { icon: IconName; label: string; color?: string }> = {
  youtube: { icon: 'logo-youtube', label: 'YouTube', color: '#FF0000' },
  spotify: { icon: 'musical-note', label: 'Spotify', color: '#1DB954' },
  soundcloud: { icon: 'cloud', label: 'SoundCloud', color: '#FF5500' },
  web: { icon: 'link', label: 'Link' },
  file: { icon: 'play', label: 'Audio file' },
};

export function TrackRow(props: {
  track: PlaylistTrackRow;
  number: number;
  player: PlaylistPlayer;
  onMenu: () => void;
}) {
  const { track, number, player, onMenu } = props;
  const colors = useSurfaceColors();
  // The kind is asked first, because an uploaded file's address would otherwise count as 'web' and
  // be labelled 'Link'. Sources without a colour of their own, 'web' and 'file', fall back to the
  // accent.
  const {
    icon,
    label,
    color = colors.accent,
  } = SOURCES[track.kind === 'file' ? 'file' : trackSource(track.track_url)];
  // False for every row while nothing is current. A paused track stays current, so it keeps its
  // tint while the badge goes back from the pause sign to the source's icon.
  const isCurrent = player.current?.id === track.id;

  return (
    <Row
      oneLine
      title={track.title}
      subtitle={dotted(track.artist, label)}
      accessibilityLabel={`${track.title}${track.artist ? ` by ${track.artist}` : ''}, ${label}`}
      leading={
        <Line>
          <Words kind="muted" center style={styles.number}>
            {number}
          </Words>
          <View style={[styles.badge, { backgroundColor: colors.fill }]}>
            <Ionicons name={isCurrent && player.isPlaying ? 'pause' : icon} size={18} color={color} />
          </View>
        </Line>
      }
      onPress={() => player.play(track)}
      onLongPress={onMenu}
      actions={<IconButton icon="ellipsis-horizontal" label={`More for ${track.title}`} onPress={onMenu} />}
      style={isCurrent && { backgroundColor: colors.tint }}
    />
  );
}

/**
 * The least width keeps the badges of short numbers in line, and longer numbers can still grow.
 */
const styles = StyleSheet.create({
  number: { minWidth: 18 },
  badge: { width: 36, height: 36, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
