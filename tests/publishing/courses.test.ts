/*
 * Runs the course and quiz queries against a started backend, as teacher, learner and stranger, to
 * check who may see, change and finish a course. Calling as() chooses the person for the queries
 * that follow, and the choice lasts until the next call. makeCourse leaves the teacher chosen and
 * learnAll the learner, which the tests build on. The database is shared by the whole file, so
 * each test makes a course of its own.
 */
import { afterAll, expect, test, vi } from 'vitest';
import * as courses from '@/queries/publishing/courses';
import * as quizzes from '@/queries/publishing/quizzes';
import { startBackend } from '../support/backend.ts';
import { as } from '../support/phone.ts';

// Vitest moves this call above the imports, so the query modules load with the same module that
// exports as(), and not with the app's client.
vi.mock('@/lib/backend/supabase', () => import('../support/phone.ts'));

const backend = await startBackend();
afterAll(backend.stop);
const { anna: teacher, ben: learner, stranger, sql } = backend;

const details = (title: string) => ({
  title,
  description: null,
  category: 'Music',
  level: null,
  cover_url: null,
});
const lesson = (title: string) => ({ title, content_md: 'Text', video_url: null, duration_s: null });

/** Two lessons, and a quiz whose right answers are 1 and 0. */
async function makeCourse(title: string, { published = true, questions = [1, 0] } = {}) {
  as(teacher);
  const { id } = (await courses.createCourse(teacher.id, details(title))).data!;
  const lessons = [];
  // Lessons are added one after another, so the returned ids stand in the order One, Two.
  for (const name of ['One', 'Two']) lessons.push((await courses.addLesson(id, lesson(name))).data!.id);
  await quizzes.saveQuiz(id, null, { title: 'Final quiz', pass_score: 70 });
  const quiz = (await quizzes.getCourseQuiz(id))!.id;
  // Each entry gives the position and the right option: [1, 0] makes "b" right for the first
  // question and "a" for the second. An empty list leaves a quiz without questions.
  for (const [position, correct_idx] of questions.entries())
    await quizzes.saveQuestion(quiz, null, { prompt: 'Which?', options: ['a', 'b'], correct_idx }, position);
  await courses.updateCourse(id, { is_published: published });
  return { id, lessons, quiz };
}

async function learnAll({ id, lessons }: { id: string; lessons: string[] }) {
  as(learner);
  await courses.enroll(id, learner.id);
  // Query errors come back as values, so an unchecked refusal would only show up later as missing
  // progress.
  for (const one of lessons) expect((await courses.setLessonDone(learner.id, one, true)).error).toBeNull();
}

test('a draft is closed to others, by id, in lists, searches and embeds', async () => {
  const course = await makeCourse('Secret chords');
  await learnAll(course);
  as(teacher);
  // The course was published while the learner joined and is withdrawn only now, so the checks
  // below hold even for somebody already enrolled.
  await courses.updateCourse(course.id, { is_published: false });
  expect(await courses.listTeaching(teacher.id)).toMatchObject([
    { course_lesson_count: 2, course_learner_count: 1 },
  ]);

  as(learner);
  expect(await courses.getCourse(course.id)).toBeNull();
  expect(await courses.listPublishedCourses('secret')).toEqual([]);
  expect(await courses.listLearning(learner.id)).toEqual([]);
  expect(await courses.listLessons(course.id)).toEqual([]);
  expect(await quizzes.getCourseQuiz(course.id)).toBeNull();
  expect(await quizzes.getQuizForLearner(course.id)).toBeNull();
  // The learner did join, but for a draft gets the same message as somebody who never did.
  await expect(quizzes.submitQuiz(course.id, [1, 0])).rejects.toThrow('Join the course first.');
  as(stranger);
  expect((await courses.enroll(course.id, stranger.id)).error).not.toBeNull();
});

test('a search takes what is typed as it stands', async () => {
  await makeCourse('Say "hi" to a_b, slowly');
  as(stranger);
  const found = async (text: string) => (await courses.listPublishedCourses(text)).length;
  // Spaces around the words and the case of letters make no difference, while the quotes are
  // searched for as part of the title.
  expect(await found(' "HI" ')).toBe(1);
  expect(await found('a_b')).toBe(1);
  // As an SQL wildcard the underscore would stand for any one letter, and "s_y" would find "Say".
  expect(await found('s_y')).toBe(0);
  // Looks like the end of a quoted value followed by a further filter. Were it read as filter
  // syntax, it could match titles that don't contain it.
  expect(await found('x",title.neq."\\')).toBe(0);
});

test('only the teacher changes a course, and a learner reads no right answer and forges nothing', async () => {
  const course = await makeCourse('Guitar');
  await learnAll(course);
  const question = { prompt: 'Mine', options: ['a', 'b'], correct_idx: 0 };
  const { client } = learner;
  // learnAll has left the learner chosen. Each attempt must come back with an error; a change that
  // quietly touched no rows would fail here too.
  for (const refused of [
    courses.updateCourse(course.id, details('Mine')),
    courses.deleteCourse(course.id),
    courses.addLesson(course.id, lesson('Mine')),
    courses.deleteLesson(course.lessons[0]!),
    courses.moveLesson(course.lessons[0]!, 1),
    quizzes.saveQuiz(course.id, course.quiz, { title: 'Easy', pass_score: 0 }),
    quizzes.saveQuestion(course.quiz, null, question, 9),
    client.from('quiz_attempts').insert({ quiz_id: course.quiz, user_id: learner.id, score: 100 }),
    client.from('certificates').insert({ course_id: course.id, user_id: learner.id }),
    client.from('course_enrollments').update({ completed_at: '2026-01-01' }).eq('user_id', learner.id),
  ])
    expect((await refused).error).not.toBeNull();

  expect(await quizzes.listQuizQuestions(course.quiz)).toEqual([]);
  // Embedding reaches the questions by way of the quiz, a second path that has to be as closed as
  // the direct list.
  const embedded = await client.from('quizzes').select('quiz_questions (correct_idx)').eq('id', course.quiz);
  expect(embedded.data).toEqual([{ quiz_questions: [] }]);
  // Searches the whole answer as text, so a field with "correct" in its name is found at any
  // depth.
  expect(JSON.stringify(await client.rpc('learn_quiz_questions', { p_course: course.id }))).not.toContain(
    'correct',
  );
  // All lessons are done, but without a passed quiz the course is not completed.
  expect(await courses.finishCourse(course.id)).toMatchObject({
    completed: false,
    certificate_id: null,
    has_quiz: true,
  });

  as(stranger);
  // Somebody who hasn't joined may read the questions of a published course, but neither tick off
  // a lesson nor hand in answers.
  expect((await quizzes.getQuizForLearner(course.id))!.questions).toHaveLength(2);
  expect((await courses.setLessonDone(stranger.id, course.lessons[0]!, true)).error).not.toBeNull();
  await expect(quizzes.submitQuiz(course.id, [1, 0])).rejects.toThrow('Join the course first.');
});

test('the certificate needs every lesson and a pass, comes once, and is for learner and teacher', async () => {
  const course = await makeCourse('Piano');
  await learnAll(course);
  // One answer for two questions is refused rather than scored.
  await expect(quizzes.submitQuiz(course.id, [1])).rejects.toThrow('changed the questions');
  const failed = await quizzes.submitQuiz(course.id, [1, 1]);
  // Against the key [1, 0] the answers [1, 1] have one of two right, so 50, below the 70 needed.
  // The key is shown once an attempt was made.
  expect(failed).toMatchObject({ score: 50, passed: false, key: [1, 0], finish: { certificate_id: null } });

  await courses.setLessonDone(learner.id, course.lessons[1]!, false);
  // Passing with one of two lessons open gives no certificate yet; the order of the two conditions
  // is free.
  const early = await quizzes.submitQuiz(course.id, [1, 0]);
  expect(early).toMatchObject({
    passed: true,
    finish: { completed: false, lessons_done: 1, lessons_total: 2 },
  });
  expect(await quizzes.getBestScore(course.quiz, learner.id)).toBe(100);

  await courses.leaveCourse(course.id, learner.id);
  await courses.enroll(course.id, learner.id);
  // Leaving and joining again keeps the progress: the first lesson still counts as done.
  expect(await courses.progressForCourses(learner.id, [course.id])).toEqual({
    [course.id]: { done: 1, total: 2 },
  });
  expect((await courses.listLearning(learner.id))[0]).toMatchObject({
    title: 'Piano',
    course_lesson_count: 2,
  });
  await courses.setLessonDone(learner.id, course.lessons[1]!, true);
  const certificate = (await courses.finishCourse(course.id)).certificate_id!;
  // Both answers are wrong this time, yet the certificate already earned comes back under the same
  // id.
  expect((await quizzes.submitQuiz(course.id, [0, 1])).finish.certificate_id).toBe(certificate);

  as(teacher);
  expect(await courses.getCertificate(certificate)).toMatchObject({
    user_id: learner.id,
    courses: { title: 'Piano' },
  });
  as(stranger);
  expect(await courses.getCertificate(certificate)).toBeNull();
});

test('a quiz without questions holds nobody back', async () => {
  const course = await makeCourse('Drums', { questions: [] });
  await learnAll(course);
  // The quiz itself exists, but with no questions it is reported as no quiz and the lessons alone
  // complete the course.
  expect(await courses.finishCourse(course.id)).toMatchObject({ completed: true, has_quiz: false });
});

test('lessons move also when their positions are equal, and not past the ends', async () => {
  const { id } = await makeCourse('Bass');
  // Gives both lessons the same position, so merely swapping the two numbers would change nothing.
  await sql('update course_lessons set position = 4 where course_id = $1', [id]);
  const order = async () => (await courses.listLessons(id)).map((one) => one.id);
  const [first, second] = await order();
  // The first round moves the second lesson to the top. The second asks for the same again and
  // must leave the order alone without an error.
  for (const _ of ['moves', 'stays']) {
    expect((await courses.moveLesson(second!, -1)).error).toBeNull();
    expect(await order()).toEqual([second, first]);
  }
});
