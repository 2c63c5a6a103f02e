/*
 * Shows one lesson's video and text, with a bar below for marking it done and moving on. The
 * lesson is read together with its course state, because the bar needs the ordered lessons and
 * ticks to know what comes next and whether the course is complete. A tick is saved to the backend
 * first, then put into the loaded data, so text and bar update together without another read. When
 * the last open lesson is ticked, the backend is asked to finish the course, and its answer
 * decides between offering the certificate and offering the quiz.
 */
import { type Href, Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { StyleSheet } from 'react-native';
import { RichBody } from '@/components/publishing/body/RichBody';
import { Page, PageBar, ParentName, WideButton } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { confirmAction } from '@/lib/feedback/dialogs';
import { openLink } from '@/lib/navigation/links';
import { useMyUserId } from '@/lib/user/session';
import { Video } from '@/platform/video';
import { finishCourse, getLesson, setLessonDone } from '@/queries/publishing/courses';
import { isOurMedia } from '@/queries/upload';
import { lessonLength } from './courseFacts';
import { readCourse } from './readCourse';

const NOT_AVAILABLE = {
  icon: 'book-outline',
  title: "This lesson isn't available",
  body: 'It may have been removed, or the course is no longer published.',
} as const;

/**
 * Both tests must hold: the address is our own media and its path ends in a known video type. The
 * ending may be followed by a query or fragment, so "clip.mp4?x=1" passes and "clip.mp4.html"
 * doesn't. Anything else gets a button that opens the link.
 */
const playsInline = (address: string) => isOurMedia(address) && /\.(mp4|m4v|mov|webm)([?#]|$)/i.test(address);
/**
 * Only chooses the button's label; it has no say in how the address is opened.
 */
const isVideoSite = (address: string) => /youtube|youtu\.be|vimeo/i.test(address);

/**
 * The lesson has to come first, since only it knows its course. If either is missing the empty
 * value is passed on, and the screen shows `NOT_AVAILABLE`.
 */
async function readLesson(id: string, me: string) {
  const lesson = await getLesson(id);
  const state = lesson && (await readCourse(lesson.course_id, me));
  // `index` counts from 0 and is -1 when the course's list doesn't contain this lesson; the title
  // and the bar both check for that.
  return state && { ...state, lesson, index: state.lessons.findIndex((other) => other.id === id) };
}
type LessonData = NonNullable<Awaited<ReturnType<typeof readLesson>>>;

/** One lesson, and the way on from it. */
export function LessonScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId()!;
  // Never an earlier copy: the ticks decide whether this lesson finishes the course.
  const load = useLoadOnce(['lesson', id], () => readLesson(id, me));
  // The defaults give the header a plain "Lesson" title until data arrives.
  const { index = -1, lessons = [] } = load.data ?? {};

  // Changes only the loaded copy, after `LessonBar` has saved the tick. The time is this device's
  // own and serves here just as a truthy mark; undefined clears it.
  const tick = (done: boolean) =>
    load.change(
      (data) =>
        data && { ...data, ticks: { ...data.ticks, [id]: done ? new Date().toISOString() : undefined } },
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: index < 0 ? 'Lesson' : `Lesson ${index + 1} of ${lessons.length}` }} />
      <Loaded load={load} failure="Could not open this lesson" missing={NOT_AVAILABLE}>
        {(data) => (
          <>
            <LessonText {...data} />
            <LessonBar {...data} onTick={tick} />
          </>
        )}
      </Loaded>
    </Screen>
  );
}

function LessonText({ lesson, course, ticks, isTeacher }: LessonData) {
  const router = useRouter();
  const address = lesson.video_url;
  return (
    <Page
      cover={
        !!address &&
        playsInline(address) && (
          <Video key={lesson.id} uri={address} controls fit="contain" style={styles.video} />
        )
      }
    >
      <ParentName name={course.title} href={`/courses/${course.id}`} />
      <Words kind="large">{lesson.title}</Words>
      <Line wrap gap="xs">
        {!!ticks[lesson.id] && <Pill label="Done" icon="checkmark" tone="success" />}
        {!!lesson.duration_s && (
          <Pill label={lessonLength(lesson.duration_s)} icon="time-outline" tone="muted" />
        )}
        {isTeacher && <Pill label="Teacher preview" icon="eye-outline" tone="muted" />}
      </Line>
      {!!address && !playsInline(address) && (
        <Button
          kind="secondary"
          icon="open-outline"
          label={isVideoSite(address) ? 'Watch the video' : 'Open the link'}
          onPress={() => openLink(address, router)}
        />
      )}
      {lesson.content_md?.trim() ? (
        <RichBody text={lesson.content_md} />
      ) : (
        <Words tone="muted">
          {address ? 'Watch the video for this lesson.' : 'This lesson has no text yet.'}
        </Words>
      )}
    </Page>
  );
}

/** Each step takes this screen's place, so that Back leads to the course and not through its lessons. */
function LessonBar({
  lesson,
  course,
  lessons,
  index,
  ticks,
  isEnrolled,
  onTick,
}: LessonData & { onTick: (done: boolean) => void }) {
  const me = useMyUserId()!;
  const router = useRouter();
  const { write, busy } = useWrite();
  // Without the check, an index of -1 would make the first lesson look like the next one.
  const next = index < 0 ? undefined : lessons[index + 1];
  const done = !!ticks[lesson.id];
  const goOn = () => next && router.replace(`/courses/lesson/${next.id}`);

  // Saves the opposite of the current state, and stops if the write fails so that the screen never
  // shows an unsaved tick. Undoing stays on the lesson; marking done either finishes the course or
  // moves on.
  async function toggleDone() {
    if (!(await write('Could not save your progress', () => setLessonDone(me, lesson.id, !done)))) return;
    onTick(!done);
    if (done) return;
    // `ticks` is still the copy from before this tap, so this lesson has to be counted by its id.
    // With lessons A, B and C and ticks on A and C, marking B finishes the course; with a tick on
    // A alone, it goes on to C.
    if (lessons.every(({ id }) => ticks[id] || id === lesson.id)) await finish();
    else goOn();
  }

  async function finish() {
    // The backend decides whether the course is complete; the ticks here only tell when to ask. A
    // failed write leaves `result` undefined, and then neither offer below is made.
    const result = (await write('Could not finish the course', () => finishCourse(course.id)))?.value;
    // Declining with "Later" leaves the learner on this lesson.
    const offer = async (title: string, message: string, action: string, href: Href) =>
      (await confirmAction({ title, message, action, cancel: 'Later' })) && router.replace(href);
    if (result?.completed && result.certificate_id) {
      const message = 'Well done — you finished every lesson. Your certificate is ready.';
      await offer(
        'Course complete!',
        message,
        'See certificate',
        `/courses/certificate/${result.certificate_id}`,
      );
    } else if (result?.has_quiz) {
      const message = `Pass the final quiz (${result.pass_score ?? 0}% or more) to get your certificate.`;
      await offer('All lessons done', message, 'Take the quiz', `/courses/quiz/${course.id}`);
    }
  }

  // A learner sees the done button, joined by "Next lesson" once this one is ticked. Someone not
  // enrolled, such as a teacher previewing, just steps forward and gets "Back to the course" on
  // the last lesson.
  return (
    <PageBar>
      {isEnrolled && (
        <WideButton
          label={done ? 'Done — tap to undo' : next ? 'Mark done and continue' : 'Mark as done'}
          icon={done ? 'checkmark-circle' : 'checkmark'}
          kind={done ? 'secondary' : 'primary'}
          busy={busy}
          onPress={toggleDone}
        />
      )}
      {next && (done || !isEnrolled) && (
        <WideButton
          label="Next lesson"
          icon="arrow-forward"
          iconAtEnd
          kind={isEnrolled ? 'secondary' : 'primary'}
          onPress={goOn}
        />
      )}
      {!next && !isEnrolled && (
        <WideButton
          label="Back to the course"
          kind="secondary"
          onPress={() => router.dismissTo(`/courses/${course.id}`)}
        />
      )}
    </PageBar>
  );
}

const styles = StyleSheet.create({ video: { width: '100%', aspectRatio: 16 / 9, backgroundColor: 'black' } });
