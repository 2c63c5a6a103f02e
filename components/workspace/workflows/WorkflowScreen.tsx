/*
 * Shows one workflow with its header, run button, steps and recent runs. A single load feeds all
 * of these, and the parts that write hand it to their writes so that the page is read again
 * afterwards. Each part keeps its own small state: the draft of the name, the outcome of the last
 * run, and the step being edited. The recent runs come with the workflow itself, so they change
 * when it is read again, while the outcome card is filled straight from the answer to a run.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { type Named, NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { OrderedCard } from '@/components/workspace/common/OrderedCard';
import { Page } from '@/components/workspace/common/Page';
import { type Direction, moveInOrder } from '@/components/workspace/common/positions';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import {
  deleteWorkflow,
  getWorkflow,
  type RunOutcome,
  runWorkflow,
  setStepPosition,
  updateWorkflow,
  type Workflow,
  type WorkflowStepRow,
} from '@/queries/workspace/workflows';
import { RecentRuns, RunResult } from './Runs';
import { StepEditor } from './StepEditor';
import { describeStep, STEP_KINDS } from './steps';

/**
 * At this count the button for adding is no longer drawn. The limit is applied only to that
 * button; neither the editor nor the save checks it.
 */
const MOST_STEPS = 20;
const NOT_FOUND = {
  icon: 'flash-outline',
  title: 'Workflow not found',
  body: 'It may have been deleted.',
} as const;

/**
 * The workflow is passed apart from the load because the load's own data may be null, while these
 * parts are drawn only once there is a workflow.
 */
interface WorkflowProps {
  workflow: Workflow;
  load: Load<Workflow | null>;
}

/** One workflow: to run, to change, and what became of its last runs. */
export function WorkflowScreen({ id }: { id: string }) {
  // The id is part of the key, so that each workflow has its own entry rather than sharing one.
  const load = useLoad(['workflow', id], () => getWorkflow(id));
  return (
    <Screen>
      {!load.data && <Stack.Screen options={{ title: 'Workflow', headerRight: () => null }} />}
      <Loaded load={load} failure="Could not load the workflow" missing={NOT_FOUND}>
        {(workflow) => (
          <Page reload={load.reload}>
            <Header workflow={workflow} load={load} />
            {!!workflow.description && <Words tone="muted">{workflow.description}</Words>}
            <Runner workflow={workflow} load={load} />
            <Steps workflow={workflow} load={load} />
            <RecentRuns runs={workflow.runs} />
          </Page>
        )}
      </Loaded>
    </Screen>
  );
}

/** The title, and the sheet behind its button. */
function Header({ workflow, load }: WorkflowProps) {
  const { write, busy } = useWrite();
  // Doubles as the visibility of the sheet: null is closed, and a value is both open and what the
  // fields show.
  const [draft, setDraft] = useState<Named | null>(null);
  // Copies the stored values on each opening, so edits that were dropped by closing don't come
  // back. A missing description becomes an empty string for the text field.
  const edit = () => setDraft({ name: workflow.name, description: workflow.description ?? '' });

  // The draft is cleared, and the sheet closed with it, only after a successful write; after a
  // failure the typed text is still there.
  async function saveMeta({ name, description }: Named) {
    if (await write('Could not save', () => updateWorkflow(workflow.id, name, description), { reload: load }))
      setDraft(null);
  }
  // The order matters: nothing is deleted before the answer, and a failed delete stays on this
  // screen with the sheet open. Only after success is the sheet closed and the screen left, since
  // its workflow no longer exists.
  async function confirmDelete() {
    const message = 'Its steps and run history go too. Messages, reminders and tasks it already made stay.';
    if (!(await confirmDestructive('Delete this workflow?', message))) return;
    if (!(await write('Could not delete it', () => deleteWorkflow(workflow.id)))) return;
    setDraft(null);
    leave('/workflows');
  }

  return (
    <>
      <Stack.Screen
        options={{
          title: workflow.name,
          // This button is set from inside the loaded part because it needs the workflow's values.
          // Until there is data, the screen sets a plain title and no button instead.
          headerRight: () => <HeaderIcon icon="create-outline" label="Edit workflow" onPress={edit} />,
        }}
      />
      <NameSheet
        visible={!!draft}
        title="Workflow"
        name={{ label: 'Name', maxLength: 80 }}
        description={{ label: 'Description', maxLength: 300 }}
        value={draft ?? UNNAMED}
        onChange={setDraft}
        busy={busy}
        onSave={() => draft && saveMeta(draft)}
        onClose={() => setDraft(null)}
      >
        <Button label="Delete workflow" kind="danger" icon="trash-outline" onPress={confirmDelete} />
      </NameSheet>
    </>
  );
}

function Runner({ workflow: { id, steps }, load }: WorkflowProps) {
  const { write, busy } = useWrite();
  // Supplies the id under which a run is started, so the id is known on this side before the call
  // goes out.
  const withId = useNewId();
  const [outcome, setOutcome] = useState<RunOutcome | null>(null);

  async function run() {
    const ran = await write('Could not run it', () => withId(steps, (runId) => runWorkflow(id, runId)), {
      reload: load,
    });
    // A write that failed gives nothing to show, so the outcome of an earlier run stays on the
    // page as it was.
    if (!ran) return;
    // The run can go through as a call and still have a failed step. That case arrives here as an
    // outcome, not as a failed write, and the card tells the two apart by status.
    setOutcome(ran.value.outcome);
    // Asked of the steps and not of the outcome: a run that stopped at step 3 may already have
    // sent the message of step 1, so the inbox is told after failed runs too.
    if (steps.some((step) => step.action_kind === 'send_message')) inboxChanged();
  }

  return (
    <>
      <Button
        label="Run now"
        icon="play"
        accessibilityLabel={busy ? 'Running…' : undefined}
        disabled={!steps.length}
        busy={busy}
        busyLabel="Please wait…"
        onPress={run}
      />
      {!steps.length && (
        <Words kind="muted" center>
          Add a step to run this workflow.
        </Words>
      )}
      {outcome && <RunResult outcome={outcome} />}
    </>
  );
}

function Steps({ workflow, load }: WorkflowProps) {
  const { steps } = workflow;
  const colors = useSurfaceColors();
  const { write } = useWrite();
  // Has three states: null for a closed sheet, 'new' for a blank editor, and a row for editing
  // that step. The editor knows no 'new' and gets null in its place. The row is the one that was
  // tapped, and a later read of the workflow doesn't replace it.
  const [edited, setEdited] = useState<WorkflowStepRow | 'new' | null>(null);
  const newStep = () => setEdited('new');
  const close = () => setEdited(null);
  // Works on the steps as drawn, so the index belongs to the same list that the new order is
  // reckoned from. The order on screen changes only with newly loaded data, as nothing is moved
  // locally.
  const moveStep = (index: number, direction: Direction) =>
    write('Could not move it', () => moveInOrder(steps, index, direction, setStepPosition), { reload: load });

  return (
    <>
      <SectionLabel>Steps, in order</SectionLabel>
      {steps.map((step, index) => (
        <OrderedCard
          key={step.id}
          index={index}
          count={steps.length}
          onPress={() => setEdited(step)}
          onMove={(direction) => moveStep(index, direction)}
        >
          <Ionicons
            name={STEP_KINDS.find(({ value }) => value === step.action_kind)?.icon}
            size={20}
            color={colors.accent}
          />
          <Words style={styles.grow}>{describeStep(step)}</Words>
        </OrderedCard>
      ))}
      {steps.length ? (
        steps.length < MOST_STEPS && (
          <Button label="Add a step" kind="secondary" icon="add" onPress={newStep} />
        )
      ) : (
        <EmptyState
          icon="list-outline"
          title="No steps yet"
          body="Steps run one after another when you tap Run now."
          action="Add a step"
          onAction={newStep}
        />
      )}
      <Sheet visible={!!edited} onClose={close}>
        <StepEditor workflow={workflow} load={load} step={edited === 'new' ? null : edited} onClose={close} />
      </Sheet>
    </>
  );
}

const styles = StyleSheet.create({ grow: { flex: 1 } });
