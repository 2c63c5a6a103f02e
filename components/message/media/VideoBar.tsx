/*
 * Draws the controls under a video and passes each press or drag on to `VideoControls`. Nothing
 * about playback is kept here: the controls change their store, and the parts redraw from it.
 * `VideoBar` and `Speeds` pick single fields, while `Track` follows the whole store, since the
 * position moves all the time. While a drag lasts, `scrub` takes the place of the position in both
 * the track and the elapsed time.
 */
import { useRef } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { IconButton } from '@/components/ui/IconButton';
import { touch } from '@/lib/look/a11y';
import { radius, type } from '@/lib/look/theme';
import { videoClock } from '@/lib/time/mediaClock';
import { SPEEDS, type VideoControls } from './videoControls';

/** Below the video: play, times, the track to seek on, speed and sound. */
export function VideoBar({ controls }: { controls: VideoControls }) {
  const insets = useSafeAreaInsets();
  const { store } = controls;
  // Each field is selected on its own, so a change of position alone doesn't redraw the bar and
  // its buttons.
  const playing = useStore(store, (video) => video.playing);
  const speed = useStore(store, (video) => video.speed);
  const showsSpeeds = useStore(store, (video) => video.showsSpeeds);
  const muted = useStore(store, (video) => video.muted);
  // The speed button is highlighted while the choices are open, and also after they close if the
  // speed isn't 1, so an unusual speed stays noticeable.
  const isSpecial = speed !== 1 || showsSpeeds;
  return (
    <View style={{ marginBottom: insets.bottom + 12 }}>
      {showsSpeeds && <Speeds controls={controls} />}
      <View style={styles.bar}>
        <IconButton
          color="#FFFFFF"
          icon={playing ? 'pause' : 'play'}
          label={playing ? 'Pause' : 'Play'}
          onPress={controls.togglePlay}
        />
        <Track controls={controls} />
        <Pressable
          onPress={controls.toggleSpeeds}
          hitSlop={touch(8)}
          accessibilityRole="button"
          accessibilityLabel={`Playback speed ${speed}×`}
          aria-expanded={showsSpeeds}
          style={[styles.speed, isSpecial && styles.chosen]}
        >
          <Text style={[styles.text, isSpecial && styles.chosenText]}>{`${speed}×`}</Text>
        </Pressable>
        <IconButton
          color="#FFFFFF"
          icon={muted ? 'volume-mute' : 'volume-high'}
          label={muted ? 'Turn sound on' : 'Mute'}
          onPress={controls.toggleMute}
        />
      </View>
    </View>
  );
}

function Speeds({ controls }: { controls: VideoControls }) {
  const speed = useStore(controls.store, (video) => video.speed);
  return (
    <View style={styles.speeds} accessibilityRole="radiogroup" accessibilityLabel="Playback speed">
      <Text style={styles.text}>Speed</Text>
      {SPEEDS.map((choice) => (
        <Pressable
          key={choice}
          onPress={() => controls.setSpeed(choice)}
          accessibilityRole="radio"
          accessibilityLabel={`${choice}× speed`}
          aria-checked={choice === speed}
          style={[styles.speed, styles.chip, choice === speed && styles.chosen]}
        >
          <Text style={[styles.text, choice === speed && styles.chosenText]}>
            {choice === 1 ? 'Normal' : `${choice}×`}
          </Text>
        </Pressable>
      ))}
    </View>
  );
}

/** Both times with the track between them: the only part that is drawn again while the video runs. */
function Track({ controls }: { controls: VideoControls }) {
  // `scrub` is null unless a drag is going on, and otherwise the fraction of the track that the
  // drag has reached.
  const { position, duration, scrub } = useStore(controls.store);
  // One object for the life of the component, changed in place without a redraw. The width starts
  // at 1, so a touch before the first layout doesn't divide by zero.
  const track = useRef({ width: 1, from: 0, pageX: 0 }).current;
  // At second 30 of 120 this is 0.25. A duration of 0, as long as none is known, gives 0 instead
  // of NaN, and a position past the end stays at 1. The test is for null, so a drag to the very
  // start, 0, still counts.
  const fraction = scrub ?? (duration ? Math.min(1, position / duration) : 0);
  // Dragging to 0.5 of a video of 120 seconds shows the time of second 60 before anything is
  // released.
  const elapsed = videoClock(scrub === null ? position : scrub * duration);
  // The thumb grows during a drag. Its negative margin is half its size, 7 or 9, so its centre
  // stays on the fraction.
  const size = scrub === null ? 14 : 18;

  // `locationX` counts from the left edge of the track, because the rail and thumb inside it take
  // no touches. The page position is kept as the origin for the moves that follow.
  const begin = ({ nativeEvent }: GestureResponderEvent) => {
    track.from = nativeEvent.locationX;
    track.pageX = nativeEvent.pageX;
    controls.scrubTo(track.from / track.width);
  };
  // Adds the distance moved on the page to the starting point, so the drag goes on when the finger
  // slides off the track. On a track 200 wide, a touch at 50 gives 0.25, and 30 further right
  // gives 80 / 200 = 0.4.
  const move = ({ nativeEvent }: GestureResponderEvent) =>
    controls.scrubTo((track.from + nativeEvent.pageX - track.pageX) / track.width);
  // A browser has no such actions; its sliders listen to the arrow keys.
  const onKeyDown = ({ key }: { key: string }) => {
    // One key press is one `skip` step, the same as the increment and decrement actions of a
    // screen reader.
    if (key === 'ArrowLeft' || key === 'ArrowRight') controls.skip(key === 'ArrowLeft' ? -1 : 1);
  };

  // Refusing termination requests keeps a parent view from taking over a drag halfway. Letting go
  // ends the scrub with true; a touch taken away regardless ends it with false. `onKeyDown` is
  // spread in as a plain object because the props of `View` don't declare it.
  return (
    <>
      <Text style={[styles.text, styles.time]}>{elapsed}</Text>
      <View
        style={styles.track}
        onLayout={({ nativeEvent }) => {
          // A layout of width 0 counts as 1, again for the division.
          track.width = nativeEvent.layout.width || 1;
        }}
        onStartShouldSetResponder={() => true}
        onMoveShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={begin}
        onResponderMove={move}
        onResponderRelease={() => controls.endScrub(true)}
        onResponderTerminate={() => controls.endScrub(false)}
        accessible
        tabIndex={0}
        {...({ onKeyDown } as object)}
        accessibilityRole="adjustable"
        accessibilityLabel="Seek"
        aria-valuetext={`${elapsed} of ${videoClock(duration)}`}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) =>
          controls.skip(nativeEvent.actionName === 'increment' ? 1 : -1)
        }
      >
        <View style={styles.rail}>
          <View style={[styles.filled, { width: `${fraction * 100}%` }]} />
        </View>
        <View
          style={[
            styles.thumb,
            { left: `${fraction * 100}%`, width: size, height: size, marginLeft: -size / 2 },
          ]}
        />
      </View>
      <Text style={[styles.text, styles.time]}>{videoClock(duration)}</Text>
    </>
  );
}

/**
 * The track is 32 high around a rail of 4, which makes it easier to hit. `pointerEvents: 'none'`
 * on rail and thumb is what keeps `locationX` relative to the track. Digits of equal width keep
 * the times from shifting the track while they run. The thumb's radius of 9 is half its larger
 * size, so it is round at both sizes.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: 12,
    borderRadius: radius.m,
    paddingHorizontal: 14,
    paddingVertical: 8,
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  text: { ...type.small, fontWeight: '600', color: '#FFFFFF' },
  time: { fontVariant: ['tabular-nums'] },
  speed: { borderRadius: 10, paddingHorizontal: 8, paddingVertical: 3 },
  chosen: { backgroundColor: '#FFFFFF' },
  chosenText: { color: '#111827' },
  speeds: {
    flexDirection: 'row',
    alignSelf: 'flex-end',
    alignItems: 'center',
    gap: 6,
    marginHorizontal: 12,
    marginBottom: 8,
    borderRadius: radius.m,
    paddingHorizontal: 14,
    paddingVertical: 8,
    backgroundColor: 'rgba(0,0,0,0.7)',
  },
  chip: { minHeight: 32, justifyContent: 'center', backgroundColor: 'rgba(255,255,255,0.16)' },
  track: { flex: 1, height: 32, justifyContent: 'center', cursor: 'pointer' },
  rail: {
    height: 4,
    borderRadius: 2,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.3)',
    pointerEvents: 'none',
  },
  filled: { height: 4, backgroundColor: '#FFFFFF' },
  thumb: { position: 'absolute', borderRadius: 9, backgroundColor: '#FFFFFF', pointerEvents: 'none' },
});
