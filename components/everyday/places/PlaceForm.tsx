/*
 * A sheet that adds a place or edits a saved one, told apart by whether the subject has an `id`. A
 * place is found by an address, by a pin from the phone's position or by both, and saving asks for
 * at least one of them. The address is kept apart from the draft, so that a lookup that ends late
 * can check the newest text before filling it in.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Notice } from '@/components/ui/display/Notice';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { orNull } from '@/lib/text/words';
import { addressAt, currentPlace } from '@/platform/location';
import { createPlace, type PlaceRow, updatePlace } from '@/queries/everyday/places';
import { addressLine, PLACE_KINDS, pinOf } from './places';

/**
 * Limits the field and also cuts a looked-up address, which doesn't pass through the field's own
 * limit.
 */
const LONGEST_ADDRESS = 300;

/** A saved place, or the beginning of a new one. */
export type PlaceSubject = Partial<PlaceRow> & Pick<PlaceRow, 'name' | 'kind'>;

export function PlaceForm(props: {
  place: PlaceSubject;
  reload: Pick<Load<unknown>, 'reload'>;
  onDelete: (place: Pick<PlaceRow, 'id' | 'name'>) => unknown;
  onClose: () => void;
}) {
  const { place, reload, onDelete, onClose } = props;
  // A new place has no coordinates, and `null` makes that the same as a pin that was removed.
  const { id, latitude = null, longitude = null } = place;
  const [draft, set] = useDraft({
    name: place.name,
    kind: place.kind,
    notes: place.notes ?? '',
    latitude,
    longitude,
  });
  const [address, setAddress] = useState(place.address ?? '');
  const [locating, setLocating] = useState(false);
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Worked out from the draft and not from the saved place, so the notice and the button's label
  // follow at once when a pin is set or removed.
  const pin = pinOf(draft);

  async function locate() {
    setLocating(true);
    const here = await currentPlace();
    // An address is looked up only if the field was blank when the button was pressed. With one
    // typed, just the pin is taken.
    const found = here && !address.trim() ? await addressAt(here) : null;
    setLocating(false);
    if (!here)
      return showAlert('Location unavailable', 'Allow location access for Vantiro to use where you are now.');
    // The pin is replaced even when an address stays, so the two may then name different spots.
    set({ latitude: here.lat, longitude: here.lng });
    // An address may have been typed while the phone was looking.
    if (found) setAddress((typed) => (typed.trim() ? typed : addressLine(found).slice(0, LONGEST_ADDRESS)));
  }

  async function save() {
    // The name needs no check here, since `canSave` already holds the button back while it is
    // blank.
    if (!address.trim() && !pin)
      return showAlert('Where is it?', 'Add an address, or use your current location.');
    // The draft is spread first, so that the tidied name and notes win over the raw ones.
    // Coordinates go along even when they are `null`, which is how a removed pin reaches the
    // update.
    const fields = {
      ...draft,
      name: draft.name.trim(),
      address: orNull(address),
      notes: orNull(draft.notes),
    };
    // Only a new place needs an id made for it; a saved one is updated under its own.
    const store = async () =>
      id ? updatePlace(id, fields) : withId(fields, (newId) => createPlace(fields, newId));
    if (await write('Could not save', store, { reload })) onClose();
  }

  // The form closes before the deletion is asked for, so the question doesn't come up over an open
  // sheet. It shows the saved name, not one half typed in the draft.
  function remove(savedId: string) {
    onClose();
    onDelete({ id: savedId, name: place.name });
  }

  return (
    <SheetBody
      title={id ? 'Edit place' : 'Add a place'}
      onClose={onClose}
      onSave={save}
      canSave={!!draft.name.trim()}
      busy={busy}
    >
      <ChipChoice<string> options={PLACE_KINDS} value={draft.kind} onChange={(kind) => set({ kind })} />
      <TextField
        label="Name"
        placeholder="e.g. Gran's house, Favourite café"
        maxLength={120}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        label="Address"
        placeholder="Street, area, city"
        multiline
        maxLength={LONGEST_ADDRESS}
        value={address}
        onChangeText={setAddress}
      />
      <Button
        kind="secondary"
        icon="navigate-outline"
        label={pin ? 'Update to where I am now' : 'Use where I am now'}
        busy={locating}
        busyLabel="Please wait…"
        onPress={locate}
      />
      {!!pin && (
        <Notice
          tone="muted"
          icon="pin"
          text={`Pinned at ${pin}`}
          action="Remove pin"
          onAction={() => set({ latitude: null, longitude: null })}
        />
      )}
      <TextField
        label="Notes"
        placeholder="Gate code, which floor… (optional)"
        multiline
        maxLength={300}
        value={draft.notes}
        onChangeText={(notes) => set({ notes })}
      />
      {!!id && <Button kind="danger" label="Delete place" onPress={() => remove(id)} />}
    </SheetBody>
  );
}
