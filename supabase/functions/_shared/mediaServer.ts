import { TrackSource } from 'livekit-server-sdk';
import { setting } from './serve.ts';

export type RoomKind = 'voice' | 'video' | 'stream';

/** The media server, where one is set up. */
export function mediaServer() {
  const [url, key, secret] = ['URL', 'API_KEY', 'API_SECRET'].map((name) => setting(`LIVEKIT_${name}`));
  return url && key && secret ? { url, key, secret } : null;
}

const PREFIXES = { voice: 'voiceroom', video: 'videoroom', stream: 'stream' };

export const roomName = (kind: RoomKind, id: string) => `${PREFIXES[kind]}:${id}`;

/** What the media server lets somebody do. Everything but sound and picture goes through the database. */
export const rightsOf = (kind: RoomKind, maySpeak: boolean) => ({
  canSubscribe: true,
  canPublish: maySpeak,
  canPublishData: false,
  canPublishSources:
    kind === 'voice' ? [TrackSource.MICROPHONE] : [TrackSource.MICROPHONE, TrackSource.CAMERA],
});
