/*
 * Shows reminders under three tabs. Upcoming and Past are two filters over one load of the
 * reminders that come once; Recurring hands over to RecurringReminders, which loads its own list.
 * The screen holds the chosen tab and the draft of a new recurring reminder. Pressing a row leads
 * to the chat of the message it is about, or to the Recurring tab, and the row's own buttons mark
 * it done or delete it through useWrite, which is given the shared load to reload.
 */
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Tabs } from '@/components/ui/display/Tabs';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { formatScheduledFor } from '@/lib/time/schedule';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  deleteReminder,
  getRemindedChat,
  listMyReminders,
  markReminderFired,
  type ReminderRow,
} from '@/queries/interactive/reminders';
import { NEW_RECURRING, RecurringReminders } from './RecurringReminders';

/**
 * The type of the chosen tab is derived from these keys, which needs `as const`; without it they
 * would widen to string.
 */
const TABS = [
  { key: 'upcoming', label: 'Upcoming' },
  { key: 'past', label: 'Past' },
  { key: 'recurring', label: 'Recurring' },
] as const;

/**
 * Looked up by target_kind. A kind that is not listed, or none, adds nothing to the subtitle.
 */
const SUFFIXES: Record<string, string> = { message: ' · in chat', recurring: ' · repeats' };

/**
 * The exact moment counts as due. A date that cannot be parsed gives NaN, for which the comparison
 * is false, so such a reminder counts as not due.
 */
const isDue = ({ due_at }: ReminderRow) => Date.parse(due_at) <= Date.now();
/**
 * One that is due tomorrow but was notified today is past already. The Upcoming tab shows what
 * this rejects, so a reminder stands under exactly one of the two tabs.
 */
const isPast = (reminder: ReminderRow) => !!reminder.notified_at || isDue(reminder);

/** My reminders. Those that come once are made in chats and by workflows, recurring ones here. */
export function RemindersScreen() {
  // Asserted, not checked: the screen needs a user id by the time it renders.
  const me = useMyUserId()!;
  const router = useRouter();
  const reminders = useLoad(['reminders', 'once'], () => listMyReminders(me));
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('upcoming');
  // Kept here, so that a look at another tab loses nothing.
  const [draft, setDraft] = useState(NEW_RECURRING);

  // The chat is looked up on the press and not with the list. A failed lookup is caught and
  // treated like a missing chat: the press then does nothing, without an alert.
  async function openTarget({ target_kind: kind, target_id: id }: ReminderRow) {
    if (kind === 'recurring') return setTab('recurring');
    // Without its message a reminder leads nowhere, as those of other kinds.
    const chat = kind === 'message' && id && (await getRemindedChat(id).catch(() => null));
    if (chat) router.push({ pathname: '/chat/[id]', params: { id: chat } });
  }

  return (
    <Screen>
      <Stack.Screen options={{ title: 'Reminders' }} />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'recurring' ? (
        <RecurringReminders draft={draft} onChange={setDraft} />
      ) : (
        <LoadedList
          key={tab}
          load={reminders}
          rows={(all: ReminderRow[]) => all.filter((reminder) => isPast(reminder) === (tab === 'past'))}
          failure="Could not load your reminders"
          empty={{
            icon: 'alarm-outline',
            title: tab === 'past' ? 'No past reminders' : 'No upcoming reminders',
          }}
          row={(reminder: ReminderRow) => (
            <OneOffRow reminder={reminder} reminders={reminders} onPress={() => openTarget(reminder)} />
          )}
        />
      )}
    </Screen>
  );
}

/**
 * Takes the press from the screen, because the target may be another tab, but does its own writes.
 */
function OneOffRow({
  reminder,
  reminders,
  onPress,
}: {
  reminder: ReminderRow;
  reminders: Load<ReminderRow[]>;
  onPress: () => void;
}) {
  const { id, title, due_at, notified_at, target_kind } = reminder;
  const colors = useSurfaceColors();
  const { write } = useWrite();
  const options = { key: id, reload: reminders };
  // The order matters: a notified reminder is usually due as well and must not turn to the danger
  // colour. That one is left for reminders whose time has passed without notified_at, and the
  // accent for those still ahead.
  const dot = notified_at ? colors.success : isDue(reminder) ? colors.danger : colors.accent;
  // Decided by the time alone, so a reminder marked done early is still worded as one that lies
  // ahead.
  const when = isDue(reminder) ? formatInboxTime(due_at) : formatScheduledFor(due_at);

  // Runs without a question, unlike deletion. Its button shows as long as notified_at is missing,
  // so an overdue reminder can be marked from the Past tab too.
  const handleDone = () => write('Could not mark it done', () => markReminderFired(id), options);
  // Uses the same options as marking done, so both writes of a row carry one key and reload one
  // list.
  async function handleDelete() {
    if (await confirmDestructive('Delete reminder?'))
      write('Could not delete', () => deleteReminder(id), options);
  }

  return (
    <Row
      leading={<View style={[styles.dot, { backgroundColor: dot }]} />}
      title={title}
      titleLines={2}
      subtitle={when + (SUFFIXES[target_kind ?? ''] ?? '')}
      onPress={onPress}
      actions={
        <Line gap="l">
          {!notified_at && (
            <IconButton
              icon="checkmark"
              label={`Mark done: ${title}`}
              color={colors.success}
              onPress={handleDone}
            />
          )}
          <IconButton icon="trash-outline" label={`Delete ${title}`} size={20} onPress={handleDelete} />
        </Line>
      }
    />
  );
}

/**
 * A radius of half the side makes the square a circle: 5 for 10.
 */
const styles = StyleSheet.create({ dot: { width: 10, height: 10, borderRadius: 5 } });
