import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** Keeps a record of somebody who was too young to sign up. Nobody is signed in then. */
export const recordAgeRejection = (email: string, dateOfBirth: string) =>
  supabase.rpc('record_age_rejection', { p_email: email, p_dob: dateOfBirth });

/** The number that others find the person by; signing in by SMS has its own. */
export const saveMyPhone = (userId: string, phone: string) =>
  supabase.from('users').update({ phone }).eq('id', userId);

export const getMyPhone = async (): Promise<string | null> =>
  (await unwrap(supabase.from('my_user').select('phone').single())).phone;
