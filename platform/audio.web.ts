import { Asset } from 'expo-asset';
import type { Player, PlayerOptions, Recording } from './audio';

export type { PlaybackStatus, Player, PlayerOptions, Recording } from './audio';

const EVENTS = ['play', 'playing', 'pause', 'timeupdate', 'waiting', 'durationchange', 'ended', 'error'];

/** Plays an address or a sound of the app's own (what `require` gives). */
export function createPlayer(
  source: string | number,
  { onStatus, loop = false, volume = 1 }: PlayerOptions = {},
): Player {
  const element = new Audio(typeof source === 'string' ? source : Asset.fromModule(source).uri);
  element.loop = loop;
  element.volume = volume;
  const tell = ({ type }: Event) =>
    onStatus?.({
      playing: !element.paused && !element.ended,
      loading: element.readyState < HTMLMediaElement.HAVE_FUTURE_DATA && !element.error,
      position: element.currentTime,
      // A recording that is still open has no end yet.
      duration: Number.isFinite(element.duration) ? element.duration : 0,
      finished: type === 'ended',
      error: element.error?.message ?? null,
    });
  for (const event of EVENTS) element.addEventListener(event, tell);
  return {
    // Refused until the person has touched the page.
    play: () => void element.play().catch(() => {}),
    pause: () => element.pause(),
    seek: (seconds) => {
      element.currentTime = seconds;
    },
    setRate: (rate) => {
      element.playbackRate = rate;
    },
    setVolume: (next) => {
      element.volume = next;
    },
    remove() {
      for (const event of EVENTS) element.removeEventListener(event, tell);
      element.pause();
      element.removeAttribute('src');
      element.load();
    },
  };
}

/** "record" frees the microphone for the app, "playback" gives it back; voice plays in the phone's silent mode too. */
export const setAudioUse = async (_use: 'record' | 'playback'): Promise<void> => {};

export async function askForMicrophone(): Promise<boolean> {
  try {
    for (const track of (await navigator.mediaDevices.getUserMedia({ audio: true })).getTracks())
      track.stop();
    return true;
  } catch {
    return false;
  }
}

/** What the browser can record, best known format first. */
const FORMATS = ['audio/mp4', 'audio/webm', 'audio/ogg'];

/** Records from the microphone, which must be allowed already. */
export async function startRecording(): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const mimeType = FORMATS.find((format) => MediaRecorder.isTypeSupported(format));
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 128_000 });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  recorder.start();
  return {
    pause: () => recorder.pause(),
    resume: () => recorder.resume(),
    async stop() {
      if (recorder.state !== 'inactive') {
        const ended = new Promise((resolve) => recorder.addEventListener('stop', resolve, { once: true }));
        recorder.stop();
        await ended;
      }
      for (const track of stream.getTracks()) track.stop();
      const type = (recorder.mimeType || mimeType || 'audio/webm').split(';')[0]!;
      const blob = new Blob(parts, { type });
      return blob.size ? { uri: URL.createObjectURL(blob), mimeType: type } : null;
    },
  };
}
