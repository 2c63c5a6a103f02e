/*
 * Plays one video and lays touch handling, signs and the control bar around it. `Watch` creates
 * the controls, which the other parts share: the player reports status and end to them, gestures
 * and buttons call them, and their store tells `Signs` and `VideoBar` what to draw. A new `uri` or
 * `startAt` remounts `Watch`, so each playback has its own controls, closed when it goes away.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import {
  GestureDetector,
  useCompetingGestures,
  useExclusiveGestures,
  useLongPressGesture,
  useTapGesture,
} from 'react-native-gesture-handler';
import { useStore } from 'zustand';
import { Unmirrored } from '@/components/ui/Unmirrored';
import { a11yHint } from '@/lib/look/a11y';
import { type } from '@/lib/look/theme';
import { ownMedia } from '@/lib/media/ownMedia';
import { Video, type VideoHandle } from '@/platform/video';
import { VideoBar } from './VideoBar';
import { type VideoControls, videoControls } from './videoControls';

/** A video that fills the viewer, with the viewer's own controls. `startAt` is a second to begin at. */
export function ViewerVideo({ uri, startAt }: { uri: string; startAt?: number | null }) {
  // The player begins anew with another video, or with another place that was asked for.
  return <Watch key={`${startAt} ${uri}`} uri={uri} startAt={startAt} />;
}

function Watch({ uri, startAt }: { uri: string; startAt?: number | null }) {
  // Still null during the first render, so the controls get a function that looks the player up
  // when they need it.
  const player = useRef<VideoHandle>(null);
  // The initializer runs once per mount. Creating the controls in the body would make a new store
  // on every render.
  const [controls] = useState(() => videoControls({ uri, startAt, player: () => player.current }));
  // The effect only returns its cleanup, so `close` runs when the playback unmounts.
  useEffect(() => () => controls.close(), [controls]);
  return (
    <Unmirrored style={styles.fill}>
      <View style={styles.fill}>
        <Video
          ref={player}
          uri={ownMedia(uri)}
          autoPlay
          fit="contain"
          style={StyleSheet.absoluteFill}
          onStatus={controls.onStatus}
          onEnd={controls.onEnd}
        />
        <Touches controls={controls} />
        <Signs controls={controls} />
      </View>
      <VideoBar controls={controls} />
    </Unmirrored>
  );
}

/** A tap plays and pauses, two on a side skip, a resting finger runs the video at double speed. */
function Touches({ controls }: { controls: VideoControls }) {
  const playing = useStore(controls.store, (video) => video.playing);
  // Kept in a ref, since only the double tap reads it and no redraw is needed.
  const width = useRef(0);
  // These callbacks read a ref and call ordinary functions of the controls, so the gestures are
  // kept off Reanimated.
  const tap = useTapGesture({ disableReanimated: true, onActivate: controls.togglePlay });
  const doubleTap = useTapGesture({
    disableReanimated: true,
    numberOfTaps: 2,
    maxDelay: 250,
    maxDistance: 30,
    // On a width of 400, a tap at 150 skips back and one at 200 or beyond skips forward.
    onActivate: ({ x }) => controls.skip(x < width.current / 2 ? -1 : 1),
  });
  // `onFinalize` also runs for a press that ended before 350 ms and never activated, so `endHold`
  // can be called without a `startHold` before it.
  const hold = useLongPressGesture({
    disableReanimated: true,
    minDuration: 350,
    maxDistance: 40,
    onActivate: controls.startHold,
    onFinalize: controls.endHold,
  });
  // The single tap waits until the double tap has failed, so playing and pausing react up to 250
  // ms late; without that, a double tap would also toggle playback. The hold competes with both:
  // once it activates the taps are cancelled, and lifting the finger doesn't pause the video.
  const touches = useCompetingGestures(hold, useExclusiveGestures(doubleTap, tap));
  // A screen reader sees the whole area as one button, whose activation does the same as a single
  // tap.
  return (
    <GestureDetector gesture={touches}>
      <View
        style={StyleSheet.absoluteFill}
        onLayout={({ nativeEvent }) => {
          width.current = nativeEvent.layout.width;
        }}
        accessible
        accessibilityRole="button"
        accessibilityLabel={playing ? 'Pause video' : 'Play video'}
        accessibilityHint={a11yHint('Double-tap a side to skip 10 seconds, press and hold for double speed')}
        accessibilityActions={[{ name: 'activate' }]}
        onAccessibilityAction={controls.togglePlay}
      />
    </GestureDetector>
  );
}

/** What lies over the picture and takes no touches. */
function Signs({ controls }: { controls: VideoControls }) {
  // As in the bar, single fields are selected, so the running position doesn't redraw the signs.
  const playing = useStore(controls.store, (video) => video.playing);
  const loading = useStore(controls.store, (video) => video.loading);
  const holding = useStore(controls.store, (video) => video.holding);
  const flash = useStore(controls.store, (video) => video.flash);
  // The spinner and the play sign exclude each other, as the latter needs `loading` to be false.
  // During a hold the spinner gives way to the speed sign. The skip sign depends on `flash` alone
  // and stands on the side that was skipped to, so `{ side: 'back', seconds: 10 }` shows "10 s" on
  // the left.
  return (
    <View style={[StyleSheet.absoluteFill, styles.signs]}>
      {loading && !holding && <ActivityIndicator size="large" color="#FFFFFF" />}
      {!loading && !playing && (
        <View style={styles.play}>
          <Ionicons name="play" size={36} color="#FFFFFF" style={styles.playIcon} />
        </View>
      )}
      {flash && (
        <View style={[styles.flash, flash.side === 'back' ? { left: '12%' } : { right: '12%' }]}>
          <Ionicons name={flash.side === 'back' ? 'play-back' : 'play-forward'} size={22} color="#111827" />
          <Text style={styles.flashText}>{`${flash.seconds} s`}</Text>
        </View>
      )}
      {holding && (
        <View style={styles.hold}>
          <Ionicons name="play-forward" size={14} color="#FFFFFF" />
          <Text style={styles.holdText}>2× speed</Text>
        </View>
      )}
    </View>
  );
}

/**
 * `signs` covers the touch area, so it must let touches through or no gesture would begin. The
 * skip sign hangs from the middle by its top edge, and the margin of -36, half its height, centres
 * it.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  signs: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  play: {
    width: 76,
    height: 76,
    borderRadius: 38,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  // The triangle's weight lies left of its middle.
  playIcon: { marginLeft: 5 },
  flash: {
    position: 'absolute',
    top: '50%',
    marginTop: -36,
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.85)',
  },
  flashText: { ...type.small, fontWeight: '700', color: '#111827' },
  hold: {
    position: 'absolute',
    top: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderRadius: 16,
    paddingHorizontal: 12,
    paddingVertical: 6,
    backgroundColor: 'rgba(0,0,0,0.65)',
  },
  holdText: { ...type.small, fontWeight: '600', color: '#FFFFFF' },
});
