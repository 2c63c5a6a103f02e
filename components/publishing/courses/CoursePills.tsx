/*
 * Shows a course's level and topic as small pills, led by its publishing state when the caller
 * passes a draft label.
 */
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import type { CourseRow } from '@/queries/publishing/courses';
import { levelLabel } from './courseFacts';

/** A course's level and topic. With `draftLabel`, for its teacher, also whether it is published. */
export function CoursePills({ course, draftLabel }: { course: CourseRow; draftLabel?: string }) {
  const level = levelLabel(course.level);
  // With no pill to show, nothing is rendered, rather than an empty row that would still take part
  // in the parent's spacing.
  if (!draftLabel && !level && !course.category) return null;
  return (
    <Line wrap gap="xs">
      {!!draftLabel &&
        (course.is_published ? (
          <Pill label="Published" tone="success" />
        ) : (
          <Pill label={draftLabel} tone="muted" />
        ))}
      {!!level && <Pill label={level} />}
      {!!course.category && <Pill label={course.category} tone="muted" />}
    </Line>
  );
}
