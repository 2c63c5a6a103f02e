import { create } from 'zustand';
import { ownMedia } from '@/lib/media/ownMedia';
import { onUserChange } from '@/lib/user/userStore';
import { createPlayer, type Player } from '@/platform/audio';

// A list hands its rows on to other messages, so the players of those that are being heard live here, by address.

interface Heard {
  playing: boolean;
  position: number;
  length: number;
  speed: number;
}

export const useHeardVoices = create<Record<string, Heard | undefined>>(() => ({}));

const players = new Map<string, { player: Player; messageId: string; unwatch: () => void }>();

const note = (uri: string, heard: Partial<Heard>) =>
  useHeardVoices.setState((all) => ({ [uri]: all[uri] && { ...all[uri], ...heard } }));

function stop(uri: string) {
  players.get(uri)?.player.remove();
  players.get(uri)?.unwatch();
  players.delete(uri);
  useHeardVoices.setState(({ [uri]: _, ...others }) => others, true);
}

onUserChange(() => [...players.keys()].forEach(stop));

/** Ends the voices whose messages have gone: no button is left to pause them. */
export function stopVoicesOf(hasGone: (messageId: string) => boolean): void {
  for (const [uri, { messageId }] of players) if (hasGone(messageId)) stop(uri);
}

export function setVoiceSpeed(uri: string, speed: number): void {
  note(uri, { speed });
  try {
    players.get(uri)?.player.setRate(speed);
  } catch {
    // Not every phone can; the voice goes on as it was.
  }
}

/** Plays or pauses. The voice is over at its end, or when `untilGone` calls back; that answers how to stop asking. */
export function toggleVoice(
  uri: string,
  {
    messageId,
    speed,
    untilGone,
  }: { messageId: string; speed: number; untilGone: (gone: () => void) => () => void },
): void {
  const held = players.get(uri)?.player;
  if (held) {
    if (useHeardVoices.getState()[uri]?.playing) held.pause();
    else held.play();
    return;
  }
  const player = createPlayer(ownMedia(uri), {
    onStatus({ playing, position, duration, finished, error }) {
      if (finished || error) stop(uri);
      else note(uri, { playing, position, length: duration });
    },
  });
  players.set(uri, { player, messageId, unwatch: untilGone(() => stop(uri)) });
  useHeardVoices.setState({ [uri]: { playing: false, position: 0, length: 0, speed } });
  if (speed !== 1) setVoiceSpeed(uri, speed);
  player.play();
}
