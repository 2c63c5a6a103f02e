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
import { createForm, type FormRow, listMyForms } from '@/queries/workspace/forms';
import { isClosed } from './questions';

const NO_FORMS = {
  icon: 'clipboard-outline',
  title: 'No forms yet',
  body: "Ask a few questions, share the link in a chat, and see everyone's answers in one place.",
  action: 'New form',
} as const;

/** The forms that I made. */
export function FormsScreen() {
  const router = useRouter();
  const forms = useLoad(['forms'], listMyForms);
  const { write, busy } = useWrite();
  const [isAdding, setAdding] = useState(false);
  const [draft, setDraft] = useState(UNNAMED);
  const add = () => setAdding(true);

  async function handleCreate() {
    const made = await write('Could not create the form', () => createForm(draft.name, draft.description));
    if (!made) return;
    setAdding(false);
    setDraft(UNNAMED);
    router.push(`/forms/${made.value.id}`);
  }

  const row = (form: FormRow) => (
    <ListCard icon="clipboard" title={form.title} onPress={() => router.push(`/forms/${form.id}`)}>
      <Words kind="muted">
        {[
          countOf(form.response_count, 'response'),
          isClosed(form) ? 'Closed' : 'Open',
          formatInboxTime(form.created_at),
        ].join(' · ')}
      </Words>
    </ListCard>
  );
  return (
    <Screen>
      <AddHeader title="Forms" label="New form" onAdd={add} />
      <LoadedList
        spaced
        load={forms}
        failure="Could not load your forms"
        empty={{ ...NO_FORMS, onAction: add }}
        row={row}
      />
      <NameSheet
        visible={isAdding}
        title="New form"
        name={{ placeholder: 'Form title', maxLength: 120, autoFocus: true }}
        description={{ placeholder: 'A short note for the people answering (optional)', maxLength: 1000 }}
        value={draft}
        onChange={setDraft}
        saveLabel="Create and add questions"
        busy={busy}
        onSave={handleCreate}
        onClose={() => setAdding(false)}
      />
    </Screen>
  );
}
