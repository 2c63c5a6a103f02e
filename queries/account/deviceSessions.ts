import { unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { getAppVersion, getDeviceId, getDeviceLabel, getPlatform } from '@/lib/device/device';

/** One install on which the account is signed in. */
export interface DeviceSessionRow {
  id: string;
  user_id: string;
  device_id: string;
  device_label: string | null;
  platform: string | null;
  app_version: string | null;
  last_active: string;
  revoked_at: string | null;
}

export const SESSION_TTL_CHOICES: readonly { label: string; days: number | null }[] = [
  { label: 'Never', days: null },
  { label: '1 week', days: 7 },
  { label: '1 month', days: 30 },
  { label: '6 months', days: 182 },
  { label: '1 year', days: 365 },
];

export const getThisDeviceId = getDeviceId;

/** Whether this install may go on; "unknown" when the backend could not tell. */
export async function checkDeviceSession(pushToken: string | null): Promise<'ok' | 'revoked' | 'unknown'> {
  const { data, error } = await supabase.rpc('check_device_session', {
    p_device_id: await getDeviceId(),
    p_label: getDeviceLabel(),
    p_platform: getPlatform(),
    p_app_version: getAppVersion(),
    p_push_token: pushToken as string,
  });
  if (error) return 'unknown';
  return data === 'revoked' ? 'revoked' : 'ok';
}

/** The row of this install; a revocation in it stays. */
export const registerThisSession = async (userId: string) =>
  supabase.from('user_sessions').upsert(
    {
      user_id: userId,
      device_id: await getDeviceId(),
      device_label: getDeviceLabel(),
      platform: getPlatform(),
      app_version: getAppVersion(),
      last_active: new Date().toISOString(),
    },
    { onConflict: 'user_id,device_id' },
  );

export const listMySessions = async (userId: string) =>
  supabase
    .from('user_sessions')
    .select('*')
    .eq('user_id', userId)
    .is('revoked_at', null)
    .order('last_active', { ascending: false });

/** Takes this install off the list; part of signing out here, which goes on when this fails. */
export const removeThisSession = async (userId: string) =>
  supabase
    .from('user_sessions')
    .delete()
    .eq('user_id', userId)
    .eq('device_id', await getDeviceId())
    .then(undefined, () => {});

/** Tells when another device signs this one out, and after a gap in which that would have gone unheard. */
export function watchThisSession(onDoubt: () => void): () => void {
  let stopped = false;
  let heard = false;
  let channel: ReturnType<typeof freshChannel> | undefined;
  getDeviceId().then((id) => {
    if (stopped) return;
    channel = freshChannel(`device:${id}`)
      .on<DeviceSessionRow>(
        'postgres_changes',
        { event: 'UPDATE', schema: 'public', table: 'user_sessions', filter: `device_id=eq.${id}` },
        (change) => change.new.revoked_at && onDoubt(),
      )
      .subscribe((status) => {
        if (status !== 'SUBSCRIBED') return;
        if (heard) onDoubt();
        heard = true;
      });
  });
  return () => {
    stopped = true;
    if (channel) closeChannel(channel);
  };
}

export async function revokeSession(rowId: string) {
  const { error } = await supabase.rpc('revoke_device_session', { p_id: rowId });
  return error;
}

/** Signs out every other device of the account. */
export async function revokeOtherSessions(thisDeviceId: string) {
  const signedOut = await supabase.auth.signOut({ scope: 'others' });
  const { error } = await supabase.rpc('revoke_other_device_sessions', { p_device_id: thisDeviceId });
  return signedOut.error ?? error;
}

/** After how many days without use a device is signed out; `null` for never. */
export async function getSessionTtl(userId: string): Promise<number | null> {
  const data = await unwrap(
    supabase.from('my_user').select('auto_signout_inactive_days').eq('id', userId).maybeSingle(),
  );
  return data?.auto_signout_inactive_days || null;
}

export async function setSessionTtl(days: number | null) {
  const { data, error } = await supabase.rpc('set_session_ttl', { p_days: days ?? 0 });
  return { signedOut: typeof data === 'number' ? data : 0, error };
}
