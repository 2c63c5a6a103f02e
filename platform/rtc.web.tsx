import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import type { StreamViewProps } from './rtc';

export type { StreamViewProps } from './rtc';

/** Throws what to tell the person. */
export async function loadRtc(): Promise<void> {
  if (!window.isSecureContext) {
    throw new Error('Browsers allow the microphone only on a secure address, one that begins with https.');
  }
  if (!window.RTCPeerConnection) throw new Error('This browser can’t make calls.');
}

export const canShareScreen = (): boolean => !!navigator.mediaDevices?.getDisplayMedia;

const pictures = new Map<string, MediaStream>();

/** Under which a `StreamView` finds a picture, until it is forgotten. */
export function addressOf(track: MediaStreamTrack): string {
  const stream = new MediaStream([track]);
  pictures.set(stream.id, stream);
  return stream.id;
}

export const forgetAddress = (address: string): void => void pictures.delete(address);

/** Switches a microphone or camera off. */
export const endTrack = (track: MediaStreamTrack): void => track.stop();

/** Makes somebody's sound heard; returns how to stop. */
export function playSound(track: MediaStreamTrack): () => void {
  const element = new Audio();
  element.srcObject = new MediaStream([track]);
  // A page that was opened by a link stays silent until it is touched.
  const play = () => void element.play().catch(() => addEventListener('click', play, { once: true }));
  play();
  return () => {
    element.srcObject = null;
    removeEventListener('click', play);
  };
}

/** A live picture, without sound. */
export function StreamView({ address, mirror, fit = 'cover', style }: StreamViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (video.current) video.current.srcObject = pictures.get(address) ?? null;
  }, [address]);
  const look = { position: 'absolute', width: '100%', height: '100%', objectFit: fit } as const;
  return (
    <View style={style}>
      <video
        ref={video}
        autoPlay
        muted
        playsInline
        aria-hidden
        style={{ ...look, scale: mirror ? '-1 1' : undefined }}
      />
    </View>
  );
}
