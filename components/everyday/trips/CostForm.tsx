/*
 * Edits one shared cost, or adds one when `cost` is null. The draft starts from the cost or from
 * defaults and keeps the amount as typed text, which is read again on every render for both the
 * check on saving and the share shown below. Saving closes the form only if the write succeeds, so
 * a failed try keeps what was typed.
 */
import { FormButtons } from '@/components/everyday/FormButtons';
import { Chip, ChipChoice, ChipRow } from '@/components/ui/Chip';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { orNull } from '@/lib/text/words';
import { addExpense, deleteExpense, type TripExpenseRow, updateExpense } from '@/queries/everyday/trips';
import { formatMoney, readAmount } from './costs';
import type { TripView } from './trips';

/**
 * The currencies always on offer; the one in use is added further down if it isn't here.
 */
const COST_CURRENCIES = ['USD', 'ZWG', 'ZAR', 'EUR', 'GBP'];

export function CostForm(props: {
  view: TripView;
  cost: TripExpenseRow | null;
  lastCurrency?: string;
  nameOf: (userId: string) => string;
  reload: Pick<Load<unknown>, 'reload'>;
  onClose: () => void;
}) {
  const { view, cost, lastCurrency = 'USD', nameOf, reload, onClose } = props;
  // Ids of those travelling now. They are the choices for who paid and who shares.
  const travellers = view.travellers.map(({ user_id }) => user_id);
  // A new cost is paid by the user and split among all travellers. For an existing one, sharers
  // who are no longer travellers are left out, as they have no chip to untick; saving then stores
  // the split without them.
  const [draft, set] = useDraft({
    description: cost?.description ?? '',
    amount: cost ? String(cost.amount) : '',
    currency: cost?.currency ?? lastCurrency,
    paid_by: cost?.paid_by ?? view.me,
    split_among: cost?.split_among.filter((id) => travellers.includes(id)) ?? travellers,
  });
  const { write, busy } = useWrite();
  const withId = useNewId();
  const { currency, split_among: sharers } = draft;
  const amount = readAmount(draft.amount);
  // The `Set` removes the repeat: USD leaves five chips, while a cost in CHF gets a sixth, so its
  // currency still shows as chosen.
  const currencies = [...new Set([...COST_CURRENCIES, cost?.currency ?? lastCurrency])];

  // The amount is checked before the sharers, so one message shows at a time. Any falsy amount
  // stops here, 0 included.
  async function save() {
    if (!amount) return showAlert('Check the amount', 'Enter how much was paid, e.g. 45.50.');
    if (!sharers.length)
      return showAlert('Who is it for?', 'Pick at least one person to split this between.');
    // `amount` stands after the spread so that the number replaces the typed text of the same
    // name.
    const fields = { ...draft, amount, description: orNull(draft.description) };
    // Only a new cost needs an id, which `withId` supplies for this trip.
    const store = async () =>
      cost
        ? updateExpense(cost.id, fields)
        : withId(view.trip.id, (id) => addExpense(view.trip.id, fields, id));
    if (await write('Could not save', store, { reload })) onClose();
  }

  // Takes the cost as an argument because the button exists only for one already stored. Once
  // confirmed, the form closes and the costs are read again without looking at the outcome of the
  // write, so the list shows whether the cost is still there.
  async function remove({ id }: TripExpenseRow) {
    if (!(await confirmDestructive('Delete this cost?'))) return;
    await write('Could not delete', () => deleteExpense(id));
    onClose();
    reload.reload();
  }

  return (
    <SheetBody
      title={cost ? 'Edit cost' : 'Add a cost'}
      onClose={onClose}
      footer={
        <FormButtons onSave={save} busy={busy} removeLabel="Delete" onRemove={cost && (() => remove(cost))} />
      }
    >
      <TextField
        label="What for?"
        placeholder="e.g. Fuel, dinner, park tickets"
        maxLength={120}
        value={draft.description}
        onChangeText={(description) => set({ description })}
      />
      <TextField
        label="Amount"
        placeholder="0.00"
        keyboardType="decimal-pad"
        maxLength={12}
        value={draft.amount}
        onChangeText={(typed) => set({ amount: typed })}
      />
      <ChipChoice
        label="Currency"
        options={currencies.map((code) => ({ value: code, label: code }))}
        value={currency}
        onChange={(code) => set({ currency: code })}
      />
      <ChipChoice
        label="Paid by"
        options={travellers.map((id) => ({ value: id, label: nameOf(id) }))}
        value={draft.paid_by}
        onChange={(paid_by) => set({ paid_by })}
      />
      <ChipRow label="Split between">
        {travellers.map((id) => {
          const shares = sharers.includes(id);
          // Worked out per chip as a new array: with A and B sharing, pressing A leaves B, and
          // pressing A again gives B, A. The last sharer can be removed too; saving then asks for
          // one.
          const next = shares ? sharers.filter((other) => other !== id) : [...sharers, id];
          return (
            <Chip
              key={id}
              many
              label={nameOf(id)}
              icon={shares ? 'checkmark' : undefined}
              chosen={shares}
              onPress={() => set({ split_among: next })}
            />
          );
        })}
      </ChipRow>
      {amount && sharers.length > 0 && (
        <Words kind="muted">{formatMoney(amount / sharers.length, currency)} each</Words>
      )}
    </SheetBody>
  );
}
