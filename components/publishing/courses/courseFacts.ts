/**
 * Turns the stored level and length of a course or lesson into words for the screen.
 */
export const COURSE_LEVELS = [
  { value: 'beginner', label: 'Beginner' },
  { value: 'intermediate', label: 'Intermediate' },
  { value: 'advanced', label: 'Advanced' },
];

/**
 * Null or a value outside the list gives null, so callers can leave it out.
 */
export const levelLabel = (level: string | null): string | null =>
  COURSE_LEVELS.find(({ value }) => value === level)?.label ?? null;

/**
 * Short lessons still read as one minute: 20 seconds gives "1 min", 90 seconds "2 min".
 */
export const lessonLength = (seconds: number) => `${Math.max(1, Math.round(seconds / 60))} min`;
