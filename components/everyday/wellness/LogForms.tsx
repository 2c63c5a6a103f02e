/*
 * Holds the forms that record a mood, last night's sleep and an activity, and that set daily
 * goals. Typed values live in local state until saving, when they are turned into the fields the
 * queries take and written through `useWrite`. A save closes its sheet only if the write
 * succeeded, so a failure keeps what was typed. Forms that add a row get an id for it from
 * `useNewId`; sleep is sent without one, and a goal that already exists is updated by its own id.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { FormButtons } from '@/components/everyday/FormButtons';
import { MoodPicker } from '@/components/everyday/MoodPicker';
import { Pair } from '@/components/everyday/Pair';
import { readNumber } from '@/components/everyday/readNumber';
import { ChipChoice } from '@/components/ui/Chip';
import { TimeField } from '@/components/ui/dates/DateField';
import { Stars } from '@/components/ui/display/Stars';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { FieldLabel, TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { success } from '@/lib/feedback/haptics';
import { formatMinutes } from '@/lib/text/amounts';
import { orNull } from '@/lib/text/words';
import { clockOf, dayKey } from '@/lib/time/days';
import {
  createGoal,
  deleteGoal,
  type GoalKind,
  logExercise,
  logMood,
  logSleep,
  type SleepLogRow,
  updateGoal,
  type WellnessGoalRow,
} from '@/queries/everyday/wellness';
import { GOAL_INFO, GOAL_KINDS, goalOf } from './goals';
import { nightOf } from './night';
import { MOODS, moodInfo } from './totals';

/**
 * Asking for nothing but `reload` lets a caller pass its load whatever data that holds. The forms
 * mostly hand it to `write`; `GoalForm` also calls it directly after a removal.
 */
interface FormProps {
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}

/**
 * Opens with the mood that was tapped on the card. That is just the starting value: the picker in
 * the sheet can change it before saving.
 */
export function CheckInForm({ mood: tapped, reload, onClose }: FormProps & { mood: string }) {
  const [mood, setMood] = useState(tapped);
  const [note, setNote] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();

  async function save() {
    // Intensity is not asked for; it is the score that belongs to the chosen mood, so the two
    // always agree.
    const checkIn = { mood, intensity: moodInfo(mood).score, note: orNull(note) };
    // The values go to `withId` next to the callback, so the id belongs to this content and not
    // merely to the open form. Change the mood or note and it counts as a different check-in.
    if (!(await write('Could not save', () => withId(checkIn, (id) => logMood(checkIn, id)), { reload })))
      return;
    success();
    onClose();
  }

  return (
    <SheetBody title="Check in" onClose={onClose} onSave={save} busy={busy}>
      <MoodPicker moods={MOODS} value={mood} onChange={setMood} />
      <TextField
        label="What's on your mind? (optional)"
        placeholder="A word or two about your day"
        multiline
        maxLength={500}
        value={note}
        onChangeText={setNote}
      />
    </SheetBody>
  );
}

/**
 * Edits the night passed in `logged`, or starts a new one from default times. The `||` matters: it
 * also replaces an empty string from `clockOf`, which `??` would let through into the field.
 */
export function SleepForm({ logged, reload, onClose }: FormProps & { logged?: SleepLogRow }) {
  const [bed, setBed] = useState(clockOf(logged?.bedtime) || '22:30');
  const [wake, setWake] = useState(clockOf(logged?.wake_time) || '06:30');
  // Null means not rated and is drawn as 0 stars. Tapping the current rating again clears it: with
  // 4 set, a tap on 4 gives null, while a tap on 3 gives 3.
  const [quality, setQuality] = useState(logged?.quality ?? null);
  const { write, busy } = useWrite();
  // Worked out again on each render from today's key and the two typed times, and falsy when they
  // give no night. The same object feeds the duration line and the write, so the length shown is
  // the length that gets stored.
  const night = nightOf(dayKey(), bed, wake);

  async function save() {
    if (!night) return showAlert('Check the times', 'Enter times like 22:30 and 06:45.');
    if (await write('Could not save', () => logSleep({ ...night, quality }), { reload })) onClose();
  }

  return (
    <SheetBody title="Last night's sleep" onClose={onClose} onSave={save} busy={busy}>
      <Pair>
        <TimeField label="Went to bed" placeholder="22:30" value={bed} onChangeText={setBed} />
        <TimeField label="Woke up" placeholder="06:30" value={wake} onChangeText={setWake} />
      </Pair>
      <View>
        <FieldLabel text="How well did you sleep?" />
        <Stars value={quality ?? 0} onChange={(stars) => setQuality(stars === quality ? null : stars)} />
      </View>
      {night && <Words kind="muted">That's {formatMinutes(night.duration_min)} of sleep.</Words>}
    </SheetBody>
  );
}

/**
 * The chips and the text field below share one state value. Picking "Run" fills the field with it,
 * and typing something else, such as "Climbing", leaves no chip selected.
 */
const ACTIVITIES = ['Walk', 'Run', 'Gym', 'Cycling', 'Football', 'Dance', 'Yoga', 'Swim'];
/**
 * Upper limit for one activity, 24 × 60 minutes. The field's four characters alone would allow
 * 9999.
 */
const DAY_MINUTES = 1440;

/**
 * Strips the rest as it is typed, because a number pad does not stop pasted text: "45 min" becomes
 * "45". `Number` on the result cannot be NaN, and an empty field gives 0.
 */
const digitsOf = (typed: string) => typed.replace(/\D/g, '');

export function ActivityForm({ reload, onClose }: FormProps) {
  const [activity, setActivity] = useState('');
  const [minutes, setMinutes] = useState('');
  const [calories, setCalories] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();

  async function save() {
    // Empty minutes turn into 0 and fail the check below. Empty calories also turn into 0, and `||
    // null` then stores them as not given, so a typed 0 counts as not given too.
    const fields = {
      activity: activity.trim(),
      duration_min: Number(minutes),
      calories: Number(calories) || null,
    };
    // Both ends are allowed: 1 and 1440 minutes pass, 0 and 1441 are refused.
    if (!fields.activity || fields.duration_min < 1 || fields.duration_min > DAY_MINUTES)
      return showAlert('Almost there', 'Pick an activity and how many minutes you did.');
    if (!(await write('Could not save', () => withId(fields, (id) => logExercise(fields, id)), { reload })))
      return;
    success();
    onClose();
  }

  return (
    <SheetBody title="Log activity" onClose={onClose} onSave={save} busy={busy}>
      <ChipChoice
        options={ACTIVITIES.map((word) => ({ value: word, label: word }))}
        value={activity}
        onChange={setActivity}
      />
      <TextField
        label="Activity"
        placeholder="Or type your own"
        maxLength={60}
        value={activity}
        onChangeText={setActivity}
      />
      <Pair>
        <TextField
          label="Minutes"
          placeholder="30"
          keyboardType="number-pad"
          maxLength={4}
          value={minutes}
          onChangeText={(typed) => setMinutes(digitsOf(typed))}
        />
        <TextField
          label="Calories (optional)"
          placeholder="—"
          keyboardType="number-pad"
          maxLength={5}
          value={calories}
          onChangeText={(typed) => setCalories(digitsOf(typed))}
        />
      </Pair>
    </SheetBody>
  );
}

/**
 * Edits `goal`, or adds one when it is null. An edited goal keeps its kind, shown as a plain
 * title; the chips to choose a kind appear only when adding.
 */
export function GoalForm({
  goal,
  goals,
  reload,
  onClose,
}: FormProps & { goal: WellnessGoalRow | null; goals: WellnessGoalRow[] }) {
  const [kind, setKind] = useState(goal?.kind ?? 'water');
  const [typed, setTyped] = useState(String(goal?.target ?? GOAL_INFO.water.target));
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Keeps a kind from getting a second goal. If the kind chosen for a new goal already has one in
  // `goals`, saving updates that row instead of creating another.
  const existing = goal ?? goalOf(goals, kind);

  // Changing the kind also replaces the typed target, as a number meant for one unit makes no
  // sense in another. The kind's present goal comes first, its usual target second.
  function choose(next: GoalKind) {
    setKind(next);
    setTyped(String((goalOf(goals, next) ?? GOAL_INFO[next]).target));
  }

  async function save() {
    const target = readNumber(typed);
    // Written as a negation so that NaN is refused as well; `target <= 0` is false for NaN and
    // would let it through.
    if (!(target > 0)) return showAlert('Check the target', 'Enter a number above zero.');
    const store = async () =>
      existing
        ? updateGoal(existing.id, target)
        : withId([kind, target], (id) => createGoal(kind, target, id));
    if (await write('Could not save', store, { reload })) onClose();
  }

  // The goal is deleted before the reload, or the list could come back with it still there.
  // Closing and reloading do not depend on what the write returned.
  async function remove({ id }: WellnessGoalRow) {
    if (
      !(await confirmDestructive(
        'Remove this goal?',
        'Your logs stay; only the goal and its streak go.',
        'Remove',
      ))
    )
      return;
    await write('Could not remove', () => deleteGoal(id));
    onClose();
    reload.reload();
  }

  // The hint about an existing goal is held back while busy. Saving a new goal reloads `goals`, so
  // the goal just created could otherwise be found as `existing` and bring the hint up before the
  // sheet closes.
  return (
    <SheetBody
      title={goal ? 'Edit goal' : 'New goal'}
      onClose={onClose}
      footer={<FormButtons onSave={save} busy={busy} onRemove={goal && (() => remove(goal))} />}
    >
      {goal ? (
        <Words kind="title">{GOAL_INFO[kind].label}</Words>
      ) : (
        <ChipChoice
          options={GOAL_KINDS.map((value) => ({ value, label: GOAL_INFO[value].label }))}
          value={kind}
          onChange={choose}
        />
      )}
      <TextField
        label={`Target (${GOAL_INFO[kind].unit})`}
        hint={
          !goal && existing && !busy ? 'You already have this goal; saving updates its target.' : undefined
        }
        keyboardType="decimal-pad"
        maxLength={6}
        value={typed}
        onChangeText={setTyped}
      />
    </SheetBody>
  );
}
