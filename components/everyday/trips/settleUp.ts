import type { ExpenseFields } from '@/queries/everyday/trips';

type Cost = Omit<ExpenseFields, 'description'>;

export interface Transfer {
  from: string;
  to: string;
  amount: number;
  currency: string;
}

interface SettleUpResult {
  /** By currency and person. Above zero: is owed money. */
  balances: Record<string, Record<string, number>>;
  transfers: Transfer[];
}

/** Whole cents, halves upward. The detour through text keeps 1.005 from counting as 100.4999…. */
export const centsOf = (amount: number) => Math.round(Number((amount * 100).toPrecision(15)));

/** The cents that don't divide are borne by the first sharers, one each. */
function balancesOf(costs: Cost[]): Map<string, number> {
  const balances = new Map<string, number>();
  const add = (person: string, cents: number) => balances.set(person, (balances.get(person) ?? 0) + cents);
  for (const { paid_by, amount, split_among } of costs) {
    const sharers = split_among.length ? split_among : [paid_by];
    const cents = centsOf(amount);
    const share = Math.floor(cents / sharers.length);
    add(paid_by, cents);
    for (const [place, sharer] of sharers.entries())
      add(sharer, -share - (place < cents % sharers.length ? 1 : 0));
  }
  return balances;
}

/** The largest debt goes to the largest credit first. */
function transfersOf(balances: Map<string, number>, currency: string): Transfer[] {
  const side = (sign: 1 | -1) =>
    [...balances]
      .map(([person, cents]) => ({ person, left: cents * sign }))
      .filter(({ left }) => left > 0)
      .sort((a, b) => b.left - a.left);
  const creditors = side(1);
  const transfers: Transfer[] = [];
  for (const debtor of side(-1)) {
    for (const creditor of creditors) {
      const cents = Math.min(debtor.left, creditor.left);
      if (!cents) continue;
      transfers.push({ from: debtor.person, to: creditor.person, amount: cents / 100, currency });
      debtor.left -= cents;
      creditor.left -= cents;
    }
  }
  return transfers;
}

/** The costs of each currency, in the order in which the currencies first occur. */
export const byCurrency = <T extends Cost>(costs: T[]) =>
  [...new Set(costs.map(({ currency }) => currency))].map(
    (currency) => [currency, costs.filter((cost) => cost.currency === currency)] as const,
  );

/** Who owes whom. Currencies are never netted against each other. */
export function settleUp(costs: Cost[]): SettleUpResult {
  const result: SettleUpResult = { balances: {}, transfers: [] };
  for (const [currency, some] of byCurrency(costs)) {
    const balances = balancesOf(some);
    result.balances[currency] = Object.fromEntries(
      [...balances].map(([person, cents]) => [person, cents / 100]),
    );
    result.transfers.push(...transfersOf(balances, currency));
  }
  return result;
}
