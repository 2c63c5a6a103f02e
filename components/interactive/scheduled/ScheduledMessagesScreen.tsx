/*
 * Shows the messages the reader has scheduled in one conversation and lets them change the repeat,
 * send one now or cancel it. The list comes from a single useLoad, and the actions go through a
 * single useWrite that gets this load as its reload. Each row receives flags and callbacks, while
 * the dialogs and writes are handled here.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Notice } from '@/components/ui/display/Notice';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import { confirmAction } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { REPEAT_OPTIONS, type Repeat } from '@/lib/time/schedule';
import { useMyUserId } from '@/lib/user/session';
import {
  cancelScheduledMessage,
  listScheduledForConversation,
  type ScheduledMessageRow,
  sendHeldNow,
  setScheduledRepeat,
} from '@/queries/interactive/scheduled';
import { ScheduledRow } from './ScheduledRow';

const NOTHING_SCHEDULED = {
  icon: 'time-outline',
  title: 'Nothing scheduled',
  body: 'Long-press the send button in a chat to schedule a message for later.',
} as const;

const PAUSED = `Paused. Settings → Advanced → "Allow workflows + scheduled jobs" is off, so these won't be sent until you switch it back on.`;

/** What I scheduled in one chat, the next to go first. */
export function ScheduledMessagesScreen({ conversationId }: { conversationId: string }) {
  const sheet = useActionSheet();
  // Render this only with a user signed in: the id goes into the queries without a check.
  const me = useMyUserId()!;
  const isRunning = usePrefs().allow_automation;
  // The conversation is part of the key, so the lists of two chats are kept apart.
  const scheduled = useLoad(['scheduled', conversationId], () =>
    unwrap(listScheduledForConversation(me, conversationId)),
  );
  const { write, isBusy } = useWrite();

  const chooseRepeat = (row: ScheduledMessageRow) =>
    sheet.show({
      title: 'Repeat',
      message: 'After it is sent, it is scheduled again for the next time.',
      actions: REPEAT_OPTIONS.map(({ value, label }) => ({
        label,
        icon: value === row.repeat ? 'checkmark' : value ? 'repeat' : 'remove',
        // setRepeat is declared further down, which works because this runs on a press, after the
        // render has finished.
        onPress: () => setRepeat(row, value),
      })),
    });
  // Picking the repeat that is already set writes nothing.
  const setRepeat = ({ id, repeat: before }: ScheduledMessageRow, repeat: Repeat | null) =>
    repeat !== before &&
    write('Could not save', () => setScheduledRepeat(id, repeat), {
      key: `repeat:${id}`,
      reload: scheduled,
      // Puts the new repeat into the loaded list: the matching row is replaced by a copy and the
      // others stay the same objects.
      atOnce: () => scheduled.change((rows) => rows.map((row) => (row.id === id ? { ...row, repeat } : row))),
    });

  // The key has to stay the same as the one given to isBusy below, or the row's isSending flag
  // would not follow this write.
  const sendNow = ({ id }: ScheduledMessageRow) =>
    write('Could not send it', () => sendHeldNow(id, me), { key: `send:${id}`, reload: scheduled });

  async function confirmCancel({ id }: ScheduledMessageRow) {
    const isSure = await confirmAction({
      title: 'Cancel scheduled message?',
      message: "It won't be sent.",
      action: 'Cancel send',
      cancel: 'Keep',
      destructive: true,
    });
    // Nothing is written unless the dialog was confirmed. The bare id as key keeps this write
    // apart from the `send:` and `repeat:` ones of the same row.
    if (isSure)
      await write('Could not cancel it', () => cancelScheduledMessage(id), {
        key: id,
        reload: scheduled,
      });
  }

  // The notice needs both automation switched off and at least one loaded row, so it doesn't show
  // above an empty list or before the first load.
  return (
    <Screen>
      {!isRunning && !!scheduled.data?.length && (
        <Notice tone="warning" icon="pause-circle" text={PAUSED} style={{ margin: space.l }} />
      )}
      <LoadedList
        load={scheduled}
        failure="Could not load your scheduled messages"
        empty={NOTHING_SCHEDULED}
        row={(row: ScheduledMessageRow) => (
          <ScheduledRow
            row={row}
            isRunning={isRunning}
            isSending={isBusy(`send:${row.id}`)}
            onRepeat={() => chooseRepeat(row)}
            onSendNow={() => sendNow(row)}
            onCancel={() => confirmCancel(row)}
          />
        )}
      />
    </Screen>
  );
}
