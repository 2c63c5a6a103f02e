/*
 * Fixed wording, icon, colour and target for each kind of wellness goal, plus a lookup of a
 * person's own goal by kind.
 */
import type { IconName } from '@/lib/look/icons';
import type { GoalKind, WellnessGoalRow } from '@/queries/everyday/wellness';

interface GoalInfo {
  label: string;
  /** On the chart's chip. */
  short: string;
  unit: string;
  icon: IconName;
  /**
   * Counted in what `unit` names, the same measure the day totals use: 8 for sleep is hours, not
   * minutes.
   */
  target: number;
  color: string;
}

export const GOAL_INFO: Record<GoalKind, GoalInfo> = {
  water: {
    label: 'Drink water',
    short: 'Water',
    unit: 'ml a day',
    icon: 'water-outline',
    target: 2000,
    color: '#3B82F6',
  },
  sleep: {
    label: 'Sleep',
    short: 'Sleep',
    unit: 'hours a night',
    icon: 'moon-outline',
    target: 8,
    color: '#6366F1',
  },
  exercise: {
    label: 'Move',
    short: 'Activity',
    unit: 'minutes a day',
    icon: 'barbell-outline',
    target: 30,
    color: '#10B981',
  },
  meditation: {
    label: 'Breathe / meditate',
    short: 'Calm',
    unit: 'minutes a day',
    icon: 'leaf-outline',
    target: 5,
    color: '#14B8A6',
  },
  mood: {
    label: 'Check in on my mood',
    short: 'Mood',
    unit: 'times a day',
    icon: 'happy-outline',
    target: 1,
    color: '#F59E0B',
  },
};

/**
 * Follows the order in which `GOAL_INFO` is written. The cast is needed because `Object.keys` is
 * typed as `string[]`.
 */
export const GOAL_KINDS = Object.keys(GOAL_INFO) as GoalKind[];

export const goalOf = (goals: WellnessGoalRow[], kind: GoalKind) => goals.find((goal) => goal.kind === kind);
