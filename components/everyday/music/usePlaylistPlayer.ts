import { useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { showAlert } from '@/lib/feedback/alerts';
import { openLink } from '@/lib/navigation/links';
import { createPlayer, type PlaybackStatus, type Player } from '@/platform/audio';
import { type PlaylistTrackRow, recordPlay } from '@/queries/everyday/music';
import { playsHere, trackAfter } from './tracks';

const STARTING = { playing: true, loading: true, position: 0, duration: 0 };

/** Plays a playlist's uploaded files one after another, and hands its links to the system. It ends with its screen. */
export function usePlaylistPlayer(tracks: PlaylistTrackRow[]) {
  const router = useRouter();
  const [currentId, setCurrentId] = useState<string | null>(null);
  // Outside the screen's state: the position changes several times a second, and only the bar shows it.
  const [status] = useState(() => createStore(() => STARTING));
  const isPlaying = useStore(status, ({ playing }) => playing);
  const player = useRef<Player | null>(null);
  const latestTracks = useRef(tracks);
  latestTracks.current = tracks;
  const current = tracks.find(({ id }) => id === currentId);

  function stop() {
    player.current?.remove();
    player.current = null;
    setCurrentId(null);
  }

  useEffect(() => stop, []);

  // A track that left the list must not play on without its bar.
  useEffect(() => {
    if (currentId && !current) stop();
  }, [currentId, current]);

  function fail() {
    stop();
    showAlert('Could not play', 'This audio file could not be played.');
  }

  function follow(track: PlaylistTrackRow, { finished, error, ...now }: PlaybackStatus) {
    if (error) return fail();
    if (!finished) return status.setState(now);
    const next = trackAfter(latestTracks.current, track.id);
    if (next) playFile(next);
    else stop();
  }

  function playFile(track: PlaylistTrackRow) {
    stop();
    try {
      player.current = createPlayer(track.track_url, { onStatus: (now) => follow(track, now) });
      player.current.play();
    } catch {
      return fail();
    }
    status.setState(STARTING);
    setCurrentId(track.id);
    recordPlay(track);
  }

  const toggle = () => (isPlaying ? player.current?.pause() : player.current?.play());

  function play(track: PlaylistTrackRow) {
    if (playsHere(track)) return track.id === currentId ? toggle() : playFile(track);
    player.current?.pause();
    recordPlay(track);
    openLink(track.track_url, router);
  }

  return { current, isPlaying, status, play, toggle, stop };
}

export type PlaylistPlayer = ReturnType<typeof usePlaylistPlayer>;
