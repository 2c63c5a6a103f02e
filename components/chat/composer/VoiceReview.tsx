/*
 * Plays a finished recording from its local `uri`, with a button, a progress bar and a clock. The
 * player reports through `onStatus`, and everything shown is worked out from the last report.
 * Until one arrives, the length comes from the note itself.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { type, useTheme } from '@/lib/look/theme';
import { voiceClock } from '@/lib/time/mediaClock';
import { createPlayer, type PlaybackStatus, type Player } from '@/platform/audio';
import type { RecordedNote } from './voiceNote';

/** Some players stop a little before the end. */
const END_SECONDS = 0.15;

/** Hears a recording before it is sent. */
export function VoiceReview({ note: { uri, seconds } }: { note: RecordedNote }) {
  const theme = useTheme();
  const [player, setPlayer] = useState<Player | null>(null);
  const [status, setStatus] = useState<PlaybackStatus | null>(null);

  // Another `uri` gets a new player, and the old one is removed first.
  useEffect(() => {
    const created = createPlayer(uri, { onStatus: setStatus });
    setPlayer(created);
    return () => created.remove();
  }, [uri]);

  const playing = !!status?.playing;
  // `||` also passes over a duration of 0: a note of 7 seconds then counts as 7, which keeps the
  // division for the bar's width from being by zero.
  const length = status?.duration || seconds;
  const position = Math.min(status?.position ?? 0, length);
  // With a length of 7, a player that stopped at 6.9 has ended, since the border is 6.85.
  const ended = !playing && position >= length - END_SECONDS;
  const toggle = () => {
    if (playing) return player?.pause();
    // From the end, playing starts over; after a pause it goes on from where it was.
    if (ended) player?.seek(0);
    player?.play();
  };

  return (
    <>
      <IconButton
        icon={playing ? 'pause-circle' : 'play-circle'}
        label={playing ? 'Pause' : 'Play your recording'}
        size={36}
        color={theme.purple}
        onPress={toggle}
      />
      <View style={[styles.track, { backgroundColor: theme.divider }]}>
        <View
          style={[
            styles.done,
            { backgroundColor: theme.purple, width: `${Math.round((position / length) * 100)}%` },
          ]}
        />
      </View>
      <Text style={[styles.time, { color: theme.textMuted }]}>
        {voiceClock(Math.round(playing || position > 0 ? position : length))}
      </Text>
    </>
  );
}

const styles = StyleSheet.create({
  track: { flex: 1, height: 4, borderRadius: 2, overflow: 'hidden', marginHorizontal: 4 },
  done: { height: 4 },
  time: { ...type.small, fontVariant: ['tabular-nums'], minWidth: 38, textAlign: 'right', marginRight: 4 },
});
