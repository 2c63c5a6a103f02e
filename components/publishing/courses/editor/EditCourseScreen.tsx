/*
 * Lets a teacher change, publish, preview and delete one course. A single load reads the course,
 * its lessons and its quiz together, and the sections get that same data along with the load
 * itself. After a write a section either asks the load to read again or changes the held copy
 * directly, so the sections keep showing one shared state. Deleting the course is the one change
 * that leaves the screen.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { CourseInfoSheet } from '@/components/publishing/courses/CourseInfoSheet';
import { levelLabel } from '@/components/publishing/courses/courseFacts';
import { Page } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Divider } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { type CourseDetails, deleteCourse, updateCourse } from '@/queries/publishing/courses';
import { LessonsEditor } from './LessonsEditor';
import { QuizEditor } from './QuizEditor';
import { readWorkshop, type WorkshopProps } from './workshop';

/**
 * readWorkshop gives null both for a course that doesn't exist and for one taught by somebody
 * else, so this one notice has to serve both cases.
 */
const LOCKED = {
  icon: 'lock-closed-outline',
  title: "You can't edit this course",
  body: 'Only the teacher who made a course can change it.',
} as const;

/** The teacher's workshop. Every change is saved as it is made. */
export function EditCourseScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // The assertion checks nothing at run time: the screen counts on being shown to a signed-in
  // user, whose id decides whether the workshop opens.
  const me = useMyUserId()!;
  const router = useRouter();
  const { write } = useWrite();
  const load = useLoad(['course-workshop', id], () => readWorkshop(id, me));

  // Asks first, then leaves for the course list only when the delete succeeded; after a failure
  // the teacher stays here. dismissTo goes back to the list instead of pushing a new one, so the
  // back button doesn't lead to the deleted course.
  async function removeCourse() {
    const message =
      'Lessons, the quiz, learners’ progress and certificates are deleted too. This can’t be undone.';
    if (!(await confirmDestructive('Delete this course?', message))) return;
    if (await write('Could not delete the course', () => deleteCourse(id))) router.dismissTo('/courses');
  }

  // The eye icon waits for the data, so it is absent while the course loads and also for somebody
  // who may not edit it.
  const headerRight = () =>
    load.data && (
      <HeaderIcon
        icon="eye-outline"
        label="View as a learner"
        onPress={() => router.push(`/courses/${id}`)}
      />
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: 'Edit course', headerRight }} />
      <Loaded load={load} failure="Could not load the course" missing={LOCKED}>
        {(workshop) => (
          <Page reload={load.reload}>
            <Details {...workshop} load={load} />
            <Publishing {...workshop} load={load} />
            <LessonsEditor {...workshop} load={load} />
            <QuizEditor {...workshop} load={load} />
            <Divider />
            <Button label="Delete course" icon="trash-outline" kind="danger" onPress={removeCourse} />
          </Page>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The card shows a summary and opens the sheet that edits it. The sheet starts from the loaded
 * course, and saving reads the workshop again so the card follows.
 */
function Details({ course, load }: WorkshopProps) {
  const { write, busy } = useWrite();
  const [isOpen, setOpen] = useState(false);
  // Missing parts are dropped before joining: level "beginner", no category and the description
  // "Chords" give "Beginner · Chords". With nothing left the string is empty, and the card shows
  // its hint instead.
  const facts = [levelLabel(course.level), course.category, course.description].filter(Boolean).join(' · ');
  // The result of the write becomes a plain true or false for the sheet. Nothing here closes the
  // sheet after a save; that happens through its onClose.
  const save = async (details: CourseDetails) =>
    !!(await write('Could not save', () => updateCourse(course.id, details), { reload: load }));
  return (
    <>
      <Card row onPress={() => setOpen(true)}>
        <Cover url={course.cover_url} icon="school" size={64} />
        <Column grow gap="xs">
          <Words kind="title" numberOfLines={3}>
            {course.title}
          </Words>
          <Words kind="muted" numberOfLines={2}>
            {facts || 'Add a description, topic and level'}
          </Words>
        </Column>
        <Ionicons name="pencil" size={18} color={useSurfaceColors().muted} />
      </Card>
      <CourseInfoSheet
        visible={isOpen}
        title="Course details"
        saveLabel="Save"
        initial={course}
        busy={busy}
        onSave={save}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

function Publishing({ course, lessons, load }: WorkshopProps) {
  const { write } = useWrite();

  // Publishing is refused while there are no lessons, before anything is written. Going back to a
  // draft has no such condition.
  function togglePublish(is_published: boolean) {
    if (is_published && !lessons.length)
      return showAlert('Add a lesson first', 'A course needs at least one lesson before people can join it.');
    return write('Could not change this', () => updateCourse(course.id, { is_published }), {
      inTurn: true,
      // Changes the flag in the held copy, so the switch needs no reload. The other course fields
      // are copied over, and an empty load is handed back as it is because there is nothing to
      // change.
      atOnce: () => load.change((held) => held && { ...held, course: { ...held.course, is_published } }),
    });
  }

  // A missing count is shown as zero learners.
  const learners = countOf(course.course_learner_count ?? 0, 'learner');
  return (
    <Card padded={false}>
      <Row
        title={course.is_published ? 'Published' : 'Draft'}
        subtitle={
          course.is_published
            ? `Anyone can find and join it · ${learners}`
            : 'Only you can see it. Publish when it’s ready.'
        }
        accessibilityLabel="Published"
        on={course.is_published}
        onChange={togglePublish}
      />
    </Card>
  );
}
