import { messageOf, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

export interface CoinWalletRow {
  user_id: string;
  balance: number;
  lifetime_earned: number;
  lifetime_spent: number;
  updated_at: string;
}

export interface CoinTransactionRow {
  id: string;
  user_id: string;
  kind: string;
  /** Above 0 for coins that came in. */
  delta: number;
  note: string | null;
  created_at: string;
}

/** Somebody's own coins. Who never had any gets an empty wallet, which is stored nowhere. */
export async function ensureWallet(userId: string): Promise<CoinWalletRow> {
  const wallet = await unwrap(
    supabase
      .from('coin_wallets')
      .select('user_id, balance, lifetime_earned, lifetime_spent, updated_at')
      .eq('user_id', userId)
      .maybeSingle(),
  );
  const updated_at = new Date().toISOString();
  return wallet ?? { user_id: userId, balance: 0, lifetime_earned: 0, lifetime_spent: 0, updated_at };
}

export const listTransactions = (userId: string, limit = 50): Promise<CoinTransactionRow[]> =>
  unwrap(
    supabase
      .from('coin_transactions')
      .select('*')
      .eq('user_id', userId)
      .order('created_at', { ascending: false })
      .limit(limit),
  );

/** Whether the backend refused for lack of coins. Screens say that in their own words. */
export const isInsufficientCoins = (error: unknown): boolean => /insufficient coins/i.test(messageOf(error));
