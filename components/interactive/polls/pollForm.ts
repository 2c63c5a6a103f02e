/*
 * Holds a poll's form as plain data and turns it into what is sent. readPollForm cleans the
 * options and tells whether the form is complete; pollSettings relies on it for the right answer's
 * index and switches off what doesn't go with a quiz. The functions return new values and leave
 * the form they are given unchanged.
 */
import type { PollSettings } from '@/queries/interactive/polls';

/** In minutes. */
export const CLOSING_TIMES = [
  { label: 'Never', value: 0 },
  { label: '1 hour', value: 60 },
  { label: '6 hours', value: 360 },
  { label: '1 day', value: 1440 },
  { label: '3 days', value: 4320 },
  { label: '1 week', value: 10080 },
];

/**
 * Raw input, blank rows included. correctRow counts these rows, not the shorter list of options
 * that is sent.
 */
export interface PollForm {
  question: string;
  options: string[];
  /** The row with the right answer of a quiz. */
  correctRow: number | null;
  explanation: string;
  anonymous: boolean;
  quiz: boolean;
  multi: boolean;
  addOptions: boolean;
  revote: boolean;
  hideResults: boolean;
  /**
   * Minutes from sending, as in CLOSING_TIMES; 0 means no closing time.
   */
  closeAfter: number;
}

export const EMPTY_POLL: PollForm = {
  question: '',
  options: ['', ''],
  correctRow: null,
  explanation: '',
  anonymous: false,
  quiz: false,
  multi: false,
  addOptions: false,
  revote: true,
  hideResults: false,
  closeAfter: 0,
};

/** What the form amounts to: the options that hold something, and what still keeps it from being sent. */
export function readPollForm(form: PollForm) {
  // Each kept option remembers its row, so the right answer can still be found once blanks are
  // gone.
  const filled = form.options.flatMap((text, row) => (text.trim() ? [{ row, text: text.trim() }] : []));
  const options = filled.map(({ text }) => text);
  // A null mark, or one on a blank row, matches nothing and gives -1, so a quiz then still needs
  // an answer.
  const correct = filled.findIndex(({ row }) => row === form.correctRow);
  // Case is ignored and the texts are already trimmed, so "Here" and " here " are duplicates.
  const hasDuplicates = new Set(options.map((text) => text.toLowerCase())).size < options.length;
  const needsAnswer = form.quiz && correct < 0;
  return {
    options,
    correctIndex: form.quiz && correct >= 0 ? correct : null,
    hasDuplicates,
    needsAnswer,
    canSend: !!form.question.trim() && options.length >= 2 && !hasDuplicates && !needsAnswer,
  };
}

/** Takes a row out; the mark of the right answer stays with its text. */
export function withoutOption(form: PollForm, row: number): PollForm {
  if (form.options.length <= 2) return form;
  const { correctRow } = form;
  // Rows after the removed one move up: a mark on 2 becomes 1 when row 0 goes. Removing the marked
  // row clears the mark.
  const marked =
    correctRow === null || correctRow === row ? null : correctRow > row ? correctRow - 1 : correctRow;
  return { ...form, options: form.options.toSpliced(row, 1), correctRow: marked };
}

export function pollSettings(form: PollForm, now = Date.now()): PollSettings {
  const { quiz, anonymous, hideResults, closeAfter } = form;
  // A quiz overrides these flags even where the form still has them on. For the closing time, a
  // closeAfter of 60 gives a date 3,600,000 ms after `now`.
  return {
    anonymous,
    quiz,
    hideResults,
    multi: form.multi && !quiz,
    addOptions: form.addOptions && !quiz,
    revote: form.revote && !quiz,
    correctIndex: readPollForm(form).correctIndex,
    explanation: quiz ? form.explanation.trim() : '',
    closesAt: closeAfter ? new Date(now + closeAfter * 60_000) : null,
  };
}
