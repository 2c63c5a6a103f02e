/*
 * Edits one step of a workflow, or makes a new one, in the body of a sheet. A single draft holds
 * the fields of every kind of step, and the part of the form for the chosen kind reads it and
 * sends back partial changes. Saving turns the draft into a stored config or into a problem to
 * show, and only a valid config is written. The editor closes itself through its parent, which
 * decides what step it is given.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Chip, ChipChoice, ChipRow } from '@/components/ui/Chip';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { ChatPicker } from '@/components/ui/pickers/ChatPicker';
import { FieldButton, TextField } from '@/components/ui/TextField';
import { nextPosition } from '@/components/workspace/common/positions';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { listMyProjects } from '@/queries/workspace/projects';
import {
  addWorkflowStep,
  deleteWorkflowStep,
  updateWorkflowStep,
  type Workflow,
  type WorkflowStepRow,
} from '@/queries/workspace/workflows';
import { configOf, draftOf, REMINDER_PRESETS, STEP_KINDS, type StepDraft } from './steps';

/**
 * null and 0 are different answers: null stores no due date, while 0 is due on the day of the run.
 */
const DUE_PRESETS: { value: number | null; label: string }[] = [
  { value: null, label: 'No due date' },
  { value: 0, label: 'Today' },
  { value: 1, label: 'Tomorrow' },
  { value: 3, label: 'In 3 days' },
  { value: 7, label: 'In a week' },
];

interface StepEditorProps {
  workflow: Workflow;
  /**
   * Handed to the write when saving and reloaded after a delete, so that the list behind the sheet
   * catches up.
   */
  load: Load<Workflow | null>;
  /** None for a new one. */
  step: WorkflowStepRow | null;
  onClose: () => void;
}

export function StepEditor({ workflow, load, step, onClose }: StepEditorProps) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  // The step is read into the draft only on mounting. A later change of the prop leaves the draft
  // as it is, so another step needs a newly mounted editor.
  const [draft, setDraft] = useState(() => draftOf(step));
  // Merges into the newest draft rather than the rendered one, so two changes made before the next
  // render are both kept.
  const set = (change: Partial<StepDraft>) => setDraft((now) => ({ ...now, ...change }));

  // A failed save leaves the editor open with the draft untouched, so that nothing typed is lost
  // and saving can be tried again.
  async function saveStep() {
    const config = configOf(draft);
    // A problem is a pair of title and text, whereas a config is a plain object, so being an array
    // is what tells them apart. The pair is spread as the two arguments of the alert.
    if (Array.isArray(config)) return showAlert(...config);
    const action = { action_kind: draft.kind, action_config: config };
    // An existing step is updated in place and keeps its position. A new one gets an id from this
    // side and a position worked out from the steps the workflow has now.
    const store = async () =>
      step
        ? updateWorkflowStep(step.id, action)
        : withId(action, (id) => addWorkflowStep(workflow.id, action, nextPosition(workflow.steps), id));
    if (await write('Could not save the step', store, { reload: load })) onClose();
  }

  // Once confirmed, the editor closes and the workflow is read again whatever the write returned,
  // so the list shows what is really stored. Declining leaves the editor open.
  async function confirmDeleteStep(id: string) {
    if (!(await confirmDestructive('Delete this step?'))) return;
    await write('Could not delete it', () => deleteWorkflowStep(id));
    onClose();
    load.reload();
  }

  // The three components are defined outside this function, so the chosen one keeps its identity
  // between renders and its inputs aren't remounted while typing. Changing the kind does mount
  // another, and the values survive because they live in the draft above.
  const Fields = { send_message: MessageFields, create_reminder: ReminderFields, create_task: TaskFields }[
    draft.kind
  ];
  return (
    <SheetBody
      title={step ? 'Edit step' : 'New step'}
      saveLabel={step ? 'Save step' : 'Add step'}
      busy={busy}
      onSave={saveStep}
      onClose={onClose}
    >
      <ChipChoice options={STEP_KINDS} value={draft.kind} onChange={(kind) => set({ kind })} />
      <Fields draft={draft} set={set} />
      {step && (
        <Button
          label="Delete step"
          kind="danger"
          icon="trash-outline"
          onPress={() => confirmDeleteStep(step.id)}
        />
      )}
    </SheetBody>
  );
}

interface FieldsProps {
  draft: StepDraft;
  set: (change: Partial<StepDraft>) => void;
}

function MessageFields({ draft, set }: FieldsProps) {
  const [isPicking, setPicking] = useState(false);
  // Keeps the name along with the id, since the button shows it and it is stored as the step's
  // label.
  function pick({ id, name }: { id: string; name: string }) {
    set({ chat: { id, name } });
    setPicking(false);
  }
  return (
    <>
      <FieldButton
        label="To"
        icon="chatbubbles-outline"
        value={draft.chat?.name}
        placeholder="Pick a chat"
        onPress={() => setPicking(true)}
      />
      <TextField
        multiline
        label="Message"
        placeholder="What should it say?"
        hint="Sent from you, like a message you type."
        maxLength={4000}
        value={draft.text}
        onChangeText={(text) => set({ text })}
      />
      <ChatPicker
        visible={isPicking}
        title="Send the message to…"
        onPick={pick}
        onClose={() => setPicking(false)}
      />
    </>
  );
}

/**
 * The preset and the typed minutes exclude each other on screen: typing anything unmarks the
 * presets, and choosing a preset clears the typed text. Non-digits are dropped as they come, so
 * "1h30" becomes 130 minutes. The range is checked only on saving, and six digits are enough for
 * its top of 525600.
 */
function ReminderFields({ draft, set }: FieldsProps) {
  return (
    <>
      <TextField
        label="Reminder"
        placeholder="e.g. Check the weekly report"
        maxLength={200}
        value={draft.title}
        onChangeText={(title) => set({ title })}
      />
      <ChipChoice
        label="Remind me after"
        options={REMINDER_PRESETS}
        value={draft.customMin ? null : draft.inMinutes}
        onChange={(inMinutes) => set({ inMinutes, customMin: '' })}
      />
      <TextField
        placeholder="Or type minutes"
        hint="It shows up in your Reminders, counted from when the workflow runs."
        keyboardType="number-pad"
        maxLength={6}
        value={draft.customMin}
        onChangeText={(text) => set({ customMin: text.replace(/\D/g, '') })}
      />
    </>
  );
}

function TaskFields({ draft, set }: FieldsProps) {
  // Only the project chips wait for this; the title and the due date can be filled in while it
  // loads or when it fails.
  const projects = useLoad(['projects'], listMyProjects);
  return (
    <>
      <Loaded load={projects} failure="Could not load projects">
        {(all) => (
          <ChipRow label="Project">
            {!all.length && (
              <Words kind="muted">You are not in any projects yet. Make one in Projects first.</Words>
            )}
            {all.map(({ id, name }) => (
              <Chip
                key={id}
                label={name}
                chosen={id === draft.project?.id}
                onPress={() => set({ project: { id, name } })}
              />
            ))}
          </ChipRow>
        )}
      </Loaded>
      <TextField
        label="Task"
        placeholder="e.g. Write the weekly update"
        maxLength={200}
        value={draft.title}
        onChangeText={(title) => set({ title })}
      />
      <ChipChoice
        label="Due"
        options={DUE_PRESETS}
        value={draft.dueInDays}
        onChange={(dueInDays) => set({ dueInDays })}
      />
      <Words kind="muted">The task goes into the board's first column.</Words>
    </>
  );
}
