import {
  AudioModule,
  createAudioPlayer,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio';
import { File } from 'expo-file-system';

export interface PlaybackStatus {
  playing: boolean;
  loading: boolean;
  /** Seconds. */
  position: number;
  duration: number;
  finished: boolean;
  error: string | null;
}

export interface Player {
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  /** Speed without a change of pitch. */
  setRate(rate: number): void;
  setVolume(volume: number): void;
  /** Stops and gives the player back; it can't be used again. */
  remove(): void;
}

export interface PlayerOptions {
  onStatus?: (status: PlaybackStatus) => void;
  loop?: boolean;
  volume?: number;
}

/** Plays an address or a sound of the app's own (what `require` gives). */
export function createPlayer(
  source: string | number,
  { onStatus, loop = false, volume = 1 }: PlayerOptions = {},
): Player {
  const player = createAudioPlayer(source, { updateInterval: 200 });
  player.loop = loop;
  player.volume = volume;
  const subscription = player.addListener('playbackStatusUpdate', (status) =>
    onStatus?.({
      playing: status.playing,
      loading: !status.isLoaded || status.isBuffering,
      position: status.currentTime,
      duration: status.duration || 0,
      finished: status.didJustFinish,
      error: status.error,
    }),
  );
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    // After a jump that fails, the sound and its bar stay where they were.
    seek: (seconds) => void player.seekTo(seconds).catch(() => {}),
    setRate: (rate) => player.setPlaybackRate(rate, 'high'),
    setVolume: (next) => {
      player.volume = next;
    },
    remove() {
      subscription.remove();
      // By itself `remove` only forgets the player, which would sound on until its memory is collected.
      player.pause();
      player.remove();
      player.release();
    },
  };
}

/** "record" frees the microphone for the app, "playback" gives it back; voice plays in the phone's silent mode too. */
export const setAudioUse = (use: 'record' | 'playback'): Promise<void> =>
  setAudioModeAsync({ allowsRecording: use === 'record', playsInSilentMode: true });

export const askForMicrophone = async (): Promise<boolean> =>
  (await requestRecordingPermissionsAsync()).granted;

export interface Recording {
  pause(): void;
  resume(): void;
  /** Ends the recording and gives its file; `null` when there is none. */
  stop(): Promise<{ uri: string; mimeType: string } | null>;
}

/** Records from the microphone, which must be allowed already. */
export async function startRecording(): Promise<Recording> {
  const preset = RecordingPresets.HIGH_QUALITY!;
  const recorder = new AudioModule.AudioRecorder(preset);
  // Only here the preset's part for this system is read; without it the sound comes in the phone's default format.
  await recorder.prepareToRecordAsync(preset);
  recorder.record();
  return {
    pause: () => recorder.pause(),
    resume: () => recorder.record(),
    async stop() {
      await recorder.stop();
      // Stopped before the first sound came, a recorder leaves an empty file.
      return recorder.uri && new File(recorder.uri).size
        ? { uri: recorder.uri, mimeType: 'audio/m4a' }
        : null;
    },
  };
}
