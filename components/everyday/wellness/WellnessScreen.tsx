/*
 * Lays out the main wellness page: today's cards, a weekly chart, goals with streaks, a way to the
 * contacts and the withdrawal of consent. One load is held at the top and its logs are passed
 * down; the totals per day are worked out from them once and shared by the parts that show
 * numbers. Cards and forms write back through that same load, so fresh logs reach the cards, chart
 * and streaks together. Withdrawal takes another path: it deletes on the server, leaves the page
 * and drops the held logs.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Bars } from '@/components/ui/display/Bars';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import type { Load } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { dayKey, lastNDays, weekdayShort } from '@/lib/time/days';
import { type GoalKind, type WellnessGoalRow, withdrawWellnessConsent } from '@/queries/everyday/wellness';
import { GOAL_INFO, GOAL_KINDS, goalOf } from './goals';
import { GoalForm } from './LogForms';
import { forgetLogs, type Logs, useLogs } from './logs';
import { MoodCard, Tiles, WaterCard } from './Today';
import {
  chartCaption,
  chartValues,
  formatGoalValue,
  moodNear,
  streakFor,
  type Totals,
  totalsByDay,
  valueFor,
} from './totals';

export function WellnessScreen() {
  const router = useRouter();
  const load = useLogs();
  return (
    <Screen>
      <ToolHeader
        action={{
          icon: 'time-outline',
          label: 'History',
          onPress: () => router.push('/wellness/history'),
        }}
      />
      <ToolPage load={load} failure="Could not load your log">
        {(logs) => <Overview logs={logs} load={load} />}
      </ToolPage>
    </Screen>
  );
}

function Overview({ logs, load }: { logs: Logs; load: Load<Logs> }) {
  const router = useRouter();
  const colors = useSurfaceColors();
  // Worked out again only when `logs` is a new object. Code that changes the held logs must
  // therefore replace them, as the water card does; changing them in place would leave the old
  // totals on screen.
  const totals = useMemo(() => totalsByDay(logs), [logs]);
  const shown = { logs, totals, load };
  return (
    <>
      <Line gap="xs">
        <Ionicons name="lock-closed" size={12} color={colors.muted} />
        <Words kind="caption">Private. Only you can see this.</Words>
      </Line>
      <MoodCard {...shown} />
      <WaterCard {...shown} />
      <Tiles {...shown} />
      <SectionLabel style={styles.label}>This week</SectionLabel>
      <WeekChart goals={logs.goals} totals={totals} />
      <Goals goals={logs.goals} totals={totals} load={load} />
      <SectionLabel style={styles.label}>Support</SectionLabel>
      <Card padded={false}>
        <Row
          icon="heart-outline"
          title="People I can call"
          subtitle="Your list of trusted contacts for hard days, one tap to call or text."
          onPress={() => router.push('/wellness/contacts')}
        />
      </Card>
      <SectionLabel style={styles.label}>Your wellness data</SectionLabel>
      <Withdrawal />
    </>
  );
}

/**
 * Charts the last seven days for one kind. Its choice of kind lives here, so switching chips does
 * not redraw the cards above.
 */
function WeekChart({ goals, totals }: { goals: WellnessGoalRow[]; totals: Totals }) {
  const [kind, setKind] = useState<GoalKind>('water');
  const days = lastNDays(7);
  // Values and labels are both made from `days`, so a bar and its weekday stay in step.
  const values = chartValues(kind, days, totals);
  const isMood = kind === 'mood';
  // Mood is charted as a score, not an amount to reach: it gets no target line, its axis ends at 5
  // and its values are read out as mood labels. Other kinds leave `max` undefined and have a
  // target only if a goal of that kind is set.
  const target = isMood ? undefined : goalOf(goals, kind)?.target;
  return (
    <Card>
      <Column>
        <ChipChoice
          options={GOAL_KINDS.map((value) => ({ value, label: GOAL_INFO[value].short }))}
          value={kind}
          onChange={setKind}
        />
        <Bars
          values={values}
          labels={days.map(weekdayShort)}
          color={GOAL_INFO[kind].color}
          max={isMood ? 5 : undefined}
          target={target}
          format={(value) => (isMood ? moodNear(value).label : formatGoalValue(kind, value))}
        />
        <Words kind="muted">{chartCaption(kind, values, target)}</Words>
      </Column>
    </Card>
  );
}

function Goals({ goals, totals, load }: { goals: WellnessGoalRow[]; totals: Totals; load: Load<Logs> }) {
  // Holds the goal being edited, 'new' for a blank form, or null while the sheet is closed. The
  // whole list goes to the form as well, so it can see whether a kind already has a goal.
  const [editing, setEditing] = useState<WellnessGoalRow | 'new' | null>(null);
  const close = () => setEditing(null);
  return (
    <>
      <SectionLabel
        style={styles.label}
        right={<Button kind="link" small label="+ Add goal" onPress={() => setEditing('new')} />}
      >
        Goals and streaks
      </SectionLabel>
      {goals.map((goal) => (
        <GoalCard key={goal.id} goal={goal} totals={totals} onPress={() => setEditing(goal)} />
      ))}
      {!goals.length && (
        <Words tone="muted">
          Set a daily goal, like 2 L of water or 30 minutes of activity, and build a streak.
        </Words>
      )}
      <EditorSheet subject={editing} onClose={close}>
        {(goal) => (
          <GoalForm goal={goal === 'new' ? null : goal} goals={goals} reload={load} onClose={close} />
        )}
      </EditorSheet>
    </>
  );
}

/**
 * Shows one goal's progress for today and its streak; tapping it opens the editor.
 */
function GoalCard({ goal, totals, onPress }: { goal: WellnessGoalRow; totals: Totals; onPress: () => void }) {
  const { kind, target } = goal;
  const { label, icon, color } = GOAL_INFO[kind];
  // Sleep is read from today's totals like the rest, and only its wording differs: that night is
  // labelled "Last night".
  const value = valueFor(kind, totals.get(dayKey()));
  // Derived from the goal and the totals at each render, not stored, so it follows a newly logged
  // or deleted entry without further work.
  const streak = streakFor(goal, totals);
  // The tick appears as soon as the target is met: with a target of 2000, a value of 2000 has it
  // and 1999 does not. `streak > 0 &&` gives false for no streak, where a bare `streak &&` would
  // print an extra 0 after the words.
  return (
    <Card onPress={onPress}>
      <Line gap="m">
        <Ionicons name={icon} size={24} color={color} />
        <Column gap="xs" grow>
          <Words kind="title">{label}</Words>
          <Words kind="muted">
            {kind === 'sleep' ? 'Last night' : 'Today'}: {formatGoalValue(kind, value)} of{' '}
            {formatGoalValue(kind, target)}
            {value >= target && ' ✓'}
          </Words>
        </Column>
        <View>
          <Words kind="large" center tone={streak ? 'warning' : 'muted'}>
            {streak}
          </Words>
          <Words kind="caption">day streak{streak > 0 && ' 🔥'}</Words>
        </View>
      </Line>
      <ProgressBar label={label} value={value / target} color={color} />
    </Card>
  );
}

/**
 * Explains the consent and takes it back. The card has no press handler; withdrawing happens
 * through the button alone.
 */
function Withdrawal() {
  const { write, busy } = useWrite();

  async function withdraw() {
    // The question spells out what will be deleted because there is no way back afterwards. Keep
    // its list in line with the kinds of data that Wellness stores.
    const sure = await confirmDestructive(
      'Withdraw consent?',
      'Wellness stops keeping your health information and deletes everything you logged (mood, sleep, water, exercise, meditation, goals and the people you can call) on all your devices. This can’t be undone.',
      'Withdraw and delete',
    );
    // Declining stops here before anything is sent, and a failed write stops here too, leaving the
    // page and its logs as they were.
    if (!sure || !(await write('Could not do that', () => withdrawWellnessConsent(true)))) return;
    // Leaves first and forgets second, so the logs are not dropped from under this page while it
    // is still the one being shown.
    leave('/apps');
    forgetLogs();
  }

  return (
    <>
      <Card padded={false}>
        <Row
          icon="shield-checkmark-outline"
          title="Only you can see it"
          subtitle="You agreed to us keeping it for you. You can withdraw that at any time; it deletes everything you logged."
        />
      </Card>
      <Button
        kind="danger"
        icon="trash-outline"
        label="Withdraw consent and delete my logs"
        busy={busy}
        onPress={withdraw}
      />
    </>
  );
}

const styles = StyleSheet.create({ label: { marginBottom: 0 } });
