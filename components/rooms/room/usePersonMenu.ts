/*
 * Builds the action sheet that opens on tapping somebody in a room. The hook takes the room state
 * from useRoom and returns a function that looks the person up at that moment, so the choices
 * follow what they may do just then. Orders go out through the give of useRoom, while the profile
 * is reached by the router.
 */
import { useRouter } from 'expo-router';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { callDock } from '@/lib/calls/callDock';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import type { RoomUse } from './useRoom';

/** What can be done with somebody in a room: look at them, and as a host give or take the floor. */
export function usePersonMenu({ room, me, noun, give }: RoomUse) {
  const sheet = useActionSheet();
  const router = useRouter();
  return ({ id: userId, name }: { id: string; name: string }) => {
    // Undefined when the person is not among the room's people. A host can then still remove them,
    // but gets no choice about their microphone.
    const seat = room?.people.find(({ id }) => id === userId);
    const tell = (action: 'allow' | 'mute' | 'unmute' | 'remove') =>
      give('Could not change it', { action, userId });
    const visit = () => {
      callDock.minimize();
      router.push(`/user/${userId}`);
    };
    const remove = async () =>
      (await confirmDestructive(`Remove ${name}?`, `They can’t come back into this ${noun}.`, 'Remove')) &&
      tell('remove');

    const actions: ActionSheetAction[] = [{ label: 'View profile', icon: 'person-outline', onPress: visit }];
    if (me?.isHost && !seat?.isHost) {
      if (seat && room?.kind !== 'stream') {
        actions.push(
          seat.maySpeak
            ? { label: 'Mute', icon: 'mic-off-outline', onPress: () => tell('mute') }
            : {
                label: seat.muted ? 'Unmute' : 'Let speak',
                icon: 'mic-outline',
                // Somebody without the floor whose seat is muted gets 'unmute'; one who is not
                // muted gets 'allow'.
                onPress: () => tell(seat.muted ? 'unmute' : 'allow'),
              },
        );
      }
      actions.push({
        label: `Remove from ${noun}`,
        icon: 'person-remove-outline',
        destructive: true,
        onPress: remove,
      });
    }
    sheet.show({ title: name, actions });
  };
}
