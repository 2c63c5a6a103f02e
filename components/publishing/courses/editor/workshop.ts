/*
 * Reads everything the course editor needs in one go and describes the props its sections share.
 */
import type { Load } from '@/components/ui/load/useLoad';
import { type CourseLessonRow, type CourseRow, getCourse, listLessons } from '@/queries/publishing/courses';
import {
  getCourseQuiz,
  listQuizQuestions,
  type QuizQuestionRow,
  type QuizRow,
} from '@/queries/publishing/quizzes';

interface Workshop {
  course: CourseRow;
  lessons: CourseLessonRow[];
  quiz: QuizRow | null;
  /**
   * Empty both when there is no quiz and when the quiz has no questions yet.
   */
  questions: QuizQuestionRow[];
}

export interface WorkshopProps extends Workshop {
  load: Load<Workshop | null>;
}

/** All of a course, the right answers too; `null` for anybody but its teacher. */
export async function readWorkshop(id: string, me: string): Promise<Workshop | null> {
  // These three don't depend on one another and run together; the questions must wait for the
  // quiz's id.
  const [course, lessons, quiz] = await Promise.all([getCourse(id), listLessons(id), getCourseQuiz(id)]);
  // A missing course fails this test as well, since undefined is never equal to the user's id.
  if (course?.instructor_id !== me) return null;
  return { course, lessons, quiz, questions: quiz ? await listQuizQuestions(quiz.id) : [] };
}
