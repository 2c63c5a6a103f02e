/*
 * Reads and edits the rows that lead from one profile, `primary_user_id`, to another,
 * `linked_user_id`. Listing and linking go by the person's id, unlinking and choosing the default
 * by the row's id.
 */
import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** Another profile that a person calls their own. */
export interface LinkedAccountRow {
  /**
   * The link's own id, which `unlinkAccount` and `setDefaultLink` take; not that of the profile.
   */
  id: string;
  linked_user_id: string;
  label: string | null;
  is_default: boolean;
  linked: {
    id: string;
    username: string | null;
    display_name: string | null;
    avatar_url: string | null;
  } | null;
}

/** The newest first. */
export function listLinkedAccounts(me: string): Promise<LinkedAccountRow[]> {
  // The name after "!" picks the foreign key to follow, so `linked` holds the other profile and
  // not that of `me`.
  return unwrap(
    supabase
      .from('linked_accounts')
      .select(
        'id, linked_user_id, label, is_default, linked:users!linked_accounts_linked_user_id_fkey (id, username, display_name, avatar_url)',
      )
      .eq('primary_user_id', me)
      .order('created_at', { ascending: false }),
  );
}

export const linkAccount = async (me: string, linkedUserId: string, label: string | null) =>
  supabase
    .from('linked_accounts')
    .insert({ primary_user_id: me, linked_user_id: linkedUserId, label })
    .select('id')
    .single();

export const unlinkAccount = async (id: string) => supabase.from('linked_accounts').delete().eq('id', id);

/** The one before stops being the default by itself. */
export const setDefaultLink = async (id: string) =>
  changed(supabase.from('linked_accounts').update({ is_default: true }).eq('id', id).select('id'));
