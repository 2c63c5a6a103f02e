import { getCourse, getEnrollment, listLessonSummaries, listMyProgress } from '@/queries/publishing/courses';

/** A course with its lessons, and how far somebody has come in it. */
export async function readCourse(id: string, me: string) {
  const [course, lessons, enrollment] = await Promise.all([
    getCourse(id),
    listLessonSummaries(id),
    getEnrollment(id, me),
  ]);
  if (!course) return null;
  const ticks = await listMyProgress(me, enrollment ? lessons.map((lesson) => lesson.id) : []);
  return { course, lessons, ticks, isEnrolled: !!enrollment, isTeacher: course.instructor_id === me };
}
