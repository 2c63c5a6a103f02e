import { getSoundPrefs, type SoundPrefs } from '@/lib/settings/soundPrefs';
import { stopVibrating, vibrate } from '@/platform/haptics';

type Ringtone = SoundPrefs['callRingtone'];

const SOUNDS = {
  classic: () => require('@/assets/sounds/ringtone-classic.wav'),
  pulse: () => require('@/assets/sounds/ringtone-pulse.wav'),
  chime: () => require('@/assets/sounds/ringtone-chime.wav'),
  ringback: () => require('@/assets/sounds/ringback.wav'),
};

/** Returns how to stop. A sound that can't be played stays silent. */
function play(name: Ringtone | 'ringback', loop: boolean): () => void {
  if (name === 'silent') return () => {};
  let stopped = false;
  const playing = import('@/platform/audio')
    .then(async ({ createPlayer, setAudioUse }) => {
      // The tone of a call that goes out follows the call's own way of sound.
      if (name !== 'ringback') await setAudioUse('playback');
      const player = stopped ? null : createPlayer(SOUNDS[name](), { loop });
      player?.play();
      return player;
    })
    .catch(() => null);
  return () => {
    if (stopped) return;
    stopped = true;
    void playing.then((player) => {
      player?.pause();
      player?.remove();
    });
  };
}

let stopPreview = () => {};

/** Plays a ringtone once, in place of the one that is still playing. */
export function previewRingtone(ringtone: Ringtone): void {
  stopPreview();
  stopPreview = play(ringtone, false);
}

/** What the caller hears while it rings. Returns how to stop. */
export const startRingback = () => play('ringback', true);

/** Rings as this phone's owner has chosen; a call that waits behind another only vibrates. Returns how to stop. */
export function startRinging(isWaiting: boolean): () => void {
  const { callRingtone, callVibrate } = getSoundPrefs();
  const stopSound = play(isWaiting ? 'silent' : callRingtone, true);
  if (callVibrate) vibrate(isWaiting ? [0, 150, 150, 150, 4000] : [0, 700, 900], true);
  return () => {
    stopSound();
    stopVibrating();
  };
}
