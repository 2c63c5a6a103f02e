/*
 * Editing form for one question, used both for an existing question and, when `question` is null,
 * for a new one. The fields are copied into local state when the component mounts, and nothing is
 * written until saving, which normalises the draft through `optionsFor`, checks it and then
 * updates or adds. A successful save closes the sheet and hands `load` to `write` as the thing to
 * reload. Deleting goes through a confirmation and triggers its own reload. `Choices` holds no
 * state: it reports each edit as a whole new list.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column, Line } from '@/components/ui/display/layout';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { FieldLabel, TextField } from '@/components/ui/TextField';
import { nextPosition } from '@/components/workspace/common/positions';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { addQuestion, deleteQuestion, type Question, updateQuestion } from '@/queries/workspace/forms';
import { hasOptions, optionsFor, QUESTION_KINDS } from './questions';
import type { OwnFormProps } from './useOwnForm';

/**
 * Limits only the "Add a choice" button, which disappears at this count. Neither saving nor the
 * display of stored options checks it.
 */
const MOST_CHOICES = 20;

/** A question of my form, or a new one. */
export function QuestionEditor(props: OwnFormProps & { question: Question | null; onClose: () => void }) {
  const { own, load, question, onClose } = props;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [prompt, setPrompt] = useState(question?.prompt ?? '');
  const [kind, setKind] = useState(question?.kind ?? 'short_text');
  const [required, setRequired] = useState(question?.required ?? false);
  // A new question, or one stored without options, starts with two blank fields, matching the
  // minimum of two that saving asks for. The list lives here and not in `Choices`, so switching to
  // a text type and back keeps what was typed.
  const [choices, setChoices] = useState(question?.options.length ? question.options : ['', '']);

  async function saveQuestion() {
    // For types without options `optionsFor` gives an empty list, so choices left over from an
    // earlier type are not stored.
    const values = { prompt: prompt.trim(), kind, required, options: optionsFor(kind, choices) };
    // Counts the cleaned choices, not the fields on screen: " Red", "Red" and "" come down to one
    // choice, so the alert appears and nothing is written.
    if (hasOptions(kind) && values.options.length < 2)
      return showAlert('Add choices', 'Give at least two different choices.');
    // The position of a new question is worked out when the write runs, from the questions in
    // `own`. An update sends no position, so the question's place is not part of the edit.
    const store = async () =>
      question
        ? updateQuestion(question.id, values)
        : withId(values, (id) =>
            addQuestion(own.form.id, { id, ...values, position: nextPosition(own.questions) }),
          );
    // The sheet closes only when the write reports success, so after a failure the draft is still
    // there to try again.
    if (await write('Could not save the question', store, { reload: load })) onClose();
  }

  // Declining the confirmation leaves the sheet open and untouched. After the write the sheet
  // closes and the form is read again whatever the outcome, so the list shows what is really
  // stored.
  async function confirmDeleteQuestion(id: string) {
    if (!(await confirmDestructive('Delete this question?', 'Answers already given to it are deleted too.')))
      return;
    await write('Could not delete it', () => deleteQuestion(id));
    onClose();
    load.reload();
  }

  return (
    <SheetBody
      title={question ? 'Edit question' : 'New question'}
      saveLabel={question ? 'Save question' : 'Add question'}
      canSave={!!prompt.trim()}
      busy={busy}
      onSave={saveQuestion}
      onClose={onClose}
    >
      <TextField
        multiline
        autoFocus={!question}
        placeholder="Question"
        maxLength={300}
        value={prompt}
        onChangeText={setPrompt}
      />
      <ChipChoice label="Answer type" options={QUESTION_KINDS} value={kind} onChange={setKind} />
      {hasOptions(kind) && <Choices choices={choices} onChange={setChoices} />}
      <Row title="Needs an answer" on={required} onChange={setRequired} style={styles.flush} />
      {question && (
        <Button
          label="Delete question"
          kind="danger"
          icon="trash-outline"
          onPress={() => confirmDeleteQuestion(question.id)}
        />
      )}
    </SheetBody>
  );
}

/**
 * Fields are keyed by their place, since choices have no ids and may be equal while being typed.
 * That works because every field takes its value from the list: removing the second of A, B, C
 * leaves the second field showing C.
 */
function Choices({ choices, onChange }: { choices: string[]; onChange: (choices: string[]) => void }) {
  return (
    <View>
      <FieldLabel text="Choices" />
      <Column gap="s">
        {choices.map((choice, index) => (
          <Line key={index} gap="m">
            <TextField
              placeholder={`Choice ${index + 1}`}
              maxLength={120}
              value={choice}
              onChangeText={(text) => onChange(choices.map((old, place) => (place === index ? text : old)))}
              style={styles.grow}
            />
            <IconButton
              icon="close"
              label={`Remove choice ${index + 1}`}
              onPress={() => onChange(choices.filter((_, place) => place !== index))}
            />
          </Line>
        ))}
        {choices.length < MOST_CHOICES && (
          <Button
            small
            label="Add a choice"
            kind="secondary"
            icon="add"
            onPress={() => onChange([...choices, ''])}
          />
        )}
      </Column>
    </View>
  );
}

const styles = StyleSheet.create({ grow: { flex: 1 }, flush: { paddingHorizontal: 0 } });
