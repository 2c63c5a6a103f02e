/*
 * Plays a sound inside its bubble and shows how far it has got. `useVoice` holds the playback for
 * this address and message; the bubble reads its state and hands taps back through `toggle` and
 * `changeSpeed`. The position becomes a share from 0 to 1, which a waveform or, by preference, a
 * plain line draws as its filled part. Both take up the same box, so the bubble keeps its size
 * either way.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useContext, useMemo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { filledBars, waveform } from '@/components/message/bubbles/waveform';
import { Unmirrored } from '@/components/ui/Unmirrored';
import { touch } from '@/lib/look/a11y';
import { useCardColors } from '@/lib/look/cardColors';
import { type, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { voiceClock } from '@/lib/time/mediaClock';
import { HoldContext } from './CardRow';
import { useVoice } from './useVoice';

/**
 * Also the width of the column, so the bars end where the foot below them ends.
 */
const WIDTH = 150;
const HEIGHT = 24;
const GAP = 2;

/** A voice message or another sound, played in place. */
export function AudioBubble(props: { uri: string; messageId: string; isMine: boolean }) {
  const { uri, messageId, isMine } = props;
  const theme = useTheme();
  const colors = useCardColors(isMine);
  const hold = useContext(HoldContext);
  // Only an explicit `false` turns the waveform off; an unset preference shows it.
  const showsWaveform = usePrefs().voice_show_waveform !== false;
  const voice = useVoice(uri, messageId);
  // An unknown or zero length gives 0 instead of a division by zero, and a position past the end
  // stays at 1. Position 6 of 24 gives 0.25.
  const progress = voice.length ? Math.min(1, voice.position / voice.length) : 0;
  const idle = isMine ? 'rgba(255,255,255,0.45)' : theme.scheme === 'dark' ? '#4B5563' : '#CBD5E1';
  const track = { progress, idle, filled: isMine ? '#FFFFFF' : theme.purple };
  // The clock tells the position while playing or when stopped partway, and the full length while
  // the sound rests at its start.
  return (
    <Unmirrored style={styles.row}>
      <Pressable
        {...hold}
        onPress={voice.toggle}
        hitSlop={touch(4)}
        accessibilityRole="button"
        accessibilityLabel={voice.playing ? 'Pause' : 'Play'}
        style={[styles.play, { backgroundColor: isMine ? '#FFFFFF' : theme.purple }]}
      >
        <Ionicons
          name={voice.playing ? 'pause' : 'play'}
          size={20}
          color={isMine ? theme.purple : '#FFFFFF'}
          style={!voice.playing && styles.playIcon}
        />
      </Pressable>
      <View style={styles.column}>
        {showsWaveform ? <Waveform uri={uri} {...track} /> : <Line {...track} />}
        <View style={styles.foot}>
          <Text style={[styles.time, { color: colors.muted }]}>
            {voiceClock(voice.playing || progress > 0 ? voice.position : voice.length)}
          </Text>
          <Pressable
            onPress={voice.changeSpeed}
            hitSlop={touch(6)}
            accessibilityRole="button"
            accessibilityLabel={`Speed ${voice.speed}×`}
            style={[styles.speed, { backgroundColor: colors.fill }]}
          >
            <Text style={[styles.speedText, { color: colors.text }]}>{`${voice.speed}×`}</Text>
          </Pressable>
        </View>
      </View>
    </Unmirrored>
  );
}

/**
 * `progress` must lie between 0 and 1: `Line` turns it straight into a percentage.
 */
interface Track {
  progress: number;
  filled: string;
  idle: string;
}

/** All bars are two lines of a drawing: a long chat holds many of them. */
function Waveform({ uri, progress, filled, idle }: Track & { uri: string }) {
  // The bars depend on the address alone, so a change of progress only cuts the finished list at
  // another place.
  const bars = useMemo(() => {
    const heights = waveform(uri);
    // There is one gap fewer than there are bars. With 38 bars each would be (150 - 2 * 37) / 38 =
    // 2 wide.
    const width = (WIDTH - GAP * (heights.length - 1)) / heights.length;
    const lines = heights.map((height, bar) => {
      // The round ends reach beyond the line by half its width.
      const x = (width / 2 + bar * (width + GAP)).toFixed(1);
      // Half of the straight part, without the round ends. Height 14 and width 2 give 6, so the
      // line runs from 6 to 18 and its ends make it 14 tall. A bar no taller than its width would
      // come out at zero or below; 0.1 keeps it as a dot.
      const half = Math.max(0.1, (height - width) / 2);
      return `M${x} ${(HEIGHT / 2 - half).toFixed(1)}V${(HEIGHT / 2 + half).toFixed(1)}`;
    });
    return { lines, width };
  }, [uri]);
  // The first `count` bars are filled and the rest idle, so each bar is in exactly one path. Each
  // piece starts with its own `M`, so joining them doesn't connect the bars.
  const count = filledBars(progress);
  const shape = { strokeWidth: bars.width, strokeLinecap: 'round' } as const;
  return (
    <Svg width={WIDTH} height={HEIGHT} aria-hidden>
      <Path d={bars.lines.slice(count).join('')} stroke={idle} {...shape} />
      <Path d={bars.lines.slice(0, count).join('')} stroke={filled} {...shape} />
    </Svg>
  );
}

function Line({ progress, filled, idle }: Track) {
  return (
    <View style={styles.lineBox}>
      <View style={[styles.line, { backgroundColor: idle }]}>
        <View style={[styles.line, { width: `${progress * 100}%`, backgroundColor: filled }]} />
      </View>
    </View>
  );
}

/**
 * `tabular-nums` gives all digits one width, so the clock doesn't jitter as it runs.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  play: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  // The triangle's weight lies left of its middle.
  playIcon: { marginLeft: 3 },
  column: { width: WIDTH, gap: 2 },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  time: { ...type.caption, fontVariant: ['tabular-nums'] },
  speed: { borderRadius: 9, paddingHorizontal: 7, paddingVertical: 1 },
  speedText: { fontSize: 11, lineHeight: 15, fontWeight: '700' },
  lineBox: { height: HEIGHT, justifyContent: 'center' },
  line: { height: 4, borderRadius: 2 },
});
