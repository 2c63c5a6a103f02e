/*
 * Serves a course's quiz from two sides. The teacher's functions work on the `quizzes` and
 * `quiz_questions` tables and include `correct_idx`. The learner's go through database functions:
 * `getQuizForLearner` gives the questions without the answers, and `submitQuiz` sends the choices
 * and gets the result together with the key. The order of the questions links the two, as answers
 * are matched by place and not by id.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { FinishResult } from './courses';

export interface QuizRow {
  id: string;
  course_id: string;
  title: string;
  /** In percent. */
  pass_score: number;
}

export interface QuestionFields {
  prompt: string;
  options: string[];
  correct_idx: number;
}

export interface QuizQuestionRow extends QuestionFields {
  id: string;
  position: number;
}

/** A quiz as learners get it: without the right answers. */
export interface LearnerQuiz {
  quizId: string;
  title: string;
  passScore: number;
  questions: Omit<QuizQuestionRow, 'correct_idx'>[];
}

export type QuizResult = {
  score: number;
  correct: number;
  total: number;
  passed: boolean;
  pass_score: number;
  /** The right answer to each question. */
  key: number[];
  finish: FinishResult;
};

const quizzes = () => supabase.from('quizzes');
const questions = () => supabase.from('quiz_questions');

// For the teacher

export const getCourseQuiz = (courseId: string): Promise<QuizRow | null> =>
  unwrap(quizzes().select('id, course_id, title, pass_score').eq('course_id', courseId).maybeSingle());

/**
 * `quizId` decides between update and insert. `courseId` and `newId` count only for a new quiz, so
 * an existing one stays with its course.
 */
export const saveQuiz = async (
  courseId: string,
  quizId: string | null,
  fields: Pick<QuizRow, 'title' | 'pass_score'>,
  newId?: string,
) =>
  quizId
    ? changed(quizzes().update(fields).eq('id', quizId).select('id'))
    : made(quizzes().insert({ ...fields, id: newId, course_id: courseId }));

export const deleteQuiz = (id: string) => changed(quizzes().delete().eq('id', id).select('id'));

/**
 * The second sort by `id` settles equal positions, so two questions at position 3 come in the same
 * order at each load.
 */
export const listQuizQuestions = (quizId: string): Promise<QuizQuestionRow[]> =>
  unwrap(
    questions()
      .select('id, position, prompt, options, correct_idx')
      .eq('quiz_id', quizId)
      .order('position')
      .order('id'),
  );

/** `position` is that of a new question; one that exists keeps its own. */
export const saveQuestion = async (
  quizId: string,
  questionId: string | null,
  fields: QuestionFields,
  position: number,
  newId?: string,
) =>
  questionId
    ? changed(questions().update(fields).eq('id', questionId).select('id'))
    : made(questions().insert({ ...fields, id: newId, quiz_id: quizId, position }));

/**
 * The other questions aren't renumbered here: removing 1 from 0, 1, 2 leaves 0, 2, which still
 * sorts correctly.
 */
export const deleteQuestion = (id: string) => changed(questions().delete().eq('id', id).select('id'));

// For the learner

/** `null` also for a quiz without questions. */
export async function getQuizForLearner(courseId: string): Promise<LearnerQuiz | null> {
  // Each row is one question and repeats the id, title and pass score of the quiz, so those are
  // taken from the first row.
  const rows = await unwrap(supabase.rpc('learn_quiz_questions', { p_course: courseId }));
  const [first] = rows;
  if (!first) return null;
  // The questions keep the order of the rows; `answers` for `submitQuiz` has to follow it.
  return {
    quizId: first.quiz_id,
    title: first.quiz_title,
    passScore: first.pass_score,
    questions: rows.map(({ question_id, q_position, prompt, options }) => ({
      id: question_id,
      position: q_position,
      prompt,
      options,
    })),
  };
}

/** `answers` holds the chosen option of each question, in their order. */
export const submitQuiz = (courseId: string, answers: number[]) =>
  unwrap(
    supabase.rpc('learn_submit_quiz', { p_course: courseId, p_answers: answers }),
  ) as Promise<QuizResult>;

export async function getBestScore(quizId: string, me: string): Promise<number | null> {
  // The limit of one is needed, as `maybeSingle` reports an error when several rows come back.
  const best = await unwrap(
    supabase
      .from('quiz_attempts')
      .select('score')
      .match({ quiz_id: quizId, user_id: me })
      .order('score', { ascending: false })
      .limit(1)
      .maybeSingle(),
  );
  // `??` lets a score of 0 through; without an attempt the result is `null`.
  return best?.score ?? null;
}
