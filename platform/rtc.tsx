import { type StyleProp, TurboModuleRegistry, View, type ViewStyle } from 'react-native';

// After `loadRtc` a phone has the browser's names for sound and picture: RTCPeerConnection, MediaStream and
// navigator.mediaDevices. So the code above this file is the same on both.

let native: typeof import('@livekit/react-native-webrtc') | undefined;

/** The library acts as soon as it is imported, so it comes with the first call. Throws what to tell the person. */
export async function loadRtc(): Promise<void> {
  if (native) return;
  if (!TurboModuleRegistry.get('WebRTCModule')) throw new Error('This version of the app can’t make calls.');
  (await import('@livekit/react-native')).registerGlobals();
  native = await import('@livekit/react-native-webrtc');
}

export const canShareScreen = (): boolean => true;

type NativeStream = MediaStream & { toURL(): string; release(withTracks: boolean): void };
type NativeTrack = MediaStreamTrack & { release(): void };

const pictures = new Map<string, NativeStream>();

/** Under which a `StreamView` finds a picture, until it is forgotten. */
export function addressOf(track: MediaStreamTrack): string {
  const stream = new MediaStream([track]) as NativeStream;
  pictures.set(stream.toURL(), stream);
  return stream.toURL();
}

export function forgetAddress(address: string): void {
  pictures.get(address)?.release(false);
  pictures.delete(address);
}

/** Lets a connection put the track down first: it must not be freed while in use. */
const RELEASE_AFTER_MS = 1000;

/** Switches a microphone or camera off, and gives it back to the system. */
export function endTrack(track: MediaStreamTrack): void {
  track.stop();
  setTimeout(() => (track as NativeTrack).release(), RELEASE_AFTER_MS);
}

/** Makes somebody's sound heard; returns how to stop. A phone plays every track that it receives. */
export const playSound =
  (_track: MediaStreamTrack): (() => void) =>
  () => {};

export interface StreamViewProps {
  address: string;
  /** One's own front camera is shown as a mirror would. */
  mirror?: boolean;
  fit?: 'cover' | 'contain';
  /** Lies on another picture. */
  onTop?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A live picture, without sound. */
export function StreamView({ address, mirror, fit = 'cover', onTop, style }: StreamViewProps) {
  if (!native) return <View style={style} />;
  return (
    <native.RTCView
      streamURL={address}
      mirror={mirror}
      objectFit={fit}
      zOrder={onTop ? 1 : 0}
      style={style}
    />
  );
}
