/*
 * Collects a title, a day, a time and an optional place, and makes an event from them. The time is
 * checked before anything is sent, and a failed attempt leaves the sheet open with its contents.
 * After success the sheet closes, title and place are emptied, and the new id goes to the caller.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { DateField, TimeField } from '@/components/ui/dates/DateField';
import { Line } from '@/components/ui/display/layout';
import { FormSheet } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { combineDayAndClock, parseClock } from '@/lib/time/days';
import { useMyUserId } from '@/lib/user/session';
import { deviceTimeZone } from '@/queries/interactive/reminders';
import { createEvent } from '@/queries/publishing/events';
import { nextFullHour } from './eventWords';

/** Makes an event. What is typed stays while the sheet is closed. */
export function NewEventSheet(props: {
  visible: boolean;
  onClose: () => void;
  /**
   * Called after `onClose`, so the caller can navigate without the sheet still being open.
   */
  onCreated: (id: string) => void;
}) {
  const { visible, onClose, onCreated } = props;
  const me = useMyUserId()!;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [title, setTitle] = useState('');
  const [place, setPlace] = useState('');
  // Passed as a function so that the suggestion is worked out on the first render only. Later
  // renders keep the chosen day and time.
  const [start, setStart] = useState(() => nextFullHour());

  async function handleCreate() {
    // A blank time counts as nine in the morning: "  " is trimmed to an empty string and becomes
    // "09:00".
    const time = start.time.trim() || '09:00';
    // Stays falsy when the text is no clock time, and `combineDayAndClock` is then not called.
    const starts_at = parseClock(time) && combineDayAndClock(start.day, time);
    if (!starts_at) return showAlert('Could not create the event', 'Use a time like 14:30.');
    // Spaces around the texts are dropped, and a blank place is stored as null instead of an empty
    // string.
    const fields = {
      title: title.trim(),
      location_text: place.trim() || null,
      starts_at,
      timezone: deviceTimeZone(),
    };
    const made = (
      await write('Could not create the event', () => withId(fields, (id) => createEvent(me, fields, id)))
    )?.value.data;
    // Nothing was made, so what was typed is kept for another try.
    if (!made) return;
    onClose();
    setTitle('');
    setPlace('');
    onCreated(made.id);
  }

  // A title of spaces alone counts as empty, matching the trim in `handleCreate`.
  const button = (
    <Button
      label="Create event"
      busyLabel="Creating…"
      busy={busy}
      disabled={!title.trim()}
      onPress={handleCreate}
    />
  );
  // Clearing the date is ignored, so `start.day` always holds a day for `handleCreate` to combine.
  return (
    <FormSheet visible={visible} title="New event" onClose={onClose} footer={button}>
      <TextField placeholder="Event title" autoFocus maxLength={80} value={title} onChangeText={setTitle} />
      <Line style={styles.when}>
        <DateField
          label="Date"
          value={start.day}
          onChange={(day) => day && setStart({ ...start, day })}
          style={styles.day}
        />
        <TimeField
          label="Time"
          value={start.time}
          onChangeText={(time) => setStart({ ...start, time })}
          style={styles.time}
        />
      </Line>
      <TextField
        placeholder="Location (optional)"
        icon="location-outline"
        maxLength={120}
        value={place}
        onChangeText={setPlace}
      />
    </FormSheet>
  );
}

const styles = StyleSheet.create({ when: { alignItems: 'flex-start' }, day: { flex: 3 }, time: { flex: 2 } });
