/*
 * Lists courses under three tabs: published ones to search, those the user has joined, and those
 * the user teaches. Each tab has its own load and its own words for an empty list, while one list
 * component and one card draw whichever tab is open. Joined courses are enriched with lesson
 * progress and certificates before they reach the card. The header icon and two of the empty
 * states open the same sheet for a new course, and a successful save leads on to the course's edit
 * page.
 */
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useSettled } from '@/components/ui/load/useSettled';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import {
  type CourseDetails,
  type CourseProgress,
  type CourseRow,
  createCourse,
  listLearning,
  listMyCertificates,
  listPublishedCourses,
  listTeaching,
  progressForCourses,
} from '@/queries/publishing/courses';
import { CourseInfoSheet } from './CourseInfoSheet';
import { CoursePills } from './CoursePills';

const TABS = [
  { key: 'browse', label: 'Browse' },
  { key: 'learning', label: 'My learning' },
  { key: 'teaching', label: 'Teaching' },
] as const;
/**
 * Taken from `TABS`, so a new tab fails type checking until `empty` and `lists` below have an
 * entry for it.
 */
type Tab = (typeof TABS)[number]['key'];

/**
 * Only the learning list fills in the two optional fields; the card draws its progress part when
 * `progress` is there.
 */
type Listed = CourseRow & { progress?: CourseProgress; isFinished?: boolean };

/**
 * Joins three reads by course id. Progress has to wait for the course list, because it is asked
 * for by those ids.
 */
async function readLearning(me: string): Promise<Listed[]> {
  const [courses, certificates] = await Promise.all([listLearning(me), listMyCertificates(me)]);
  const progress = await progressForCourses(
    me,
    courses.map(({ id }) => id),
  );
  // Finished means a certificate exists, not that every lesson is ticked. A course with 5 of 5
  // lessons done but no certificate therefore still shows its count.
  return courses.map((course) => ({
    ...course,
    progress: progress[course.id],
    isFinished: certificates.some(({ course_id }) => course_id === course.id),
  }));
}

/** Courses to find, those that I joined, and those that I teach. */
export function CoursesScreen() {
  const me = useMyUserId()!;
  const router = useRouter();
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [tab, setTab] = useState<Tab>('browse');
  const [search, setSearch] = useState('');
  const [isCreating, setCreating] = useState(false);
  // The browse list is keyed and queried by this settled, trimmed text and not by the raw input,
  // so "guitar" and "guitar " ask for the same list.
  const asked = useSettled(search.trim());
  // All three loads are set up on every render, whichever tab is open, because hooks can't be
  // called conditionally. The open tab only picks which of them is shown.
  const lists = {
    browse: useLoad(['courses', asked], () => listPublishedCourses(asked), { keepShown: true }),
    learning: useLoad(['courses-learning'], () => readLearning(me)),
    teaching: useLoad(['courses-teaching'], () => listTeaching(me)),
  };

  // Answers to `CourseInfoSheet` whether the course was made. On true the sheet closes itself,
  // with the edit page already pushed; on false it stays open and keeps what was typed.
  async function create(details: CourseDetails) {
    // Any missing link in this chain, such as a write that gave no result, leaves `made` empty, so
    // there is no navigation and the answer is false.
    const made = (
      await write('Could not create the course', () => withId(details, (id) => createCourse(me, details, id)))
    )?.value.data;
    if (made) router.push(`/courses/edit/${made.id}`);
    return !!made;
  }

  // Shared by the empty states and the header icon, so they all open the same sheet.
  const offer = { action: 'Create a course', onAction: () => setCreating(true) };
  // An empty browse list has two meanings. With search text nothing matched, so creating a course
  // isn't offered; with none, or only spaces, there are no courses at all and it is.
  const empty: Record<Tab, EmptyWords> = {
    browse: search.trim()
      ? { icon: 'school-outline', title: 'No courses match your search' }
      : {
          icon: 'school-outline',
          title: 'No courses yet',
          body: 'Be the first to teach something.',
          ...offer,
        },
    learning: {
      icon: 'book-outline',
      title: "You haven't joined a course",
      body: 'Browse courses and join one to start learning.',
    },
    teaching: {
      icon: 'easel-outline',
      title: "You're not teaching yet",
      body: 'Make a course with lessons, a quiz and a certificate at the end.',
      ...offer,
    },
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Courses',
          headerRight: () => <HeaderIcon icon="add" label="New course" onPress={offer.onAction} />,
        }}
      />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'browse' && (
        <SearchBox
          placeholder="Search courses"
          value={search}
          onChangeText={setSearch}
          style={styles.search}
        />
      )}
      <LoadedList
        key={tab}
        spaced
        load={lists[tab]}
        failure={tab === 'browse' && asked ? 'Search failed' : 'Could not load courses'}
        empty={empty[tab]}
        row={(course: Listed) => (
          <CourseCard course={course} tab={tab} onPress={() => router.push(`/courses/${course.id}`)} />
        )}
      />
      <CourseInfoSheet
        visible={isCreating}
        title="New course"
        saveLabel="Create and add lessons"
        busy={busy}
        onSave={create}
        onClose={() => setCreating(false)}
      />
    </Screen>
  );
}

function CourseCard({ course, tab, onPress }: { course: Listed; tab: Tab; onPress: () => void }) {
  // `progress` is undefined in the other two tabs, which leaves out the bar and its caption.
  // Within the caption a certificate outranks the count, and a total of 0 reads "No lessons yet"
  // rather than "0 of 0".
  const { progress, isFinished } = course;
  return (
    <Card row onPress={onPress}>
      <Cover url={course.cover_url} icon="school" size={96} />
      <Column grow gap="xs">
        <Words kind="title" numberOfLines={2}>
          {course.title}
        </Words>
        {!!course.description && (
          <Words kind="muted" numberOfLines={1}>
            {course.description}
          </Words>
        )}
        <CoursePills course={course} draftLabel={tab === 'teaching' ? 'Draft' : undefined} />
        <Words kind="caption">
          {countOf(course.course_lesson_count ?? 0, 'lesson')}
          {tab !== 'learning' && ` · ${countOf(course.course_learner_count ?? 0, 'learner')}`}
        </Words>
        {progress && (
          <>
            <ProgressBar value={progress.done / progress.total} height={6} />
            <Words kind="caption" tone={isFinished ? 'success' : 'muted'}>
              {isFinished
                ? 'Finished · certificate earned'
                : progress.total
                  ? `${progress.done} of ${progress.total} lessons done`
                  : 'No lessons yet'}
            </Words>
          </>
        )}
      </Column>
    </Card>
  );
}

const styles = StyleSheet.create({ search: { marginHorizontal: space.l, marginTop: space.l } });
