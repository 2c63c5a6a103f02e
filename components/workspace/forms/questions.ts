import type { FormAnswer, FormResponse, FormRow, Question, QuestionKind } from '@/queries/workspace/forms';

export const QUESTION_KINDS: readonly { value: QuestionKind; label: string }[] = [
  { value: 'short_text', label: 'Short answer' },
  { value: 'long_text', label: 'Paragraph' },
  { value: 'multiple_choice', label: 'Multiple choice' },
  { value: 'checkbox', label: 'Checkboxes' },
  { value: 'scale', label: 'Rating 1–5' },
];

export const kindLabel = (kind: string) =>
  QUESTION_KINDS.find(({ value }) => value === kind)?.label ?? 'Answer';

export const hasOptions = (kind: string) => kind === 'multiple_choice' || kind === 'checkbox';

export const isClosed = ({ expires_at: end }: Pick<FormRow, 'expires_at'>) =>
  !!end && Date.parse(end) <= Date.now();

/** The choices as they are stored: trimmed, none empty, none twice. */
export const optionsFor = (kind: QuestionKind, typed: string[]) =>
  hasOptions(kind) ? [...new Set(typed.map((choice) => choice.trim()).filter(Boolean))] : [];

// Answering

/** What is entered for each question: the ticked options of checkboxes, else a text. */
export type Entered = Record<string, string | string[]>;

/** What of it answers the question as it is now: its owner may have changed it meanwhile. */
export function answerTo({ id, kind, options }: Question, entered: Entered): FormAnswer | null {
  const value = entered[id] ?? '';
  if (kind === 'checkbox') {
    const ticked = Array.isArray(value) ? value.filter((option) => options.includes(option)) : [];
    return ticked.length ? { question_id: id, answer: null, answer_multi: ticked } : null;
  }
  const text = Array.isArray(value) ? '' : value.trim();
  const fits = kind === 'multiple_choice' ? options.includes(text) : kind !== 'scale' || /^[1-5]$/.test(text);
  return text && fits ? { question_id: id, answer: text, answer_multi: null } : null;
}

// Summing up

export const answersTo = (question: Question, responses: FormResponse[]) =>
  responses.flatMap(({ answers }) => answers.filter(({ question_id }) => question_id === question.id));

/** How often each option was chosen; `share` is of the most chosen one. */
export function tally({ options, kind }: Question, answers: FormAnswer[]) {
  const counts = options.map(
    (option) =>
      answers.filter((one) =>
        kind === 'checkbox' ? one.answer_multi?.includes(option) : one.answer === option,
      ).length,
  );
  const most = Math.max(1, ...counts);
  return counts.map((count, index) => ({
    option: options[index]!,
    count,
    percent: answers.length ? Math.round((count * 100) / answers.length) : 0,
    share: count / most,
  }));
}

export function averageRating(answers: FormAnswer[]) {
  const ratings = answers.map(({ answer }) => Number(answer)).filter((rating) => rating >= 1 && rating <= 5);
  const sum = ratings.reduce((total, rating) => total + rating, 0);
  const mean = ratings.length ? (Math.round((sum * 10) / ratings.length) / 10).toFixed(1) : '–';
  return { mean, count: ratings.length };
}
