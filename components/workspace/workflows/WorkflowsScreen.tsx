import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { ListCard } from '@/components/workspace/common/ListCard';
import { NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { createWorkflow, listMyWorkflows } from '@/queries/workspace/workflows';

const NO_WORKFLOWS = {
  icon: 'flash-outline',
  title: 'No workflows yet',
  body: 'Bundle things you do often (send a message, add a reminder, add a project task) and run them all with one tap.',
  action: 'New workflow',
} as const;

type Listed = Awaited<ReturnType<typeof listMyWorkflows>>[number];

export function WorkflowsScreen() {
  const router = useRouter();
  const workflows = useLoad(['workflows'], listMyWorkflows);
  const { write, busy } = useWrite();
  const [isAdding, setAdding] = useState(false);
  const [draft, setDraft] = useState(UNNAMED);
  const add = () => setAdding(true);

  async function handleCreate() {
    const made = await write('Could not create the workflow', () =>
      createWorkflow(draft.name, draft.description),
    );
    if (!made) return;
    setAdding(false);
    setDraft(UNNAMED);
    router.push(`/workflows/${made.value.id}`);
  }

  const row = ({ id, name, stepCount, lastRun }: Listed) => {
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
        visible={isAdding}
        title="New workflow"
        name={{ placeholder: 'Name, e.g. Monday kick-off', maxLength: 80, autoFocus: true }}
        description={{ placeholder: "What it's for (optional)", maxLength: 300 }}
        value={draft}
        onChange={setDraft}
        saveLabel="Create and add steps"
        busy={busy}
        onSave={handleCreate}
        onClose={() => setAdding(false)}
      />
    </Screen>
  );
}
