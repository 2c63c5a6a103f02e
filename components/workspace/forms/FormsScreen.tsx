/*
 * Lists the user's own forms and creates new ones. The list comes from useLoad, and useCreation
 * supplies both the add action and the props that drive the name sheet. The header button and the
 * empty state start the same creation, and tapping a card opens that form's screen.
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
import { createForm, type FormRow, listMyForms } from '@/queries/workspace/forms';
import { isClosed } from './questions';

/**
 * Has no handler of its own; add is joined to it inside the component, where it exists.
 */
const NO_FORMS = {
  icon: 'clipboard-outline',
  title: 'No forms yet',
  body: "Ask a few questions, share the link in a chat, and see everyone's answers in one place.",
  action: 'New form',
} as const;

/** The forms that I made. */
export function FormsScreen() {
  const forms = useLoad(['forms'], listMyForms);
  const { add, sheet } = useCreation({
    blank: UNNAMED,
    failure: 'Could not create the form',
    // The id is handed in by useCreation and not made up by createForm.
    create: ({ name, description }, id) => createForm(name, description, id),
    // Must match the path that a card pushes, so a new form and a listed one lead to the same
    // screen.
    pathOf: (id) => `/forms/${id}`,
  });

  // Shows the response count, the state and the creation time in one line. "Closed" is worked out
  // by isClosed while drawing, as on the form's own screen.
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
        {...sheet}
        title="New form"
        name={{ placeholder: 'Form title', maxLength: 120, autoFocus: true }}
        description={{ placeholder: 'A short note for the people answering (optional)', maxLength: 1000 }}
        saveLabel="Create and add questions"
      />
    </Screen>
  );
}
