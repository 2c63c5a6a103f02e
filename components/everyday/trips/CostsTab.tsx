/*
 * Shows what a trip cost, who owes whom and each cost by itself, with a form to add or change one.
 * A single load of the expenses feeds it all: `Balances` passes them to `settleUp` for balances
 * and transfers, and the rows below list them one by one. A payment between travellers is stored
 * as an expense too, so recording one and reading the list again is what makes the debt disappear.
 * Names all go through one `nameOf`.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { confirmAction } from '@/lib/feedback/dialogs';
import { countOf } from '@/lib/text/amounts';
import { dotted } from '@/lib/text/words';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { addExpense, listExpenses, type TripExpenseRow } from '@/queries/everyday/trips';
import { AddLink } from './AddLink';
import { CostForm } from './CostForm';
import { formatMoney, isSettlement, settlementOf, tripTotal } from './costs';
import { settleUp, type Transfer } from './settleUp';
import type { TripView } from './trips';

/**
 * Takes undefined as well, because the first sharer of a cost may be missing.
 */
type NameOf = (userId: string | undefined) => string;

export function CostsTab(view: TripView) {
  const { trip, me, people, travellers, canEdit, isOrganizer } = view;
  const load = useLoad(['trip', trip.id, 'costs'], () => listExpenses(trip.id));
  // A row means that cost is being edited, 'new' an empty form, and null that the form is closed.
  const [editing, setEditing] = useState<TripExpenseRow | 'new' | null>(null);
  const close = () => setEditing(null);
  const newExpense = () => setEditing('new');
  // Searches `people` rather than `travellers`. An id that isn't found still reaches `personName`,
  // as undefined.
  const nameOf: NameOf = (id) =>
    id === me ? 'You' : personName(people.find(({ user_id }) => user_id === id)?.user);
  // Editing rights alone are not enough: the user must also be an organizer, or have entered or
  // paid this cost. Other rows get no `onPress`.
  const mayChange = (cost: TripExpenseRow) =>
    canEdit && (isOrganizer || cost.created_by === me || cost.paid_by === me);

  // The currency of the first cost in the list is handed to the form as the default for a new one.
  return (
    <Loaded load={load} failure="Could not load costs">
      {(costs) => (
        <>
          {costs.length ? (
            <>
              <Balances view={view} costs={costs} load={load} nameOf={nameOf} />
              <SectionLabel
                right={canEdit && <AddLink what="a cost" onPress={newExpense} />}
                style={styles.label}
              >
                Costs
              </SectionLabel>
              <Card padded={false}>
                {costs.map((cost) => (
                  <CostRow
                    key={cost.id}
                    cost={cost}
                    everyone={travellers.map(({ user_id }) => user_id)}
                    nameOf={nameOf}
                    onPress={mayChange(cost) ? () => setEditing(cost) : undefined}
                  />
                ))}
              </Card>
            </>
          ) : (
            <EmptyState
              icon="wallet-outline"
              title="No shared costs yet"
              body="Add what each person paid and we'll work out who owes whom."
              action="Add a cost"
              onAction={canEdit ? newExpense : undefined}
            />
          )}
          <EditorSheet subject={editing} onClose={close}>
            {(cost) => (
              <CostForm
                view={view}
                cost={cost === 'new' ? null : cost}
                lastCurrency={costs[0]?.currency}
                nameOf={nameOf}
                reload={load}
                onClose={close}
              />
            )}
          </EditorSheet>
        </>
      )}
    </Loaded>
  );
}

/** Payer and payee both have the button, and the other may have pressed it since this list was read. */
async function recordIfOwed(tripId: string, transfer: Transfer) {
  // Works from a fresh reading, not from the costs on screen, so a payment that the other person
  // recorded in the meantime is already counted.
  const { transfers } = settleUp(await listExpenses(tripId));
  // All four values must match. If A owed B 20 and the fresh list says 15, nothing matches and the
  // payment of 20 is refused, even though A still owes B.
  const isOwed = transfers.some(
    ({ from, to, amount, currency }) =>
      from === transfer.from &&
      to === transfer.to &&
      amount === transfer.amount &&
      currency === transfer.currency,
  );
  // Thrown rather than returned, so that `write` receives it as a failure and no expense is added.
  if (!isOwed) throw new Error('The costs have changed meanwhile. Check who owes whom now.');
  return addExpense(tripId, settlementOf(transfer));
}

/**
 * Balances and transfers are worked out anew from the costs on every render and never stored, so
 * they can't drift from the list.
 */
function Balances(props: { view: TripView; costs: TripExpenseRow[]; load: Load<unknown>; nameOf: NameOf }) {
  const { view, costs, load, nameOf } = props;
  const { write, busy } = useWrite();
  // `balances` goes by currency and then by user id. Currencies are never added together, so
  // someone can be owed in one and owe in another.
  const { balances, transfers } = settleUp(costs);
  // While the list is behind the backend, a payment that was just recorded would be offered again.
  const isBehind = busy || load.isReading;

  // The question, the check, the recording and the reloading all run inside one `write`, so they
  // count as one piece of work. Saying no leaves before the `try`, and nothing is read again.
  async function record(transfer: Transfer) {
    const { from, to, amount, currency } = transfer;
    const message = `${nameOf(from)} paid ${nameOf(to)} ${formatMoney(amount, currency)}. This evens out the balance.`;
    await write('Could not record', async () => {
      if (!(await confirmAction({ title: 'Record this payment?', message, action: 'Record' }))) return;
      try {
        // The `await` is needed: without it `finally` would start reloading while the payment was
        // still being recorded.
        return await recordIfOwed(view.trip.id, transfer);
      } finally {
        // Runs after a refusal as well, so the user sees the changed debts that the message speaks
        // of. Waiting for it keeps the write going until the list is up to date.
        await load.reload();
      }
    });
  }

  // The user's own balance is picked out of each currency by id. Above zero is owed to the user
  // and below zero is owed by them: -12.5 shows as "You owe" with 12.5. Currencies where it is 0
  // or absent are skipped.
  return (
    <>
      <Card>
        <Words kind="muted">Trip total</Words>
        <Words kind="large">{tripTotal(costs)}</Words>
        {Object.entries(balances).map(([currency, { [view.me]: mine }]) =>
          mine ? (
            <Words key={currency} kind="title" tone={mine > 0 ? 'success' : 'danger'}>
              {mine > 0 ? 'You are owed' : 'You owe'} {formatMoney(Math.abs(mine), currency)}
            </Words>
          ) : null,
        )}
      </Card>
      <SectionLabel style={styles.label}>Who owes whom</SectionLabel>
      {transfers.map((transfer) => (
        <Line key={`${transfer.currency} ${transfer.from} ${transfer.to}`} gap="m">
          <Words style={styles.who}>
            <Words style={styles.name}>{nameOf(transfer.from)}</Words>
            {transfer.from === view.me ? ' pay ' : ' pays '}
            <Words style={styles.name}>{nameOf(transfer.to)}</Words>
          </Words>
          <Words kind="title">{formatMoney(transfer.amount, transfer.currency)}</Words>
          {view.canEdit && (
            <Button
              small
              kind="secondary"
              label="Paid"
              disabled={isBehind}
              onPress={() => record(transfer)}
            />
          )}
        </Line>
      ))}
      {!transfers.length && <Words tone="muted">Everyone is even. 🎉</Words>}
    </>
  );
}

/**
 * Without `onPress` the row is only for reading; the caller decides that per cost.
 */
function CostRow(props: { cost: TripExpenseRow; everyone: string[]; nameOf: NameOf; onPress?: () => void }) {
  const { cost, everyone, nameOf, onPress } = props;
  const sharers = cost.split_among;
  // Equal length alone would not do. If three people shared a cost and one has since been replaced
  // by another traveller, the counts agree but the people don't, and the row says how many ways it
  // was split.
  const isForAll = sharers.length === everyone.length && sharers.every((id) => everyone.includes(id));
  // In a settlement the only name shown is the first sharer's, who is the one that got the money.
  // For other costs an empty list of sharers counts as one.
  const what = isSettlement(cost)
    ? `paid ${nameOf(sharers[0])}`
    : `paid · split ${isForAll ? 'between everyone' : countOf(sharers.length || 1, 'way')}`;
  // An empty description falls back too, not just a null one.
  const title = cost.description || 'Cost';
  const money = formatMoney(cost.amount, cost.currency);
  return (
    <Row
      icon={isSettlement(cost) ? 'swap-horizontal' : 'receipt-outline'}
      title={title}
      titleLines={1}
      subtitle={dotted(`${nameOf(cost.paid_by)} ${what}`, formatInboxTime(cost.paid_at))}
      accessory={<Words kind="title">{money}</Words>}
      accessibilityLabel={`${title}, ${money}`}
      onPress={onPress}
    />
  );
}

/**
 * `who` takes the spare width, which pushes the amount and the button to the right edge and lets
 * long names wrap.
 */
const styles = StyleSheet.create({
  label: { marginBottom: 0 },
  who: { flex: 1 },
  name: { fontWeight: '700' },
});
