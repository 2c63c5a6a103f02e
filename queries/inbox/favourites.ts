import { supabase } from '@/lib/backend/supabase';

/** Somebody I starred, to open a chat with quickly. */
export interface FavouriteContact {
  id: string;
  contact_id: string;
  user: {
    id: string;
    username: string | null;
    display_name: string | null;
    avatar_url: string | null;
    status_text: string | null;
  } | null;
}

const PERSON =
  'user:users!favourite_contacts_contact_id_fkey(id, username, display_name, avatar_url, status_text)';

export const listFavourites = async (userId: string) =>
  supabase
    .from('favourite_contacts')
    .select(`id, contact_id, ${PERSON}`)
    .eq('user_id', userId)
    .order('created_at', { ascending: false })
    .overrideTypes<FavouriteContact[], { merge: false }>();

export async function isFavourite(userId: string, contactId: string): Promise<boolean> {
  const { data } = await supabase
    .from('favourite_contacts')
    .select('id')
    .eq('user_id', userId)
    .eq('contact_id', contactId)
    .limit(1);
  return !!data?.length;
}

/** Starring somebody again keeps the first time. */
export const addFavourite = async (userId: string, contactId: string) =>
  supabase
    .from('favourite_contacts')
    .upsert(
      { user_id: userId, contact_id: contactId },
      { onConflict: 'user_id,contact_id', ignoreDuplicates: true },
    );

export const removeFavourite = async (userId: string, contactId: string) =>
  supabase.from('favourite_contacts').delete().eq('user_id', userId).eq('contact_id', contactId);
