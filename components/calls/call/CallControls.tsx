/*
 * Draws the row of buttons for a running call. What they show comes from the call's store and what
 * they do goes back to the call, so the buttons keep no copy of its state. Camera and screen share
 * the single `own` picture, which is why video, flip and share all go through `show`. Only ending
 * is left to the parent, through `onEnd`.
 */
import { useStore } from 'zustand';
import { RoundButton } from '@/components/calls/RoundButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { defaultCamera, type PictureSource } from '@/lib/calls/capture';
import { hasEarpiece } from '@/platform/callService';
import { canShareScreen } from '@/platform/rtc';
import type { RunningCall } from '@/services/calls/runCall';

/** Not to choose a screen is no failure. */
const neverMind = () => {};

export function CallControls({
  call,
  isVideo,
  onEnd,
}: {
  call: RunningCall;
  isVideo: boolean;
  onEnd: () => void;
}) {
  const { phase, muted, speaker, own } = useStore(call.store);
  const { write } = useWrite();
  // A null source stops the picture. A failure is told as "No picture", except for the screen,
  // where closing the chooser counts as a change of mind.
  const show = (source: PictureSource | null) =>
    write(source === 'screen' ? neverMind : 'No picture', () => call.show(source));
  const isSharing = own?.source === 'screen';
  // While the screen is shared this is false, so the video button offers to start the camera, and
  // flipping is disabled.
  const hasCamera = !!own && !isSharing;
  const disabled = phase === 'over';
  // Sharing asks for more than the others: the call must be active, not just unfinished. The end
  // button is never disabled, so a call that is over can still be closed. Flipping goes from
  // "front" to "back", and from any other source to "front".
  return (
    <>
      <RoundButton
        icon={muted ? 'mic-off' : 'mic'}
        label={muted ? 'Unmute' : 'Mute'}
        look={muted ? 'on' : 'plain'}
        disabled={disabled}
        onPress={call.toggleMute}
      />
      {hasEarpiece && (
        <RoundButton
          icon="volume-high"
          label={speaker ? 'Earpiece' : 'Speaker'}
          look={speaker ? 'on' : 'plain'}
          disabled={disabled}
          onPress={call.toggleSpeaker}
        />
      )}
      {isVideo && (
        <RoundButton
          icon={hasCamera ? 'videocam' : 'videocam-off'}
          label={hasCamera ? 'Stop video' : 'Start video'}
          look={hasCamera ? 'plain' : 'on'}
          disabled={disabled}
          onPress={() => show(hasCamera ? null : defaultCamera())}
        />
      )}
      {isVideo && (
        <RoundButton
          icon="camera-reverse"
          label="Flip"
          disabled={disabled || !hasCamera}
          onPress={() => show(own?.source === 'front' ? 'back' : 'front')}
        />
      )}
      {canShareScreen() && (
        <RoundButton
          icon="phone-portrait-outline"
          label={isSharing ? 'Stop sharing' : 'Share'}
          look={isSharing ? 'on' : 'plain'}
          disabled={phase !== 'active'}
          onPress={() => show(isSharing ? null : 'screen')}
        />
      )}
      <RoundButton icon="call" label="End" look="end" onPress={onEnd} />
    </>
  );
}
