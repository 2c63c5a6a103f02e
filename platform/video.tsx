import { useEventListener } from 'expo';
import { useVideoPlayer, VideoView } from 'expo-video';
import { type Ref, useImperativeHandle } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

export interface VideoStatus {
  playing: boolean;
  loading: boolean;
  /** It can't be played. */
  failed?: boolean;
  /** Seconds; a duration of 0 isn't known yet. */
  position: number;
  duration: number;
}

/** Commands say whether the player took them. */
export interface VideoHandle {
  play(): boolean;
  pause(): boolean;
  seek(seconds: number): boolean;
  setRate(rate: number): boolean;
  setMuted(muted: boolean): boolean;
}

export interface VideoProps {
  ref?: Ref<VideoHandle>;
  /** Fixed for the life of the component: another video is another component, by its key. */
  uri: string;
  autoPlay?: boolean;
  loop?: boolean;
  muted?: boolean;
  /** The system's own buttons over the picture. */
  controls?: boolean;
  fit: 'cover' | 'contain';
  style?: StyleProp<ViewStyle>;
  /** Each change, and every half second while it runs. */
  onStatus?: (status: VideoStatus) => void;
  /** Seconds between two of those, where half a second is too coarse. */
  statusEvery?: number;
  onEnd?: () => void;
}

function done(command: () => void): boolean {
  try {
    command();
    return true;
  } catch {
    return false;
  }
}

const seconds = (value: number) => (Number.isFinite(value) && value > 0 ? value : 0);

/** A video. Its player goes with it. */
export function Video(props: VideoProps) {
  const { ref, uri, autoPlay, loop = false, muted = false, controls = false, fit, style } = props;
  const { onStatus, statusEvery = 0.5, onEnd } = props;
  const player = useVideoPlayer({ uri, useCaching: true, contentType: 'progressive' }, (created) => {
    created.loop = loop;
    created.muted = muted;
    // A silent preview is no reason to keep the phone awake.
    created.keepScreenOnWhilePlaying = !muted;
    created.timeUpdateEventInterval = onStatus ? statusEvery : 0;
    if (autoPlay) created.play();
  });
  useImperativeHandle(
    ref,
    () => ({
      play: () => done(() => player.play()),
      pause: () => done(() => player.pause()),
      seek: (time) =>
        done(() => {
          player.currentTime = time;
        }),
      setRate: (rate) =>
        done(() => {
          player.playbackRate = rate;
        }),
      setMuted: (isMuted) =>
        done(() => {
          player.muted = isMuted;
        }),
    }),
    [player],
  );
  const tell = () =>
    void done(() =>
      onStatus?.({
        playing: player.playing,
        loading: player.status === 'loading' || player.status === 'idle',
        failed: player.status === 'error',
        position: seconds(player.currentTime),
        duration: seconds(player.duration),
      }),
    );
  useEventListener(player, 'sourceLoad', tell);
  useEventListener(player, 'statusChange', tell);
  useEventListener(player, 'playingChange', tell);
  useEventListener(player, 'timeUpdate', tell);
  useEventListener(player, 'playToEnd', () => onEnd?.());
  return (
    <View style={[style, !controls && { pointerEvents: 'none' }]}>
      <VideoView
        player={player}
        contentFit={fit}
        nativeControls={controls}
        // The other surface takes less power, but stays behind when its list scrolls.
        surfaceType={muted ? 'textureView' : 'surfaceView'}
        style={StyleSheet.absoluteFill}
      />
    </View>
  );
}
