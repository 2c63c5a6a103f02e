import type { UserWalletRow } from '@/queries/commerce/wallet';

/** "USD 12.50" */
export const formatMoney = ({ currency, balance }: UserWalletRow) => `${currency} ${balance.toFixed(2)}`;

/** Adds to the question before an account is deleted what becomes of its money. `undefined` is a balance not known. */
export function withMoneyWarning(question: string, wallet?: UserWalletRow | null): string {
  if (wallet === null || wallet?.balance === 0) return question;
  const money = wallet ? `The ${formatMoney(wallet)}` : 'Any money';
  return `${question}\n\n${money} in your wallet will be lost. It is not paid out.`;
}
