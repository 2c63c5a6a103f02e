/*
 * Lists a course's lessons in order and lets the teacher add, edit, move and delete them. One
 * piece of state decides whether the form sheet is open and for which lesson. The sheet keeps its
 * own draft as text, turns it into lesson fields on saving and hands them up, where they become an
 * update or a new lesson. Successful writes reload the workshop, so the list is redrawn from what
 * was stored and not patched here.
 */
import { useState } from 'react';
import { FORMAT_HINT } from '@/components/publishing/body/lightMarkdown';
import { StepBadge } from '@/components/publishing/courses/StepBadge';
import { PageLabel } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import {
  addLesson,
  type CourseLessonRow,
  deleteLesson,
  type LessonFields,
  moveLesson,
  updateLesson,
} from '@/queries/publishing/courses';
import { type LessonForm, lessonFields, lessonForm } from './forms';
import type { WorkshopProps } from './workshop';

/**
 * The link part appears only when there is a link, while the text part is always there: a lesson
 * with neither reads just "No text".
 */
const factsOf = ({ video_url, content_md }: CourseLessonRow) =>
  `${video_url ? 'Video/link · ' : ''}${content_md ? countOf(content_md.length, 'character') : 'No text'}`;

/** The lessons of a course: their order, and the form that writes one. */
export function LessonsEditor({ course, lessons, load }: WorkshopProps) {
  const colors = useSurfaceColors();
  const { write, isBusy } = useWrite();
  // New lessons get their id on this side, before the request goes out; the typed fields are
  // passed along as what the id belongs to.
  const withId = useNewId();
  // Has three states: undefined keeps the sheet closed, an empty object opens it for a new lesson,
  // and an object with a lesson opens it for editing that one.
  const [editing, setEditing] = useState<{ lesson?: CourseLessonRow }>();
  const close = () => setEditing(undefined);

  // Serves both new and existing lessons: an id in the editing state means an update, none means
  // an insert into this course.
  async function save(fields: LessonFields) {
    const id = editing?.lesson?.id;
    const store = async () =>
      id ? updateLesson(id, fields) : withId(fields, (newId) => addLesson(course.id, fields, newId));
    // The sheet closes only after a successful write, so a failed save leaves the typed text in
    // place to try again. The "form" key is the one the sheet asks about for its busy state, which
    // keeps it apart from deletions, keyed by lesson id.
    if (await write('Could not save the lesson', store, { key: 'form', reload: load })) close();
  }

  // Minus one moves a lesson up and one moves it down. The arrows are disabled at the two ends of
  // the list, so a move has a neighbour to pass.
  const move = (id: string, direction: -1 | 1) =>
    write('Could not move the lesson', () => moveLesson(id, direction), { reload: load });

  // The lesson's title is the text of the question, so the teacher sees which one is about to go.
  // Declining ends here without a write.
  async function remove({ id, title }: CourseLessonRow) {
    if (await confirmDestructive('Delete this lesson?', title))
      await write('Could not delete the lesson', () => deleteLesson(id), { key: id, reload: load });
  }

  // Badge numbers come from the place in the list and not from a stored position, so they run from
  // 1 without gaps even after a deletion.
  return (
    <>
      <PageLabel text="Lessons" />
      {!lessons.length && <Words kind="muted">No lessons yet. Add the first one.</Words>}
      {lessons.map((lesson, index) => (
        <Card key={lesson.id} padded={false}>
          <Row
            title={lesson.title}
            titleLines={2}
            subtitle={factsOf(lesson)}
            accessibilityLabel={`Edit lesson ${lesson.title}`}
            leading={<StepBadge number={index + 1} />}
            onPress={() => setEditing({ lesson })}
            actions={
              <>
                <IconButton
                  icon="arrow-up"
                  label="Move up"
                  disabled={index === 0}
                  onPress={() => move(lesson.id, -1)}
                />
                <IconButton
                  icon="arrow-down"
                  label="Move down"
                  disabled={index === lessons.length - 1}
                  onPress={() => move(lesson.id, 1)}
                />
                <IconButton
                  icon="trash-outline"
                  label="Delete lesson"
                  color={colors.danger}
                  onPress={() => remove(lesson)}
                />
              </>
            }
          />
        </Card>
      ))}
      <Button label="Add a lesson" icon="add" kind="secondary" onPress={() => setEditing({})} />
      <Sheet visible={!!editing} onClose={close}>
        <LessonSheet lesson={editing?.lesson} busy={isBusy('form')} onSave={save} onClose={close} />
      </Sheet>
    </>
  );
}

/**
 * Holds the draft of one lesson until it is saved. The save button needs a title that is more than
 * spaces; link, minutes and text may stay empty. The minutes field drops everything but digits as
 * it is typed, so lessonFields can turn it into a number without meeting NaN.
 */
function LessonSheet(props: {
  lesson?: LessonFields;
  busy: boolean;
  onSave: (fields: LessonFields) => unknown;
  onClose: () => void;
}) {
  // Lesson and onSave are taken out because they need work here; what remains, busy and onClose,
  // goes to the sheet body unchanged.
  const { lesson, onSave, ...sheet } = props;
  // The lesson is read only when this component mounts. A different lesson passed later would not
  // refill the form, so the sheet has to be mounted afresh for each one.
  const [form, setForm] = useState(() => lessonForm(lesson));
  // Merges a change into the latest held form, so a field handler names just its own field and the
  // others survive.
  const set = (change: Partial<LessonForm>) => setForm((held) => ({ ...held, ...change }));
  return (
    <SheetBody
      {...sheet}
      title={lesson ? 'Edit lesson' : 'New lesson'}
      saveLabel="Save lesson"
      canSave={!!form.title.trim()}
      onSave={() => onSave(lessonFields(form))}
    >
      <TextField
        label="Lesson title"
        placeholder="e.g. Your first chord"
        maxLength={140}
        value={form.title}
        onChangeText={(title) => set({ title })}
      />
      <TextField
        label="Video or link (optional)"
        placeholder="https://…"
        inputMode="url"
        maxLength={1900}
        autoCapitalize="none"
        autoCorrect={false}
        value={form.url}
        onChangeText={(url) => set({ url })}
      />
      <TextField
        label="Minutes (optional)"
        placeholder="10"
        inputMode="numeric"
        maxLength={3}
        value={form.minutes}
        onChangeText={(text) => set({ minutes: text.replace(/\D/g, '') })}
      />
      <TextField
        label="Lesson text"
        placeholder="Write the lesson here…"
        hint={FORMAT_HINT}
        multiline
        minHeight={220}
        maxLength={20_000}
        value={form.content}
        onChangeText={(content) => set({ content })}
      />
    </SheetBody>
  );
}
