import { getPrefs } from '@/lib/settings/prefs';
import type { UserPrefs } from '@/lib/settings/userPrefs';
import type { TrackKind, Tracks } from '@/platform/peerLink';
import { addressOf, endTrack, forgetAddress } from '@/platform/rtc';

export type PictureSource = 'front' | 'back' | 'screen';
type Source = 'microphone' | PictureSource;

/** In a room all of the clean-up follows Clarity boost; in a call two parts have switches of their own. */
export function microphoneWishes(prefs: UserPrefs, place: 'call' | 'room') {
  const boost = prefs.voice_clarity_boost;
  return {
    echoCancellation: boost,
    noiseSuppression: boost && (place === 'room' || prefs.call_noise_suppression),
    autoGainControl: boost && (place === 'room' || prefs.call_auto_gain),
    ...(!boost && { voiceIsolation: false }),
  };
}

export function pictureHeight(prefs: UserPrefs, place: 'call' | 'room'): number {
  if (prefs.call_data_saver) return 360;
  if (place === 'room') return 480;
  return { sd: 480, fhd: 1080, hd: 720, auto: 720 }[prefs.call_quality];
}

/** Bits a second, where the person saves data. */
export const sendingLimits = () =>
  getPrefs().call_data_saver ? { audio: 20_000, video: 300_000 } : undefined;

export const defaultCamera = (): PictureSource =>
  getPrefs().call_camera_default === 'back' ? 'back' : 'front';

function ask(source: Source, place: 'call' | 'room'): Promise<MediaStream> {
  const { mediaDevices } = navigator;
  if (source === 'screen') return mediaDevices.getDisplayMedia({ video: true });
  if (source === 'microphone')
    return mediaDevices.getUserMedia({ audio: microphoneWishes(getPrefs(), place) });
  const height = pictureHeight(getPrefs(), place);
  const width = Math.round((height * 16) / 9);
  return mediaDevices.getUserMedia({
    video: { facingMode: source === 'back' ? 'environment' : 'user', width, height },
  });
}

function refusalOf(source: Source, error: { name?: string } | undefined): Error {
  if (source === 'screen') return new Error('The screen is not being shared.');
  const thing = source === 'microphone' ? 'microphone' : 'camera';
  const isRefused = error?.name === 'NotAllowedError' || error?.name === 'SecurityError';
  return new Error(
    isRefused
      ? `Vantiro isn’t allowed to use the ${thing}. Allow it in the settings of your phone or browser.`
      : `The ${thing} could not be started. Another app may be using it.`,
  );
}

/** What this phone records right now. */
export interface Captured {
  tracks: Tracks;
  picture: { source: PictureSource; address: string } | null;
}

export const NOTHING_CAPTURED: Captured = { tracks: { audio: null, video: null }, picture: null };

/** Microphone, camera and screen of one call or room. What is switched off, or comes too late, is ended at once. */
export function createCapture(place: 'call' | 'room', onChange: (captured: Captured) => void) {
  let { tracks, picture } = NOTHING_CAPTURED;
  const turns = { audio: 0, video: 0 };
  let stopped = false;

  function put(kind: TrackKind, track: MediaStreamTrack | null, source?: Source) {
    const old = tracks[kind];
    if (old === track) return;
    if (old) endTrack(old);
    tracks = { ...tracks, [kind]: track };
    if (kind === 'video') {
      if (picture) forgetAddress(picture.address);
      picture = track && { source: source as PictureSource, address: addressOf(track) };
    }
    onChange({ tracks, picture });
  }

  function close(kind: TrackKind) {
    turns[kind]++;
    put(kind, null);
  }

  return {
    close,
    /** Throws what to tell the person. */
    async open(source: Source) {
      if (stopped) return;
      const kind = source === 'microphone' ? 'audio' : 'video';
      // A phone runs one camera at a time. The picture stays while the person chooses a screen, and if they don't.
      if (source !== 'screen') close(kind);
      const turn = ++turns[kind];
      const stream = await ask(source, place).catch((error) => Promise.reject(refusalOf(source, error)));
      const track = stream.getTracks()[0]!;
      if (turn !== turns[kind]) return endTrack(track);
      // Unplugged, or the sharing was ended by the system's own button.
      track.addEventListener('ended', () => tracks[kind] === track && close(kind));
      put(kind, track, source);
    },
    stop() {
      stopped = true;
      close('audio');
      close('video');
    },
  };
}
