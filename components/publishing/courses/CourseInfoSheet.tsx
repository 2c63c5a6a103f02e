/*
 * Collects a course's title, description, topic, level and cover in a sheet and hands them to the
 * caller as one set of details. The outer component only decides whether the sheet is visible,
 * while the inner form keeps the draft in local state, seeded from `initial` when there is one.
 * Saving passes the draft to `onSave`, whose answer decides whether the sheet closes.
 */
import { useState } from 'react';
import { ChipChoice } from '@/components/ui/Chip';
import { SheetBody } from '@/components/ui/FormSheet';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import type { CourseDetails } from '@/queries/publishing/courses';
import { COURSE_LEVELS } from './courseFacts';

interface Props {
  title: string;
  saveLabel: string;
  initial?: CourseDetails;
  busy: boolean;
  /** Answers whether it saved them; if not, the sheet stays as it is. */
  onSave: (details: CourseDetails) => Promise<boolean>;
  onClose: () => void;
}

/** The form for what a course is called and what it is about. */
export function CourseInfoSheet({ visible, ...form }: Props & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={form.onClose}>
      <CourseInfoForm {...form} />
    </Sheet>
  );
}

function CourseInfoForm({ initial, onSave, ...sheet }: Props) {
  // `initial` seeds these fields only when the form mounts, so a later change to it doesn't
  // overwrite what is being typed.
  const [title, setTitle] = useState(initial?.title ?? '');
  const [description, setDescription] = useState(initial?.description ?? '');
  const [topic, setTopic] = useState(initial?.category ?? '');
  // Null means no level; tapping the chosen chip again returns to it.
  const [level, setLevel] = useState(initial?.level ?? null);
  const [cover, setCover] = useState(initial?.cover_url ?? null);
  // Blocks saving while a cover uploads, since the draft would still carry the previous
  // `cover_url`.
  const [isUploading, setUploading] = useState(false);

  async function save() {
    // Blank optional text becomes null, so a topic of two spaces is saved as no topic. The title
    // needs no such case because `canSave` already demands one.
    const details = {
      title: title.trim(),
      description: description.trim() || null,
      category: topic.trim() || null,
      level,
      cover_url: cover,
    };
    if (await onSave(details)) sheet.onClose();
  }

  return (
    <SheetBody {...sheet} canSave={!!title.trim() && !isUploading} onSave={save}>
      <TextField
        label="Course title"
        placeholder="e.g. Guitar for beginners"
        maxLength={120}
        value={title}
        onChangeText={setTitle}
      />
      <TextField
        label="What will people learn?"
        placeholder="A short description"
        multiline
        maxLength={1000}
        value={description}
        onChangeText={setDescription}
      />
      <TextField
        label="Topic (optional)"
        placeholder="e.g. Music, Cooking, Coding"
        maxLength={40}
        value={topic}
        onChangeText={setTopic}
      />
      <ChipChoice
        label="Level (optional)"
        options={COURSE_LEVELS}
        value={level}
        onChange={(next) => setLevel(next === level ? null : next)}
      />
      <CoverPicker icon="school-outline" value={cover} onChange={setCover} onUploading={setUploading} />
    </SheetBody>
  );
}
