/*
 * Shows a single course with its teacher, lessons and final quiz, and fits the actions to whoever
 * is looking. One read gathers the course state, certificate, quiz, best score and teacher, and
 * the page and its sections draw from that one result. A teacher gets a way to edit, a learner
 * gets progress and a way to leave, and anyone else gets a button to join. Lesson rows and the
 * quiz row share one gate that asks visitors to join first. Joining and leaving pass the page's
 * reload along with the write, because the enrolment decides what is drawn.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type Href, Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { Byline, EndButton, Page, PageLabel } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import type { IconName } from '@/lib/look/icons';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds } from '@/queries/people/people';
import { enroll, getMyCertificateFor, type LessonSummary, leaveCourse } from '@/queries/publishing/courses';
import { getBestScore, getQuizForLearner } from '@/queries/publishing/quizzes';
import { CoursePills } from './CoursePills';
import { lessonLength } from './courseFacts';
import { readCourse } from './readCourse';
import { StepBadge } from './StepBadge';

const NOT_AVAILABLE = {
  icon: 'school-outline',
  title: "This course isn't available",
  body: 'It may have been removed or unpublished.',
} as const;

/**
 * Reads in two rounds: first what needs only the two ids, then what depends on those answers.
 */
async function readCoursePage(id: string, me: string) {
  const [state, certificate, quiz] = await Promise.all([
    readCourse(id, me),
    getMyCertificateFor(id, me),
    getQuizForLearner(id),
  ]);
  // Null stands for a course that can't be shown; the screen pairs it with the `NOT_AVAILABLE`
  // words.
  if (!state) return null;
  const { instructor_id } = state.course;
  // The teacher's id is known only now that the course is read. The best score is asked for only
  // if there is a quiz and the viewer is enrolled; otherwise it is null, which `FinalQuiz` treats
  // as having no score yet.
  const [people, best] = await Promise.all([
    getUsersByIds([instructor_id]),
    quiz && state.isEnrolled ? getBestScore(quiz.quizId, me) : null,
  ]);
  return { ...state, certificate, quiz, best, teacher: people[instructor_id] };
}
/**
 * Derived from the reader, so a field added there reaches the page's sections without a second
 * definition. Null is taken out because `CoursePage` is drawn only with data.
 */
type CoursePageData = NonNullable<Awaited<ReturnType<typeof readCoursePage>>>;

/** One course, as its teacher, a learner or a visitor sees it. */
export function CourseScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // The assertion relies on someone being signed in by the time this screen mounts.
  const me = useMyUserId()!;
  const router = useRouter();
  const load = useLoad(['course', id], () => readCoursePage(id, me));

  // No icons appear until the course has loaded, since `isTeacher` decides whether editing is
  // offered.
  const headerRight = () =>
    load.data && (
      <HeaderIcons>
        <HeaderIcon icon="link-outline" label="Copy link" onPress={() => copyAppLink(`/courses/${id}`)} />
        {load.data.isTeacher && (
          <HeaderIcon
            icon="create-outline"
            label="Edit course"
            onPress={() => router.push(`/courses/edit/${id}`)}
          />
        )}
      </HeaderIcons>
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: load.data?.course.title ?? 'Course', headerRight }} />
      <Loaded load={load} failure="Could not load this course" missing={NOT_AVAILABLE}>
        {(data) => <CoursePage data={data} reload={load.reload} />}
      </Loaded>
    </Screen>
  );
}

function CoursePage({ data, reload }: { data: CoursePageData; reload: () => Promise<boolean> }) {
  const { course, lessons, ticks, teacher, isTeacher, isEnrolled } = data;
  const me = useMyUserId()!;
  const router = useRouter();
  const { write, busy } = useWrite();
  // Teaching wins over enrolment: a teacher who is also enrolled sees the edit button, not the
  // progress card or the leave button.
  const isLearner = isEnrolled && !isTeacher;

  async function join() {
    // The page's own reload goes with the write, so that `isEnrolled` and everything drawn from it
    // can catch up with the new enrolment.
    const joined = await write('Could not join the course', () => enroll(course.id, me), {
      reload: { reload },
    });
    // `lessons` is the list this page was drawn with. It can be empty even here, because the quiz
    // row also leads to `join`; the learner then stays on this page.
    if (joined && lessons[0]) router.push(`/courses/lesson/${lessons[0].id}`);
  }

  // Nothing is written unless the dialog is confirmed. The reload then lets the page return to its
  // visitor form.
  async function leave() {
    if (
      await confirmDestructive(
        'Leave this course?',
        'Your ticks stay saved if you join again later.',
        'Leave',
      )
    )
      await write('Could not leave the course', () => leaveCourse(course.id, me), { reload: { reload } });
  }

  // The gate for lesson rows and the quiz row. Teachers and enrolled learners go straight to
  // `href`. A visitor is asked to join, and on agreeing is taken by `join` to the first lesson,
  // whichever row was tapped.
  async function open(href: Href) {
    if (isTeacher || isEnrolled) return router.push(href);
    const message = 'Join this course (it’s free) to open its lessons and track your progress.';
    if (await confirmAction({ title: 'Join the course first', message, action: 'Join', cancel: 'Not now' }))
      await join();
  }

  return (
    <Page reload={reload} cover={<Cover url={course.cover_url} icon="school" />}>
      <Words kind="large">{course.title}</Words>
      <CoursePills course={course} draftLabel={isTeacher ? 'Draft — only you can see it' : undefined} />
      <Byline
        id={course.instructor_id}
        person={teacher}
        label="Open the teacher's profile"
        before="Taught by "
        name={isTeacher ? 'you' : personName(teacher, 'someone')}
        after={`${countOf(lessons.length, 'lesson')} · ${countOf(course.course_learner_count ?? 0, 'learner')}`}
      />
      {!!course.description && <Words>{course.description}</Words>}
      {isTeacher ? (
        <Button
          label="Edit lessons and quiz"
          icon="create-outline"
          onPress={() => router.push(`/courses/edit/${course.id}`)}
        />
      ) : isLearner ? (
        <Progress {...data} />
      ) : (
        <Button
          label="Join course — free"
          icon="enter-outline"
          busy={busy}
          disabled={!lessons.length}
          onPress={join}
        />
      )}

      <PageLabel text="Lessons" />
      {!lessons.length && (
        <Words kind="muted">
          {isTeacher ? 'No lessons yet. Tap “Edit lessons and quiz” to add some.' : 'No lessons yet.'}
        </Words>
      )}
      <Column gap="s">
        {lessons.map((lesson, index) => (
          <LessonRow
            key={lesson.id}
            lesson={lesson}
            number={index + 1}
            done={!!ticks[lesson.id]}
            onPress={() => open(`/courses/lesson/${lesson.id}`)}
          />
        ))}
      </Column>
      <FinalQuiz {...data} onPress={() => open(`/courses/quiz/${course.id}`)} />
      {isLearner && <EndButton label="Leave course" busy={busy} onPress={leave} />}
    </Page>
  );
}

/**
 * Offers a single next step, chosen in order: the certificate if there is one, else the first
 * lesson without a tick, else the quiz if the course has one. The certificate comes first, so a
 * course that gains lessons after it was earned still reads as finished.
 */
function Progress({ course, lessons, ticks, certificate, quiz }: CoursePageData) {
  const router = useRouter();
  // Counts ticks through the current lessons, so a tick for a lesson no longer in the list adds
  // nothing. With 3 of 8 ticked the bar gets 0.375.
  const done = lessons.filter(({ id }) => ticks[id]).length;
  // The first gap in list order, not the lesson after the latest tick: with lessons 1 and 3
  // ticked, the button opens lesson 2.
  const next = lessons.find(({ id }) => !ticks[id]);
  return (
    <Card>
      <Column>
        <Words kind="title">
          {certificate ? 'You finished this course' : `${done} of ${lessons.length} lessons done`}
        </Words>
        <ProgressBar value={done / lessons.length} />
        {certificate ? (
          <Button
            label="See your certificate"
            icon="ribbon-outline"
            onPress={() => router.push(`/courses/certificate/${certificate.id}`)}
          />
        ) : next ? (
          <Button
            label={done ? 'Continue' : 'Start the first lesson'}
            icon="play"
            onPress={() => router.push(`/courses/lesson/${next.id}`)}
          />
        ) : (
          quiz && (
            <Button
              label="Take the final quiz"
              icon="help-circle-outline"
              onPress={() => router.push(`/courses/quiz/${course.id}`)}
            />
          )
        )}
      </Column>
    </Card>
  );
}

function LessonRow(props: { lesson: LessonSummary; number: number; done: boolean; onPress: () => unknown }) {
  const { lesson, number, done, onPress } = props;
  return (
    <Card padded={false}>
      <Row
        title={lesson.title}
        titleLines={2}
        accessibilityLabel={`Lesson ${number}: ${lesson.title}${done ? ', done' : ''}`}
        leading={<StepBadge number={number} done={done} />}
        onPress={onPress}
      >
        <Line gap="m">
          {!!lesson.video_url && <Meta icon="play-circle-outline" text="Video" />}
          {!!lesson.duration_s && <Meta icon="time-outline" text={lessonLength(lesson.duration_s)} />}
        </Line>
      </Row>
    </Card>
  );
}

function Meta({ icon, text }: { icon: IconName; text: string }) {
  // The colour hook is called inside the markup, which is allowed because it runs on every render
  // of `Meta`, with no condition before it.
  return (
    <Line gap="xs">
      <Ionicons name={icon} size={12} color={useSurfaceColors().muted} />
      <Words kind="caption">{text}</Words>
    </Line>
  );
}

function FinalQuiz({ quiz, best, isTeacher, onPress }: CoursePageData & { onPress: () => unknown }) {
  if (!quiz) return null;
  // Compared with null rather than tested for truth, because 0 is a real score and should read
  // "Your best score: 0%".
  const standing = best === null ? 'Pass it to get your certificate' : `Your best score: ${best}%`;
  // The pass mark itself counts as a pass: with a mark of 70, a best score of 70 marks the badge
  // done and 69 doesn't. Teachers see a preview line in place of their standing.
  return (
    <>
      <PageLabel text="Final quiz" />
      <Card padded={false}>
        <Row
          title={`${countOf(quiz.questions.length, 'question')} · pass mark ${quiz.passScore}%`}
          subtitle={isTeacher ? 'Preview the quiz' : standing}
          leading={<StepBadge done={best !== null && best >= quiz.passScore} />}
          onPress={onPress}
        />
      </Card>
    </>
  );
}
