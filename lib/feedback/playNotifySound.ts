import { getSoundPrefs } from '@/lib/settings/soundPrefs';
import type { Player } from '@/platform/audio';

let player: Promise<Player> | undefined;

const load = async () => {
  const { createPlayer } = await import('@/platform/audio');
  return createPlayer(require('@/assets/sounds/notify.wav'));
};

/** The short sound of a new message, from its start. A browser may refuse it until the page was touched. */
export async function playNotifySound(): Promise<void> {
  if (getSoundPrefs().messageSound === 'silent') return;
  try {
    player ??= load();
    const sound = await player;
    sound.seek(0);
    sound.play();
  } catch {}
}
