import { supabase } from '@/lib/backend/supabase';

/** One start of the app by the signed-in person. */
export interface LoginLogRow {
  id: string;
  user_id: string;
  platform: string;
  device_label: string | null;
  app_version: string | null;
  occurred_at: string;
}

export const LOGIN_LOG_PAGE_SIZE = 50;

export const recordLogin = async (
  userId: string,
  platform: string,
  deviceLabel: string | null,
  appVersion: string | null,
) =>
  supabase
    .from('login_log')
    .insert({ user_id: userId, platform, device_label: deviceLabel, app_version: appVersion });

/** Newest first; `before` is the time of the last row that is already there. */
export function listLoginLog(
  userId: string,
  { limit = LOGIN_LOG_PAGE_SIZE, before }: { limit?: number; before?: string } = {},
) {
  const rows = supabase.from('login_log').select('*').eq('user_id', userId);
  return (before ? rows.lt('occurred_at', before) : rows)
    .order('occurred_at', { ascending: false })
    .limit(limit);
}
