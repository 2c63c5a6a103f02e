/*
 * Covers courses from both sides: teachers create, publish and order lessons, while learners join,
 * tick lessons off and ask for a certificate. A course starts as a draft and shows up in the
 * public list once `is_published` is set. Enrolment, ticks and certificates live in separate
 * tables, so leaving a course deletes only the enrolment. Progress is not stored as a number but
 * counted from lessons and ticks on each read. Moving a lesson and granting a certificate are left
 * to backend functions.
 */
import { slices } from '@/lib/backend/pages';
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { searchFilter } from '@/lib/backend/searchFilter';
import { supabase } from '@/lib/backend/supabase';

export interface CourseDetails {
  title: string;
  description: string | null;
  /** The topic. */
  category: string | null;
  level: string | null;
  cover_url: string | null;
}

export interface CourseRow extends CourseDetails {
  id: string;
  instructor_id: string;
  is_published: boolean;
  created_at: string;
  course_lesson_count: number | null;
  course_learner_count: number | null;
}

export interface LessonFields {
  title: string;
  content_md: string | null;
  video_url: string | null;
  duration_s: number | null;
}

export interface CourseLessonRow extends LessonFields {
  id: string;
  course_id: string;
  position: number;
}

/**
 * Leaves out the text, which can be long, for lists that show only titles and lengths.
 */
export type LessonSummary = Omit<CourseLessonRow, 'content_md'>;

/** When each lesson was done. A lesson without an entry isn't. */
export type ProgressMap = Record<string, string | undefined>;

export interface CourseProgress {
  done: number;
  total: number;
}

/**
 * The shape that `finishCourse` casts the backend's answer to. Nothing checks it at run time, so
 * it must be kept in step with the backend function.
 */
export type FinishResult = {
  completed: boolean;
  certificate_id: string | null;
  has_quiz: boolean;
  pass_score: number | null;
  lessons_done: number;
  lessons_total: number;
};

const COURSE_COLUMNS =
  'id, instructor_id, title, description, cover_url, category, level, is_published, created_at, course_lesson_count, course_learner_count';
const SUMMARY_COLUMNS = 'id, course_id, position, title, video_url, duration_s';
/**
 * The summary's columns plus the text, so a column added to the summary reaches full lessons as
 * well.
 */
const LESSON_COLUMNS = `${SUMMARY_COLUMNS}, content_md`;
const CERTIFICATE_COLUMNS =
  'id, user_id, course_id, issued_at, courses (id, title, instructor_id, cover_url)';
const NEWEST = { ascending: false };

/**
 * These three are functions so that each query starts from a builder of its own.
 */
const courses = () => supabase.from('courses');
const lessons = () => supabase.from('course_lessons');
const enrollments = () => supabase.from('course_enrollments');

// Courses

export function listPublishedCourses(search = '', limit = 50): Promise<CourseRow[]> {
  // Drafts are left out here, whoever asks; teachers find theirs through `listTeaching`.
  const all = courses().select(COURSE_COLUMNS).eq('is_published', true);
  // Matches on title or category. When the search yields no filter, the list is simply the newest
  // published courses.
  const filter = searchFilter(search, ['title', 'category']);
  return unwrap((filter ? all.or(filter) : all).order('created_at', NEWEST).limit(limit));
}

/**
 * Has no filter on `is_published`, so drafts are included.
 */
export const listTeaching = (me: string): Promise<CourseRow[]> =>
  unwrap(courses().select(COURSE_COLUMNS).eq('instructor_id', me).order('created_at', NEWEST));

/** The courses that somebody has joined, the latest first. One that was taken back to a draft drops out. */
export async function listLearning(me: string): Promise<CourseRow[]> {
  const rows = await unwrap(
    enrollments()
      .select(`course_id, courses (${COURSE_COLUMNS})`)
      .eq('user_id', me)
      .order('enrolled_at', NEWEST),
  );
  // The joined course is `null` when the reader can't get at it. Mapping that to an empty list
  // drops the entry, so there can be fewer courses than enrolments.
  return rows.flatMap((row) => row.courses ?? []);
}

export const getCourse = (id: string): Promise<CourseRow | null> =>
  unwrap(courses().select(COURSE_COLUMNS).eq('id', id).maybeSingle());

/**
 * Starts as a draft whatever the details say, because `is_published` comes after the spread. An
 * `undefined` id vanishes from the JSON that is sent.
 */
export const createCourse = (me: string, details: CourseDetails, id?: string) =>
  madeRow(
    id,
    courses()
      .insert({ ...details, id, instructor_id: me, is_published: false })
      .select('id')
      .single(),
  );

/**
 * Takes either the full details or the published flag alone, so publishing can't overwrite a text
 * by accident. The selected ids tell an update that hit a row from one that matched none, which
 * Supabase doesn't report as an error.
 */
export const updateCourse = (id: string, fields: CourseDetails | { is_published: boolean }) =>
  changed(courses().update(fields).eq('id', id).select('id'));

export const deleteCourse = (id: string) => changed(courses().delete().eq('id', id).select('id'));

// Lessons

export const listLessons = (courseId: string): Promise<CourseLessonRow[]> =>
  unwrap(lessons().select(LESSON_COLUMNS).eq('course_id', courseId).order('position').order('id'));

/** The lessons in their order, without their texts. */
export const listLessonSummaries = (courseId: string): Promise<LessonSummary[]> =>
  unwrap(lessons().select(SUMMARY_COLUMNS).eq('course_id', courseId).order('position').order('id'));

export const getLesson = (id: string): Promise<CourseLessonRow | null> =>
  unwrap(lessons().select(LESSON_COLUMNS).eq('id', id).maybeSingle());

export async function addLesson(courseId: string, fields: LessonFields, id?: string) {
  // Looks up the highest position, to append after it. Counting the lessons would not do: deleting
  // one leaves a gap, and with positions 1, 2 and 5 the count would give 4, while this gives 6. An
  // empty course starts at 1.
  const last = await unwrap(
    lessons().select('position').eq('course_id', courseId).order('position', NEWEST).limit(1).maybeSingle(),
  );
  return madeRow(
    id,
    lessons()
      .insert({ ...fields, id, course_id: courseId, position: (last?.position ?? 0) + 1 })
      .select('id')
      .single(),
  );
}

export const updateLesson = (id: string, fields: LessonFields) =>
  changed(lessons().update(fields).eq('id', id).select('id'));

export const deleteLesson = (id: string) => changed(lessons().delete().eq('id', id).select('id'));

/**
 * Sends only the lesson and the direction; the backend works out the new positions.
 */
export const moveLesson = (id: string, direction: -1 | 1) =>
  supabase.rpc('learn_move_lesson', { p_lesson: id, p_dir: direction });

// Joining, and progress

export const getEnrollment = (courseId: string, me: string) =>
  unwrap(
    enrollments()
      .select('course_id, user_id, enrolled_at, completed_at')
      .match({ course_id: courseId, user_id: me })
      .maybeSingle(),
  );

/**
 * Joining again changes nothing: the existing row is left as it is, with its `enrolled_at`, so the
 * course keeps its place in `listLearning`.
 */
export const enroll = (courseId: string, me: string) =>
  enrollments().upsert(
    { course_id: courseId, user_id: me },
    { onConflict: 'course_id,user_id', ignoreDuplicates: true },
  );

/** Ticks, attempts and the certificate stay. */
export const leaveCourse = (courseId: string, me: string) =>
  enrollments().delete().match({ course_id: courseId, user_id: me });

/**
 * The ids are split into slices, each with its own request, all running at once. Their order
 * doesn't matter, as the result is keyed by lesson. If one request fails, the whole call does,
 * rather than show too little progress.
 */
export async function listMyProgress(me: string, lessonIds: string[]): Promise<ProgressMap> {
  const parts = await Promise.all(
    slices(lessonIds).map((ids) =>
      unwrap(
        supabase
          .from('lesson_progress')
          .select('lesson_id, completed_at')
          .eq('user_id', me)
          .in('lesson_id', ids),
      ),
    ),
  );
  // A lesson that was unticked still has a row, with `completed_at` set to `null`. It is skipped
  // here, so that having an entry means done.
  return Object.fromEntries(
    parts.flat().flatMap((row) => (row.completed_at ? [[row.lesson_id, row.completed_at]] : [])),
  );
}

export async function progressForCourses(
  me: string,
  courseIds: string[],
): Promise<Record<string, CourseProgress>> {
  // Ids and course ids are enough to count with, so titles and texts aren't fetched.
  const parts = await Promise.all(
    slices(courseIds).map((ids) => unwrap(lessons().select('id, course_id').in('course_id', ids))),
  );
  const all = parts.flat();
  const ticks = await listMyProgress(
    me,
    all.map(({ id }) => id),
  );
  // Goes through the ids asked for, not the lessons found, so a course without lessons still gets
  // an entry, with 0 of 0. Mind that before dividing by `total`.
  return Object.fromEntries(
    courseIds.map((courseId) => {
      const own = all.filter((lesson) => lesson.course_id === courseId);
      // With lessons a, b and c and ticks for a and c, this gives `done` 2 and `total` 3.
      return [courseId, { done: own.filter(({ id }) => ticks[id]).length, total: own.length }];
    }),
  );
}

/**
 * Unticking keeps the row and empties `completed_at`, which is how `listMyProgress` tells the two
 * apart. Ticking a lesson that is done already moves its time to now.
 */
export function setLessonDone(me: string, lessonId: string, done: boolean) {
  const now = new Date().toISOString();
  return supabase
    .from('lesson_progress')
    .upsert(
      { user_id: me, lesson_id: lessonId, completed_at: done ? now : null, updated_at: now },
      { onConflict: 'user_id,lesson_id' },
    );
}

/** Asks for the certificate. The answer says what is still missing. */
export const finishCourse = (courseId: string) =>
  unwrap(supabase.rpc('learn_finish_course', { p_course: courseId })) as Promise<FinishResult>;

// Certificates

export const getCertificate = (id: string) =>
  unwrap(supabase.from('certificates').select(CERTIFICATE_COLUMNS).eq('id', id).maybeSingle());

/**
 * Gives only the id, or `null` while there is no certificate; `getCertificate` loads the rest.
 */
export const getMyCertificateFor = (courseId: string, me: string) =>
  unwrap(
    supabase.from('certificates').select('id').match({ course_id: courseId, user_id: me }).maybeSingle(),
  );

export const listMyCertificates = (me: string) =>
  unwrap(
    supabase.from('certificates').select(CERTIFICATE_COLUMNS).eq('user_id', me).order('issued_at', NEWEST),
  );
