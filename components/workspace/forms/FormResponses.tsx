/*
 * Lists the responses to a form under a summary of each question. Everything is computed from the
 * responses already loaded, so the figures cover those alone, and a notice says so when the form
 * has more. The summary picks a tally, an average or a few texts by the question's kind. Below it
 * one response at a time can be opened to read all its answers or delete it, and a deletion is
 * taken out of the loaded data, which makes the summary follow.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useWrite } from '@/components/ui/load/useWrite';
import { usePeople } from '@/components/workspace/common/usePeople';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { deleteResponse, type FormAnswer, type FormResponse, type Question } from '@/queries/workspace/forms';
import { answersTo, averageRating, hasOptions, tally } from './questions';
import type { OwnFormProps } from './useOwnForm';

/**
 * Limits the texts shown in a summary; the count beside them still covers all the answers.
 */
const TEXTS_SHOWN = 5;

/**
 * The action's handler is added where this is used, since onShare exists only inside the
 * component.
 */
const NO_RESPONSES = {
  icon: 'mail-open-outline',
  title: 'No responses yet',
  body: 'Share the form in a chat to start collecting answers.',
  action: 'Share form',
} as const;

/** The owner's second tab: each question summed up, then each response. */
export function FormResponses({
  own: { form, questions, responses },
  load,
  onShare,
}: OwnFormProps & { onShare: () => void }) {
  const people = usePeople(responses.map((response) => response.responder_id));
  const { write } = useWrite();
  // Holding a single id means that opening one card closes the one open before.
  const [openId, setOpenId] = useState<string | null>(null);

  // Once the server has accepted the deletion, the loaded data is corrected without another read.
  // The count must drop together with the list: with 100 of 120 responses loaded, they become 99
  // and 119. Filtering the list alone would make a fully loaded form claim that a response is not
  // shown.
  async function confirmDelete(id: string) {
    if (!(await confirmDestructive('Delete this response?'))) return;
    if (await write('Could not delete it', () => deleteResponse(id), { key: id }))
      load.change(
        (own) =>
          own && {
            ...own,
            form: { ...own.form, response_count: own.form.response_count - 1 },
            responses: own.responses.filter((other) => other.id !== id),
          },
      );
  }

  // Passed as the list's header, and only when there are responses, so that an empty form shows
  // the empty state without a row of blank summaries.
  const summary = (
    <Column style={styles.summary}>
      {form.response_count > responses.length && (
        <Notice text={`${responses.length} of ${form.response_count} responses are shown and summed up.`} />
      )}
      <SectionLabel style={styles.first}>Summary</SectionLabel>
      {questions.map((question) => (
        <QuestionSummary key={question.id} question={question} responses={responses} />
      ))}
      <SectionLabel>Each response</SectionLabel>
    </Column>
  );
  // A card gets the questions only while it is open, so null doubles as its closed state. A
  // response without a responder_id is named "Anonymous" and no name is looked up.
  const row = (response: FormResponse) => (
    <ResponseCard
      response={response}
      name={response.responder_id ? people.nameOf(response.responder_id) : 'Anonymous'}
      questions={response.id === openId ? questions : null}
      onPress={() => setOpenId(response.id === openId ? null : response.id)}
      onDelete={() => confirmDelete(response.id)}
    />
  );
  return (
    <LoadedList
      spaced
      load={load}
      rows={() => responses}
      row={row}
      header={responses.length ? summary : null}
      failure="Could not load the form"
      empty={{ ...NO_RESPONSES, onAction: onShare }}
    />
  );
}

function QuestionSummary({ question, responses }: { question: Question; responses: FormResponse[] }) {
  // Just this question's answers, gathered from all loaded responses.
  const answers = answersTo(question, responses);
  // Both text kinds end in "_text". Seven answers are cut and get the note, while exactly five are
  // shown whole without it.
  const isCut = question.kind.endsWith('_text') && answers.length > TEXTS_SHOWN;
  // Nobody knows which anonymous answers are the latest.
  const cut = responses.every((response) => response.submitted_at)
    ? ` · latest ${TEXTS_SHOWN} shown`
    : ` · ${TEXTS_SHOWN} shown`;
  return (
    <Card>
      <Words kind="title">{question.prompt}</Words>
      <Words kind="caption">{countOf(answers.length, 'answer') + (isCut ? cut : '')}</Words>
      {hasOptions(question.kind) ? (
        <Tally question={question} answers={answers} />
      ) : question.kind === 'scale' ? (
        <Rating answers={answers} />
      ) : (
        <Texts answers={answers} />
      )}
    </Card>
  );
}

/**
 * Each option gets its count and a rounded look in words, and a bar drawn from share; all the
 * figures come from tally.
 */
function Tally({ question, answers }: { question: Question; answers: FormAnswer[] }) {
  const colors = useSurfaceColors();
  return tally(question, answers).map(({ option, count, percent, share }) => (
    <Column key={option} gap="xs" style={styles.option}>
      <Line>
        <Words numberOfLines={1} style={styles.grow}>
          {option}
        </Words>
        <Words kind="muted">{`${count} · ${percent}%`}</Words>
      </Line>
      <ProgressBar label={option} value={share} color={colors.button} />
    </Column>
  ));
}

/**
 * The count comes from averageRating and not from the number of answers, so that the words name
 * the ratings which the mean was taken from.
 */
function Rating({ answers }: { answers: FormAnswer[] }) {
  const { mean, count } = averageRating(answers);
  return (
    <Line>
      <Ionicons name="star" size={22} color={useSurfaceColors().star} />
      <Words kind="large">{mean}</Words>
      <Words kind="muted">{`average from ${countOf(count, 'rating')}`}</Words>
    </Line>
  );
}

function Texts({ answers }: { answers: FormAnswer[] }) {
  // Empty and null answers are dropped before the cut, so they don't use up one of the five
  // places. The cut takes the first ones, so "latest" in the summary holds only while the
  // responses come newest first.
  const texts = answers.flatMap(({ answer }) => answer || []).slice(0, TEXTS_SHOWN);
  if (!texts.length) return <Words tone="muted">No answers yet</Words>;
  // The index serves as key because two people may give the same text.
  return texts.map((text, index) => <Words key={index} numberOfLines={3}>{`“${text}”`}</Words>);
}

interface ResponseCardProps {
  response: FormResponse;
  name: string;
  /** Given while it is open. */
  questions: Question[] | null;
  onPress: () => void;
  onDelete: () => void;
}

/**
 * Draws one response as a card, with its answers as a footer while it is open. The answers follow
 * the order of the questions, and a question that this response skipped is still listed, as "No
 * answer".
 */
function ResponseCard({ response, name, questions, onPress, onDelete }: ResponseCardProps) {
  const colors = useSurfaceColors();
  const answer = ({ id, prompt, kind }: Question) => {
    const given = response.answers.find(({ question_id }) => question_id === id);
    // Ticked options come first, joined with commas. An empty or absent list gives a falsy value
    // and falls through to the single answer, so one line serves every kind of question.
    const text = given?.answer_multi?.join(', ') || given?.answer;
    return (
      <View key={id}>
        <Words kind="muted">{prompt}</Words>
        <Words selectable tone={text ? undefined : 'muted'}>
          {!text ? 'No answer' : kind === 'scale' ? `${text} / 5` : text}
        </Words>
      </View>
    );
  };
  // Stays null while the card is closed, which leaves it without a footer.
  const details = questions && (
    <Column grow>
      {questions.map(answer)}
      <Button small label="Delete response" kind="danger" icon="trash-outline" onPress={onDelete} />
    </Column>
  );
  return (
    <Card row onPress={onPress} footer={details}>
      <Ionicons
        name={response.responder_id ? 'person-outline' : 'eye-off-outline'}
        size={18}
        color={colors.accent}
      />
      <Words kind="title" numberOfLines={1} style={styles.grow}>
        {name}
      </Words>
      {!!response.submitted_at && <Words kind="caption">{formatInboxTime(response.submitted_at)}</Words>}
      <Ionicons name={questions ? 'chevron-up' : 'chevron-down'} size={18} color={colors.muted} />
    </Card>
  );
}

const styles = StyleSheet.create({
  summary: { paddingBottom: space.xs },
  first: { marginTop: 0 },
  option: { marginTop: space.xs },
  grow: { flex: 1 },
});
