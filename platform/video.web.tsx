/*
 * Plays a video in the browser's own element, behind the same props and handle as the phone's
 * side. An effect ties listeners and address to the element and undoes both when `uri` changes or
 * the component goes. Callbacks are read through `latest`, so a new `onStatus` or `onEnd` takes
 * effect without loading the video again.
 */
import { useEffect, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';
import type { VideoProps } from './video';

export type { VideoHandle, VideoProps, VideoStatus } from './video';

const EVENTS = [
  'play',
  'playing',
  'pause',
  'waiting',
  'canplay',
  'durationchange',
  'timeupdate',
  'seeked',
  'error',
];

/** A video. Its player goes with it. */
export function Video(props: VideoProps) {
  const { ref, uri, autoPlay, loop, muted, controls, fit, style } = props;
  const element = useRef<HTMLVideoElement>(null);
  const latest = useRef(props);
  latest.current = props;

  useImperativeHandle(ref, () => {
    // False only while no element is mounted. True means that the command was given: a `play` that
    // the browser refuses later still returns true.
    const change = (command: (video: HTMLVideoElement) => void) => {
      if (!element.current) return false;
      command(element.current);
      return true;
    };
    return {
      // Refused with sound until the person has touched the page.
      play: () => change((video) => void video.play().catch(() => {})),
      pause: () => change((video) => video.pause()),
      seek: (time) =>
        change((video) => {
          video.currentTime = time;
        }),
      setRate: (rate) =>
        change((video) => {
          video.playbackRate = rate;
        }),
      setMuted: (isMuted) =>
        change((video) => {
          video.muted = isMuted;
        }),
    };
  }, []);

  useEffect(() => {
    const video = element.current;
    if (!video) return;
    let toldAt = 0;
    // Only "timeupdate" is held back; other events are told at once and restart the wait. With
    // 0.5, after a status at 1000 ms one at 1250 is dropped and one at 1500 goes through.
    const tell = ({ type, timeStamp }: Event) => {
      // Browsers tell the time several times a second.
      if (type === 'timeupdate' && timeStamp - toldAt < (latest.current.statusEvery ?? 0.5) * 1000) return;
      toldAt = timeStamp;
      latest.current.onStatus?.({
        playing: !video.paused && !video.ended,
        loading: video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA && !video.error && !video.ended,
        failed: !!video.error,
        position: video.currentTime,
        duration: Number.isFinite(video.duration) ? video.duration : 0,
      });
    };
    const end = () => latest.current.onEnd?.();
    // Listeners come before the address, so that no early event of the loading is missed.
    for (const event of EVENTS) video.addEventListener(event, tell);
    video.addEventListener('ended', end);
    video.src = uri;
    // A browser may refuse to start without a tap; the video then waits, paused.
    if (autoPlay) video.play().catch(() => {});
    return () => {
      for (const event of EVENTS) video.removeEventListener(event, tell);
      video.removeEventListener('ended', end);
      video.pause();
      // Without an address the browser gives back its decoder and stops loading.
      video.removeAttribute('src');
      // Removing the attribute alone doesn't unload the video; `load` makes the element drop it.
      video.load();
    };
  }, [uri]);

  return (
    <View style={[style, !controls && { pointerEvents: 'none' }]}>
      <video
        ref={element}
        loop={loop}
        muted={muted}
        controls={controls}
        playsInline
        disablePictureInPicture={!controls}
        style={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: fit }}
      />
    </View>
  );
}
