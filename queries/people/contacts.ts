import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

const SENT_AT_MOST = 2000;

/** A member, with the number from my address book that found them. */
export interface RegisteredContact extends UserBrief {
  phone: string;
}

/** The members behind these numbers. The backend remembers them as my contacts, and forgets the numbers. */
export async function findRegisteredContacts(numbers: string[]): Promise<RegisteredContact[]> {
  const phone_numbers = [...new Set(numbers.filter(Boolean))].slice(0, SENT_AT_MOST);
  if (!phone_numbers.length) return [];
  await unwrap(supabase.rpc('announce_numbers', { p_numbers: phone_numbers }));
  return unwrap(supabase.rpc('find_registered_contacts', { phone_numbers }));
}
