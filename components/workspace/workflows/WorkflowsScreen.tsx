/*
 * Lists the user's workflows, each with its number of steps and how its last run went, and offers
 * a sheet for making a new one. The button in the header and the one on the empty list open the
 * same sheet. Tapping a card and creating a workflow use the same route pattern, built from the
 * id.
 */
import { router } from 'expo-router';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { ListCard } from '@/components/workspace/common/ListCard';
import { NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { useCreation } from '@/components/workspace/common/useCreation';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { createWorkflow, listMyWorkflows } from '@/queries/workspace/workflows';

const NO_WORKFLOWS = {
  icon: 'flash-outline',
  title: 'No workflows yet',
  body: 'Bundle things you do often (send a message, add a reminder, add a project task) and run them all with one tap.',
  action: 'New workflow',
} as const;

/**
 * Taken from what the query returns, so the row follows a change of its fields without a second
 * type to maintain.
 */
type Listed = Awaited<ReturnType<typeof listMyWorkflows>>[number];

export function WorkflowsScreen() {
  const workflows = useLoad(['workflows'], listMyWorkflows);
  const { add, sheet } = useCreation({
    blank: UNNAMED,
    failure: 'Could not create the workflow',
    // The id is handed in and not made by the query, and the path below is built from an id alone.
    create: ({ name, description }, id) => createWorkflow(name, description, id),
    pathOf: (id) => `/workflows/${id}`,
  });

  const row = ({ id, name, stepCount, lastRun }: Listed) => {
    // Only 'failed' is marked. A run that is still going reads as a plain "last run" with its
    // start time, and without a run the text is "never run".
    const hasFailed = lastRun?.status === 'failed';
    const ran = lastRun
      ? `last run ${formatInboxTime(lastRun.started_at)}${hasFailed ? ' (failed)' : ''}`
      : 'never run';
    return (
      <ListCard icon="flash" title={name} onPress={() => router.push(`/workflows/${id}`)}>
        <Words
          kind="muted"
          tone={hasFailed ? 'danger' : undefined}
        >{`${countOf(stepCount, 'step')} · ${ran}`}</Words>
      </ListCard>
    );
  };
  return (
    <Screen>
      <AddHeader title="Workflows" label="New workflow" onAdd={add} />
      <LoadedList
        spaced
        load={workflows}
        failure="Could not load workflows"
        empty={{ ...NO_WORKFLOWS, onAction: add }}
        row={row}
      />
      <NameSheet
        {...sheet}
        title="New workflow"
        name={{ placeholder: 'Name, e.g. Monday kick-off', maxLength: 80, autoFocus: true }}
        description={{ placeholder: "What it's for (optional)", maxLength: 300 }}
        saveLabel="Create and add steps"
      />
    </Screen>
  );
}
