/*
 * Writes a person's current status to their row in `users`, and keeps their reusable templates and
 * a log of past changes in tables of their own. The three don't call each other: setting a status
 * neither logs it nor touches a template, so a caller who wants both must make both calls.
 */
import { changed, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

// The status that somebody sets by hand, those they saved to set again, and what they had set before.

interface Availability {
  status: string;
  emoji?: string | null;
  message?: string | null;
  /** Without it, or with 0, the status stays. */
  expiresInMinutes?: number;
}

/**
 * Writes all four columns each time, so whatever is left out is wiped, not kept; an empty emoji or
 * message becomes `null` too. The end is counted from this device's clock: 30 minutes at 10:00
 * gives 10:30.
 */
export const setAvailability = async (
  me: string,
  { status, emoji, message, expiresInMinutes = 0 }: Availability,
) =>
  supabase
    .from('users')
    .update({
      availability_status: status,
      availability_emoji: emoji || null,
      availability_message: message || null,
      availability_expires_at:
        expiresInMinutes > 0 ? new Date(Date.now() + expiresInMinutes * 60_000).toISOString() : null,
    })
    .eq('id', me);

/**
 * With only a status passed on, emoji, message and end time all become `null`.
 */
export const clearAvailability = (me: string) => setAvailability(me, { status: 'available' });

interface StatusTemplate {
  name: string;
  status: string | null;
  emoji: string | null;
  message: string | null;
  duration_minutes: number | null;
}

export const listStatusTemplates = (me: string): Promise<(StatusTemplate & { id: string })[]> =>
  unwrap(
    supabase
      .from('user_status_templates')
      .select('id, name, status, emoji, message, duration_minutes')
      .eq('user_id', me)
      .order('created_at'),
  );

export const createStatusTemplate = async (me: string, template: StatusTemplate) =>
  supabase
    .from('user_status_templates')
    .insert({ user_id: me, ...template })
    .select('id')
    .single();

/**
 * A delete that matches no row is no error to Supabase. The selected ids show whether something
 * went.
 */
export const deleteStatusTemplate = (id: string) =>
  changed(supabase.from('user_status_templates').delete().eq('id', id).select('id'));

export const logPresenceChange = async (me: string, status: string, source: string) =>
  supabase.from('user_presence_history').insert({ user_id: me, status, source });

export const recentPresenceHistory = (me: string, count = 30) =>
  unwrap(
    supabase
      .from('user_presence_history')
      .select('changed_at, status, source')
      .eq('user_id', me)
      .order('changed_at', { ascending: false })
      .limit(count),
  );
