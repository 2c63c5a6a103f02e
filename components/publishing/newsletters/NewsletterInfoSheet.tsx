/*
 * A form for a newsletter's details, usable for a new one or an existing one. The fields live in
 * local state and reach the caller only on saving, through `onSave`, whose answer decides whether
 * the sheet closes.
 */
import { useState } from 'react';
import { SheetBody } from '@/components/ui/FormSheet';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import type { NewsletterDetails } from '@/queries/publishing/newsletters';

interface Props {
  title: string;
  saveLabel: string;
  /**
   * Left out, the form starts blank.
   */
  initial?: NewsletterDetails;
  busy: boolean;
  /** Answers whether it saved them; if not, the sheet stays as it is. */
  onSave: (details: NewsletterDetails) => Promise<boolean>;
  onClose: () => void;
}

/** The form for a newsletter's name, description and cover. */
export function NewsletterInfoSheet({ visible, ...form }: Props & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={form.onClose}>
      <NewsletterInfoForm {...form} />
    </Sheet>
  );
}

/**
 * What is not taken out here, such as `title`, `busy` and `onClose`, goes on to `SheetBody`.
 */
function NewsletterInfoForm({ initial, onSave, ...sheet }: Props) {
  // `initial` is read on the form's first render only, so a later reload does not overwrite what
  // is being typed.
  const [name, setName] = useState(initial?.title ?? '');
  const [about, setAbout] = useState(initial?.description ?? '');
  const [cover, setCover] = useState(initial?.cover_url ?? null);
  const [isUploading, setUploading] = useState(false);

  // A description of spaces alone is saved as null.
  async function save() {
    if (await onSave({ title: name.trim(), description: about.trim() || null, cover_url: cover }))
      sheet.onClose();
  }

  // Saving waits for a running upload, because `cover` could still hold the earlier picture until
  // it ends.
  return (
    <SheetBody {...sheet} canSave={!!name.trim() && !isUploading} onSave={save}>
      <TextField
        label="Name"
        placeholder="e.g. Weekend reads"
        maxLength={100}
        value={name}
        onChangeText={setName}
      />
      <TextField
        label="What's it about?"
        placeholder="Tell readers what they'll get and how often"
        multiline
        maxLength={600}
        value={about}
        onChangeText={setAbout}
      />
      <CoverPicker icon="newspaper-outline" value={cover} onChange={setCover} onUploading={setUploading} />
    </SheetBody>
  );
}
