/*
 * The sheet for writing a journal entry, along with the mood list and blank draft that the journal
 * screen shares with it. Text and mood live in the owner's draft and change through set, one field
 * at a time. Saving turns the draft into a stored entry, and after success the sheet closes, the
 * draft is blanked and the journal loads are refreshed.
 */
import { MoodPicker } from '@/components/everyday/MoodPicker';
import { FormSheet } from '@/components/ui/FormSheet';
import { reloadAll } from '@/components/ui/load/loads';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { orNull } from '@/lib/text/words';
import { writeEntry } from '@/queries/everyday/journal';

/**
 * The key is what an entry stores, and the journal screen finds the emoji again by that key.
 * Renaming or removing one leaves entries already saved with it without an emoji.
 */
export const JOURNAL_MOODS = [
  { key: 'great', emoji: '😄', label: 'Great' },
  { key: 'good', emoji: '🙂', label: 'Good' },
  { key: 'meh', emoji: '😐', label: 'Meh' },
  { key: 'low', emoji: '😔', label: 'Low' },
  { key: 'angry', emoji: '😤', label: 'Angry' },
];

export const EMPTY_ENTRY = { title: '', body: '', mood: '' };
type Draft = typeof EMPTY_ENTRY;

/** The draft is its owner's: it outlives the sheet, and a prompt may begin it. */
export function EntrySheet(props: {
  visible: boolean;
  journal: { id: string; title: string };
  draft: Draft;
  set: (part: Partial<Draft>) => void;
  onClose: () => void;
}) {
  const { visible, journal, draft, set, onClose } = props;
  const { write, busy } = useWrite();
  const withId = useNewId();

  async function save() {
    // In the draft an empty string means no mood, while the stored entry uses null. The body needs
    // no such fallback, since saving is possible only when its trimmed text isn't empty.
    const entry = { title: orNull(draft.title), body: draft.body.trim(), mood: draft.mood || null };
    if (
      !(await write('Could not save', () =>
        withId([journal.id, entry], (id) => writeEntry(journal.id, entry, id)),
      ))
    )
      return;
    // Reached only after a successful write, so a failure leaves the text in place for another
    // try. The reload isn't awaited and doesn't hold the sheet open.
    onClose();
    set(EMPTY_ENTRY);
    reloadAll(['journal']);
  }

  return (
    <FormSheet
      visible={visible}
      title={`New entry · ${journal.title}`}
      onClose={onClose}
      onSave={save}
      saveLabel="Save entry"
      canSave={!!draft.body.trim()}
      busy={busy}
    >
      <TextField
        placeholder="Title (optional)"
        maxLength={120}
        value={draft.title}
        onChangeText={(title) => set({ title })}
      />
      <TextField
        placeholder="What happened today?"
        multiline
        minHeight={150}
        autoFocus
        value={draft.body}
        onChangeText={(body) => set({ body })}
      />
      <MoodPicker
        moods={JOURNAL_MOODS}
        value={draft.mood}
        onChange={(mood) => set({ mood: mood === draft.mood ? '' : mood })}
      />
    </FormSheet>
  );
}
