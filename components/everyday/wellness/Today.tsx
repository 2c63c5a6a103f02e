/*
 * Shows today's mood, water, sleep, activity and breathing time, and lets them be logged. The
 * cards share the logs, the totals per day worked out from them, and the load that holds them;
 * they read from the first two and write back through the third. Mood, sleep and activity open a
 * form that reloads the logs after saving. Water has no form: a tap changes the held logs at once,
 * and the total returned by the write then takes the place of the guess.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { MoodPicker } from '@/components/everyday/MoodPicker';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { tap } from '@/lib/feedback/haptics';
import { space } from '@/lib/look/theme';
import { formatMinutes } from '@/lib/text/amounts';
import { dayKey } from '@/lib/time/days';
import { addWater, type GoalKind } from '@/queries/everyday/wellness';
import { GOAL_INFO, goalOf } from './goals';
import { ActivityForm, CheckInForm, SleepForm } from './LogForms';
import type { Logs } from './logs';
import { formatGoalValue, MOODS, moodInfo, type Totals, valueFor } from './totals';

interface Props {
  logs: Logs;
  totals: Totals;
  load: Load<Logs>;
}

export function MoodCard({ logs, totals, load }: Props) {
  // The mood just tapped, which opens the check-in sheet; null closes it. It is kept apart from
  // the picker's highlight, which shows the newest saved mood, so giving up on a check-in changes
  // nothing on the card.
  const [tapped, setTapped] = useState<string | null>(null);
  const count = totals.get(dayKey())?.moodCount ?? 0;
  // Relies on `logs.moods` having the newest first. The count check ties it to today: without it,
  // a mood from an earlier day would be shown as today's.
  const newest = count ? logs.moods[0] : undefined;
  const close = () => setTapped(null);
  return (
    <Card>
      <Words kind="title">How are you feeling?</Words>
      <MoodPicker moods={MOODS} value={newest?.mood} onChange={setTapped} />
      {newest && (
        <Words kind="muted">
          Today: {moodInfo(newest.mood).label.toLowerCase()}
          {count > 1 && ` (${count} check-ins)`}
          {!!newest.note && ` · “${newest.note}”`}
        </Words>
      )}
      <EditorSheet subject={tapped} onClose={close}>
        {(mood) => <CheckInForm mood={mood} reload={load} onClose={close} />}
      </EditorSheet>
    </Card>
  );
}

/**
 * Returns new logs in which the day has a single row with the changed amount, and leaves the old
 * object untouched, since the totals are worked out again only for a new one. A day without a row
 * counts as 0 ml, and the result stops at 0: undoing 250 from 100 gives 0, not -150.
 */
function withWater(logs: Logs, day: string, amount: (before: number) => number): Logs {
  const before = logs.water.find(({ intake_date }) => intake_date === day);
  const others = logs.water.filter((row) => row !== before);
  return { ...logs, water: [{ intake_date: day, ml: Math.max(0, amount(before?.ml ?? 0)) }, ...others] };
}

export function WaterCard({ logs, totals, load }: Props) {
  const { write } = useWrite();
  const withId = useNewId();
  // Numbers the taps. A ref is used so that a tap still waiting for its answer can read the latest
  // count, which a state value caught in its closure could not give.
  const taps = useRef(0);
  const { color, target: usual } = GOAL_INFO.water;
  const target = goalOf(logs.goals, 'water')?.target ?? usual;
  const water = valueFor('water', totals.get(dayKey()));

  // Adds `ml` to today's water; the undo chip passes a negative amount. The day is read once at
  // the tap, so the write, the instant change and the final total stay on the same day even if
  // midnight passes in between.
  async function drink(ml: number) {
    tap();
    const day = dayKey();
    const mine = ++taps.current;
    // Once the total shows the glass whose answer was lost, the next one is another.
    const add = () => withId([day, water, ml], (id) => addWater(day, ml, id));
    // `atOnce` shows the new amount before the answer is in. It works from the logs held at that
    // moment, not from `water` of this render, so quick taps add up instead of overwriting each
    // other.
    const stored = await write('Could not save', add, {
      // So that the newest tap's total holds all before it.
      inTurn: true,
      atOnce: () => load.change((held) => withWater(held, day, (before) => before + ml)),
    });
    // Puts in the stored total, but only for the newest tap. From 500 ml, taps of +250 and +500
    // show 1250 at once; the first answer, 750, is skipped because it would pull the display back,
    // and the second sets 1250.
    if (stored && mine === taps.current) load.change((held) => withWater(held, day, () => stored.value));
  }

  return (
    <Card>
      <Line>
        <Ionicons name="water" size={20} color={color} />
        <Words kind="title" style={styles.grow}>
          Water
        </Words>
        <Words tone="muted">
          {formatGoalValue('water', water)} of {formatGoalValue('water', target)}
        </Words>
      </Line>
      <ProgressBar label="Water" value={water / target} color={color} />
      <ChipRow style={styles.glasses}>
        <Chip label="+ Glass (250 ml)" onPress={() => drink(250)} />
        <Chip label="+ Bottle (500 ml)" onPress={() => drink(500)} />
        {water > 0 && <Chip label="Undo 250" onPress={() => drink(-250)} />}
      </ChipRow>
    </Card>
  );
}

export function Tiles({ logs, totals, load }: Props) {
  const router = useRouter();
  const [sheet, setSheet] = useState<'sleep' | 'activity' | null>(null);
  const close = () => setSheet(null);
  const today = totals.get(dayKey());
  // Last night is filed under today's date, the day the form also passes when it saves. The row
  // found here prefills the sleep form, so reopening it shows what was logged.
  const night = logs.sleep.find(({ sleep_date }) => sleep_date === dayKey());
  // Null, undefined and 0 all give the fallback words, so a tile never shows a duration of zero.
  const minutes = (count: number | null | undefined, none: string) => (count ? formatMinutes(count) : none);

  // Stars are padded to five: a quality of 3 reads ★★★☆☆, and an unrated night shows "Last night"
  // instead. Sleep and activity share one sheet state, so one at most is open; breathing goes to
  // its own route.
  return (
    <>
      <Line style={styles.tiles}>
        <Tile
          kind="sleep"
          title="Sleep"
          value={minutes(night?.duration_min, 'Not logged')}
          subtitle={night?.quality ? '★'.repeat(night.quality).padEnd(5, '☆') : 'Last night'}
          onPress={() => setSheet('sleep')}
        />
        <Tile
          kind="exercise"
          title="Activity"
          value={minutes(today?.exercise, 'None yet')}
          subtitle="Today · tap to log"
          onPress={() => setSheet('activity')}
        />
        <Tile
          kind="meditation"
          title="Breathe"
          value={minutes(today?.meditation, 'Start')}
          subtitle="Guided timer"
          onPress={() => router.push('/wellness/breathe')}
        />
      </Line>
      <Sheet visible={sheet === 'sleep'} onClose={close}>
        <SleepForm logged={night} reload={load} onClose={close} />
      </Sheet>
      <Sheet visible={sheet === 'activity'} onClose={close}>
        <ActivityForm reload={load} onClose={close} />
      </Sheet>
    </>
  );
}

/**
 * `kind` picks the icon and its colour; the words come from the caller. The card's label joins
 * title and value, as in "Activity: None yet".
 */
function Tile(props: {
  kind: GoalKind;
  title: string;
  value: string;
  subtitle: string;
  onPress: () => void;
}) {
  const { kind, title, value, subtitle, onPress } = props;
  return (
    <Card label={`${title}: ${value}`} padded={false} onPress={onPress} style={styles.grow}>
      <Column gap="xs" style={styles.tile}>
        <Ionicons name={GOAL_INFO[kind].icon} size={20} color={GOAL_INFO[kind].color} />
        <Words kind="muted">{title}</Words>
        <Words kind="title">{value}</Words>
        <Words kind="caption">{subtitle}</Words>
      </Column>
    </Card>
  );
}

const styles = StyleSheet.create({
  grow: { flex: 1 },
  glasses: { marginTop: space.xs },
  tiles: { alignItems: 'stretch' },
  tile: { paddingVertical: space.m, paddingLeft: space.m, paddingRight: space.xs },
});
