import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** Days in a row with a message, as the backend last counted them. */
export interface UserStreakRow {
  current_days: number;
  longest_days: number;
  last_active_date: string | null;
}

export const getStreak = (me: string): Promise<UserStreakRow | null> =>
  unwrap(
    supabase
      .from('user_streaks')
      .select('current_days, longest_days, last_active_date')
      .eq('user_id', me)
      .maybeSingle(),
  );
