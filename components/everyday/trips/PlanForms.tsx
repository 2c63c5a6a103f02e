/*
 * Holds the two forms for a trip's plan, one for a part of the route and one for a stay. Both work
 * the same way: a null row means a new entry and a given row means editing it. Input lives in a
 * draft until saving turns it into the fields to store. Saving and removing go through one shared
 * hook, which decides when the sheet closes and when the plan is read again.
 */
import { FormButtons } from '@/components/everyday/FormButtons';
import { Pair } from '@/components/everyday/Pair';
import { ChipChoice } from '@/components/ui/Chip';
import { DateField, TimeField } from '@/components/ui/dates/DateField';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { orNull } from '@/lib/text/words';
import { parseClock } from '@/lib/time/days';
import {
  addLeg,
  addStay,
  deleteLeg,
  deleteStay,
  type TripLegRow,
  type TripRow,
  type TripStayRow,
  updateLeg,
  updateStay,
} from '@/queries/everyday/trips';
import { LEG_KINDS, type LegDraft, legDraft, legFields } from './legs';

interface FormProps {
  trip: TripRow;
  /**
   * Only the reload method is needed, so the form does not depend on what the load holds.
   */
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}

/** How a part of the route and a stay are saved and removed. */
function usePlanWrites({ reload, onClose }: Omit<FormProps, 'trip'>) {
  const { write, busy } = useWrite();

  async function saveAndClose(store: () => PromiseLike<unknown>) {
    // Closes only after a successful write. On failure the sheet stays open with the draft, so
    // nothing typed is lost.
    if (await write('Could not save', store, { reload })) onClose();
  }

  async function askAndRemove(question: string, remove: () => PromiseLike<unknown>) {
    // Saying no returns before anything is touched, and the form stays open.
    if (!(await confirmDestructive(question, undefined, 'Remove'))) return;
    await write('Could not remove', remove);
    // Unlike saving, this closes and reads the plan again whatever the write gave, so after a
    // failed removal the entry is still there in the list.
    onClose();
    reload.reload();
  }

  return { busy, saveAndClose, askAndRemove };
}

export function LegForm({
  trip,
  legs,
  leg,
  reload,
  onClose,
}: FormProps & { legs: TripLegRow[]; leg: TripLegRow | null }) {
  // A new part starts where the last one ended: after Porto to Lisbon, From is filled with Lisbon.
  // The first part has an empty From, and the date begins as the trip's first day.
  const [draft, set] = useDraft<LegDraft>(
    leg
      ? legDraft(leg)
      : { kind: 'car', from: legs.at(-1)?.to_place ?? '', to: '', day: trip.starts_on, time: '', note: '' },
  );
  const { busy, saveAndClose, askAndRemove } = usePlanWrites({ reload, onClose });
  const withId = useNewId();

  async function saveLeg() {
    const fields = legFields(draft);
    // One end is enough, so a part with only a destination can be saved. This looks at the
    // converted fields, not the draft, so it tests what would be stored.
    if (!fields.from_place && !fields.to_place)
      return showAlert('Where to?', 'Add where this part of the trip starts or ends.');
    // The time is optional: a blank one passes, and only text that parseClock cannot read is
    // refused. Both checks come before the write, so the form stays open for correcting.
    if (draft.time.trim() && !parseClock(draft.time))
      return showAlert('Check the time', 'Use a time like 09:30 or 14:15.');
    // Editing uses the row's own id, while adding takes one from withId. A new part also sends the
    // number of parts already listed, for example 2 when there are two.
    const store = async () =>
      leg ? updateLeg(leg.id, fields) : withId(fields, (id) => addLeg(trip.id, legs.length, fields, id));
    await saveAndClose(store);
  }

  // Takes the id as an argument because leg may be null here; the footer passes a remove handler
  // only when there is a leg.
  const remove = (id: string) => askAndRemove('Remove this part of the route?', () => deleteLeg(id));

  // The chips expect value where LEG_KINDS has key, so key is renamed and the rest of each entry
  // is passed on unchanged.
  return (
    <SheetBody
      title={leg ? 'Edit route' : 'Add to the route'}
      onClose={onClose}
      footer={<FormButtons onSave={saveLeg} busy={busy} onRemove={leg && (() => remove(leg.id))} />}
    >
      <ChipChoice
        options={LEG_KINDS.map(({ key, ...look }) => ({ value: key, ...look }))}
        value={draft.kind}
        onChange={(kind) => set({ kind })}
      />
      <TextField
        label="From"
        placeholder="e.g. Porto"
        maxLength={120}
        value={draft.from}
        onChangeText={(from) => set({ from })}
      />
      <TextField
        label="To"
        placeholder="e.g. Lisbon"
        maxLength={120}
        value={draft.to}
        onChangeText={(to) => set({ to })}
      />
      <Pair>
        <DateField label="Date" value={draft.day} onChange={(day) => set({ day })} />
        <TimeField
          label="Time"
          placeholder="09:30"
          value={draft.time}
          onChangeText={(time) => set({ time })}
        />
      </Pair>
      <TextField
        label="Notes"
        placeholder="Flight number, pickup point… (optional)"
        multiline
        maxLength={500}
        value={draft.note}
        onChangeText={(note) => set({ note })}
      />
    </SheetBody>
  );
}

export function StayForm({ trip, stay, reload, onClose }: FormProps & { stay: TripStayRow | null }) {
  // The dates test for stay itself instead of using ??. A saved stay without dates then keeps them
  // empty, where ?? would fill in the trip's dates and the next save would store them. Only a new
  // stay starts with the trip's range.
  const [draft, set] = useDraft({
    name: stay?.name ?? '',
    address: stay?.address ?? '',
    check_in: stay ? stay.check_in : trip.starts_on,
    check_out: stay ? stay.check_out : trip.ends_on,
    booking_ref: stay?.booking_ref ?? '',
  });
  const { busy, saveAndClose, askAndRemove } = usePlanWrites({ reload, onClose });
  const withId = useNewId();

  async function saveStay() {
    // The dates pass through from the draft as they are. The name is required and trimmed, while
    // the optional texts go through orNull.
    const fields = {
      ...draft,
      name: draft.name.trim(),
      address: orNull(draft.address),
      booking_ref: orNull(draft.booking_ref),
    };
    const store = async () =>
      stay ? updateStay(stay.id, fields) : withId(fields, (id) => addStay(trip.id, fields, id));
    await saveAndClose(store);
  }

  const remove = (id: string) => askAndRemove('Remove this stay?', () => deleteStay(id));

  // A name made only of spaces trims to nothing, so canSave is false. The check-in date is the
  // earliest day offered for check-out.
  return (
    <SheetBody
      title={stay ? 'Edit stay' : 'Add a stay'}
      onClose={onClose}
      footer={
        <FormButtons
          onSave={saveStay}
          canSave={!!draft.name.trim()}
          busy={busy}
          onRemove={stay && (() => remove(stay.id))}
        />
      }
    >
      <TextField
        label="Name"
        placeholder="e.g. Lodge on the river"
        maxLength={120}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        label="Address"
        placeholder="Optional"
        maxLength={200}
        value={draft.address}
        onChangeText={(address) => set({ address })}
      />
      <Pair>
        <DateField label="Check-in" value={draft.check_in} onChange={(check_in) => set({ check_in })} />
        <DateField
          label="Check-out"
          value={draft.check_out}
          minDate={draft.check_in}
          onChange={(check_out) => set({ check_out })}
        />
      </Pair>
      <TextField
        label="Booking reference"
        placeholder="Optional"
        maxLength={60}
        value={draft.booking_ref}
        onChangeText={(booking_ref) => set({ booking_ref })}
      />
    </SheetBody>
  );
}
