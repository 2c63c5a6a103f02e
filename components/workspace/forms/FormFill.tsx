/*
 * Loads one form with its questions and lets the reader answer and send them. The loaded payload
 * goes to Filling, which keeps the entered values by question id and hands each one to Input,
 * whose changes come back through enter. On sending, required questions are checked first, then
 * the answers go out as one response, and the form is reloaded whatever the outcome. A reason not
 * to answer, such as a closed form, replaces the questions but leaves the title and the notice
 * about names in place.
 */
import { Stack } from 'expo-router';
import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Notice } from '@/components/ui/display/Notice';
import { Stars } from '@/components/ui/display/Stars';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { Page } from '@/components/workspace/common/Page';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import {
  type FormFillPayload,
  getFormForFill,
  type Question,
  submitFormResponse,
} from '@/queries/workspace/forms';
import { Prompt } from './Prompt';
import { answerTo, type Entered } from './questions';

/**
 * Exported because FormScreen shows the same words through its own Loaded; as const keeps the icon
 * a literal name instead of any string.
 */
export const FORM_NOT_FOUND = {
  icon: 'clipboard-outline',
  title: 'Form not found',
  body: 'It may have been deleted by its owner.',
} as const;

/** A form to fill in. Its owner sees it as a preview, which `onEndPreview` ends. */
export function FormFill({ formId, onEndPreview }: { formId: string; onEndPreview?: () => void }) {
  const load = useLoad(['form-fill', formId], () => getFormForFill(formId));
  // While the form loads, or when there is none, the title falls back to "Form".
  const title = onEndPreview ? 'Preview' : (load.data?.form.title ?? 'Form');
  const headerRight = () =>
    onEndPreview && <HeaderIcon icon="create-outline" label="Back to editing" onPress={onEndPreview} />;
  return (
    <>
      <Stack.Screen options={{ title, headerRight }} />
      <Loaded load={load} failure="Could not open the form" missing={FORM_NOT_FOUND}>
        {(payload) => <Filling formId={formId} payload={payload} reload={load.reload} />}
      </Loaded>
    </>
  );
}

/**
 * Gives the text to show instead of the questions, or null when the form can be filled in. The
 * order decides which reason wins: a closed form that was already answered says that it is closed.
 */
function whyNoQuestions({ form, questions, closed, already_submitted }: FormFillPayload): string | null {
  if (closed) return 'This form is closed and no longer takes answers.';
  // An earlier answer blocks only where a single response is allowed.
  if (already_submitted && !form.allow_multiple_responses)
    return 'You have already answered this form. Thanks!';
  return questions.length ? null : 'This form has no questions yet.';
}

function Filling(props: { formId: string; payload: FormFillPayload; reload: () => Promise<boolean> }) {
  const { formId, payload, reload } = props;
  const { form, questions } = payload;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [entered, setEntered] = useState<Entered>({});
  const [isSent, setSent] = useState(false);
  // Who began under the promise of anonymity is told when it no longer holds, also if a reload has brought that.
  const wasAnonymous = useRef(false);

  // The ref only ever turns true here, so a later reload that makes the form named does not erase
  // what held when the first answer was typed. The updater form of setEntered keeps the other
  // questions' values.
  function enter(questionId: string, value: Entered[string]) {
    wasAnonymous.current ||= form.is_anonymous;
    setEntered((all) => ({ ...all, [questionId]: value }));
  }

  async function submit() {
    // The first unanswered required question, in form order, is named and nothing is sent.
    const missing = questions.find((question) => question.required && !answerTo(question, entered));
    if (missing) return showAlert('One more answer', `"${missing.prompt}" needs an answer.`);
    // Optional questions without an answer are dropped here, since flatMap flattens the empty
    // array away.
    const answers = questions.flatMap((question) => answerTo(question, entered) ?? []);
    // If someone typed while the form was anonymous and a reload then made it named, this attempt
    // still passes true. The ref is then set to the present setting, so the next attempt passes
    // false, by which time the notice above the questions tells of the change. Resetting the ref
    // before reading it would lose the first step.
    const anonymous = form.is_anonymous || wasAnonymous.current;
    wasAnonymous.current = form.is_anonymous;
    const send = () => withId(answers, (id) => submitFormResponse(formId, answers, anonymous, id));
    if (await write('Could not send your answers', send)) {
      // The values are cleared only after a successful send, so a failed one can be tried again
      // without retyping, and "Answer again" starts from an empty form.
      setSent(true);
      setEntered({});
    }
    // After a refusal too: the form may have been changed or closed.
    reload();
  }

  // Comes before the notice: the reload after sending may bring already_submitted, and the thanks
  // should still be what is seen.
  if (isSent) {
    return (
      <EmptyState
        icon="checkmark-circle-outline"
        title="Thanks, your answers were sent"
        body={`${form.owner_name} can see them now.`}
        action={form.allow_multiple_responses ? 'Answer again' : undefined}
        onAction={() => setSent(false)}
      />
    );
  }
  const notice = whyNoQuestions(payload);
  return (
    <Page reload={reload}>
      <Words kind="large">{form.title}</Words>
      {!!form.description && <Words tone="muted">{form.description}</Words>}
      {form.is_anonymous ? (
        <Notice icon="eye-off-outline" text={`Anonymous: ${form.owner_name} won't see who answered.`} />
      ) : (
        <Notice icon="person-outline" text={`${form.owner_name} will see your name with your answers.`} />
      )}
      {notice ? (
        <Card>
          <Words center>{notice}</Words>
        </Card>
      ) : (
        <>
          {questions.map((question, index) => (
            <Card key={question.id}>
              <Prompt question={question} number={index + 1} />
              <Input
                question={question}
                value={entered[question.id]}
                onChange={(value) => enter(question.id, value)}
              />
            </Card>
          ))}
          <Button label="Send answers" icon="send" busy={busy} busyLabel="Please wait…" onPress={submit} />
        </>
      )}
    </Page>
  );
}

/**
 * Draws the control for one question and reports the new value upwards; it holds no state itself.
 * A checkbox question works with an array of options, and the other kinds work with a string.
 */
function Input(props: {
  question: Question;
  value: Entered[string] | undefined;
  onChange: (value: Entered[string]) => void;
}) {
  const { question, value = '', onChange } = props;
  // Splits the value so that both shapes have a default: 'Red' gives text 'Red' and nothing
  // ticked, ['Red'] gives empty text and one tick, and an untouched question gives neither.
  const [text, ticked] = Array.isArray(value) ? ['', value] : [value, []];
  // Choosing the current choice again clears it, so an optional question can be left unanswered
  // after all.
  const choose = (choice: string) => onChange(choice === text ? '' : choice);
  // Builds a new array each time instead of changing the one in state. A new tick goes to the end:
  // with ['B'], ticking 'A' gives ['B', 'A'], and ticking 'B' again leaves ['A'].
  const tick = (option: string) =>
    onChange(ticked.includes(option) ? ticked.filter((other) => other !== option) : [...ticked, option]);
  switch (question.kind) {
    case 'multiple_choice':
      return question.options.map((option) => (
        <Row
          key={option}
          title={option}
          chosen={option === text}
          onPress={() => choose(option)}
          style={styles.option}
        />
      ));
    case 'checkbox':
      return question.options.map((option) => (
        <Row
          key={option}
          title={option}
          ticked={ticked.includes(option)}
          onPress={() => tick(option)}
          style={styles.option}
        />
      ));
    case 'scale':
      // A rating is kept as text like the other answers, so '4' becomes 4 for the stars and an
      // empty string becomes 0.
      return <Stars value={Number(text) || 0} onChange={(stars) => choose(String(stars))} />;
    default:
      return (
        <TextField
          accessibilityLabel={question.prompt}
          placeholder="Your answer"
          multiline={question.kind === 'long_text'}
          maxLength={question.kind === 'long_text' ? 5000 : 500}
          value={text}
          onChangeText={onChange}
        />
      );
  }
}

const styles = StyleSheet.create({
  option: { minHeight: 44, paddingHorizontal: 0, paddingVertical: space.xs },
});
