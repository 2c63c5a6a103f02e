/*
 * Converts between what the course forms hold and what is stored, without touching the screen or
 * the network. Lessons go from fields to text and back, and questions are checked and tidied
 * before saving.
 */
import { isWebLink } from '@/lib/navigation/webLinks';
import type { LessonFields } from '@/queries/publishing/courses';
import type { QuestionFields } from '@/queries/publishing/quizzes';

export interface LessonForm {
  title: string;
  content: string;
  url: string;
  minutes: string;
}

/**
 * Missing values become empty strings for the text fields. Seconds are shown as whole minutes, so
 * 420 gives "7", and no duration or zero gives an empty field.
 */
export const lessonForm = (lesson?: LessonFields): LessonForm => ({
  title: lesson?.title ?? '',
  content: lesson?.content_md ?? '',
  url: lesson?.video_url ?? '',
  minutes: lesson?.duration_s ? String(Math.round(lesson.duration_s / 60)) : '',
});

/**
 * The reverse of lessonForm, with blanks saved as null. Empty minutes count as 0, and 0 seconds
 * becomes null too.
 */
export function lessonFields({ title, content, url, minutes }: LessonForm): LessonFields {
  // Trimming comes first, so spaces at the ends vanish and only inner ones turn into %20.
  const address = url.trim().replace(/\s/g, '%20');
  return {
    title: title.trim(),
    content_md: content.trim() || null,
    video_url: address && !isWebLink(address) ? `https://${address}` : address || null,
    duration_s: Number(minutes) * 60 || null,
  };
}

/**
 * Keeps the mark on the same answer as the list shrinks. With the mark at 2, removing 0 moves it
 * to 1 and removing 3 leaves it; removing 2 itself marks the first answer.
 */
export function withoutAnswer(form: QuestionFields, index: number): QuestionFields {
  const right = form.correct_idx;
  return {
    ...form,
    options: form.options.filter((_, at) => at !== index),
    correct_idx: right === index ? 0 : right > index ? right - 1 : right,
  };
}

/** A question as it is saved, without its blank answers; or what is wrong with it. */
export function checkQuestion(
  form: QuestionFields,
): { fields: QuestionFields } | { title: string; message: string } {
  const prompt = form.prompt.trim();
  const typed = form.options.map((option) => option.trim());
  const options = typed.filter(Boolean);
  // Looked up before the blanks are dropped, because correct_idx counts the fields as shown in the
  // form.
  const right = typed[form.correct_idx];
  if (!prompt || options.length < 2)
    return { title: 'Almost there', message: 'Write the question and at least two answers.' };
  if (!right)
    return { title: 'Pick the right answer', message: 'Tap the circle next to the correct answer.' };
  // The index is found again in the shortened list: "a", blank, "c" with 2 marked becomes 1. Equal
  // answers resolve to the first of them.
  return { fields: { prompt, options, correct_idx: options.indexOf(right) } };
}
