/*
 * Shows the owner the form's settings followed by its questions, which can be added, edited and
 * reordered. The form comes in through own, and load is the handle for refreshing or changing that
 * same data. Questions and settings save separately, each with its own useWrite, so a busy
 * settings save does not mark the question list. A question opens in one shared sheet, while the
 * settings change the loaded form at once as they are written.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { type Named, NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { OrderedCard } from '@/components/workspace/common/OrderedCard';
import { Page } from '@/components/workspace/common/Page';
import { type Direction, moveInOrder } from '@/components/workspace/common/positions';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import {
  deleteForm,
  type FormSettings,
  type Question,
  updateForm,
  updateQuestion,
} from '@/queries/workspace/forms';
import { Prompt } from './Prompt';
import { QuestionEditor } from './QuestionEditor';
import { hasOptions, isClosed, kindLabel } from './questions';
import type { OwnFormProps } from './useOwnForm';

/** The owner's first tab: the form's settings and its questions. */
export function FormQuestions({ onShare, ...props }: OwnFormProps & { onShare: () => void }) {
  const { own, load } = props;
  const { questions } = own;
  const { write } = useWrite();
  // One state covers three cases: a question is being edited, 'new' means one is being added, and
  // null keeps the sheet shut. The editor receives null for a new question, so 'new' must be
  // turned into null before it is passed on.
  const [edited, setEdited] = useState<Question | 'new' | null>(null);
  const add = () => setEdited('new');
  const close = () => setEdited(null);

  // The neighbours and new positions are worked out by moveInOrder, which calls back with an id
  // and a position. Each such call patches the position alone, so the wording and options of a
  // question are untouched by a move.
  const moveQuestion = (index: number, direction: Direction) =>
    write(
      'Could not move it',
      () => moveInOrder(questions, index, direction, (id, position) => updateQuestion(id, { position })),
      { reload: load },
    );

  return (
    <Page reload={load.reload}>
      <Settings {...props} />
      {questions.map((question, index) => (
        <OrderedCard
          key={question.id}
          index={index}
          count={questions.length}
          onPress={() => setEdited(question)}
          onMove={(direction) => moveQuestion(index, direction)}
        >
          <Column grow gap="xs">
            <Prompt question={question} />
            <Words kind="muted" numberOfLines={2}>
              {kindLabel(question.kind) +
                (hasOptions(question.kind) ? ` · ${question.options.join(', ')}` : '')}
            </Words>
          </Column>
        </OrderedCard>
      ))}
      {questions.length ? (
        <Button label="Add question" kind="secondary" icon="add" onPress={add} />
      ) : (
        <EmptyState
          icon="help-circle-outline"
          title="No questions yet"
          body="Add your first question."
          action="Add question"
          onAction={add}
        />
      )}
      <Button label="Share form" icon="share-outline" disabled={!questions.length} onPress={onShare} />
      <Sheet visible={!!edited} onClose={close}>
        <QuestionEditor {...props} question={edited === 'new' ? null : edited} onClose={close} />
      </Sheet>
    </Page>
  );
}

/**
 * The three switches save as soon as they are flipped, but the title and description wait in a
 * draft until they are saved. "Taking answers" has no field of its own: off writes the present
 * time as expires_at, and on writes null, which also drops an expiry that was set before.
 */
function Settings({ own: { form }, load }: OwnFormProps) {
  const { write, busy } = useWrite();
  // Both the draft and the flag for the sheet: null means closed. It is filled from the form on
  // opening, so closing without saving throws the edits away.
  const [details, setDetails] = useState<Named | null>(null);

  // All settings go through here with only the changed fields. The key is made of their names, for
  // example "is_anonymous" for that switch and "title,description" for the details, so changes to
  // different settings have different keys.
  const patchForm = (patch: Partial<FormSettings>) =>
    write('Could not save', () => updateForm(form.id, patch), {
      key: Object.keys(patch).join(),
      inTurn: true,
      // Lays the patch over the loaded form, leaving questions and responses as they are, and does
      // nothing while there is no data.
      atOnce: () => load.change((own) => own && { ...own, form: { ...own.form, ...patch } }),
    });

  async function saveDetails({ name, description }: Named) {
    // A description of blanks only is stored as null, not as an empty string. The sheet closes
    // only when the save succeeds, so a failed one keeps the typed text.
    if (await patchForm({ title: name.trim(), description: description.trim() || null })) setDetails(null);
  }
  async function confirmDeleteForm() {
    if (!(await confirmDestructive('Delete this form?', 'Its questions and every response are deleted.')))
      return;
    // When the deletion fails the sheet stays open and the form is read again, to show what is
    // really there.
    if (!(await write('Could not delete the form', () => deleteForm(form.id)))) return load.reload();
    // The sheet is closed before the screen is left.
    setDetails(null);
    leave('/forms');
  }

  return (
    <Card padded={false}>
      <Line style={styles.head}>
        <Column grow gap="xs">
          <Words kind="heading">{form.title}</Words>
          {!!form.description && <Words tone="muted">{form.description}</Words>}
        </Column>
        <IconButton
          icon="create-outline"
          label="Edit title and description"
          onPress={() => setDetails({ name: form.title, description: form.description ?? '' })}
        />
      </Line>
      <Row
        title="Taking answers"
        on={!isClosed(form)}
        onChange={(on) => patchForm({ expires_at: on ? null : new Date().toISOString() })}
      />
      <Row
        title="Anonymous (don't record names)"
        on={form.is_anonymous}
        onChange={(on) => patchForm({ is_anonymous: on })}
      />
      <Row
        title="Allow more than one response each"
        on={form.allow_multiple_responses}
        onChange={(on) => patchForm({ allow_multiple_responses: on })}
      />
      <NameSheet
        visible={!!details}
        title="Form details"
        name={{ label: 'Title', maxLength: 120 }}
        description={{ label: 'Description', maxLength: 1000 }}
        value={details ?? UNNAMED}
        onChange={setDetails}
        busy={busy}
        onSave={() => details && saveDetails(details)}
        onClose={() => setDetails(null)}
      >
        <Button label="Delete form" kind="danger" icon="trash-outline" onPress={confirmDeleteForm} />
      </NameSheet>
    </Card>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: 'flex-start', padding: space.l, paddingBottom: space.xs },
});
