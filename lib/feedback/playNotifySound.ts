import { getSoundPrefs } from '@/lib/settings/soundPrefs';
import type { Player } from '@/platform/audio';

/** Plays a short sound from its start; its player is made the first time. */
function shortSound(source: () => number): () => Promise<void> {
  let player: Promise<Player> | undefined;
  return async () => {
    if (getSoundPrefs().messageSound === 'silent') return;
    try {
      player ??= import('@/platform/audio').then(({ createPlayer }) => createPlayer(source()));
      const sound = await player;
      sound.seek(0);
      sound.play();
    } catch {
      // A browser may refuse sounds until the page was touched.
    }
  };
}

export const playNotifySound = shortSound(() => require('@/assets/sounds/notify.wav'));
export const playSendSound = shortSound(() => require('@/assets/sounds/sent.wav'));
