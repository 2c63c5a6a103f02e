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

/** Under which a `StreamView` finds a picture, until it is forgotten. */
export const addressOf = (track: MediaStreamTrack): string =>
  (new MediaStream([track]) as MediaStream & { toURL(): string }).toURL();

export const forgetAddress = (_address: string): void => {};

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
