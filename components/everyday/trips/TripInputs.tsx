/*
 * Holds the inputs for a trip's name, destination, days and notes, shared by the form that creates
 * a trip and the one that edits it. `tripDraft` turns a trip, or nothing, into a draft whose texts
 * are never null, the inputs report partial changes through `set`, and `tripFields` turns the
 * draft back into what the queries take.
 */
import { Pair } from '@/components/everyday/Pair';
import { DateField } from '@/components/ui/dates/DateField';
import { TextField } from '@/components/ui/TextField';
import { orNull } from '@/lib/text/words';
import type { TripFields } from '@/queries/everyday/trips';

export const tripDraft = (trip?: TripFields) => ({
  title: trip?.title ?? '',
  destination: trip?.destination ?? '',
  starts_on: trip?.starts_on ?? null,
  ends_on: trip?.ends_on ?? null,
  notes: trip?.notes ?? '',
});

type Draft = ReturnType<typeof tripDraft>;

/**
 * The title is trimmed but not made null, so a blank one would be saved as an empty string; both
 * forms therefore keep saving off until it has text.
 */
export const tripFields = (draft: Draft): TripFields => ({
  ...draft,
  title: draft.title.trim(),
  destination: orNull(draft.destination),
  notes: orNull(draft.notes),
});

export function TripInputs({
  draft,
  set,
  isNew,
}: {
  draft: Draft;
  set: (part: Partial<Draft>) => void;
  isNew?: boolean;
}) {
  const { starts_on, ends_on } = draft;
  // Day keys sort as text in order of date. With an end of 2027-03-20, a start of 2027-03-22
  // clears the end, while a start of 2027-03-20 keeps it. Clearing the start leaves the end alone.
  const setStart = (day: string | null) =>
    set({ starts_on: day, ends_on: day && ends_on && ends_on < day ? null : ends_on });
  return (
    <>
      <TextField
        label="Trip name"
        placeholder="e.g. Lisbon weekend"
        autoFocus={isNew}
        maxLength={120}
        value={draft.title}
        onChangeText={(title) => set({ title })}
      />
      <TextField
        label="Destination"
        placeholder="Where are you going?"
        maxLength={120}
        value={draft.destination}
        onChangeText={(destination) => set({ destination })}
      />
      <Pair>
        <DateField label="Starts" title="Trip starts" value={starts_on} onChange={setStart} />
        <DateField
          label="Ends"
          title="Trip ends"
          value={ends_on}
          minDate={starts_on}
          onChange={(day) => set({ ends_on: day })}
        />
      </Pair>
      <TextField
        label="Notes"
        placeholder="Anything everyone should know (optional)"
        multiline
        maxLength={1000}
        value={draft.notes}
        onChangeText={(notes) => set({ notes })}
      />
    </>
  );
}
