import { useEffect, useRef, useState } from 'react';
import { nearestSpeed, nextSpeed } from '@/components/message/bubbles/waveform';
import { ownMedia } from '@/lib/media/ownMedia';
import { getPrefs } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';
import { createPlayer, type Player } from '@/platform/audio';

/** How long voice messages are, by address: whoever comes back into sight needs no player to know. */
const lengths = new Map<string, number>();
onUserChange(() => lengths.clear());

const STILL = { playing: false, position: 0 };

/** Plays a voice message. It has a player only while it is heard, or while its length isn't known. */
export function useVoice(uri: string, onEnd?: () => void) {
  const player = useRef<Player | null>(null);
  const wasAsked = useRef(false);
  const [now, setNow] = useState(STILL);
  const [length, setLength] = useState(lengths.get(uri) ?? 0);
  const [speed, setSpeed] = useState(() => nearestSpeed(getPrefs().voice_playback_speed));

  const free = () => {
    player.current?.remove();
    player.current = null;
  };

  const open = () => {
    const created = createPlayer(ownMedia(uri), {
      onStatus({ playing, position, duration, finished }) {
        if (player.current !== created) return;
        if (duration) {
          lengths.set(uri, duration);
          setLength(duration);
        }
        if (finished) {
          created.seek(0);
          created.pause();
          setNow(STILL);
          onEnd?.();
        } else if (wasAsked.current) setNow({ playing, position });
        else if (duration) free();
      },
    });
    player.current = created;
    if (speed !== 1) setRate(speed);
  };

  const setRate = (rate: number) => {
    try {
      player.current?.setRate(rate);
    } catch {}
  };

  useEffect(() => {
    if (!lengths.has(uri)) open();
    return free;
  }, [uri]);

  return {
    ...now,
    length,
    speed,
    toggle() {
      if (now.playing) return player.current?.pause();
      wasAsked.current = true;
      if (!player.current) open();
      player.current?.play();
    },
    changeSpeed() {
      const next = nextSpeed(speed);
      setSpeed(next);
      setRate(next);
    },
  };
}
