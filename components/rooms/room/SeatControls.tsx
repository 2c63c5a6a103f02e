/*
 * Shows the controls that fit the user's seat: a hand to raise or lower without the right to
 * speak, and otherwise the microphone plus, outside voice rooms, the camera.
 */
import { RoundButton } from '@/components/calls/RoundButton';
import type { RoomUse } from './useRoom';

/** Microphone and camera for who has the floor; a hand for who hasn't. */
export function SeatControls({ use }: { use: RoomUse }) {
  const { room, me, muted, captured } = use;
  // Nothing is drawn until both the room and the user's own place in it are known.
  if (!room || !me) return null;
  if (!me.maySpeak) {
    return (
      <RoundButton
        icon="hand-right"
        label={me.handRaised ? 'Lower hand' : 'Raise hand'}
        look={me.handRaised ? 'on' : 'plain'}
        onPress={use.toggleHand}
      />
    );
  }
  // Flip is disabled while no picture is captured, as there is no camera running to turn. The
  // highlighted look marks a microphone or camera that is off.
  return (
    <>
      <RoundButton
        icon={muted ? 'mic-off' : 'mic'}
        label={muted ? 'Unmute' : 'Mute'}
        look={muted ? 'on' : 'plain'}
        onPress={use.toggleMute}
      />
      {room.kind !== 'voice' && (
        <>
          <RoundButton
            icon={captured.picture ? 'videocam' : 'videocam-off'}
            label={captured.picture ? 'Stop video' : 'Start video'}
            look={captured.picture ? 'plain' : 'on'}
            onPress={use.toggleCamera}
          />
          <RoundButton
            icon="camera-reverse"
            label="Flip"
            disabled={!captured.picture}
            onPress={use.flipCamera}
          />
        </>
      )}
    </>
  );
}
