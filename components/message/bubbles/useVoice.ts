/*
 * Gives a voice message row its playback state, its length and its controls. Voices being heard
 * live in a shared store by address, so a row that comes back finds its voice again. The length
 * comes from there once it is known, and otherwise from a map that a short-lived player fills.
 */
import { useNavigationContainerRef } from 'expo-router';
import { useEffect, useState } from 'react';
import { nearestSpeed, nextSpeed } from '@/components/message/bubbles/waveform';
import { ownMedia } from '@/lib/media/ownMedia';
import { getPrefs } from '@/lib/settings/prefs';
import { onUserChange } from '@/lib/user/userStore';
import { createPlayer } from '@/platform/audio';
import { setVoiceSpeed, toggleVoice, useHeardVoices } from './heardVoices';

/** How long voice messages are, by address: whoever comes back into sight needs no player to know. */
const lengths = new Map<string, number>();
onUserChange(() => lengths.clear());

/** It has a player only until the length is known. */
function useLength(uri: string): number {
  // The value is not read; setting it only forces a render once the map holds the length.
  const [, setKnown] = useState('');
  useEffect(() => {
    if (lengths.has(uri)) return;
    const player = createPlayer(ownMedia(uri), {
      onStatus({ duration }) {
        if (!duration) return;
        lengths.set(uri, duration);
        setKnown(uri);
        free();
      },
    });
    // Both the status callback and the effect's cleanup call `free`; the flag lets the player be
    // removed only once.
    let isFree = false;
    function free() {
      if (!isFree) player.remove();
      isFree = true;
    }
    return free;
  }, [uri]);
  return lengths.get(uri) ?? 0;
}

interface Screens {
  index?: number;
  routes: readonly { key?: string; state?: Screens }[];
}

/**
 * Follows the active route down to the innermost navigator; without an `index`, `at(-1)` takes the
 * last route.
 */
function topOf(screens?: Screens): string | undefined {
  const route = screens?.routes.at(screens.index ?? -1);
  return route?.state ? topOf(route.state) : route?.key;
}

const holds = (screens: Screens | undefined, key?: string): boolean =>
  !!screens?.routes.some((route) => route.key === key || holds(route.state, key));

/** Plays a voice message. It goes on when its row does, and ends with its screen. */
export function useVoice(uri: string, messageId: string) {
  const navigation = useNavigationContainerRef();
  const heard = useHeardVoices((all) => all[uri]);
  const length = useLength(uri);
  const [ownSpeed, setOwnSpeed] = useState(() => nearestSpeed(getPrefs().voice_playback_speed));
  const speed = heard?.speed ?? ownSpeed;

  // Remembers the screen where playback began. Another screen pushed on top leaves it in the
  // state, so the voice goes on until it is gone from there.
  function untilGone(gone: () => void) {
    const screen = topOf(navigation.getRootState());
    return navigation.addListener('state', () => !holds(navigation.getRootState(), screen) && gone());
  }

  return {
    playing: !!heard?.playing,
    position: heard?.position ?? 0,
    length: heard?.length || length,
    speed,
    toggle: () => toggleVoice(uri, { messageId, speed, untilGone }),
    changeSpeed() {
      setOwnSpeed(nextSpeed(speed));
      setVoiceSpeed(uri, nextSpeed(speed));
    },
  };
}
