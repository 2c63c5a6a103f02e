/*
 * Turns workflow steps between three forms: the stored config, the draft that the editor works on,
 * and the line shown in the list. Reading is lenient, with fallbacks for missing or odd values,
 * while going from draft to config is strict and names the first problem. A config that came from
 * a valid draft survives the round trip unchanged.
 */
import type { IconName } from '@/lib/look/icons';
import { countOf } from '@/lib/text/amounts';
import type { StepAction, StepConfig, StepKind } from '@/queries/workspace/workflows';

export const STEP_KINDS: readonly { value: StepKind; label: string; icon: IconName }[] = [
  { value: 'send_message', label: 'Send a message', icon: 'chatbubble-ellipses-outline' },
  { value: 'create_reminder', label: 'Add a reminder', icon: 'alarm-outline' },
  { value: 'create_task', label: 'Add a project task', icon: 'albums-outline' },
];

export const REMINDER_PRESETS = [
  { value: 15, label: '15 min' },
  { value: 60, label: '1 hour' },
  { value: 180, label: '3 hours' },
  { value: 1440, label: '1 day' },
  { value: 10_080, label: '1 week' },
];

const MINUTES_A_DAY = 1440;
const MINUTES_A_YEAR = 525_600;

/**
 * Missing, unreadable and zero values all become 60, so what follows can count on a number other
 * than 0.
 */
const minutesOf = ({ in_minutes }: StepConfig) => Number(in_minutes) || 60;
/**
 * 0 has to stay 0, as it means today. Only null, undefined and the empty string mean no due date,
 * which is why this isn't a plain test for falsy.
 */
const daysOf = ({ due_in_days: days }: StepConfig) => ((days ?? '') === '' ? null : Number(days));

/**
 * Uses the largest unit that divides evenly: 2880 is 2 days, 1500 is 25 h, and 90 stays 90 min.
 */
function durationOf(minutes: number): string {
  if (minutes % MINUTES_A_DAY === 0) return countOf(minutes / MINUTES_A_DAY, 'day');
  return minutes % 60 === 0 ? `${minutes / 60} h` : `${minutes} min`;
}

/** A step in one line. */
export function describeStep({ action_kind: kind, action_config: config }: StepAction): string {
  const title = config.title ?? '';
  const days = daysOf(config);
  switch (kind) {
    case 'send_message':
      return `Send "${String(config.text ?? '').slice(0, 60)}" to ${config.label ?? 'a chat'}`;
    case 'create_reminder':
      return `Remind me "${title}" in ${durationOf(minutesOf(config))}`;
    case 'create_task':
      return `Add task "${title}" to ${config.label ?? 'a project'}${days === null ? '' : `, due in ${countOf(days, 'day')}`}`;
  }
}

interface Choice {
  id: string;
  name: string;
}

/** A step being edited. It has the fields of all kinds, so that changing its kind loses nothing. */
export interface StepDraft {
  kind: StepKind;
  chat: Choice | null;
  text: string;
  /**
   * Shared by reminders and tasks, so a title typed for one is there when the kind is changed to
   * the other.
   */
  title: string;
  inMinutes: number;
  /** Typed digits, which win over the preset. */
  customMin: string;
  project: Choice | null;
  dueInDays: number | null;
}

export function draftOf(step: StepAction | null): StepDraft {
  const config = step?.action_config ?? {};
  // A config has a single label, which names the chat or the project depending on which id is
  // stored with it.
  const choice = (id: string | null | undefined, otherwise: string) =>
    id ? { id, name: config.label ?? otherwise } : null;
  // A value outside the presets goes into the typed field as well: 90 gives customMin "90", while
  // 60 leaves it empty and marks "1 hour".
  const inMinutes = minutesOf(config);
  return {
    kind: step?.action_kind ?? 'send_message',
    chat: choice(config.conversation_id, 'Chat'),
    text: config.text ?? '',
    title: config.title ?? '',
    inMinutes,
    customMin: REMINDER_PRESETS.some(({ value }) => value === inMinutes) ? '' : String(inMinutes),
    project: choice(config.project_id, 'Project'),
    dueInDays: daysOf(config),
  };
}

/** The title and the text of a dialog. */
type Problem = [string, string];

/** What is stored of a draft, or the first thing that it lacks. */
export function configOf({ kind, chat, project, ...draft }: StepDraft): StepConfig | Problem {
  // Titles and texts are trimmed before the checks, so one made of spaces counts as empty.
  const [text, title] = [draft.text.trim(), draft.title.trim()];
  if (kind === 'send_message') {
    if (!chat) return ['Pick a chat', 'Choose where the message goes.'];
    if (!text) return ['Write the message', 'The message is empty.'];
    return { conversation_id: chat.id, label: chat.name, text };
  }
  if (kind === 'create_reminder') {
    const minutes = draft.customMin ? Number.parseInt(draft.customMin, 10) : draft.inMinutes;
    if (!title) return ['Name the reminder', 'Say what the reminder is about.'];
    // Written as a negated range so that NaN, for which every comparison is false, is refused too.
    if (!(minutes >= 1 && minutes <= MINUTES_A_YEAR))
      return ['Check the time', 'Use between 1 minute and a year.'];
    return { title, in_minutes: minutes };
  }
  // Only the fields of the chosen kind are returned; whatever the draft holds for the other kinds
  // is not stored.
  if (!project) return ['Pick a project', 'Choose which board gets the task.'];
  if (!title) return ['Name the task', 'The task needs a title.'];
  return { project_id: project.id, label: project.name, title, due_in_days: draft.dueInDays };
}
