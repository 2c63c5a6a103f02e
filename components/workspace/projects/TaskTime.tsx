/*
 * Shows and changes the time logged on one task. The entries come from the task in the held board;
 * this component keeps just the two text fields and a tick counter. Starting, stopping, logging
 * and removing are each written through useWrite with the board's load to reload, and the new
 * entries arrive as props. While somebody's timer runs, an interval renders again so that the sums
 * move on without a request.
 */
import { useEffect, useReducer, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { Face } from '@/components/workspace/common/Face';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { formatMinutes } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  deleteTimeEntry,
  logTime,
  type ProjectTaskRow,
  startTimer,
  stopTimer,
} from '@/queries/workspace/projects';
import { type BoardProps, entryMinutes, loggableMinutes, totalMinutes } from './board';

/**
 * These lengths go straight to `log` without passing loggableMinutes, so each must itself lie
 * between 1 and 1440.
 */
const QUICK_MINUTES = [15, 30, 60, 120];
/**
 * The running figures on screen lag behind the clock by about this long at most.
 */
const TICK_MS = 15_000;

/** The time spent on a task: a timer, time added by hand, and everybody's entries. */
export function TaskTime({
  task,
  load,
  people,
}: Pick<BoardProps, 'load' | 'people'> & { task: ProjectTaskRow }) {
  const me = useMyUserId();
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  const [minutes, setMinutes] = useState('');
  const [note, setNote] = useState('');
  // The count itself is not read. Changing it forces a render, in which entryMinutes and
  // totalMinutes take the present time anew.
  const [, redraw] = useReducer((ticks: number) => ticks + 1, 0);
  // My own unfinished entry, which decides whether the button starts or stops. A timer that
  // another member runs on this task leaves my button at start.
  const running = task.entries.find(({ user_id, ended_at }) => user_id === me && !ended_at);
  // Anybody's open entry counts here, because the total above includes the running time of all
  // members.
  const isCounting = task.entries.some(({ ended_at }) => !ended_at);

  // Depends on the yes or no and not on the entries, so a reload during a running timer does not
  // restart the interval. It is cleared when the last open entry ends and when the component goes
  // away.
  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(redraw, TICK_MS);
    return () => clearInterval(timer);
  }, [isCounting]);

  async function toggleTimer() {
    // Start or stop follows from the render in which the button was pressed. The write's key is
    // the one that isBusy asks for, so the button shows this write and not the logging of minutes.
    const toggle = async () => (running ? stopTimer(running.id) : startTimer(task.id));
    // It may have been stopped elsewhere.
    if (!(await write('Could not update the timer', toggle, { key: 'timer', reload: load }))) load.reload();
  }

  // Takes the length from a quick chip or from the typed text. Typed "90m" arrives as 90, while
  // "abc", "0" and "1441" arrive as null and bring up the alert. The note goes along in both
  // cases.
  async function log(length: number | null) {
    if (!length) return showAlert('Enter the minutes', 'Log between 1 minute and 24 hours at a time.');
    const store = () => withId([length, note], (id) => logTime(task.id, length, note, id));
    // After a failure both fields keep their text for another try.
    if (!(await write('Could not log the time', store, { reload: load }))) return;
    // Empties the field after a quick chip too: with 45 typed, pressing the chip for 30 logs 30
    // and discards the 45.
    setMinutes('');
    setNote('');
  }

  // Reached from the cross that shows on my own entries only. The entry's id is the key of the
  // write, which keeps it apart from the timer's.
  async function confirmRemove(id: string) {
    if (await confirmDestructive('Remove this time?', undefined, 'Remove'))
      write('Could not remove it', () => deleteTimeEntry(id), { key: id, reload: load });
  }

  return (
    <>
      <SectionLabel>{`Time · ${formatMinutes(totalMinutes(task.entries))}`}</SectionLabel>
      <Button
        kind="secondary"
        icon={running ? 'stop' : 'play'}
        label={running ? `Stop timer (${formatMinutes(entryMinutes(running))})` : 'Start timer'}
        busy={isBusy('timer')}
        onPress={toggleTimer}
      />
      <ChipRow label="Or add time you already spent">
        {QUICK_MINUTES.map((length) => (
          <Chip key={length} label={`+${formatMinutes(length)}`} onPress={() => log(length)} />
        ))}
      </ChipRow>
      <Line>
        <TextField
          placeholder="Minutes"
          keyboardType="number-pad"
          maxLength={4}
          value={minutes}
          onChangeText={setMinutes}
          style={styles.minutes}
        />
        <TextField
          placeholder="Note (optional)"
          maxLength={200}
          value={note}
          onChangeText={setNote}
          style={styles.note}
        />
      </Line>
      <Button
        small
        kind="secondary"
        label="Log time"
        disabled={!minutes.trim()}
        onPress={() => log(loggableMinutes(minutes))}
      />
      {task.entries.map((entry) => (
        <Line key={entry.id} gap="m">
          <Face person={people.get(entry.user_id)} size={26} />
          <View style={styles.note}>
            <Words>{`${people.nameOf(entry.user_id)} · ${entry.ended_at ? formatMinutes(entryMinutes(entry)) : 'timer running'}`}</Words>
            <Words kind="caption">
              {[formatInboxTime(entry.started_at), entry.notes].filter(Boolean).join(' · ')}
            </Words>
          </View>
          {entry.user_id === me && (
            <IconButton
              icon="close"
              label="Remove this time"
              size={20}
              onPress={() => confirmRemove(entry.id)}
            />
          )}
        </Line>
      ))}
    </>
  );
}

/**
 * The `note` style serves twice: for the note field beside the fixed minutes field, and for the
 * text column of an entry between face and cross. Both take the width that is left.
 */
const styles = StyleSheet.create({ minutes: { width: 110 }, note: { flex: 1 } });
