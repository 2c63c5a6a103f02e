import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useRunning } from '@/components/calls/useRunning';
import { useWrite } from '@/components/ui/load/useWrite';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive, showError } from '@/lib/feedback/dialogs';
import { useMyUserId } from '@/lib/user/session';
import { type HostOrder, orderInRoom, type RoomPerson } from '@/queries/rooms/rooms';
import { takeStart } from '@/services/rooms/openRoom';
import { type Outside, type RunningRoom, runRoom } from '@/services/rooms/runRoom';

/** Whoever has just started a room is heard in it, and seen where it has pictures. Others choose for themselves. */
async function beginAsHost(stay: RunningRoom) {
  // The state is read only after entry has settled, since room and outside are not decided before
  // that.
  await stay.entered;
  const { room, outside } = stay.store.getState();
  if (!room || outside) return;
  // Each device catches its own failure, so a refused microphone does not keep the camera from
  // being tried.
  await stay.setMicrophone(true).catch((error) => showError('No microphone', error));
  if (room.kind !== 'voice') await stay.setCamera(true).catch((error) => showError('No picture', error));
}

/** Goes into a room, and stays for as long as the view is there. */
export function useStay(id: string, channel: string, invite?: string): RunningRoom | undefined {
  const me = useMyUserId() ?? '';
  return useRunning(
    () => {
      const stay = runRoom({ id, me, invite, channel });
      if (takeStart(id)) void beginAsHost(stay);
      return stay;
    },
    (stay) => stay.leave(),
  );
}

/**
 * 'over' has no entry: with a room loaded it gets a toast, and without one the general sentence in
 * useRoom.
 */
const REASONS: Partial<Record<Outside, (noun: string) => string>> = {
  removed: (noun) => `You were removed from this ${noun}`,
  full: (noun) => `This ${noun} is full`,
  elsewhere: () => 'You joined on another device',
  lost: () => 'Connection lost',
  failed: () => 'Could not join',
};

export type RoomUse = ReturnType<typeof useRoom>;

/** The room as it stands, and what I can do in it. Once I am out, it says why and closes. */
export function useRoom(stay: RunningRoom, noun: 'room' | 'live chat' | 'stream', onClose: () => void) {
  const myId = useMyUserId();
  const state = useStore(stay.store);
  const { room, outside, failure, captured, reception } = state;
  const { write } = useWrite();
  const me = room?.people.find(({ id }) => id === myId);
  // Taken from what this device captures, not from the muted flag of my seat.
  const muted = !captured.tracks.audio;

  useEffect(() => {
    // A locked room stays open, so that the view can offer a way in. After leaving there is
    // nothing to explain.
    if (!outside || outside === 'locked' || outside === 'left') return;
    onClose();
    if (outside === 'over' && room) toast(`The ${noun} has ended`);
    else
      showAlert(
        REASONS[outside]?.(noun) ?? `This ${noun} has ended, or is not open to you`,
        failure ?? undefined,
      );
  }, [outside]);

  // Orders about a person are keyed by that person, others by their action, so muting two people
  // uses two keys while ending uses 'end'.
  const give = (failed: string, what: HostOrder) =>
    write(failed, () => orderInRoom(room?.id ?? '', what), {
      key: 'userId' in what ? what.userId : what.action,
    });

  return {
    ...state,
    noun,
    me,
    muted,
    give,
    /** Where somebody's picture is, while they may show one. */
    pictureOf(person: RoomPerson) {
      // My own picture comes from the camera here, as it is not looked up among the received ones.
      if (person.id === myId) return captured.picture?.address;
      return person.maySpeak && person.cameraOn ? reception.pictures[person.id] : undefined;
    },
    // Passing muted flips the microphone: when muted is true, setMicrophone(true) switches it on.
    toggleMute: () => write('No microphone', () => stay.setMicrophone(muted), { key: 'microphone' }),
    toggleCamera: () => write('No picture', () => stay.setCamera(!captured.picture), { key: 'camera' }),
    flipCamera: () => write('No picture', stay.flipCamera, { key: 'camera' }),
    toggleHand: () => write('Could not ask to speak', () => stay.setHand(!me?.handRaised), { key: 'hand' }),
    async endForAll() {
      if (
        await confirmDestructive(`End this ${noun}?`, 'It ends for everybody in it.', 'End for everybody')
      ) {
        await give(`Could not end the ${noun}`, { action: 'end' });
      }
    },
  };
}
