/*
 * Checks the one-line descriptions of steps, the way from stored config to draft and back, and the
 * limits on typed minutes. Broken values are included on purpose, as a config may hold them.
 */
import { expect, test } from 'vitest';
import type { StepConfig, StepKind } from '@/queries/workspace/workflows';
import { configOf, describeStep, draftOf } from './steps';

const step = (action_kind: StepKind, action_config: StepConfig) => ({ action_kind, action_config });

// 'soon' is no number and falls back to 60 minutes, shown as 1 h. A due date of 0 is still named,
// while an empty string counts as none.
test.each<[StepKind, StepConfig, string]>([
  ['send_message', { text: 'x'.repeat(80) }, `Send "${'x'.repeat(60)}" to a chat`],
  ['create_reminder', { title: 'Tea', in_minutes: 'soon' }, 'Remind me "Tea" in 1 h'],
  ['create_reminder', { in_minutes: 90 }, 'Remind me "" in 90 min'],
  ['create_reminder', { in_minutes: 10_080 }, 'Remind me "" in 7 days'],
  [
    'create_task',
    { title: 'Plan', label: 'Launch', due_in_days: 0 },
    'Add task "Plan" to Launch, due in 0 days',
  ],
  ['create_task', { title: 'Plan', due_in_days: '' }, 'Add task "Plan" to a project'],
])('%s %j', (kind, config, line) => expect(describeStep(step(kind, config))).toBe(line));

test.each<[StepKind, StepConfig]>([
  ['send_message', { conversation_id: 'c', label: 'Team', text: 'Hi' }],
  ['create_reminder', { title: 'Tea', in_minutes: 90 }],
  ['create_task', { project_id: 'p', label: 'Launch', title: 'Plan', due_in_days: 0 }],
])('a %s step that is opened and saved stays as it was', (kind, config) => {
  // The 90 minutes match no preset, so they pass through the typed field and must come back as a
  // number.
  expect(configOf(draftOf(step(kind, config)))).toEqual(config);
});

test('typed minutes win over the preset, up to a year', () => {
  const typed = (customMin: string) =>
    configOf({ ...draftOf(step('create_reminder', { title: 'Tea' })), customMin });
  expect(typed('525600')).toMatchObject({ in_minutes: 525_600 });
  // '0' is a non-empty string, so it is taken as typed and refused instead of giving way to the
  // preset.
  for (const minutes of ['0', '525601']) expect(typed(minutes)).toContain('Check the time');
});
