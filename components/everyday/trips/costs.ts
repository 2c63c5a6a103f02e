import { readNumber } from '@/components/everyday/readNumber';
import type { ExpenseFields } from '@/queries/everyday/trips';
import { byCurrency, centsOf, type Transfer } from './settleUp';

const SETTLED_UP = 'Settled up';

export const isSettlement = (cost: ExpenseFields) => cost.description === SETTLED_UP;

/** A payment, as the cost that evens the two out. */
export const settlementOf = ({ from, to, amount, currency }: Transfer): ExpenseFields => ({
  description: SETTLED_UP,
  amount,
  currency,
  paid_by: from,
  split_among: [to],
});

export function formatMoney(amount: number, currency: string): string {
  try {
    return new Intl.NumberFormat(undefined, { style: 'currency', currency }).format(amount);
  } catch {
    // A code that the phone refuses is still worth showing.
    return `${currency} ${amount.toFixed(2)}`;
  }
}

/** A typed amount to the cent, whatever signs and letters stand around it; `null` unless it is at least a cent. */
export function readAmount(typed: string): number | null {
  const cents = centsOf(readNumber(typed.replace(/[^\d.,]/g, '')));
  return cents > 0 ? cents / 100 : null;
}

/** What the trip has cost, in each currency. Payments between travellers cost nothing. */
export function tripTotal(costs: ExpenseFields[]): string {
  const sums = byCurrency(costs.filter((cost) => !isSettlement(cost))).map(([currency, some]) =>
    formatMoney(some.reduce((cents, { amount }) => cents + centsOf(amount), 0) / 100, currency),
  );
  return sums.join(' + ') || formatMoney(0, 'USD');
}
