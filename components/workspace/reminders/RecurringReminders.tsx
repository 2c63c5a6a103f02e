/*
 * Lists the recurring reminders under a form that adds one. The draft belongs to the parent and
 * comes in as props, while the list is loaded here and handed to both the form and the rows, so
 * that a write from either reloads the same list. The form turns rule and typed time into a first
 * moment, shows it as a preview and works it out again when saving. A row can pause, resume or
 * delete its reminder.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatScheduledFor } from '@/lib/time/schedule';
import { useMyUserId } from '@/lib/user/session';
import {
  createRecurringReminder,
  deleteRecurringReminder,
  listRecurringReminders,
  type RecurringReminderRow,
  setRecurringEnabled,
} from '@/queries/interactive/reminders';
import { FREQUENCIES, firstTime, frequencyLabel, previewOf } from './recurring';

/**
 * The draft's starting value, from which its type is taken as well. The rule is one of the values
 * in FREQUENCIES and the time one of TIMES, so both rows of chips have a matching choice at the
 * start.
 */
export const NEW_RECURRING = { title: '', rule: 'FREQ=DAILY', time: '09:00' };

/**
 * The text field and these chips share one string. A typed "9:00" is a valid time but equals none
 * of these values, which are written with two digits.
 */
const TIMES = ['07:00', '09:00', '12:00', '18:00', '21:00'].map((time) => ({ value: time, label: time }));

interface DraftProps {
  draft: typeof NEW_RECURRING;
  onChange: (draft: typeof NEW_RECURRING) => void;
}

type Recurring = Load<RecurringReminderRow[]>;

/** The form for a new recurring reminder, above those that there are. */
export function RecurringReminders(props: DraftProps) {
  // Asserted, not checked: this must be rendered only while there is a user id.
  const me = useMyUserId()!;
  // The second part of the key sets this list apart from the one of reminders that come once,
  // which the reminders screen loads.
  const recurring = useLoad(['reminders', 'recurring'], () => listRecurringReminders(me));
  return (
    <LoadedList
      load={recurring}
      header={<RecurringForm {...props} me={me} recurring={recurring} />}
      failure="Could not load your reminders"
      empty={{ icon: 'repeat-outline', title: 'No recurring reminders yet' }}
      row={(reminder: RecurringReminderRow) => <RecurringRow reminder={reminder} recurring={recurring} />}
    />
  );
}

/**
 * Has no state for its inputs: each change goes up through onChange and comes back as a new draft.
 */
function RecurringForm({
  draft,
  onChange,
  me,
  recurring,
}: DraftProps & { me: string; recurring: Recurring }) {
  const { title, rule, time } = draft;
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Builds on the draft of this render. Two calls in a row would both start from it, and the
  // second would undo the first, so fields that change together belong in one call.
  const set = (change: Partial<typeof draft>) => onChange({ ...draft, ...change });
  // Null while the text is not a full time, as with "09:0". That one value decides both the
  // field's error and whether the preview shows.
  const first = firstTime(rule, time);

  // Validates before it writes, as the button is disabled for an empty title but not for a bad
  // time. After success just the title is emptied; frequency and time stay for the next reminder.
  // After a failure the whole draft stays.
  async function handleAddRecurring() {
    // Asked again: the form may have stood open past that time.
    const next_fire_at = firstTime(rule, time);
    if (!next_fire_at) return showAlert('Pick a time', 'Type the time as HH:MM, for example 09:00.');
    if (
      await write(
        'Could not save',
        () => withId(draft, (id) => createRecurringReminder(me, { title, rrule: rule, next_fire_at }, id)),
        {
          reload: recurring,
        },
      )
    )
      set({ title: '' });
  }

  return (
    <Card style={styles.form}>
      <Column>
        <TextField
          placeholder="Reminder title (e.g. Stand-up)"
          maxLength={120}
          value={title}
          onChangeText={(text) => set({ title: text })}
        />
        <ChipChoice options={FREQUENCIES} value={rule} onChange={(value) => set({ rule: value })} />
        <Line style={styles.top}>
          <TextField
            accessibilityLabel="Time of day, HH:MM"
            placeholder="09:00"
            maxLength={5}
            error={first ? null : 'HH:MM'}
            value={time}
            onChangeText={(text) => set({ time: text })}
            style={styles.time}
          />
          <ChipChoice
            options={TIMES}
            value={time}
            onChange={(value) => set({ time: value })}
            style={styles.times}
          />
        </Line>
        {first && <Words kind="muted">{previewOf(rule, first)}</Words>}
        <Button
          label="Add recurring reminder"
          icon="add"
          disabled={!title.trim()}
          busy={busy}
          onPress={handleAddRecurring}
        />
      </Column>
    </Card>
  );
}

/**
 * Shows one reminder and writes its changes. It holds no copy of the reminder, so what it displays
 * follows the list it was given.
 */
function RecurringRow({ reminder, recurring }: { reminder: RecurringReminderRow; recurring: Recurring }) {
  const { id, title, rrule, enabled, next_fire_at: next } = reminder;
  const colors = useSurfaceColors();
  const { write } = useWrite();
  // Shared by both writes of the row. The reminder's id as the key tells them from the writes of
  // other rows.
  const options = { key: id, reload: recurring };
  // Paused comes first, so a paused reminder does not show a next time even if one is stored. An
  // enabled one without a next time gets no addition.
  const state = !enabled ? ' · paused' : next ? ` · next ${formatScheduledFor(next)}` : '';

  // The new state is the opposite of `enabled` in this render, and the same value goes to the
  // server and into the held list.
  const toggleRecurring = () =>
    write('Could not save', () => setRecurringEnabled(id, !enabled), {
      ...options,
      inTurn: true,
      // Puts a changed copy in the place of the one reminder and builds a new array. Changing the
      // object itself would leave React with the same reference and perhaps no new render.
      atOnce: () =>
        recurring.change((all) => all.map((one) => (one.id === id ? { ...one, enabled: !enabled } : one))),
    });
  // The write is not awaited, since nothing here depends on its outcome.
  async function deleteRecurring() {
    if (await confirmDestructive('Delete recurring reminder?'))
      write('Could not delete', () => deleteRecurringReminder(id), options);
  }

  return (
    <Row
      leading={
        <Ionicons
          name={enabled ? 'repeat' : 'repeat-outline'}
          size={22}
          color={enabled ? colors.accent : colors.faint}
        />
      }
      title={title}
      titleLines={2}
      subtitle={frequencyLabel(rrule) + state}
      style={!enabled && styles.paused}
      actions={
        <Line gap="l">
          <IconButton
            icon={enabled ? 'pause' : 'play'}
            label={`${enabled ? 'Pause' : 'Resume'} ${title}`}
            size={20}
            onPress={toggleRecurring}
          />
          <IconButton icon="trash-outline" label={`Delete ${title}`} size={20} onPress={deleteRecurring} />
        </Line>
      }
    />
  );
}

/**
 * The fixed width suits a time of five characters, and the chips beside it take the rest of the
 * line.
 */
const styles = StyleSheet.create({
  form: { margin: space.l, marginBottom: space.s },
  top: { alignItems: 'flex-start' },
  time: { width: 84 },
  times: { flex: 1 },
  paused: { opacity: 0.55 },
});
