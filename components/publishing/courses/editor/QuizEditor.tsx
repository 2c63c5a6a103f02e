/*
 * Lets the teacher add a final quiz, set its pass mark and write its questions. Without a quiz
 * only an invitation to add one is drawn; once one is stored and reloaded, the same component
 * shows the full editor. Questions are drafted in a sheet, checked there, and handed up to be
 * written. Most writes end in a reload of the workshop, while the pass mark is changed in the held
 * copy directly.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { StepBadge } from '@/components/publishing/courses/StepBadge';
import { EndButton, PageLabel } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { touch } from '@/lib/look/a11y';
import { useSurfaceColors } from '@/lib/look/theme';
import {
  deleteQuestion,
  deleteQuiz,
  type QuestionFields,
  type QuizQuestionRow,
  saveQuestion,
  saveQuiz,
} from '@/queries/publishing/quizzes';
import { checkQuestion, withoutAnswer } from './forms';
import type { WorkshopProps } from './workshop';

const PASS_MARKS = [50, 60, 70, 80, 90, 100].map((value) => ({ value, label: `${value}%` }));
/**
 * The start of a new question, with two blank answers because checkQuestion asks for at least two.
 * This object is shared by all new questions, so form changes must build new objects and arrays,
 * as they do below, and never write into it.
 */
const NEW_QUESTION: QuestionFields = { prompt: '', options: ['', ''], correct_idx: 0 };
/**
 * At this many answers the button for adding another disappears.
 */
const MOST_ANSWERS = 6;

/** The optional final quiz of a course: its pass mark and its questions. */
export function QuizEditor({ course, quiz, questions, load }: WorkshopProps) {
  const colors = useSurfaceColors();
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  // Undefined means the sheet is closed, an empty object a new question, and an object with a
  // question the editing of that one.
  const [editing, setEditing] = useState<{ question?: QuizQuestionRow }>();
  const close = () => setEditing(undefined);

  // A stored quiz without questions is of little use, so a successful add opens the sheet for the
  // first question at once. That works because the editing state belongs to this component and
  // survives the switch from the invitation to the full editor.
  async function addQuiz() {
    // The null says there is no quiz to change yet, so the new id is used. The starting mark of 70
    // is one of PASS_MARKS, so a chip is selected from the beginning.
    const add = () =>
      withId('quiz', (id) => saveQuiz(course.id, null, { title: 'Final quiz', pass_score: 70 }, id));
    if (await write('Could not add the quiz', add, { reload: load })) setEditing({});
  }

  // This return has to stay below the hooks, which must run in the same order on each render.
  // Everything after it counts on the quiz being there.
  if (!quiz) {
    return (
      <>
        <PageLabel text="Final quiz" />
        <Words kind="muted">
          Optional. Add multiple-choice questions; learners must pass them to get the certificate.
        </Words>
        <Button
          label="Add a quiz"
          icon="help-circle-outline"
          kind="secondary"
          busy={isBusy('')}
          onPress={addQuiz}
        />
      </>
    );
  }

  // saveQuiz takes the title and the mark together, so the present title is sent along unchanged.
  const setPassMark = (pass_score: number) =>
    write(
      'Could not change the pass mark',
      () => saveQuiz(course.id, quiz.id, { title: quiz.title, pass_score }),
      {
        inTurn: true,
        // Puts the new mark into the held workshop so the chips follow without a reload; an empty
        // load stays as it is.
        atOnce: () => load.change((held) => held && { ...held, quiz: { ...quiz, pass_score } }),
      },
    );

  // Declining gives false and nothing is written. After a removal the reload brings a null quiz,
  // which takes the component back to the invitation.
  const removeQuiz = async () =>
    (await confirmDestructive(
      'Remove the quiz?',
      'Its questions are deleted too. Learners then finish the course by doing every lesson.',
      'Remove',
    )) && write('Could not remove the quiz', () => deleteQuiz(quiz.id), { reload: load });

  const save = async (fields: QuestionFields) => {
    // Counts on from the last question's position and not from the number of questions, because
    // deletions leave gaps: after 1, 2 and 5 comes 6, where counting would give 4. An empty quiz
    // starts at 1. This needs the list to be ordered by position.
    const position = (questions.at(-1)?.position ?? 0) + 1;
    // The id of the question being edited, or null for a new one, tells saveQuestion which of the
    // two it is dealing with.
    const store = () =>
      withId([quiz.id, fields], (id) =>
        saveQuestion(quiz.id, editing?.question?.id ?? null, fields, position, id),
      );
    // A failed write keeps the sheet open with what was typed.
    if (await write('Could not save the question', store, { key: 'form', reload: load })) close();
  };

  // Shows the prompt in the dialog, so it is clear which question goes, and writes only after a
  // yes.
  const remove = async ({ id, prompt }: QuizQuestionRow) =>
    (await confirmDestructive('Delete this question?', prompt)) &&
    write('Could not delete the question', () => deleteQuestion(id), { key: id, reload: load });

  // The row's second line is the right answer, looked up by correct_idx, so that index must always
  // point into the stored options.
  return (
    <>
      <PageLabel text="Final quiz" />
      <ChipChoice label="Pass mark" options={PASS_MARKS} value={quiz.pass_score} onChange={setPassMark} />
      {!questions.length && (
        <Words kind="muted">No questions yet — learners won't see the quiz until you add one.</Words>
      )}
      {questions.map((question, index) => (
        <Card key={question.id} padded={false}>
          <Row
            title={question.prompt}
            titleLines={2}
            subtitleLines={2}
            subtitle={`✓ ${question.options[question.correct_idx]}`}
            subtitleColor={colors.success}
            accessibilityLabel={`Edit question ${question.prompt}`}
            leading={<StepBadge number={index + 1} />}
            onPress={() => setEditing({ question })}
            actions={
              <IconButton
                icon="trash-outline"
                label="Delete question"
                color={colors.danger}
                onPress={() => remove(question)}
              />
            }
          />
        </Card>
      ))}
      <Button label="Add a question" icon="add" kind="secondary" onPress={() => setEditing({})} />
      <EndButton label="Remove the quiz" onPress={removeQuiz} />
      <Sheet visible={!!editing} onClose={close}>
        <QuestionSheet question={editing?.question} busy={isBusy('form')} onSave={save} onClose={close} />
      </Sheet>
    </>
  );
}

/**
 * Holds one question as a draft, blank answers included, and passes it up only once checkQuestion
 * accepts it.
 */
function QuestionSheet(props: {
  question?: QuestionFields;
  busy: boolean;
  onSave: (fields: QuestionFields) => unknown;
  onClose: () => void;
}) {
  const { question, onSave, ...sheet } = props;
  const colors = useSurfaceColors();
  // Read on mounting only, so the sheet must be mounted afresh for another question. The draft may
  // start as the loaded question itself, which is why it is replaced on a change and not altered
  // in place.
  const [form, setForm] = useState(question ?? NEW_QUESTION);
  const { prompt, options, correct_idx } = form;
  // Builds on the form of the present render, so of two calls in one handler only the second would
  // last. Changes that touch two fields must go in one call, or through a whole new form as
  // withoutAnswer gives.
  const set = (change: Partial<QuestionFields>) => setForm({ ...form, ...change });

  // The result has either fields or a title and message, and testing for "fields" tells them
  // apart. What goes up is the trimmed version, which may have fewer answers than the form; on a
  // problem the draft is left as typed.
  function save() {
    const checked = checkQuestion(form);
    if ('fields' in checked) onSave(checked.fields);
    else showAlert(checked.title, checked.message);
  }

  // Answers have no ids, so their index is the key; that works because text and mark both come
  // from the form and not from the inputs. The remove button shows only above two answers, so at
  // least two fields remain.
  return (
    <SheetBody
      {...sheet}
      title={question ? 'Edit question' : 'New question'}
      saveLabel="Save question"
      onSave={save}
    >
      <TextField
        label="Question"
        placeholder="What is…?"
        multiline
        maxLength={500}
        value={prompt}
        onChangeText={(text) => set({ prompt: text })}
      />
      <Words kind="muted">Answers — tap the circle for the right one</Words>
      {options.map((option, index) => (
        <Line key={index} gap="m">
          <Pressable
            accessibilityRole="radio"
            accessibilityLabel={`Answer ${index + 1} is correct`}
            aria-checked={index === correct_idx}
            hitSlop={touch(10)}
            onPress={() => set({ correct_idx: index })}
          >
            <Ionicons
              name={index === correct_idx ? 'checkmark-circle' : 'ellipse-outline'}
              size={26}
              color={index === correct_idx ? colors.success : colors.faint}
            />
          </Pressable>
          <TextField
            placeholder={`Answer ${index + 1}`}
            maxLength={200}
            value={option}
            onChangeText={(text) =>
              set({ options: options.map((other, at) => (at === index ? text : other)) })
            }
            style={styles.answer}
          />
          {options.length > 2 && (
            <IconButton
              icon="close"
              label="Remove this answer"
              onPress={() => setForm(withoutAnswer(form, index))}
            />
          )}
        </Line>
      ))}
      {options.length < MOST_ANSWERS && (
        <Button
          label="+ Add an answer"
          kind="link"
          small
          onPress={() => set({ options: [...options, ''] })}
          style={styles.centred}
        />
      )}
    </SheetBody>
  );
}

/**
 * The flex lets an answer's text field take the width that the circle and the remove button leave.
 */
const styles = StyleSheet.create({ centred: { alignSelf: 'center' }, answer: { flex: 1 } });
