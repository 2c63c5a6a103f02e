import { closeChannel, freshChannel } from '@/lib/backend/supabase';

/** Calls back when my settings, mutes or blocks change, and whenever the line opens: it may have missed that. */
export function subscribeToSettingsChanges(me: string, onChange: () => void): () => void {
  const mine = {
    event: '*',
    schema: 'public',
    table: 'settings_changes',
    filter: `user_id=eq.${me}`,
  } as const;
  const channel = freshChannel(`settings:${me}`)
    .on('postgres_changes', mine, onChange)
    .subscribe((status) => status === 'SUBSCRIBED' && onChange());
  return () => closeChannel(channel);
}
